/** Ready-made charts of one campaign. */
import type { ChartType } from '@design-system/charts/chart-options';
import type { DateRangeValue } from '@helpers/date-filters';
import { isOneOf } from '@helpers/conditions/field-kinds';
import { FormFieldType } from '@helpers/field-types';
import { translateKey } from '@helpers/texts';
import type { Scoring } from '@models/form-definition/definition';
import type { FormField } from '@models/form-field';
import type { ChartDefinition, KpiFormValues, TimeTab } from '../kpi-type';
import { TIME_TABS } from '../pipelines/date-buckets';

/** The data of a campaign that charts need. */
export interface ChartedCampaign {
  _id: string;
  title?: string;
  type?: string;
  /**
   * Null and undefined are both allowed. The average score chart then lists just the score it was
   * asked for.
   */
  scoring?: Scoring[] | null;
}

/** The type that the missions of a campaign have. */
export const getDashboardMissionType = ({ type }: { type?: string }): string | undefined =>
  ({ process: 'service', pollfeed: 'poll' })[type ?? ''] ?? type;

/**
 * Shared by the charts on visit frequency and correlation. The other charts over six months use
 * `overHalfAYear`, which sets a tab and no dates.
 */
const HALF_A_YEAR = { amount: 6, timescale: 'month' };

const dynamic = (amount: number, timescale: string): DateRangeValue => ({ mode: 'dynamic', amount, timescale, notsliding: true });

/** The id is always the same for the same kind of chart and campaign, so that kept rows are found without a network. */
function chartOf(campaign: ChartedCampaign, kpiType: string, title: string, values: KpiFormValues): ChartDefinition {
  // Renamed, since `title` is already the text key passed in. The campaign's name goes into
  // `campaigns`, while the translated key becomes the chart's title.
  const { _id, title: name } = campaign;
  const shown = translateKey(title);
  // A `process` campaign asks for `service` missions and a `pollfeed` one for `poll`. Other types
  // are passed on unchanged, and a missing one stays undefined.
  const missionType = getDashboardMissionType(campaign);
  // `values` is spread last, so a caller can replace any of the form values before it, even with
  // undefined. The outer `title` and `kpiType` aren't affected by that.
  return {
    _id: `${kpiType}-${_id}`,
    title: shown,
    kpi: true,
    kpiType,
    kpiFormValues: { title: shown, kpiType, campaigns: [{ _id, title: name }], missionType, ...values },
  };
}

/** The states of the campaign's missions, grouped by the type of their stores. */
const progressOf = (campaign: ChartedCampaign, kpiType: string, title: string): ChartDefinition =>
  chartOf(campaign, kpiType, title, { groupBy: 'LOCATIONTYPE', showValues: true, showLegend: true, stacked: 'normal' });

/**
 * The three progress charts differ just in kind and title. As the kind is part of the id, they can
 * stand side by side for the same campaign.
 */
export const getCampaignProgressChartDefinition = (campaign: ChartedCampaign): ChartDefinition =>
  progressOf(campaign, 'CampaignsProgressKpi', 'KPICAMPAIGNSPROGRESS');
export const getCampaignValidationProgressChartDefinition = (campaign: ChartedCampaign): ChartDefinition =>
  progressOf(campaign, 'CampaignsValidationProgressKpi', 'KPICAMPAIGNSVALIDATIONPROGRESS');
export const getCampaignConformityProgressChartDefinition = (campaign: ChartedCampaign): ChartDefinition =>
  progressOf(campaign, 'CampaignsConformityProgressKpi', 'KPICAMPAIGNSCONFORMITYPROGRESS');

export interface FinishedOptions {
  /**
   * Counted in units of `timescale`: 6 with `month` is half a year. The defaults are set by the
   * functions that take these options, and they differ: one week for finished missions, one year
   * for payments.
   */
  amount?: number;
  timescale?: string;
  type?: ChartType;
  /** Whether the user can choose another period. */
  showTimeSlider?: boolean;
}

/** The tab for the same period. Without it, the chart would start with another one. */
const tabOf = (amount: number, timescale: string): TimeTab | null =>
  (Object.keys(TIME_TABS) as TimeTab[]).find(
    (tab) => TIME_TABS[tab].amount === amount && TIME_TABS[tab].timescale === timescale,
  ) ?? null;

/** How many missions were finished, over time. */
export function getMissionFinishedChartDefinition(
  campaign: ChartedCampaign,
  { amount = 1, timescale = 'week', type, showTimeSlider = false }: FinishedOptions = {},
): ChartDefinition {
  // Long periods get one point a month, short ones one a day. Six months or a year are grouped by
  // month, while a single month, like any number of weeks, keeps its days.
  const isLong = timescale === 'year' || (timescale === 'month' && amount > 1);
  // With the slider, the period is given twice: as `dates` and as the matching tab. `tabOf` needs
  // both amount and unit to match, so a period without such a tab leaves `groupBySlider` null, as
  // does a hidden slider.
  return chartOf(campaign, 'CampaignsTemporalProgressKpi', 'KPICAMPAIGNSTEMPORALPROGRESS', {
    groupBy: 'GLOBAL',
    showValues: true,
    showLegend: false,
    chartType: type,
    showAs: 'chart',
    locked: true,
    showTimeSlider,
    groupBySlider: showTimeSlider ? tabOf(amount, timescale) : null,
    customDateGrouping: isLong ? 'month' : 'day',
    dates: dynamic(amount, timescale),
  });
}

export const getCampaignsFreqencyPOSKpiChartDefinition = (campaign: ChartedCampaign): ChartDefinition =>
  chartOf(campaign, 'CampaignsFreqencyPOSKpi', 'KPICAMPAIGNSFREQENCYPOS', {
    groupBy: 'GLOBAL',
    showValues: true,
    showLegend: false,
    dates: dynamic(HALF_A_YEAR.amount, HALF_A_YEAR.timescale),
  });

/**
 * Spread into the learning curve and the average score, so that both start with the same tab and
 * are grouped by month. It sets no `dates`; the period comes from the tab.
 */
const overHalfAYear: KpiFormValues = { groupBySlider: '6months', customDateGrouping: 'month', showLegend: false };

/** The share of judged missions that were validated, over time. */
export const getCampaignsTemporalLearningCurveKpiChartDefinition = (campaign: ChartedCampaign): ChartDefinition =>
  chartOf(campaign, 'CampaignsTemporalLearningCurveKpi', 'KPICAMPAIGNSLEARNINGCURVE', {
    groupBy: 'GLOBAL',
    showValues: true,
    locked: true,
    ...overHalfAYear,
  });

/**
 * Averages one score by month. It builds on `chartOf`, but names the campaign in
 * `missionscores.selectedDescription` and not in `campaigns`.
 */
export function getCampaignsAverageScoreKpiChartDefinition(campaign: ChartedCampaign, score: Scoring): ChartDefinition {
  // Keeps just the title and the active state, so that other settings of a score, such as a
  // minimum value, don't get into the definition.
  const own = ({ title, isActive }: Scoring): Scoring => ({ title, isActive });
  const { _id, title } = campaign;
  // `campaigns` has to be set to undefined explicitly. Leaving the key out would keep the list
  // that `chartOf` fills in.
  return chartOf(campaign, 'MissionDatasKpi', 'KPIAVERAGESCORE', {
    campaigns: undefined,
    accumulator: 'avg',
    chartType: 'column',
    groupBy: 'DATE',
    numberPrecision: 2,
    ...overHalfAYear,
    missionscores: {
      selectedDescription: { _id, title, scoring: (campaign.scoring ?? [score]).map(own) },
      scores: own(score),
    },
  });
}

/** Whether stores with more visits have better results. */
export const getCampaignsCorrelationPOSKpiChartDefinition = (
  campaign: ChartedCampaign,
  yfield: 'CONFORMITY' | 'SCORE' = 'CONFORMITY',
): ChartDefinition =>
  chartOf(campaign, 'CampaignsCorrelationPOSKpi', 'KPICAMPAIGNSCORRELATIONPOS', {
    groupBy: 'GLOBAL',
    yfield,
    dates: dynamic(HALF_A_YEAR.amount, HALF_A_YEAR.timescale),
  });

export const getMissionMapDefinition = (campaign: ChartedCampaign): ChartDefinition =>
  chartOf(campaign, 'CampaignsMapKpi', 'ZUVEXAMAP', { showAs: 'map' });

/** A column of the table. If it has a figure, this is also shown for each group. */
const column = (colId: string, width: number, aggFunc: string | null = null, hide = false): object => ({
  colId,
  width,
  aggFunc,
  hide,
  rowGroupIndex: colId === 'title' ? 0 : null,
  pivotIndex: null,
  pinned: null,
});

/** The finished missions of the campaign as a table, grouped by title. */
export const getMissionFinishedPivotDefinition = (
  campaign: ChartedCampaign,
  { amount = 1, timescale = 'week' }: Pick<FinishedOptions, 'amount' | 'timescale'> = {},
): ChartDefinition => ({
  ...chartOf(campaign, 'CampaignsPivotTableKpi', campaign.title ?? ' ', {
    groupBy: 'GLOBAL',
    dates: dynamic(amount, timescale),
  }),
  gridState: [
    ...[column('progress', 100, 'sum', true), column('validationprogress', 100, 'sum', true)],
    ...[column('conformityprogress', 104, 'sum', true), column('conformityrelativeprogress', 152, 'sum', true)],
    ...[column('status', 104, 'countValues'), column('validated', 185, 'countValues'), column('title', 286, null, true)],
    ...[column('address', 200), column('locationType', 200, null, true), column('score', 200, 'avg')],
    ...[column('finishedDate', 200), column('owner', 200), column('_id', 200, null, true)],
  ],
});

export interface PaymentsOptions extends FinishedOptions {
  /**
   * Part of the chart's id, so that each payment type has an id of its own. It is also passed on
   * with the form values.
   */
  paymentType?: string;
  /**
   * Written to both the definition and its form values, so that the two agree.
   */
  showLegend?: boolean;
}

/** Payments over time. */
export const getPaymentsChartDefinition = ({
  paymentType,
  type,
  amount = 1,
  timescale = 'year',
  showLegend = true,
}: PaymentsOptions = {}): ChartDefinition => ({
  _id: `payments-${paymentType}`,
  title: translateKey('PAYMENTS'),
  kpi: true,
  kpiType: 'PaymentsTemporalKpi',
  showLegend,
  kpiFormValues: {
    groupBy: 'GLOBAL',
    showValues: false,
    chartType: type,
    groupByCampaign: false,
    showAs: 'chart',
    showLegend,
    dates: dynamic(amount, timescale),
    paymentType,
    locked: true,
  },
});

/** For campaigns with requests or a board: how many requests or cards were opened and closed, and where the others wait. */
export function workflowCharts(campaign: ChartedCampaign): ChartDefinition[] {
  // Text keys for the titles: cards for a board, requests for any other type. They are taken apart
  // by position, so both lists need the same order.
  const [opened, closed, waiting] =
    campaign.type === 'kanban'
      ? ['KPICARDSOPENED', 'KPICARDSCLOSED', 'KPICARDSWAITING']
      : ['KPIPWORKLOWOPENED', 'KPIPWORKFLOWCLOSED', 'KPIWORKFLOWSTATUS'];
  // The key of the description is made from that of the title. `KPIPWORKLOWOPENED` is spelled
  // differently there, so the replacement gives `KPIPWORKFLOWOPENEDDESCRIPTION`. Other keys just
  // get the ending: `KPICARDSOPENED` becomes `KPICARDSOPENEDDESCRIPTION`.
  const overTime = (kpiType: string, title: string, palette: string): ChartDefinition => ({
    ...chartOf(campaign, kpiType, title, { showTimeSlider: true }),
    description: translateKey(`${title.replace('KPIPWORKLOW', 'KPIPWORKFLOW')}DESCRIPTION`),
    palette,
  });
  // The first two have a time slider and a palette of their own. The last one shows states, so it
  // is grouped by store type like the progress charts.
  return [
    overTime('WorkflowOpenedKpi', opened, 'palette0'),
    overTime('WorkflowClosedKpi', closed, 'palette1'),
    progressOf(campaign, 'WorkflowStatusKpi', waiting),
  ];
}

/** The answers to one question of the form. For photos, these are the latest ones. */
export function getMissionDataChartDefinition(campaign: ChartedCampaign, field: FormField): ChartDefinition {
  const { _id, title: name } = campaign;
  const { title = '', description = '' } = field;
  const missionfields = { selectedDescription: { _id, title: name, type: campaign.type }, fields: field };
  // Used for photos and charts alike. The id contains the question's name, because an id made of
  // kind and campaign, as in `chartOf`, would be the same for all questions of a form.
  const shown = { _id: `answers-${_id}-${field.name}`, title, description, palette: 'palette0' };
  // Photos leave early: they are read from `photos` and shown as a carousel, without form values
  // or icons. `fields` is a list here, while the chart below passes the question itself.
  if (isOneOf(FormFieldType.photo, FormFieldType.multiphotos)(field)) {
    return { ...shown, collectionName: 'photos', showAs: 'carousel', missionfields: { ...missionfields, fields: [field] } };
  }
  // Both marks can appear together, the condition first. A question with neither gets an empty
  // list.
  const extraIcones = [
    ...(field.condition ? [{ icon: 'condition', color: 'app-color', text: 'QUESTIONWITHCONDITION' }] : []),
    ...(field.required ? [{ icon: 'mandatory', color: 'danger', text: 'QUESTIONREQUIRED' }] : []),
  ];
  const isNumber = field.type === 'number' || field.type === 'formula';
  // A formula gives an area, free text a word cloud, and the remaining types, such as a choice
  // between buttons, give bars.
  const chartType = isNumber ? 'areaspline' : field.type === 'text' ? 'wordcloud' : 'bar';
  return {
    ...shown,
    kpi: true,
    kpiType: 'MissionDatasKpi',
    showAs: 'chart',
    extraIcones,
    kpiFormValues: {
      title,
      description,
      kpiType: 'MissionDatasKpi',
      missionfields,
      chartType,
      accumulator: 'count',
      stacked: 'normal',
      showLegend: false,
    },
  };
}
