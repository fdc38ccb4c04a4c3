/** The charts of a campaign's summary. */
import type { DateRangeValue } from '@helpers/date-filters';
import { dateDifference } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import {
  getDashboardMissionType,
  getMissionFinishedChartDefinition,
  getMissionMapDefinition,
} from '@kpis/definitions/campaign-charts';
import { during } from '@kpis/definitions/during';
import type { ChartDefinition, KpiFormValues } from '@kpis/kpi-type';
import type { Scoring } from '@models/form-definition/definition';
import { withPrimary } from '@models/form-definition/scorings';
import type { MissionDescription } from '@models/mission-description.model';

export type Period = DateRangeValue | undefined;

/** The scale of the charts by the campaign's age in days: a young campaign has days to show, an old one months. */
const TIMES = [
  { until: 10, amount: 1, timescale: 'week' },
  { until: 45, amount: 4, timescale: 'week' },
];
const YEAR = { amount: 1, timescale: 'year' };

/** The fields of a campaign that its charts need. */
export type Charted = Pick<MissionDescription, '_id' | '_ect' | 'title' | 'type' | 'scoring'>;

export const chartedOf = ({ _id, _ect, title, type, scoring }: MissionDescription): Charted => ({
  _id,
  _ect,
  title,
  type,
  scoring,
});

export interface CampaignCharts {
  completion: ChartDefinition;
  compliance: ChartDefinition;
  map: ChartDefinition;
  /** The score that counts, then the others. */
  scores: ChartDefinition[];
}

export function chartsOf(campaign: Charted, period: Period): CampaignCharts {
  const age = dateDifference(new Date(), campaign._ect ?? new Date(), 'day');
  const { amount, timescale } = TIMES.find(({ until }) => age < until) ?? YEAR;
  const finished = getMissionFinishedChartDefinition(campaign, { amount, timescale, type: 'column', showTimeSlider: true });
  const title = translateKey('JUDGEDOVERTIME');
  const scores = withPrimary(campaign.scoring).toSorted((a, b) => Number(b.isActive) - Number(a.isActive));
  return {
    completion: during(finished, period),
    compliance: during(
      {
        ...finished,
        _id: `CampaignsTemporalValidationKpi-${campaign._id}`,
        title,
        kpiType: 'CampaignsTemporalValidationKpi',
        kpiFormValues: { ...finished.kpiFormValues, title },
      },
      period,
    ),
    map: during(getMissionMapDefinition(campaign), period),
    scores: scores.map((score) =>
      during(getScoreChartDefinition(campaign, score, score.isActive ? undefined : score.title), period),
    ),
  };
}

/** The average of one score over time. */
export function getScoreChartDefinition(
  { _id, title: name, scoring }: Charted,
  score: Scoring,
  title = translateKey('SCORINGEVOLUTION'),
  description = translateKey('SCORINGEVOLUTIONTOOLTIP'),
): ChartDefinition {
  const own = ({ title: of, isActive }: Scoring): Scoring => ({ title: of, isActive });
  return {
    _id: `score-${_id}-${score.title}`,
    title,
    description,
    kpi: true,
    kpiType: 'MissionDatasKpi',
    collectionName: 'missions',
    showAs: 'chart',
    type: 'areaspline',
    showValues: true,
    showLegend: false,
    legendValue: 'avg',
    stacked: 'normal',
    palette: 'palette0',
    colorByPoint: false,
    groupByDate: true,
    groupByCampaign: true,
    showDelta: true,
    kpiFormValues: {
      title,
      description,
      kpiType: 'MissionDatasKpi',
      ignoreRejected: true,
      accumulator: 'avg',
      showAs: 'chart',
      showLegend: false,
      showValues: true,
      stacked: 'normal',
      chartType: 'areaspline',
      groupBy: 'DATE',
      showDelta: true,
      groupByDate: true,
      numberPrecision: 0,
      groupBySlider: 'year',
      customDateGrouping: 'month',
      missionscores: { selectedDescription: { _id, title: name, scoring: (scoring ?? []).map(own) }, scores: own(score) },
    },
  };
}

/** The campaign's stores, counted by whether they have answered, or by how their latest mission was judged. */
export function storeStates(campaign: Charted, kpiType: string, period: Period): ChartDefinition {
  const kpiFormValues: KpiFormValues = {
    kpiType,
    groupBy: 'GLOBAL',
    campaigns: [{ _id: campaign._id }],
    missionType: getDashboardMissionType(campaign),
    dates: period,
    // A list of these stores opens, and has no closed ones.
    isOfOpenStores: true,
  };
  // Without an id the figures are not kept, so they are counted again each time.
  return { title: '', kpi: true, kpiType, kpiFormValues };
}
