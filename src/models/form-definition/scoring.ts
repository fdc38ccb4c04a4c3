/**
 * The scores of a form's answers. A scoring holds them flat, under keys that are made of a field's name and an option, so
 * that an answer finds its score at once; their author sees pairs of an option and its score.
 */
import { NOT_APPLICABLE } from '@design-system/foundation/helpers/conditions/field-value';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '../form-field';
import { ScoringCategory, fieldCatalogue } from '../shared/field-catalogue';
import type { Scoring } from './definition';
import { optionText, optionsOf } from './options';

export interface ScorePair {
  /** An option; "value" for the points of a rating, "value/true" and "novalue/false" for an answer and none. */
  value: string;
  score?: number | null;
}

export interface FormattedScoring {
  fieldName: string;
  scoreValuePairs: ScorePair[];
  maxScore?: number | null;
}

/** What stands under a field's name followed by "value". */
export interface FieldScores {
  /** The highest score of the field. */
  visible?: number | null;
  'value/true'?: number | null;
  'novalue/false'?: number | null;
}

const { singleChoice, multipleChoice, numberRating, presence, noScoring } = ScoringCategory;
const ANSWERED = 'value/true';
const UNANSWERED = 'novalue/false';

const categories = new Map(fieldCatalogue.map(({ type, scoringCategory }) => [type, scoringCategory]));

export function scoringCategoryOf({ type, multiple }: Pick<FormField, 'type' | 'multiple'>): ScoringCategory {
  const category = (type && categories.get(type)) || noScoring;
  return category === singleChoice && multiple ? multipleChoice : category;
}

export const isChoiceCategory = (category: ScoringCategory): boolean => category === singleChoice || category === multipleChoice;

/** Such an answer counts neither in a score nor in its total. */
export const isNotApplicableScore = (score: unknown): boolean =>
  typeof score === 'number' && score < 0 && score % NOT_APPLICABLE === 0;

/** The answer as scores know it: without its first dot, or without any. */
export function encodeScoringValue<T>(value: T, all = false): T | string {
  if (isEmptyValue(value) || typeof value === 'object') return value;
  return all ? String(value).replaceAll('.', '_') : String(value).replace('.', '_');
}

/** Where the score of an option stands. */
export function scoreKey(fieldName: string, option: unknown): string {
  const value = String(encodeScoringValue(optionText(option), true));
  return fieldName + (value === 'value' ? 'value_' : value);
}

/** Where the highest score of a field stands, and those of an answer and none. */
export const fieldScoresKey = (fieldName: string): string => `${fieldName}value`;

export const fieldScoresOf = (scoring: Scoring, fieldName: string): FieldScores | undefined =>
  (scoring[fieldScoresKey(fieldName)] as FieldScores | null | undefined) ?? undefined;

/** The keys of a field's options. Another field's name may begin with that of this one. */
function optionKeysOf(scoring: Scoring, fieldName: string): string[] {
  const others = (scoring.selectedFields ?? []).filter(({ name }) => name !== fieldName && name.startsWith(fieldName));
  return Object.keys(scoring).filter(
    (key) =>
      key.startsWith(fieldName) &&
      key !== fieldName &&
      key !== fieldScoresKey(fieldName) &&
      !others.some(({ name }) => key.startsWith(name)),
  );
}

/** All keys of a field, whatever its type was when it was scored. */
export const scoreKeysOf = (scoring: Scoring, fieldName: string): string[] => [
  ...optionKeysOf(scoring, fieldName),
  fieldName,
  fieldScoresKey(fieldName),
];

export function computeScoreValuePairs(scoring: Scoring, fieldName: string, category: ScoringCategory): FormattedScoring {
  const scores = category === noScoring ? undefined : fieldScoresOf(scoring, fieldName);
  return { fieldName, scoreValuePairs: pairsOf(scoring, fieldName, category, scores), maxScore: scores ? scores.visible : 0 };
}

function pairsOf(scoring: Scoring, fieldName: string, category: ScoringCategory, scores: FieldScores | undefined): ScorePair[] {
  if (category === presence) return scores ? [ANSWERED, UNANSWERED].map((value) => pairOf(value, scores)) : [];
  const isScore = (score: unknown): score is number => typeof score === 'number' && !Number.isNaN(score);
  if (category === numberRating) {
    const score = scoring[fieldName];
    return isScore(score) ? [{ value: 'value', score }] : [];
  }
  if (category === noScoring) return [];
  return optionKeysOf(scoring, fieldName).flatMap((key) => {
    const score = scoring[key];
    return isScore(score) ? [{ value: key.slice(fieldName.length), score }] : [];
  });
}

const pairOf = (value: string, scores: FieldScores): ScorePair => ({ value, score: scores[value as keyof FieldScores] });

/** The members that a scoring holds for one field. */
export function scorePairsToScoringEntry(
  { fieldName, scoreValuePairs, maxScore }: FormattedScoring,
  category: ScoringCategory,
): Record<string, unknown> {
  const key = fieldScoresKey(fieldName);
  if (isChoiceCategory(category)) {
    const scores = scoreValuePairs.map(({ value, score }) => [scoreKey(fieldName, value), score]);
    return { ...Object.fromEntries(scores), [key]: { visible: maxScore } };
  }
  if (category === presence) {
    return { [key]: { ...Object.fromEntries(scoreValuePairs.map(({ value, score }) => [value, score])), visible: maxScore } };
  }
  return category === numberRating ? { [fieldName]: scoreValuePairs[0]?.score, [key]: { visible: maxScore } } : {};
}

/** What goes when a field is scored no more. */
export const scoringKeysOfField = (formatted: FormattedScoring, category: ScoringCategory): string[] =>
  Object.keys(scorePairsToScoringEntry(formatted, category));

/** The highest score that a field can get. */
export function scoreFromPairs(
  pairs: readonly ScorePair[],
  category: ScoringCategory,
  max?: number | null,
  options: readonly unknown[] = [],
): number {
  const keys = new Set(options.map((option) => scoreKey('', option)));
  const isOffered = ({ value }: ScorePair) => !isChoiceCategory(category) || keys.has(scoreKey('', value));
  const scores = pairs
    .filter((pair) => isOffered(pair) && typeof pair.score === 'number' && !isNotApplicableScore(pair.score))
    .map(({ score }) => score as number)
    .filter((score) => !Number.isNaN(score));
  if (category === multipleChoice) return scores.filter((score) => score > -1).reduce((sum, score) => sum + score, 0);
  const factor = category === numberRating && max ? max : 1;
  return Math.max(0, ...scores.map((score) => score * factor));
}

/** Ratings without an end have five stars; other numbers have none. */
export const greatestAnswerOf = ({ type, max }: Pick<FormField, 'type' | 'max'>): number | undefined =>
  max ?? (type === FormFieldType.starrating ? 5 : undefined);

/** Works out the highest scores of all scored fields and their sum. */
export function computeScoringTotals(scoring: Scoring): Scoring {
  if (!scoring.selectedFields) return scoring;
  let total: number | null = 0;
  for (const field of scoring.selectedFields) {
    const category = scoringCategoryOf(field);
    const isStars = field.type === FormFieldType.starrating;
    const max = greatestAnswerOf(field);
    const { scoreValuePairs } = computeScoreValuePairs(scoring, field.name, category);
    let highest = scoreFromPairs(scoreValuePairs, category, max, optionsOf(field));
    // Its buttons begin at 0.
    const points = scoring[field.name];
    if (isStars && field.useButtons && highest && typeof points === 'number') highest -= points;
    const isOpenEnded = category === numberRating && max === undefined;
    if (isChoiceCategory(category) || category === numberRating) {
      scoring[fieldScoresKey(field.name)] = isOpenEnded ? {} : { visible: highest };
    }
    total = total === null || (isOpenEnded && !scoring.isPercentage) ? null : total + highest;
  }
  scoring.percentageBasis = 0;
  scoring.total = total;
  return scoring;
}
