/** The rules of a single field: whether it is required and can be changed, whether its answer is valid, and which title it has. */
import {
  evaluateConditionExpression,
  evaluateConditionList,
  type ConditionSession,
  type Conditions,
} from '@helpers/conditions/condition-list';
import { canEvaluate } from '@helpers/conditions/expression';
import { composeValidators, fieldValidators } from '@design-system/foundation/fields/field-validators';
import { titleOf } from '@design-system/foundation/fields/field-titles';
import { FormFieldType } from '@helpers/field-types';
import { getAtPath, isEmptyValue, setAtPath } from '@helpers/objects';
import { readSession } from '@helpers/host-bridge';
import type { FormField } from '@models/form-field';

type Data = object | null | undefined;
type Rule = 'required' | 'readonly' | 'disabled';

export function evaluateFieldRule(
  field: FormField,
  name: Rule,
  data: Data,
  context: Data = data,
  suffix = '',
  session: ConditionSession | null | undefined = readSession<ConditionSession>(),
): boolean {
  // The application sets the batch, so the user only reads this field.
  if (field.type === FormFieldType.productbatch && name !== 'disabled') return name === 'readonly';
  const rule = field[name];
  if (typeof rule === 'boolean') return rule;
  if (typeof rule === 'string' && rule) {
    // A rule that cannot be evaluated must not take the field away from the user.
    return canEvaluate(rule) ? evaluateConditionExpression(rule, data, context) : name === 'required';
  }
  return !isEmptyValue(rule) && evaluateConditionList(rule as Conditions, data, context, suffix, session);
}

type RuleArguments = [data: Data, context?: Data, suffix?: string, session?: ConditionSession | null];

export const isFieldReadonly = (field: FormField, ...rest: RuleArguments): boolean =>
  evaluateFieldRule(field, 'readonly', ...rest);

export const isFieldDisabled = (field: FormField, ...rest: RuleArguments): boolean =>
  evaluateFieldRule(field, 'disabled', ...rest);

/** Hidden and readonly fields are never required. */
export const isFieldRequired = (
  field: FormField,
  data: Data,
  context?: Data,
  visible?: boolean,
  suffix?: string,
  session?: ConditionSession | null,
): boolean =>
  visible !== false &&
  !isFieldReadonly(field, data, context, suffix, session) &&
  evaluateFieldRule(field, 'required', data, context, suffix, session);

/**
 * Whether an answer follows the rules of its field type. Undefined when there is nothing to check. Only answers of missions
 * and lessons are checked: a record that was stored with an invalid e-mail address can still be edited.
 */
export function validateFieldValue(field: FormField, data: Data): boolean | undefined {
  const { name, type = '', min, max, minPhotos, maxPhotos, repeatable } = field;
  const value = getAtPath(data, `${name}.value`);
  if (isEmptyValue(value) || !Object.hasOwn(fieldValidators, type)) return undefined;
  const bounds = type === FormFieldType.multiphotos ? { min: minPhotos, max: maxPhotos } : { min, max, repeatable };
  const verdict = composeValidators([{ name: type, options: bounds }])(value);
  return typeof verdict === 'boolean' ? verdict : undefined;
}

export const canCreateFromField = (field: FormField, visible: boolean, disabled: boolean, readonly = false): boolean =>
  Boolean(field.allowCreate) && visible && !disabled && !readonly;

/** Writes the answer of a field. With `force`, a value for a field that assigns courses is written to its list of people. */
export function setFieldValue(field: FormField, value: unknown, data: object, suffix = '', force = false): void {
  const path = `${field.name}${suffix}`;
  if (force && field.type === FormFieldType.planassign) setAtPath(data, `${path}.users`, normalizeFieldValue(value, true));
  else setAtPath(data, path, value);
}

/** Fields that take several values store a list, others a single value. */
export function normalizeFieldValue(value: unknown, multiple: boolean): unknown {
  if (multiple) return isEmptyValue(value) ? [] : [value].flat();
  return Array.isArray(value) && value.length ? value[0] : value;
}

/** The title of a field, or undefined if the field has a description, which is shown instead. */
export const getFieldTitle = (field: FormField): string | undefined => (!field.description && titleOf(field)) || undefined;

interface ConditionalTitle {
  condition?: unknown;
  true?: string;
  false?: string;
}

/** A title that is either a text, or one of two texts depending on a condition. */
export function getConditionalTitle(name: string, record: object, data: Data, context: Data = data): string {
  const title = getAtPath<string | ConditionalTitle | null>(record, name);
  if (typeof title === 'string') return title;
  if (typeof title?.condition !== 'string') return 'TITLE';
  return title[`${evaluateConditionExpression(title.condition, data, context)}`] ?? 'TITLE';
}
