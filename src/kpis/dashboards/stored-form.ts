/** Prepares dashboards for storing. Of the records that were chosen in forms, only the necessary fields are kept. */
import { deepCopy } from '@helpers/objects';
import type { DashboardTab } from '@models/dashboard.model';
import type { ChartDefinition, KpiFormValues } from '../kpi-type';

type Part = Record<string, unknown>;

const SCORE = ['title', 'isActive', 'isPercentage', 'percentageBasis', 'isLive'];

/**
 * A missing record gives an empty object, and names that the record lacks are not added. The
 * record itself stays as it is.
 */
const cut = (record: unknown, names: readonly string[]): Part =>
  Object.fromEntries(Object.entries((record ?? {}) as Part).filter(([name]) => names.includes(name)));

/**
 * Scores are lists of records themselves, so each is cut as well. If `scoring` is not a list, it
 * is left out entirely.
 */
function campaign(record: unknown): Part {
  const { scoring, ...named } = cut(record, ['_id', 'title', 'scoring']);
  return { ...named, ...(Array.isArray(scoring) && { scoring: scoring.map((score) => cut(score, SCORE)) }) };
}

/**
 * Changes the given definition and returns the same object, so callers that still show the chart
 * have to pass a copy. Stages that are already a text are not encoded twice.
 */
export function encodeChart(definition: ChartDefinition): ChartDefinition {
  const { aggregateOptions, kpiFormValues: values } = definition;
  if (Array.isArray(aggregateOptions)) definition.aggregateOptions = JSON.stringify(aggregateOptions);
  if (values) encodeValues(values);
  return definition;
}

/**
 * Also works in place, but replaces the nested objects instead of changing them. Values that the
 * form does not contain are not added.
 */
function encodeValues(values: KpiFormValues): KpiFormValues {
  if (values.campaigns) values.campaigns = values.campaigns.map(campaign) as typeof values.campaigns;
  const fields = values['missionfields'] as Part | undefined;
  if (fields?.['selectedDescription']) {
    values['missionfields'] = { ...fields, selectedDescription: cut(fields['selectedDescription'], ['_id', 'title', 'type']) };
  }
  const scores = values['missionscores'] as Part | undefined;
  if (scores) {
    // The choice may be one score or a list. Of a list, only the first is stored, and as a single
    // record: `[a, b]` becomes `a`. An empty list gives `undefined`, and then `scores` stays as it
    // was.
    const [score] = [scores['scores']].flat();
    const selectedDescription = scores['selectedDescription'] && campaign(scores['selectedDescription']);
    values['missionscores'] = { ...scores, selectedDescription, ...(score !== undefined && { scores: cut(score, SCORE) }) };
  }
  return values;
}

/** Changes a copy, as the visible charts still need the complete records. */
export const encodeTabs = (tabs: readonly DashboardTab[]): DashboardTab[] =>
  deepCopy(tabs as DashboardTab[]).map((tab) => ({
    ...tab,
    items: (tab.items ?? []).map((item) => ({
      ...item,
      definition: encodeChart(item.definition),
      ...(item.unfiltered && { unfiltered: encodeValues(item.unfiltered as KpiFormValues) }),
    })),
  }));
