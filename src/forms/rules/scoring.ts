/** Computes the scores of a form's answers. A form can have several scorings. */
import { listOf } from '@helpers/conditions/choices';
import type { ConditionSession } from '@helpers/conditions/condition-list';
import { numberOf } from '@helpers/conditions/expression';
import { NOT_APPLICABLE, fieldHasValue, getFieldValue } from '@helpers/conditions/field-value';
import { isFieldVisible } from '@helpers/conditions/field-visibility';
import { FormFieldType } from '@helpers/field-types';
import { readSession } from '@helpers/host-bridge';
import type { FormDefinition, ScoredField, Scoring } from '@models/form-definition/definition';
import { fieldScoresOf, isNotApplicableScore, isOpenEnded, scoreKey, scoringCategoryOf } from '@models/form-definition/scoring';
import { withPrimary } from '@models/form-definition/scorings';
import type { FormField } from '@models/form-field';
import { ScoringCategory } from '@models/shared/field-catalogue';
import type { RulesPage } from './form-state';

export interface Score {
  value: number;
  /** The highest possible score. Null when it is not known. */
  total?: number | null;
  displayTotal?: number | null;
}

export interface ScoredMission {
  description?: Pick<FormDefinition, 'slides' | 'scoring'> | null;
  score?: object;
  extraScores?: object;
  validated?: boolean;
}

/** The answers by field name. If there is an entry for a field, it counts as answered, even when its value was removed again. */
export type ScoredAnswers = object;

export const hasScoring = (definition: Pick<FormDefinition, 'scoring'> | null | undefined): boolean =>
  Boolean(definition?.scoring?.length);

/** Stores the result of the primary scoring in the mission, and those of the others by their titles. */
export function calculateScoring(
  mission: ScoredMission,
  answers: ScoredAnswers,
  session: ConditionSession = readSession<ConditionSession>() ?? {},
): void {
  const { scoring, slides } = mission.description ?? {};
  const scorings = withPrimary(scoring);
  const primary = scorings.find(({ isActive }) => isActive);
  if (!primary) return;
  const isShown = fieldsShown(slides, answers, session);
  const score = scoreAnswers(primary, answers, isShown);
  mission.score = score;
  // With a lower score, managers decide whether the mission is validated.
  if (primary.minValue && score.value >= primary.minValue) mission.validated = true;
  const others = scorings.filter((scoring) => scoring !== primary);
  mission.extraScores = Object.fromEntries(
    others.map((scoring) => {
      const { value, displayTotal } = scoreAnswers(scoring, answers, isShown);
      return [scoring.title, { title: scoring.title, value, displayTotal }];
    }),
  );
}

/** Answers a function that tells whether a field is shown. Fields that the answers hide, or whose page they hide, have no score. */
function fieldsShown(slides: readonly RulesPage[] | undefined, answers: object, session: ConditionSession) {
  const isVisible = (item: RulesPage | FormField) => isFieldVisible(item, false, answers, answers, '.value', session);
  const places = new Map(
    (slides ?? []).flatMap((page) => (page.items ?? []).map((field) => [field.name, { field, page }] as const)),
  );
  const pages = new Map((slides ?? []).map((page) => [page, isVisible(page)]));
  const known = new Map<string, boolean>();
  return ({ name }: ScoredField): boolean => {
    const place = places.get(name);
    const isShown = known.get(name) ?? (!place || (Boolean(pages.get(place.page)) && isVisible(place.field)));
    known.set(name, isShown);
    return isShown;
  };
}

function scoreAnswers(scoring: Scoring, answers: ScoredAnswers, isShown: (field: ScoredField) => boolean): Score {
  let points = scoring.initialValue ?? 0;
  let total = typeof scoring.total === 'number' ? scoring.total + points : null;
  const parts = new Map<string, Part>();
  for (const field of scoring.selectedFields ?? []) {
    const key = `${field.type} ${field.name}`;
    const part = parts.get(key) ?? partOf(scoring, field, answers, isShown(field));
    parts.set(key, part);
    points += part.points;
    if (total !== null) total += part.total;
  }
  if (!scoring.isPercentage) return { value: rounded(points, 100), total, displayTotal: total };
  return { value: total ? rounded((points / total) * 100, 1) : 0, total, displayTotal: 100 };
}

/** What a field adds to the points, and to the highest possible score. */
interface Part {
  points: number;
  total: number;
}

function partOf(scoring: Scoring, field: ScoredField, answers: ScoredAnswers, isShown: boolean): Part {
  if (scoring.isPercentage && isOpenEnded(field)) return { points: 0, total: 0 };
  const score = isShown ? scoreOf(scoring, field, answers) : NOT_APPLICABLE;
  const counts = !isNotApplicableScore(score);
  const leavesTotal = !counts || (!Object.hasOwn(answers, field.name) && isOpen(scoring, field));
  const further = leavesTotal ? -1 : Math.max(0, numbersOf(field, answers).length - 1);
  return { points: counts ? score : 0, total: further * (fieldScoresOf(scoring, field.name)?.visible ?? 0) };
}

const rounded = (value: number, parts: number): number => Math.round(value * parts) / parts;

/**
 * Whether a field without an answer is left out of the total, so that an unfinished audit shows the score of what was
 * checked so far.
 */
function isOpen(scoring: Scoring, field: ScoredField): boolean {
  const category = scoringCategoryOf(field);
  const unanswered = fieldScoresOf(scoring, field.name)?.['novalue/false'];
  return category === ScoringCategory.numberRating || (category === ScoringCategory.presence && !unanswered);
}

/**
 * The numbers in an answer. Some questions can be answered several times. A range has two ends, of which only the lower one
 * counts.
 */
function numbersOf(field: ScoredField, answers: ScoredAnswers): number[] {
  if (scoringCategoryOf(field) !== ScoringCategory.numberRating) return [];
  const value = getFieldValue(field, answers, '.value');
  const given: unknown[] = Array.isArray(value) && field.type !== FormFieldType.range ? value : [value];
  return given.map(numberOf).filter((number) => !Number.isNaN(number));
}

/** The points of an answer. -1337 and its multiples mean that the answer does not count. */
function scoreOf(scoring: Scoring, field: ScoredField, answers: ScoredAnswers): number {
  const category = scoringCategoryOf(field);
  const value = getFieldValue(field, answers, '.value');
  if (value === NOT_APPLICABLE) return NOT_APPLICABLE;
  if (category === ScoringCategory.presence) {
    const scores = fieldScoresOf(scoring, field.name);
    const isGiven = value !== false && fieldHasValue(field, answers, '.value');
    return (isGiven ? scores?.['value/true'] : scores?.['novalue/false']) ?? 0;
  }
  if (category === ScoringCategory.numberRating) {
    const factor = Number(scoring[field.name] ?? 0);
    if (isNotApplicableScore(factor)) return factor;
    return numbersOf(field, answers).reduce((sum, answer) => sum + factor * answer, 0);
  }
  if (category === ScoringCategory.noScoring) return 0;
  const scores = listOf(value).map((option) => Number(scoring[scoreKey(field.name, option)] ?? 0));
  return scores.find(isNotApplicableScore) ?? scores.reduce((sum, score) => sum + score, 0);
}
