/** Conditions on the answer to another field. */
import { dayOf, formatDate, isDateValue } from '../dates';
import { FormFieldType } from '../field-types';
import { isEmptyValue } from '../objects';
import { listOf, meetsChoices, optionText } from './choices';
import { numberOf, textOf } from './expression';
import { isBooleanField, isChoiceField, isDateLikeField, isNumberLikeField, isTextLikeField } from './field-kinds';
import { fieldHasValue, getFieldValue, type AnsweredField } from './field-value';

export interface AnswerCondition {
  /** The field whose answer the condition is about. */
  field?: AnsweredField | readonly AnsweredField[];
  operator?: string;
  values?: unknown;
  /** The only expected value, in older conditions. */
  value?: unknown;
}

export function meetsFieldCondition(condition: AnswerCondition, data: object | null | undefined, suffix = ''): boolean {
  const field = [condition.field].flat()[0] as AnsweredField | undefined;
  if (!field) return true;
  const { operator } = condition;
  const expected = isEmptyValue(condition.values) ? listOf(condition.value) : listOf(condition.values);
  const answer = getFieldValue(field, data, suffix);
  if (isChoiceField(field)) {
    return meetsChoices(listOf(answer).map(optionText), expected.map(optionText), operator) ?? false;
  }
  if (operator === 'between') {
    return compare(field, answer, expected[0]) >= 0 && compare(field, answer, expected[1]) <= 0;
  }
  if (operator === 'greaterthan' || operator === '>=') return compare(field, answer, expected[0]) >= 0;
  if (operator === 'lessthan' || operator === '<=') return compare(field, answer, expected[0]) <= 0;
  const isUnwanted = operator === 'notequals' || operator === '!==' || operator === 'notin';
  // An answer may be long, and so may be the list of what is expected.
  let text: string | undefined;
  const isSaid = (value: unknown): boolean => (text ??= textOf(answer)) === textOf(value);
  return expected.some((value) => isSame(field, answer, value, data, suffix) ?? isSaid(value)) !== isUnwanted;
}

const isYesOrNo = (value: unknown): boolean => typeof value === 'boolean' || value === 'true' || value === 'false';
const isYes = (value: unknown): boolean => value === true || value === 1 || value === 'true';

/** Answers nothing where the texts of answer and value decide. */
function isSame(
  field: AnsweredField,
  answer: unknown,
  value: unknown,
  data: object | null | undefined,
  suffix: string,
): boolean | undefined {
  if (isBooleanField(field) || typeof answer === 'boolean') return isYes(answer) === isYes(value);
  // For answers such as a signature, a person or a task, "yes" and "no" ask whether there is one.
  if (isYesOrNo(value) && !isTextLikeField(field)) return fieldHasValue(field, data, suffix) === isYes(value);
  if (isDateLikeField(field) || isNumberLikeField(field)) return compare(field, answer, value) === 0;
  return undefined;
}

/** The difference between answer and value; NaN, so neither greater nor smaller, when one of them is missing. */
function compare(field: AnsweredField, answer: unknown, value: unknown): number {
  if (isEmptyValue(answer) || isEmptyValue(value)) return NaN;
  if (!isDateLikeField(field)) return numberOf(answer) - numberOf(value);
  const [first, second] = [answer, value].map((date) => sortableDate(date, field.type));
  return first && second ? Number(first > second) - Number(first < second) : NaN;
}

/** Times are stored with the day on which they were entered, and days with an hour: only the part that the field asks for is compared. */
function sortableDate(value: unknown, type: string | null | undefined): string {
  if (type === FormFieldType.time && /^\d\d:\d\d/.test(String(value))) return String(value).slice(0, 5);
  if (type === FormFieldType.date) return dayOf(value);
  return isDateValue(value) ? formatDate(value, type === FormFieldType.time ? 'HH:mm' : 'YYYY-MM-DD HH:mm') : '';
}
