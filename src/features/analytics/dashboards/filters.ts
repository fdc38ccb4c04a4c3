/** The filter of a dashboard: all of its charts are narrowed to the same campaigns, stores and dates. */
import { type DateFilter, DateFilterOperator } from '@design-system/foundation/helpers/date-filters';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { prepareCard } from '@kpis/card-controls';
import { asksFor } from '@kpis/data/asks-for';
import { getKpiClass } from '@kpis/kpi-catalogue';
import type { ChartDefinition, KpiFormValues } from '@kpis/kpi-type';
import { askedIn } from '@kpis/types/answers/asked';
import type { DashboardItem, DashboardTab } from '@models/dashboard.model';

export type DashboardFilter = Pick<
  KpiFormValues,
  'campaigns' | 'campaignTags' | 'locationTags' | 'groupBy' | 'tagGroup1' | 'tagGroup2' | 'tagGroup3'
> & { dates?: DateFilter | null };

const TIMES = ['dates', 'customDates', 'customDateGrouping', 'groupBySlider'];
/** What filters write into the form of a chart. */
const WRITTEN = [
  ...['campaigns', 'campaignTags', 'locationTags', 'groupBy', 'tagGroup1', 'tagGroup2', 'tagGroup3', 'missionfields'],
  ...TIMES,
];

const isFiltering = (filter?: object | null): boolean => Object.values(filter ?? {}).some((value) => !isEmptyValue(value));

/** Every filter begins with what the chart had of its own, and an empty one gives that back. */
export function filtered(item: DashboardItem, filter: DashboardFilter): DashboardItem {
  const { definition, unfiltered, ...place } = item;
  const { kpiType, kpiFormValues: values } = definition;
  if (!kpiType || !values || values.locked) return item;
  const entries = Object.entries(values);
  const own = unfiltered ?? Object.fromEntries(entries.filter(([name]) => WRITTEN.includes(name)));
  const next: KpiFormValues = { ...Object.fromEntries(entries.filter(([name]) => !WRITTEN.includes(name))), ...own };
  const isNarrowed = isFiltering(filter);
  if (isNarrowed) write(next, filter, kpiType);
  return { ...place, ...(isNarrowed && { unfiltered: own }), definition: { ...definition, kpiFormValues: next } };
}

/** A time that somebody has chosen on the card stays with the chart when the filter goes, unless the filter has one itself. */
export function keepTime({ definition, unfiltered }: DashboardItem, { dates }: DashboardFilter): void {
  if (!unfiltered || dates) return;
  Object.assign(unfiltered, Object.fromEntries(TIMES.map((name) => [name, definition.kpiFormValues?.[name]])));
}

function write(values: KpiFormValues, { dates, ...filter }: DashboardFilter, kpiType: string): void {
  for (const [name, value] of Object.entries(filter)) if (!isEmptyValue(value)) values[name] = value;
  // Campaigns and their tags exclude each other.
  if (filter.campaignTags?.length) values.campaigns = null;
  else if (filter.campaigns?.length) values.campaignTags = null;
  const [campaign] = filter.campaigns ?? [];
  const fields = values['missionfields'] as object | undefined;
  if (campaign && kpiType === 'MissionPhotosKpi') values['missionfields'] = { selectedDescription: campaign };
  if (campaign && kpiType === 'MissionDatasKpi' && fields) {
    values['missionfields'] = { ...fields, selectedDescription: campaign };
  }
  if (values.lockedDate || !dates) return;
  // A tab would write its own time again.
  Object.assign(values, { customDates: dates, dates: null, groupBySlider: null });
  // It was chosen for another time, of which this one may be a single point; of a table it parts the columns.
  if (kpiType !== 'CampaignsPivotTableKpi') values.customDateGrouping = null;
}

/** One for each condition, to be found again in what a chart asks for. */
const [MARK, DAY] = ['any-filter', '1999-12'];
const PROBES: DashboardFilter = {
  campaigns: [{ _id: MARK }],
  campaignTags: [MARK],
  locationTags: [MARK],
  dates: { operator: DateFilterOperator.absoluteAfter, value: `${DAY}-15` },
};

/** It is about them anyway. */
function isOf(campaigns: DashboardFilter['campaigns'], { kpiFormValues: values, missionfields }: ChartDefinition): boolean {
  const { campaign } = askedIn({ missionfields, ...values });
  const own = campaign ? [campaign] : (values?.campaigns ?? []);
  return own.length > 0 && own.every(({ _id }) => campaigns?.some((one) => one._id === _id));
}

/** The conditions of a filter that leave the figures of a chart as they are. */
export function unheededBy({ definition }: DashboardItem, filter: DashboardFilter): string[] {
  const isHeeded = (name: string): boolean => {
    if (name === 'campaigns' && isOf(filter.campaigns, definition)) return true;
    const probed = filtered({ definition }, { [name]: PROBES[name as keyof DashboardFilter] }).definition;
    if (probed === definition) return false;
    // As its card does, which may have a time of its own.
    getKpiClass(probed.kpiType ?? '')?.getChartDefinition(probed.kpiFormValues ?? {}, probed);
    prepareCard(probed);
    return asksFor(probed, name === 'dates' ? DAY : MARK);
  };
  return Object.keys(PROBES).filter((name) => !isEmptyValue(filter[name as keyof DashboardFilter]) && !isHeeded(name));
}

export const filteredTab = (tab: DashboardTab, filter: DashboardFilter): DashboardTab => ({
  ...tab,
  items: (tab.items ?? []).map((item) => filtered(item, filter)),
});
