/** Formulas, and what is looked up for an answer, name other questions by their titles, and follow them. */
import { getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import { mapTexts } from '@design-system/foundation/helpers/objects';
import { escapeRegExp } from '@design-system/foundation/helpers/text';
import type { FormField, FormSlide } from './definition';

type Slides = readonly FormSlide[] | undefined;

const NAMING = ['formula', 'computationValue', 'computationWhere'] as const;
/** A short title may be part of other words. */
const wordsOf = (titles: readonly string[]): RegExp =>
  new RegExp(titles.map((title) => `(?<![\\p{L}\\p{N}_])${escapeRegExp(title)}(?![\\p{L}\\p{N}_])`).join('|'), 'gu');

interface DatasetFilters {
  advancedFilters?: ({ values?: unknown }[] | null)[] | null;
}

function changeNaming(slides: Slides, change: (text: string) => string): void {
  for (const field of getSlideFields<FormField>(slides)) {
    const members = field as unknown as Record<string, unknown>;
    for (const name of NAMING) if (members[name]) members[name] = mapTexts(members[name], change);
    for (const filter of ((field.datasetFilters ?? {}) as DatasetFilters).advancedFilters?.flat() ?? [])
      if (filter?.values) filter.values = mapTexts(filter.values, change);
  }
}

/** `titles`: what each title is now, also where it stays. */
export function followTitles(slides: Slides, titles: ReadonlyMap<string, string>): void {
  const named = [...titles.keys()].filter(Boolean).sort((a, b) => b.length - a.length);
  if (named.every((title) => titles.get(title) === title)) return;
  const words = wordsOf(named);
  changeNaming(slides, (text) => text.replace(words, (title) => titles.get(title) ?? title));
}

function isNamed(slides: Slides, title: string): boolean {
  let isFound = false;
  changeNaming(slides, (text) => {
    isFound ||= wordsOf([title]).test(text);
    return text;
  });
  return isFound;
}

/**
 * One title was changed. Whoever types passes through other words: one that says nothing, or something else already, is not
 * followed, and the answer is false.
 */
export function renameTitle(slides: Slides, before = '', after = ''): boolean {
  const titles = getSlideFields<FormField>(slides).map(({ title = '' }) => title);
  const isFree = after.trim() !== '' && titles.filter((title) => title === after).length === 1 && !isNamed(slides, after);
  if (isFree) followTitles(slides, new Map([...titles.map((title) => [title, title] as const), [before, after]]));
  return isFree;
}
