/**
 * The scores for answers. In a stored scoring, they are properties whose names combine a field's name with an option, so
 * that the score of an answer is found at once. Authors see pairs of an option and its score.
 */
import { NOT_APPLICABLE } from '@helpers/conditions/field-value';
import { isEmptyValue } from '@helpers/objects';
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '../form-field';
import { ScoringCategory, fieldCatalogue } from '../shared/field-catalogue';
import type { Scoring } from './definition';
import { optionText, optionsOf } from './options';

export interface ScorePair {
  /** The option. "value" stands for the points of a rating, "value/true" for any answer, "novalue/false" for a missing one. */
  value: string;
  score?: number | null;
}

export interface FormattedScoring {
  fieldName: string;
  scoreValuePairs: ScorePair[];
  maxScore?: number | null;
}

/** The value under the field's name followed by "value". */
export interface FieldScores {
  /** The highest possible score for the field. */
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

/** Such an answer counts neither for the score nor for the highest possible one. */
export const isNotApplicableScore = (score: unknown): boolean =>
  typeof score === 'number' && score < 0 && score % NOT_APPLICABLE === 0;

/** An answer as it stands in the names of scores: without its first dot, or without any dots. */
export function encodeScoringValue<T>(value: T, all = false): T | string {
  if (isEmptyValue(value) || typeof value === 'object') return value;
  return all ? String(value).replaceAll('.', '_') : String(value).replace('.', '_');
}

/** The name of the property that contains the score of an option. */
export function scoreKey(fieldName: string, option: unknown): string {
  const value = String(encodeScoringValue(optionText(option), true));
  return fieldName + (value === 'value' ? 'value_' : value);
}

/** The name of the property that contains the highest score of a field, and the scores for an answer and for none. */
export const fieldScoresKey = (fieldName: string): string => `${fieldName}value`;

export const fieldScoresOf = (scoring: Scoring, fieldName: string): FieldScores | undefined =>
  (scoring[fieldScoresKey(fieldName)] as FieldScores | null | undefined) ?? undefined;

/** The properties for the options of a field. The names of other fields may begin with the name of this one. */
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

/** All properties for a field, whatever type it had when it was scored. */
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

/** The properties that a scoring needs for one field. */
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

/** The properties that must be removed when a field is not scored any more. */
export const scoringKeysOfField = (formatted: FormattedScoring, category: ScoringCategory): string[] =>
  Object.keys(scorePairsToScoringEntry(formatted, category));

/** The highest score that an answer to the field can get. */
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

/** Ratings without a maximum have five stars; other numbers have no greatest value. */
export const greatestAnswerOf = ({ type, max }: Pick<FormField, 'type' | 'max'>): number | undefined =>
  max ?? (type === FormFieldType.starrating ? 5 : undefined);

/** Numbers without a greatest value have no highest score, so they can't count in a percentage. */
export const isOpenEnded = (field: Pick<FormField, 'type' | 'max' | 'multiple'>): boolean =>
  scoringCategoryOf(field) === numberRating && greatestAnswerOf(field) === undefined;

/** Calculates the highest score of each scored field, and their sum. */
export function computeScoringTotals(scoring: Scoring): Scoring {
  if (!scoring.selectedFields) return scoring;
  let total: number | null = 0;
  for (const field of scoring.selectedFields) {
    const category = scoringCategoryOf(field);
    const isStars = field.type === FormFieldType.starrating;
    const max = greatestAnswerOf(field);
    const { scoreValuePairs } = computeScoreValuePairs(scoring, field.name, category);
    let highest = scoreFromPairs(scoreValuePairs, category, max, optionsOf(field));
    // Ratings with buttons begin at 0.
    const points = scoring[field.name];
    if (isStars && field.useButtons && highest && typeof points === 'number') highest -= points;
    if (isChoiceCategory(category) || category === numberRating) {
      scoring[fieldScoresKey(field.name)] = isOpenEnded(field) ? {} : { visible: highest };
    }
    if (!isOpenEnded(field)) total = total === null ? null : total + highest;
    else if (!scoring.isPercentage) total = null;
  }
  scoring.percentageBasis = 0;
  scoring.total = total;
  return scoring;
}
