/** The rules of one field: whether it must be answered and may be changed, whether its answer is good, and how it is titled. */
import {
  evaluateConditionExpression,
  evaluateConditionList,
  type ConditionSession,
  type Conditions,
} from '@design-system/foundation/helpers/conditions/condition-list';
import { canEvaluate } from '@design-system/foundation/helpers/conditions/expression';
import { composeValidators, fieldValidators } from '@design-system/foundation/fields/field-validators';
import { titleOf } from '@design-system/foundation/fields/field-titles';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { getAtPath, isEmptyValue, setAtPath } from '@design-system/foundation/helpers/objects';
import { readSession } from '@design-system/foundation/helpers/host-bridge';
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
  // Whoever hands a batch to its question has answered it.
  if (field.type === FormFieldType.productbatch && name !== 'disabled') return name === 'readonly';
  const rule = field[name];
  if (typeof rule === 'boolean') return rule;
  if (typeof rule === 'string' && rule) {
    // A broken rule must not take the field away from the user.
    return canEvaluate(rule) ? evaluateConditionExpression(rule, data, context) : name === 'required';
  }
  return !isEmptyValue(rule) && evaluateConditionList(rule as Conditions, data, context, suffix, session);
}

type RuleArguments = [data: Data, context?: Data, suffix?: string, session?: ConditionSession | null];

export const isFieldReadonly = (field: FormField, ...rest: RuleArguments): boolean =>
  evaluateFieldRule(field, 'readonly', ...rest);

export const isFieldDisabled = (field: FormField, ...rest: RuleArguments): boolean =>
  evaluateFieldRule(field, 'disabled', ...rest);

/** What is hidden or readonly is never required. */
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
 * Whether an answer keeps to the rules of its type; nothing when there is nothing to check. Only answers of missions and
 * lessons are checked: a record that was stored with a bad e-mail address can still be edited.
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

/** With `force`, whoever is assigned to a course is written where its field keeps people. */
export function setFieldValue(field: FormField, value: unknown, data: object, suffix = '', force = false): void {
  const path = `${field.name}${suffix}`;
  if (force && field.type === FormFieldType.planassign) setAtPath(data, `${path}.users`, normalizeFieldValue(value, true));
  else setAtPath(data, path, value);
}

/** Fields of several values hold lists, others one value. */
export function normalizeFieldValue(value: unknown, multiple: boolean): unknown {
  if (multiple) return isEmptyValue(value) ? [] : [value].flat();
  return Array.isArray(value) && value.length ? value[0] : value;
}

/** A description takes the place of the title. */
export const getFieldTitle = (field: FormField): string | undefined => (!field.description && titleOf(field)) || undefined;

interface ConditionalTitle {
  condition?: unknown;
  true?: string;
  false?: string;
}

/** A text, or one of two by a condition. */
export function getConditionalTitle(name: string, record: object, data: Data, context: Data = data): string {
  const title = getAtPath<string | ConditionalTitle | null>(record, name);
  if (typeof title === 'string') return title;
  if (typeof title?.condition !== 'string') return 'TITLE';
  return title[`${evaluateConditionExpression(title.condition, data, context)}`] ?? 'TITLE';
}
