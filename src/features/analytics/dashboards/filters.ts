/** The filter of a dashboard: all of its charts are narrowed to the same campaigns, stores and dates. */
import { type DateFilter, dateFilterToRange } from '@design-system/foundation/helpers/date-filters';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import type { KpiFormValues } from '@kpis/kpi-type';
import type { DashboardItem, DashboardTab } from '@models/dashboard.model';

export type DashboardFilter = Pick<
  KpiFormValues,
  'campaigns' | 'campaignTags' | 'locationTags' | 'groupBy' | 'tagGroup1' | 'tagGroup2' | 'tagGroup3'
> & { dates?: DateFilter | null };

/** What filters write into the form of a chart. */
const WRITTEN = [
  ...['campaigns', 'campaignTags', 'locationTags', 'groupBy', 'tagGroup1', 'tagGroup2', 'tagGroup3'],
  ...['dates', 'customDates', 'groupBySlider', 'missionfields'],
];

export const isFiltering = (filter?: object | null): boolean => Object.values(filter ?? {}).some((value) => !isEmptyValue(value));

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
  const range = dateFilterToRange(dates);
  if (values.lockedDate || !range) return;
  // A tab would write its own time again.
  values.groupBySlider = null;
  values.customDates = dates;
  values.dates = range;
}

export const filteredTab = (tab: DashboardTab, filter: DashboardFilter): DashboardTab => ({
  ...tab,
  items: (tab.items ?? []).map((item) => filtered(item, filter)),
});
