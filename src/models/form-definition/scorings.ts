/** The list of a form's scorings: updates them when fields and options change, creates them for many fields at once, and stores them. */
import { getSlideFields } from '@helpers/conditions/field-value';
import { deepCopy, isDeepEqual } from '@helpers/objects';
import type { FormField } from '../form-field';
import type { FormSlide, ScoredField, Scoring } from './definition';
import { optionText, optionsOf, type RenamedOptions } from './options';
import {
  computeScoringTotals,
  greatestAnswerOf,
  isChoiceCategory,
  scoreFromPairs,
  scoreKey,
  scoreKeysOf,
  scorePairsToScoringEntry,
  scoringCategoryOf,
  type ScorePair,
} from './scoring';

/** The part of a field that a scoring stores. */
export const scoredFieldOf = ({ name, type, max, multiple, useButtons, ...field }: FormField): ScoredField => ({
  name,
  type,
  ...(max !== undefined && { max }),
  ...(multiple !== undefined && { multiple }),
  ...(useButtons !== undefined && { useButtons }),
  values: deepCopy(optionsOf({ type, ...field })) as ScoredField['values'],
});

/**
 * Updates the fields in all scorings, and removes deleted ones, so that the highest possible score belongs to the
 * questions that people see. Scores of options stay, as options may come back.
 */
export function alignScorings(scorings: Scoring[], slides: readonly FormSlide[]): Scoring[] {
  const fields = new Map(getSlideFields(slides).map((field) => [field.name, field]));
  for (const scoring of scorings) {
    const before = scoring.selectedFields ?? [];
    for (const { name } of before.filter((scored) => !fields.has(scored.name))) removeField(scoring, name);
    const selectedFields = (scoring.selectedFields ?? []).map(({ name }) => scoredFieldOf(fields.get(name) as FormField));
    if (isDeepEqual(selectedFields, before)) continue;
    scoring.selectedFields = selectedFields;
    computeScoringTotals(scoring);
  }
  return scorings;
}

/** Marks exactly one scoring as the main one: the first that the author has marked, or else the first of all. */
export function withPrimary<S extends Pick<Scoring, 'isActive'>>(scorings?: readonly S[] | null): S[] {
  const primary = scorings?.find(({ isActive }) => isActive) ?? scorings?.[0];
  return (scorings ?? []).map((scoring) => ({ ...scoring, isActive: scoring === primary }));
}

/** Removes a field from the given scoring, which is changed. */
export function removeField(scoring: Scoring, fieldName: string): Scoring {
  if (!scoring.selectedFields?.some(({ name }) => name === fieldName)) return scoring;
  for (const key of scoreKeysOf(scoring, fieldName)) delete scoring[key];
  scoring.selectedFields = scoring.selectedFields.filter(({ name }) => name !== fieldName);
  return scoring;
}

/** Marks each field that has a scoring. */
export function markScoredFields(slides: readonly FormSlide[], scorings: readonly Scoring[]): void {
  const scored = new Set(scorings.flatMap(({ selectedFields }) => selectedFields ?? []).map(({ name }) => name));
  for (const field of getSlideFields(slides)) field.hasScoring = scored.has(field.name);
}

/** Finds the scoring that the form creator shows: the selected one, or else the first. */
export function splitScorings(scorings: Scoring[]): {
  scoring: Scoring[];
  selectedScoring?: Scoring;
  selectedScoringIndex: number;
} {
  const found = scorings.findIndex(({ isSelected }) => isSelected);
  const selectedScoringIndex = found === -1 && scorings.length ? 0 : found;
  const selectedScoring = scorings[selectedScoringIndex] as Scoring | undefined;
  if (selectedScoring) selectedScoring.isSelected = true;
  return { scoring: scorings, selectedScoring, selectedScoringIndex };
}

/** Results are stored under the title of their scoring, so a title that is used already gets a number. */
export function freeTitle(title = '', others: readonly Scoring[] = []): string {
  const titles = new Set(others.map((scoring) => scoring.title));
  let free = title;
  for (let number = 2; titles.has(free); number++) free = `${title} ${number}`;
  return free;
}

/** Adds a scoring at the end and selects it. */
export function placeNewScoring(scorings: readonly Scoring[], added: Scoring): [Scoring[], Scoring] {
  const placed = { ...added, title: freeTitle(added.title, scorings), isSelected: true };
  return [[...scorings.map((scoring) => ({ ...scoring, isSelected: false })), placed], placed];
}

export const scoringStorageForm = (scorings: readonly Scoring[]): Scoring[] =>
  scorings.map(({ isSelected: _isSelected, ...scoring }) => deepCopy(scoring));

/** Moves scores to the renamed options. If an option has a score under its new name already, that one stays. */
export function renameScores(scorings: readonly Scoring[], renames: ReadonlyMap<string, RenamedOptions>): Scoring[] {
  const keys = new Map(
    Array.from(renames, ([name, options]) =>
      Array.from(options, ([before, after]) => [scoreKey(name, before), scoreKey(name, after)] as const),
    ).flat(),
  );
  return scorings.map((scoring) => {
    const isTaken = (key: string) => Object.hasOwn(scoring, key) && !keys.has(key);
    const members = Object.entries(scoring).map(([key, value]) => {
      const renamed = keys.get(key);
      return [renamed === undefined || isTaken(renamed) ? key : renamed, value] as const;
    });
    return Object.fromEntries(members);
  });
}

/** Keeps the scores for the former texts of choices, as earlier answers still contain these texts. */
export function withFormerScores(scorings: readonly Scoring[] = [], before: readonly Scoring[] = []): Scoring[] {
  return scorings.map((scoring) => {
    const former = before.find(({ title }) => title === scoring.title) ?? {};
    const choices = (scoring.selectedFields ?? []).filter((field) => isChoiceCategory(scoringCategoryOf(field)));
    const keys = choices.flatMap(({ name }) => scoreKeysOf(former, name)).filter((key) => Object.hasOwn(former, key));
    return { ...Object.fromEntries(keys.map((key) => [key, former[key]])), ...scoring };
  });
}

const sameText = (a: unknown, b: unknown): boolean => optionText(a).trim() === optionText(b).trim();

/** Scores many fields at once, by the texts of their options. The highest scores of choices are calculated later, with the totals. */
export function scoringFromQuickSetup(fields: readonly FormField[], pairs: readonly ScorePair[]): Record<string, unknown> {
  const entries = fields.map((field) => {
    const category = scoringCategoryOf(field);
    const own = pairs.flatMap(({ value, score }) => {
      const option = optionsOf(field).find((candidate) => sameText(candidate, value));
      return option === undefined ? [] : [{ value: optionText(option), score }];
    });
    const formatted = {
      fieldName: field.name,
      scoreValuePairs: own,
      maxScore: scoreFromPairs(own, category, greatestAnswerOf(field)),
    };
    return scorePairsToScoringEntry(formatted, category);
  });
  return Object.assign({}, ...entries) as Record<string, unknown>;
}

/** The fields on the chosen pages that have one of these options: those without a score, and all of them. */
export function fieldsWithMatchingValues(
  slides: readonly FormSlide[],
  chosen: readonly number[],
  pairs: readonly ScorePair[],
  selectedFields: readonly ScoredField[] = [],
): [added: FormField[], all: FormField[]] {
  const scored = new Set(selectedFields.map(({ name }) => name));
  // A switch or slider may still have the options of the dropdown that it was before.
  const choices = getSlideFields(slides.filter((_, index) => chosen.includes(index))).filter((field) =>
    isChoiceCategory(scoringCategoryOf(field)),
  );
  const all = choices.filter((field) => optionsOf(field).some((option) => pairs.some(({ value }) => sameText(option, value))));
  return [all.filter(({ name }) => !scored.has(name)), all];
}
