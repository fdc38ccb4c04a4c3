/** What stands around the pages. */
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormPage, FormQuestion } from './form-options';
import type { DrawnField } from './page-drawing';
import type { ZuxFormDynamic } from './zux-form-dynamic';

export interface FormChrome {
  renderHeader(form: ZuxFormDynamic): unknown;
  renderRecap(form: ZuxFormDynamic): unknown;
  renderFooter(form: ZuxFormDynamic): unknown;
}

/** What only some forms have beside their questions. */
export interface FormExtras {
  /** Resolves when everything can be drawn. */
  load(form: ZuxFormDynamic): Promise<unknown>;
  renderPanel(form: ZuxFormDynamic): unknown;
  renderDetail(form: ZuxFormDynamic): unknown;
  renderToolbar(form: ZuxFormDynamic): unknown;
  /** The lines under which the fields of a page wait, and those that are open. */
  renderFolds(form: ZuxFormDynamic, page: FormPage, fields: readonly DrawnField[]): unknown;
  renderButton(form: ZuxFormDynamic, field: FormQuestion): unknown;
  renderHistory(form: ZuxFormDynamic, field: FormQuestion): unknown;
  /** What a schedule has beside it. */
  renderRightSide(form: ZuxFormDynamic, field: FormQuestion): unknown;
}

export const isButton = ({ type }: FormQuestion): boolean => type === 'button';

export const isSchedule = ({ type }: FormQuestion): boolean => type === FormFieldType.recurrence;

/** Whether a form needs the code for them. */
export function hasExtras({ extraButtons, detailComponent, history, slides }: ZuxFormDynamic): boolean {
  const isExtra = (field: FormQuestion): boolean =>
    Boolean(field.secondary || field.advanced || field.fold || isButton(field) || isSchedule(field));
  const hasFields = ({ items }: FormPage): boolean => items.some(isExtra);
  return Boolean(extraButtons?.length || detailComponent || history?.length || slides?.some(hasFields));
}
