/** Compares the answers to a mission: as they were when its form was opened, as they are here, and as they are stored now. */
import { getSlideFields } from '@helpers/conditions/field-value';
import { FormFieldType } from '@helpers/field-types';
import { isDeepEqual, isEmptyValue, isRecord } from '@helpers/objects';
import type { FormField } from '@models/form-field';
import type { MissionDescription } from '@models/mission-description.model';

type Answers = Record<string, unknown>;
type Given = object | null | undefined;

/** Marks answers with which a form has begun, but which the backend does not have. */
export const SUGGESTED = 'isSuggested';
/** The reason why answers are not sent: they would replace others that were changed elsewhere since the form was opened. */
export const ANSWERS_CHANGED = 'ANSWERSCHANGED';

/** The questions that people answer. What follows from other answers, or from who answers when, is filled in by itself. */
export const questionsIn = (form?: Pick<MissionDescription, 'slides'>): FormField[] =>
  getSlideFields<FormField>(form?.slides).filter(
    ({ type, isComputed, computationValue, computationAdvancedMode, computationLinkMode, computationLookupMode }) =>
      type !== FormFieldType.formula &&
      (!isComputed ||
        ([computationAdvancedMode, computationLinkMode, computationLookupMode].includes('get/set') &&
          !computationValue?.includes('#session'))),
  );

/** The names of answers in `own` that would replace others: those were changed elsewhere since the form was opened here. */
export function replacedBy(own: object, stored: Given, opened: Given, names: readonly string[]): string[] {
  const [here, there, before] = [own, stored ?? {}, opened ?? {}] as Answers[];
  // The backend takes care of finished missions itself.
  if (!stored || there['status'] === 'finished') return [];
  const isNews = (name: string): boolean =>
    SUGGESTED in before && isOpen(there[name]) ? false : !isSame(there[name], before[name]);
  return names.filter((name) => name in here && !isSame(here[name], there[name]) && isNews(name));
}

/** The questions whose answers were changed both here and elsewhere since the form was opened here. */
export function changedTwice(own: object, stored: Given, opened: Given, questions: readonly FormField[]): FormField[] {
  const replaced = new Set(replacedBy(own, stored, opened, namesOf(questions)));
  return questions.filter(
    ({ name }) => replaced.has(name) && !isSame((own as Answers)[name], (opened as Answers | null)?.[name]),
  );
}

/** The stored answers, from which later changes are told. To the given questions they stay as opened: somebody still has to choose. */
export const openedNow = <T extends Given>(stored: T, opened: Given, open: readonly FormField[]): T =>
  open.length ? { ...stored, ...Object.fromEntries(open.map(({ name }) => [name, (opened as Answers | null)?.[name]])) } : stored;

export const namesOf = (questions: readonly FormField[]): string[] => questions.map(({ name }) => name);

/** The reply to answers that were sent from here may have got lost. If they are stored, nobody else has changed them. */
export function withArrived<T extends Given>(opened: T, sent: Given, stored: Given): T {
  const arrived = Object.entries(sent ?? {}).filter(([name, answer]) => isSame(answer, (stored as Answers | null)?.[name]));
  return arrived.length ? ({ ...opened, ...Object.fromEntries(arrived) } as T) : opened;
}

/** Whether nothing was answered. A text that was typed and deleted again is no answer. */
const isOpen = (answer: unknown): boolean =>
  isEmptyValue(answer) || (isRecord(answer) && Object.values(withoutNotes(answer) as object).every(isEmptyValue));

export const isSame = (one: unknown, other: unknown): boolean =>
  (isOpen(one) && isOpen(other)) || isDeepEqual(withoutNotes(one), withoutNotes(other));

/** What the client notes of an answer is no change by the user. Of a chosen person, the backend keeps less than was sent. */
function withoutNotes(answer: unknown): unknown {
  if (!isRecord(answer)) return answer;
  const { fieldType, valueType: _, time: __, ...given } = answer;
  const { value } = given;
  return fieldType === FormFieldType.user ? { ...given, value: Array.isArray(value) ? value.map(idOf) : idOf(value) } : given;
}

const idOf = (person: unknown): unknown => (isRecord(person) ? person['_id'] : person);
