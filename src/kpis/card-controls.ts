/** What the user can choose on a card: the period, and the level of the categories. */
import { formatPeriod } from '@helpers/dates';
import { isDeepEqual } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { asksFor } from './data/asks-for';
import type { ChartDefinition, KpiFormValues, TimeTab } from './kpi-type';
import { TIME_TABS, getDates, timeOf } from './pipelines/date-buckets';
import { isByDate } from './types/answers/mission-datas';

export interface CardTab {
  title: string;
  /** Null for the user's own period. */
  value: TimeTab | null;
}

const SALES = 'SalesDatasKpi';

/** Charts over time have tabs for the period. A calendar always shows all of it. */
export function hasTimeSlider({ showAs, kpiType = '', kpiFormValues, groupByDate }: ChartDefinition): boolean {
  if (!kpiFormValues || kpiFormValues.showTimeSlider === false || (kpiFormValues.showAs ?? showAs) === 'calendar') return false;
  if (kpiType.includes('Temporal') || kpiType === SALES) return true;
  return kpiType === 'MissionDatasKpi' && (groupByDate === true || isByDate(kpiFormValues));
}

/**
 * Puts another form into a definition. Drawing has written what followed from the old one into both: the kind of the chart, and
 * the period of its tab.
 */
export function withForm(definition: ChartDefinition, values: KpiFormValues): ChartDefinition {
  const next = { ...definition, type: undefined, stacked: undefined, groupByDate: undefined, kpiFormValues: { ...values } };
  if (values.groupBySlider && !hasTimeSlider(next)) Object.assign(next.kpiFormValues, { dates: null, groupBySlider: null });
  return next;
}

/** The chart as somebody has just described it in its form. When he has chosen other dates, the period from before no longer counts. */
export function edited(definition: ChartDefinition, values: KpiFormValues): ChartDefinition {
  const { kpiType, kpiFormValues: before } = definition;
  const hasSameDates = isDeepEqual(values.customDates ?? null, before?.customDates ?? null);
  const times = hasSameDates ? {} : { dates: null, groupBySlider: null };
  return withForm({ ...definition, kpi: true, title: values.title }, { ...values, ...times, kpiType });
}

/** The figures of stores are counted for whole days, weeks or months alone. */
export const mayHaveOwnPeriod = ({ kpiType }: ChartDefinition): boolean => kpiType !== SALES;

/** If no tab was chosen, this is the user's own period or, without one, the year. */
const chosenTab = ({ groupBySlider, customDates }: KpiFormValues, kpiType?: string): TimeTab | null =>
  groupBySlider ?? (customDates && kpiType !== SALES ? null : 'year');

export function timeTabsOf(definition: ChartDefinition): { tabs: CardTab[]; selected: number } {
  const { kpiFormValues: values, kpiType } = definition;
  if (!values || !hasTimeSlider(definition)) return { tabs: [], selected: -1 };
  const hasOwn = Boolean(values.customDates) && mayHaveOwnPeriod(definition);
  const tabs: CardTab[] = [
    ...(hasOwn ? [{ title: translateKey('CUSTOM'), value: null }] : []),
    ...(Object.keys(TIME_TABS) as TimeTab[]).map((value) => ({ title: translateKey(`TIMESLIDER${value.toUpperCase()}`), value })),
  ];
  const selected = tabs.findIndex(({ value }) => value === chosenTab(values, kpiType));
  return { tabs, selected: selected < 0 ? tabs.length - 1 : selected };
}

/** The names of the levels by which the categories can be grouped. */
export function levelsOf(values: KpiFormValues): string[] {
  if (values.groupBy !== 'LOCATIONTAGS' && values.groupBy !== 'HIERARCHY') return [];
  const groups = [values.tagGroup1, values.tagGroup2, values.tagGroup3, values.tagGroup4];
  const known = groups.findIndex((group) => !group);
  return values.groupBy === 'HIERARCHY'
    ? [1, 2, 3].map((level) => translateKey(`HIERARCHYLEVEL${level}`))
    : groups.slice(0, known < 0 ? undefined : known).map((group) => translateStoredText(group?.title ?? ''));
}

/** The visible level, counted from 1. */
export const levelOf = (values: KpiFormValues): number => Math.min(values.levelSlider || 1, levelsOf(values).length);

/**
 * Stores the visible tab and level in the form before the figures are read. A chart without tabs loses a stored tab if it
 * has a complete period, as the tab would replace it.
 */
export function prepareCard(definition: ChartDefinition): void {
  const { kpiFormValues: values, kpiType } = definition;
  if (!values) return;
  if (hasTimeSlider(definition)) values.groupBySlider = chosenTab(values, kpiType);
  if (levelsOf(values).length) values.levelSlider = levelOf(values);
  const { mode, startDate, endDate, amount, timescale } = timeOf(values) ?? {};
  const isWhole = mode === 'dynamic' ? amount && timescale : startDate && endDate;
  if (isWhole && !hasTimeSlider(definition) && kpiType !== SALES) delete values.groupBySlider;
}

/** The period of a card in words, or an empty text if the chart is not limited to one. */
export function periodOf(definition: ChartDefinition): string {
  const { startDate, endDate } = getDates(definition.kpiFormValues ?? {});
  const limit = startDate ?? endDate;
  return limit && asksFor(definition, limit) ? formatPeriod(startDate, endDate ?? new Date(), true) : '';
}
