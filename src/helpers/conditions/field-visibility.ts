/** Whether a field or a page is shown. */
import { evaluateConditionExpression, evaluateConditionList, type ConditionSession, type Conditions } from './condition-list';
import { fieldHasValue, type AnsweredField } from './field-value';

type Data = object | null | undefined;

export interface ShownField extends AnsweredField {
  visible?: boolean;
  forceHidden?: boolean;
  /** Hides the field on every device, not only on phones: stored forms rely on that. */
  hideMobile?: boolean;
  readonly?: unknown;
  condition?: unknown;
}

/** An empty text is no condition. An empty list is one, and holds. */
export const hasCondition = ({ condition }: ShownField): boolean => !!condition;

export function meetsCondition(
  { condition }: ShownField,
  data: Data,
  context: Data,
  suffix = '',
  session?: ConditionSession | null,
): boolean {
  if (!condition) return true;
  if (typeof condition === 'string') return evaluateConditionExpression(condition, data, context);
  return evaluateConditionList(condition as Conditions, data, context, suffix, session);
}

/** False for fields that stay hidden whatever people answer. */
export const mayShow = (field: ShownField): boolean =>
  !field.forceHidden && !field.hideMobile && (field.visible !== false || hasCondition(field));

/** Readonly fields without an answer are hidden, unless the form is a preview of the form creator. */
export function isFieldVisible(
  field: ShownField,
  readonly = false,
  data?: Data,
  context: Data = {},
  suffix = '',
  session?: ConditionSession | null,
  livePreview = false,
): boolean {
  if (!mayShow(field)) return false;
  if ((readonly || field.readonly === true) && !livePreview && !fieldHasValue(field, data, suffix)) return false;
  return meetsCondition(field, data, context, suffix, session);
}
