/** Scorings of the demo forms. */
import type { FormField as DesignedField, Scoring } from '@models/form-definition/definition';
import { computeScoringTotals, scorePairsToScoringEntry, scoringCategoryOf } from '@models/form-definition/scoring';
import { scoredFieldOf } from '@models/form-definition/scorings';
import type { FieldPlan } from './form-fields';

/** A scoring. `points` are given in the order of a choice's options, or for each star. */
export function scoringOf(settings: Scoring, fields: { field: FieldPlan; points: number[] }[]): Scoring {
  const scored = fields.map(({ field, points }) => ({ field: field as DesignedField, points }));
  const entries = scored.map(({ field, points }) => {
    const options = (field.values as string[] | undefined) ?? ['value'];
    const pairs = options.map((value, index) => ({ value, score: points[index] }));
    return scorePairsToScoringEntry({ fieldName: field.name, scoreValuePairs: pairs }, scoringCategoryOf(field));
  });
  const selectedFields = scored.map(({ field }) => scoredFieldOf(field));
  return computeScoringTotals(Object.assign({}, settings, { selectedFields }, ...entries) as Scoring);
}
