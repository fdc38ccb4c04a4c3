/**
 * Answers repeat the words of their form, and so do the charts and filters that name them. When the form is translated, keys take
 * the places of its words, and the words come back when it is so no longer. What was chosen is the same all the time: it is
 * said as the form says it now.
 */
import { getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import { mapTexts } from '@design-system/foundation/helpers/objects';
import type { FormDefinition, FormField } from './definition';
import { choicesIn } from './texts';

/** A text as its author has written it, where a key stands for it. */
type Written = (text: string) => string;

/** By the names of the questions: how the form says what an answer says. */
export type ChoicesNow = ReadonlyMap<string, (answer: string) => string>;

/** A text that stands new in the place of one that is gone is that one, called otherwise. */
function asNow(texts: readonly string[], written: Written, former: readonly string[] = []): (text: string) => string {
  const current = new Set(texts);
  const [before, words] = [new Set(former.map(written)), new Set(texts.map(written))];
  const renamed = [...before].flatMap((word, at) => {
    const text = texts.at(at);
    return text === undefined || words.has(word) || before.has(written(text)) ? [] : [[word, text] as const];
  });
  const byWords = new Map([...renamed, ...texts.map((text) => [written(text), text] as const)]);
  return (text) => (current.has(text) ? text : (byWords.get(written(text)) ?? text));
}

/** `former` is the form before its choices were called otherwise, where what was chosen follows them. */
export function choicesNow(
  { slides }: Pick<FormDefinition, 'slides'>,
  written: Written,
  former?: Pick<FormDefinition, 'slides'>,
): ChoicesNow {
  const before = new Map(getSlideFields<FormField>(former?.slides).map((field) => [field.name, choicesIn(field)]));
  return new Map(
    getSlideFields<FormField>(slides).flatMap((field) => {
      const choices = choicesIn(field);
      return choices.length ? [[field.name, asNow(choices, written, before.get(field.name))] as const] : [];
    }),
  );
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The same record when all of them say it already. What people have written beside an answer is theirs. */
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

/** The same for a chart or a filter: whatever stands in there together with the name of a question. */
export function mentionsAsNow<Holder>(holder: Holder, choices: ChoicesNow): Holder {
  if (typeof holder !== 'object' || holder === null || holder instanceof Date) return holder;
  const { name, fieldname } = holder as { name?: unknown; fieldname?: unknown };
  const say = choices.get(String(fieldname ?? name));
  if (say) return mapTexts(holder, say);
  const members = Object.entries(holder).map(
    ([key, member]) => [key, mentionsAsNow(member as unknown, choices), member] as const,
  );
  if (members.every(([, after, before]) => after === before)) return holder;
  const renewed = members.map(([key, after]) => [key, after] as const);
  return (Array.isArray(holder) ? renewed.map(([, after]) => after) : Object.fromEntries(renewed)) as Holder;
}

/** The titles of its scorings in the same way. */
export const titlesNow = ({ scoring }: Pick<FormDefinition, 'scoring'>, written: Written): ((title: string) => string) =>
  asNow(
    (scoring ?? []).flatMap(({ title }) => title ?? []),
    written,
  );

/** Scores are kept under the titles of their scorings. */
export function scoresAsNow<Scored extends object>(record: Scored, say: (title: string) => string): Scored {
  const { extraScores } = record as { extraScores?: Record<string, object> | null };
  if (!extraScores || Object.keys(extraScores).every((title) => say(title) === title)) return record;
  const renewed = Object.entries(extraScores).map(([title, score]) => [say(title), { ...score, title: say(title) }] as const);
  return { ...record, extraScores: Object.fromEntries(renewed) };
}
