/** Stands in a form for a question whose code did not arrive. */
import { customElement } from 'lit/decorators.js';
import { ZuxFormUnknown } from './zux-form-unknown';

@customElement('zux-form-late')
export class ZuxFormLate extends ZuxFormUnknown {
  protected override readonly text = 'LATEFIELD';
}
