/** What stands around the pages. */
import type { ZuxFormDynamic } from './zux-form-dynamic';

export interface FormChrome {
  renderHeader(form: ZuxFormDynamic): unknown;
  renderRecap(form: ZuxFormDynamic): unknown;
  renderFooter(form: ZuxFormDynamic): unknown;
}
