/** Decides whether answers in quizzes and lessons are right. */
import { FormFieldType } from '../field-types';
import { isDeepEqual, isEmptyValue } from '../objects';
import { translateKey } from '../texts';
import { isBooleanField, isNumberLikeField, isOneOf, type TypedField } from './field-kinds';
import { getSlideFields } from './field-value';

const T = FormFieldType;
/** Fields where the order or the grouping of the answers counts. */
const isArranged = isOneOf(T.ranking, T.missingword, T.categorizewords, T.connect, T.swipecards, T.imagetagging);

const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value]);
const sorted = (value: unknown): unknown[] => [...asList(value)].sort();
const isAnswered = (value: unknown): boolean => value !== undefined && value !== null;

interface AskedField extends TypedField {
  answer?: unknown;
  complexAnswer?: unknown;
}

/** The right answer of a question, as the form definition stores it. */
export const expectedOf = ({ answer, complexAnswer }: AskedField): unknown => (isEmptyValue(answer) ? complexAnswer : answer);

/** Whether the field has a right answer, which may be false. A course package brings its own score. */
export const isQuestion = (field: AskedField): boolean => !isEmptyValue(expectedOf(field)) || field.type === T.scorm;

/** The questions of a lesson, without the fields that only show something. */
export const questionsOf = <Field extends AskedField>(slides: Parameters<typeof getSlideFields<Field>>[0]): Field[] =>
  getSlideFields(slides).filter(isQuestion);

/** How many right answers a quiz needs. Its author may enter a minimum before there are questions, and remove some later. */
export const answersNeeded = (minimum: number | null | undefined, questions: number): number =>
  questions ? Math.min(minimum ?? 0, questions) : (minimum ?? 0);

/** `expected` is the field's `answer`, or else its `complexAnswer`. */
export function isAnswerCorrect(given: unknown, expected: unknown, field: TypedField & { min?: unknown }): boolean {
  const wanted = normalize(expected, field);
  if (Array.isArray(wanted) && !isArranged(field)) return isDeepEqual(sorted(wanted), sorted(given));
  if (field.type === T.scorm) return Number(given) >= Number(field.min ?? 0);
  if (isAnswered(given) && isAnswered(wanted)) {
    const [answers, right] = [asList(given), asList(wanted)];
    if (field.type === T.connect) return isDeepEqual(answers.map(sorted).sort(), right.map(sorted).sort());
    if (field.type === T.swipecards || field.type === T.categorizewords) {
      return (
        answers.length > 0 &&
        answers.every((items, index) => isAnswered(right[index]) && isDeepEqual(sorted(items), sorted(right[index])))
      );
    }
  }
  return isAnswered(wanted) && isDeepEqual(asList(wanted), asList(given));
}

function normalize(expected: unknown, field: TypedField): unknown {
  if (isNumberLikeField(field)) return asList(expected).map(Number);
  if (isBooleanField(field)) return asList(expected).map(isYes);
  if (field.type !== T.selectimage || typeof expected === 'string' || !isAnswered(expected)) return expected;
  return asList(expected).map((entry) => {
    const { text, image } = (entry ?? {}) as { text?: unknown; image?: unknown };
    return text || image || entry;
  });
}

/** The backend has no dictionary, so the word for "yes" is listed here for each language. */
const isYes = (value: unknown): boolean =>
  value === true ||
  (typeof value === 'string' && ['true', 'vrai', translateKey('true').toLowerCase()].includes(value.toLowerCase()));
