/** Formulas and lookups refer to other questions by their titles. This file changes them when a title changes. */
import { getSlideFields } from '@helpers/conditions/field-value';
import { mapTexts } from '@helpers/objects';
import { escapeRegExp } from '@helpers/text';
import type { FormField, FormSlide } from './definition';

type Slides = readonly FormSlide[] | undefined;

const NAMING = ['formula', 'computationValue', 'computationWhere'] as const;
/** Matches whole titles only, as a short one may be part of another word. */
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

/** `titles` leads from each former title to the present one, also where it has not changed. */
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
 * Updates everything for one changed title. While somebody types, the title is something else for a moment: when it is
 * empty, or equal to another question's title, nothing is updated and false is returned.
 */
export function renameTitle(slides: Slides, former = '', present = ''): boolean {
  // A title ends with a space until its next word is typed, and formulas have spaces behind titles, too.
  const [before, after] = [former.trim(), present.trim()];
  const titles = getSlideFields<FormField>(slides).map(({ title = '' }) => title.trim());
  // Formulas mean the first question with a title, and that one still has it.
  const first = titles.indexOf(before);
  if (first >= 0 && first < titles.indexOf(after)) return true;
  const isFree = after !== '' && titles.filter((title) => title === after).length === 1 && !isNamed(slides, after);
  if (isFree) followTitles(slides, new Map([...titles.map((title) => [title, title] as const), [before, after]]));
  return isFree;
}

/**
 * Formulas find questions by their titles, and mean the first one. Questions that were copied together with a formula about
 * them get free titles ("Price 2"), which the copied formula then names.
 */
export function giveOwnTitles(copies: readonly FormField[], slides: Slides): void {
  const own: Slides = [{ items: [...copies] }];
  const taken = new Set(
    getSlideFields<FormField>(slides).flatMap((field) => (copies.includes(field) ? [] : (field.title ?? ''))),
  );
  const titles = new Map<string, string>();
  for (const copy of copies) {
    const { title = '' } = copy;
    if (!title || !taken.has(title) || !isNamed(own, title)) continue;
    let number = 2;
    while (taken.has(`${title} ${number}`)) number++;
    copy.title = `${title} ${number}`;
    taken.add(copy.title);
    titles.set(title, titles.get(title) ?? copy.title);
  }
  followTitles(own, new Map([...copies.map(({ title = '' }) => [title, title] as const), ...titles]));
}
