/** The definitions of charts about expiry dates in the aisles. */
import { translateKey } from '@helpers/texts';
import type { ChartDefinition } from '@models/chart-definition.model';

interface ChartPlace {
  locationRef?: string;
  type?: string;
  showLegend?: boolean;
  showAs?: string;
}

export interface BatchChartOptions extends ChartPlace {
  showTimeSlider?: boolean;
  /** The number of units to look back from now. */
  amount?: number;
  timescale?: string;
  notsliding?: boolean;
}

export interface TreatedChartOptions extends BatchChartOptions {
  aisleIds?: string[];
  status?: string;
  useRatio?: boolean;
  useGlobalTotal?: boolean;
  /** The key of a text. */
  title?: string;
}

/**
 * Spread first wherever it is used, so that later values can replace these.
 */
const SHARED = { groupBy: 'GLOBAL', showValues: false, groupByCampaign: false };
type Definition = Partial<ChartDefinition>;

/**
 * Builds the form values for charts that cover a span of time. Without options they look 7 days
 * back and show the slider; an amount of 4 with the timescale `week` gives four weeks.
 */
function overTime(options: BatchChartOptions, groupBySlider: string, more: object = {}): object {
  const { type, showAs = 'chart', locationRef, showTimeSlider = true, notsliding = false } = options;
  const dates = { mode: 'dynamic', amount: options.amount ?? 7, timescale: options.timescale ?? 'day', notsliding };
  // The order counts: `more` can replace any value before it, but `locked` comes last and stays
  // true.
  return { ...SHARED, chartType: type, groupBySlider, showAs, showTimeSlider, dates, locationRef, ...more, locked: true };
}

/**
 * The fields taken out here belong to this chart alone and reach the form values through `more`;
 * the rest go to `overTime` as `options`.
 */
export function treatedPerDay({
  aisleIds,
  status,
  useRatio,
  useGlobalTotal,
  title,
  ...options
}: TreatedChartOptions): Definition {
  // Only the help text follows `useGlobalTotal`. The title does not, so a caller that wants
  // another one passes its key.
  const help = useGlobalTotal ? 'PRODUCTBATCHTIMESPENTPERDAYDESCRIPTION' : 'PRODUCTBATCHTREATEDPERDAYDESCRIPTION';
  return {
    title: translateKey(title ?? 'PRODUCTBATCHTREATEDPERDAY'),
    help: translateKey(help),
    kpi: true,
    kpiType: 'ProductBatchTemporalKpi',
    showLegend: options.showLegend ?? true,
    kpiFormValues: overTime(options, 'week', { aisleIds, status, useRatio, useGlobalTotal }),
  } as Definition;
}

/**
 * Differs from `treatedPerDay` in that the slider groups by day instead of week, and that it takes
 * no aisles or status.
 */
export const timeSpentPerDay = (options: BatchChartOptions): Definition =>
  ({
    title: translateKey('PRODUCTBATCHTIMESPENTPERDAY'),
    help: translateKey('PRODUCTBATCHTIMESPENTPERDAYDESCRIPTION'),
    kpi: true,
    kpiType: 'ProductBatchTimeSpentTemporalKpi',
    showLegend: options.showLegend ?? true,
    kpiFormValues: overTime(options, 'day'),
  }) as Definition;

/**
 * `DailyStatus` is derived from these keys, so a new status is added here together with its title.
 */
const DAILY_TITLES = {
  withdrawal: 'PRODUCTBATCHDAILYKPIWITHDRAWAL',
  markdown: 'PRODUCTBATCHDAILYKPIMARKDOWN',
  all: 'PRODUCTBATCHDAILYKPIALL',
};
export type DailyStatus = keyof typeof DAILY_TITLES;

/**
 * Has no `dates`, slider or lock, unlike the charts built with `overTime`. The status picks the
 * title and is also passed on in the form values.
 */
export const ofToday = (
  status: DailyStatus,
  { locationRef, type, showLegend = true, showAs = 'chart' }: ChartPlace,
): Definition =>
  ({
    title: translateKey(DAILY_TITLES[status]),
    help: translateKey('PRODUCTBATCHDAILYKPIDESCRIPTION'),
    kpi: true,
    kpiType: 'ProductBatchDailyKpi',
    showLegend,
    kpiFormValues: { ...SHARED, chartType: type, showAs, locationRef, status },
  }) as Definition;
