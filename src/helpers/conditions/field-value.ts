/** Where the data of a form holds the answers to its fields, and what counts as an answer. */
import { FormFieldType } from '../field-types';
import { getAtPath, isEmptyValue } from '../objects';
import { isDisplayOnlyField, type TypedField } from './field-kinds';

export interface AnsweredField extends TypedField {
  name?: string;
  /** A value that the field definition itself sets. */
  fieldValue?: unknown;
}

/** Stored as the answer of a number field that does not apply. */
export const NOT_APPLICABLE = -1337;

type Data = object | null | undefined;

/** `suffix` stands between the field's name and its value: ".value" in missions and lessons, nothing in records. */
export const getFieldValue = ({ name }: AnsweredField, data: Data, suffix = ''): unknown => getAtPath(data, `${name}${suffix}`);

/** Whether the field has an answer: 0 and false are answers, and so is the content of a field that only shows something. */
export function fieldHasValue(field: AnsweredField, data: Data, suffix = ''): boolean {
  if (isDisplayOnlyField(field) || (field.fieldValue ?? null) !== null) return true;
  const value = getFieldValue(field, data, suffix);
  if (field.type === FormFieldType.radio) return value !== undefined;
  if (field.type === FormFieldType.todo || field.type === FormFieldType.todolist)
    return !isEmptyValue((value as { values?: unknown } | null | undefined)?.values);
  if (field.type === FormFieldType.range && Array.isArray(value)) return value.some((bound) => !isEmptyValue(bound));
  return !isEmptyValue(value);
}

/** All fields of a form, page after page. */
export function getSlideFields<Field>(slides: readonly { items?: readonly Field[] | null }[] | null | undefined): Field[] {
  return (slides ?? []).flatMap(({ items }) => items ?? []);
}

/** One entry for each value, with the whole path as its name; lists, dates and files are not taken apart. */
export function flattenFormData(data: Data, path = '', flat: Record<string, unknown> = {}): Record<string, unknown> {
  for (const [key, value] of Object.entries(data ?? {})) {
    if (Object.prototype.toString.call(value) === '[object Object]') flattenFormData(value as object, `${path}${key}.`, flat);
    else flat[path + key] = value;
  }
  return flat;
}
