/** The scores of a mission: one for each scoring of its campaign. */
import type { Scoring } from '@models/form-definition/definition';
import { getAuditScoreChartDefinition } from '@kpis/definitions/audit-charts';
import { withPrimary } from '@models/form-definition/scorings';
import type { Mission } from '@models/mission.model';
import type { ScoreEntry } from './elements/zux-mission-score';

type Stored = { value?: number; displayTotal?: number | null; total?: number | null };

/** The scorings without values. The values come from this mission or an earlier one. */
export function scoreEntriesOf(scorings: readonly Scoring[] | null | undefined, liveOnly = false): ScoreEntry[] {
  return withPrimary(scorings)
    .filter(({ isLive }) => isLive || !liveOnly)
    .map(({ title, description, isActive, isLive, isPercentage, minValue, percentageBasis }) => ({
      score: { title, description, isActive, isLive, isPercentage, minValue, percentageBasis },
    }));
}

/** Adds what the mission has scored. A scoring that the campaign has got later has no value. */
export function withValues(entries: ScoreEntry[], { score, extraScores }: Pick<Mission, 'score' | 'extraScores'>): ScoreEntry[] {
  return entries.map((entry) => {
    const { isActive, title = '' } = entry.score;
    const found = ((isActive && score) || extraScores?.[title]) as Stored | undefined;
    const { value, displayTotal } = found ?? {};
    return { ...entry, score: { ...entry.score, value, total: displayTotal } };
  });
}

/** The score of a mission whose campaign has no scorings any more. */
export function scoresOf({ score }: Mission): ScoreEntry[] {
  const { value, isPercentage, displayTotal: total } = (score ?? {}) as Stored & { isPercentage?: boolean };
  return typeof value === 'number' ? [{ score: { value, isPercentage, total, isActive: true } }] : [];
}

/** Adds a chart of the store's scores over the year. */
export function withCharts(entries: ScoreEntry[], { description, descriptionRef, locationRef, title }: Mission): ScoreEntry[] {
  if (!descriptionRef || !locationRef) return entries;
  const { scoring } = (description ?? {}) as { scoring?: Scoring[] };
  const missiondescription = { _id: descriptionRef, title: description?.title ?? title, scoring };
  return entries.map(({ score }) => ({
    score,
    chart: getAuditScoreChartDefinition({ missiondescription, locationId: locationRef, score }),
  }));
}
