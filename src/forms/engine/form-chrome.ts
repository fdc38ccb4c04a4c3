/** The interface of the parts around a form's questions, which load only for forms that need them. */
import { FormFieldType } from '@helpers/field-types';
import type { FormPage, FormQuestion } from './form-options';
import type { DrawnField } from './page-drawing';
import type { ZuxFormDynamic } from './zux-form-dynamic';

export interface FormChrome {
  renderHeader(form: ZuxFormDynamic): unknown;
  renderRecap(form: ZuxFormDynamic): unknown;
  renderFooter(form: ZuxFormDynamic): unknown;
}

/** Parts that only some forms have beside their questions. */
export interface FormExtras {
  /** Resolves when the code of all parts has loaded. */
  load(form: ZuxFormDynamic): Promise<unknown>;
  renderPanel(form: ZuxFormDynamic): unknown;
  renderDetail(form: ZuxFormDynamic): unknown;
  renderToolbar(form: ZuxFormDynamic): unknown;
  /** The folded groups of fields, each as a line, with the fields of the open ones. */
  renderFolds(form: ZuxFormDynamic, page: FormPage, fields: readonly DrawnField[]): unknown;
  renderButton(form: ZuxFormDynamic, field: FormQuestion): unknown;
  renderHistory(form: ZuxFormDynamic, field: FormQuestion): unknown;
  /** The preview of the next dates beside a schedule. */
  renderRightSide(form: ZuxFormDynamic, field: FormQuestion): unknown;
}

export const isButton = ({ type }: FormQuestion): boolean => type === 'button';

export const isSchedule = ({ type }: FormQuestion): boolean => type === FormFieldType.recurrence;

/** Whether a form needs the code of these parts. */
export function hasExtras({ extraButtons, detailComponent, history, slides }: ZuxFormDynamic): boolean {
  const isExtra = (field: FormQuestion): boolean =>
    Boolean(field.secondary || field.advanced || field.fold || isButton(field) || isSchedule(field));
  const hasFields = ({ items }: FormPage): boolean => items.some(isExtra);
  return Boolean(extraButtons?.length || detailComponent || history?.length || slides?.some(hasFields));
}
