/**
 * Answers contain the words of their form, and so do charts and filters that refer to them. When the form is translated,
 * keys replace these words, and the words return when the translation is removed. The choices are still the same: this
 * file changes answers, charts and filters to the words or keys that the form contains now.
 */
import { getSlideFields } from '@helpers/conditions/field-value';
import type { AnswerWords } from '@helpers/conditions/session-placeholders';
import { mapTexts } from '@helpers/objects';
import type { FormDefinition, FormField } from './definition';
import { optionText, optionsOf, renamedOptions } from './options';
import { choicesIn } from './texts';

/** Gives the original text of the author for a key; other texts stay. */
type Written = (text: string) => string;

/** For the name of each question, a function that turns an answer into the form's present words. */
export type ChoicesNow = ReadonlyMap<string, (answer: string) => string>;

function asNow(
  texts: readonly string[],
  written: Written,
  former: readonly string[] = [],
  removed?: readonly string[],
): (text: string) => string {
  const current = new Set(texts);
  const byWords = new Map(texts.map((text) => [written(text), text] as const));
  const renamed = renamedOptions([...new Set(former.map(written))], [...byWords.keys()], removed);
  return (text) => {
    if (current.has(text)) return text;
    const word = written(text);
    return byWords.get(String(renamed.get(word) ?? word)) ?? text;
  };
}

/** The answer to another question as an answer to `field`: its choice with the same words if there is one, else the words that people read. */
export function answerFor(field: Partial<FormField>, answer: unknown, words: AnswerWords): unknown {
  if (Array.isArray(answer)) return answer.map((entry) => (typeof entry === 'string' ? answerFor(field, entry, words) : entry));
  if (typeof answer !== 'string') return answer;
  const { written, shown } = words;
  const says = (choice: string): boolean => written(choice) === written(answer) || shown(choice) === shown(answer);
  return optionsOf(field).map(optionText).find(says) ?? shown(answer);
}

/** `former` is the form before its choices were renamed; with it, renamed choices are recognised. */
export function choicesNow(
  { slides }: Pick<FormDefinition, 'slides'>,
  written: Written,
  former?: Pick<FormDefinition, 'slides'>,
): ChoicesNow {
  const before = new Map(getSlideFields<FormField>(former?.slides).map((field) => [field.name, choicesIn(field)]));
  return new Map(
    getSlideFields<FormField>(slides).flatMap((field) => {
      const choices = choicesIn(field);
      return choices.length ? [[field.name, asNow(choices, written, before.get(field.name), field.removedValues)] as const] : [];
    }),
  );
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Returns the same record if nothing has to change. What people have written themselves stays. */
export function answersAsNow<Answers extends object>(answers: Answers, choices: ChoicesNow): Answers {
  const changed = Object.entries(answers).flatMap(([name, answer]) => {
    const say = choices.get(name);
    if (!say) return [];
    const renewed = isRecord(answer) && 'value' in answer ? withValue(answer, say) : mapTexts(answer as unknown, say);
    return renewed === answer ? [] : [[name, renewed] as const];
  });
  return changed.length ? { ...answers, ...Object.fromEntries(changed) } : answers;
}

function withValue(answer: Record<string, unknown>, say: (text: string) => string): Record<string, unknown> {
  const value = mapTexts(answer['value'], say);
  return value === answer['value'] ? answer : { ...answer, value };
}

/** The same for a chart or a filter: changes all texts that stand together with the name of a question. */
export function mentionsAsNow<Holder>(holder: Holder, choices: ChoicesNow): Holder {
  if (typeof holder !== 'object' || holder === null || holder instanceof Date) return holder;
  const { name, fieldname, filterName, fieldfiltername = filterName } = holder as Partial<Record<string, unknown>>;
  // Conditions that somebody has put together have names of their own, and say what they compare: "clean.value".
  const say = choices.get(String(fieldname ?? name)) ?? choices.get(String(fieldfiltername).replace(/\..*/, ''));
  if (say) return mapTexts(holder, say);
  const members = Object.entries(holder).map(
    ([key, member]) => [key, mentionsAsNow(member as unknown, choices), member] as const,
  );
  if (members.every(([, after, before]) => after === before)) return holder;
  const renewed = members.map(([key, after]) => [key, after] as const);
  return (Array.isArray(holder) ? renewed.map(([, after]) => after) : Object.fromEntries(renewed)) as Holder;
}

/** The same for the titles of the form's scorings. */
export const titlesNow = ({ scoring }: Pick<FormDefinition, 'scoring'>, written: Written): ((title: string) => string) =>
  asNow(
    (scoring ?? []).flatMap(({ title }) => title ?? []),
    written,
  );

/** Scores are stored under the titles of their scorings: this renames them. */
export function scoresAsNow<Scored extends object>(record: Scored, say: (title: string) => string): Scored {
  const { extraScores } = record as { extraScores?: Record<string, object> | null };
  if (!extraScores || Object.keys(extraScores).every((title) => say(title) === title)) return record;
  const renewed = Object.entries(extraScores).map(([title, score]) => [say(title), { ...score, title: say(title) }] as const);
  return { ...record, extraScores: Object.fromEntries(renewed) };
}
