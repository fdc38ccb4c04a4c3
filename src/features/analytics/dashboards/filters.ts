/** The filter of a dashboard limits all of its charts to the same campaigns, stores and dates. */
import { type DateFilter, DateFilterOperator } from '@helpers/date-filters';
import { isDeepEqual, isEmptyValue } from '@helpers/objects';
import { prepareCard, withForm } from '@kpis/card-controls';
import { asksFor } from '@kpis/data/asks-for';
import { getKpiClass } from '@kpis/kpi-catalogue';
import type { ChartDefinition, KpiFormValues } from '@kpis/kpi-type';
import { askedIn } from '@kpis/types/answers/asked';
import type { Dashboard, DashboardItem, DashboardTab } from '@models/dashboard.model';

export type DashboardFilter = Pick<
  KpiFormValues,
  'campaigns' | 'campaignTags' | 'locationTags' | 'groupBy' | 'tagGroup1' | 'tagGroup2' | 'tagGroup3'
> & { dates?: DateFilter | null };

const TIMES = ['dates', 'customDates', 'customDateGrouping', 'groupBySlider'];
/** The fields that a filter writes into the settings of a chart. */
const WRITTEN = [
  ...['campaigns', 'campaignTags', 'locationTags', 'groupBy', 'tagGroup1', 'tagGroup2', 'tagGroup3', 'missionfields'],
  ...TIMES,
];

const isFiltering = (filter?: object | null): boolean => Object.values(filter ?? {}).some((value) => !isEmptyValue(value));

/** Applies a filter to a chart. It always begins with the chart's own settings, so an empty filter brings these back. */
export function filtered(item: DashboardItem, filter: DashboardFilter): DashboardItem {
  const { definition, unfiltered, ...place } = item;
  const { kpiType, kpiFormValues: values } = definition;
  if (!kpiType || !values || values.locked) return item;
  const entries = Object.entries(values);
  const own = unfiltered ?? Object.fromEntries(entries.filter(([name]) => WRITTEN.includes(name)));
  const next: KpiFormValues = { ...Object.fromEntries(entries.filter(([name]) => !WRITTEN.includes(name))), ...own };
  const isNarrowed = isFiltering(filter);
  if (isNarrowed) write(next, filter, kpiType);
  const isGroupedAnew = (values.groupBy ?? null) !== (next.groupBy ?? null);
  const changed = isGroupedAnew ? withForm(definition, next) : { ...definition, kpiFormValues: next };
  return { ...place, ...(isNarrowed && { unfiltered: own }), definition: changed };
}

/** Keeps a period that somebody has chosen on the card: it stays when the filter goes, unless the filter has a period itself. */
export function keepTime({ definition, unfiltered }: DashboardItem, { dates }: DashboardFilter): void {
  if (!unfiltered || dates) return;
  Object.assign(unfiltered, Object.fromEntries(TIMES.map((name) => [name, definition.kpiFormValues?.[name]])));
}

function write(values: KpiFormValues, { dates, ...filter }: DashboardFilter, kpiType: string): void {
  for (const [name, value] of Object.entries(filter)) if (!isEmptyValue(value)) values[name] = value;
  // A chart is limited either to campaigns or to their tags.
  if (filter.campaignTags?.length) values.campaigns = null;
  else if (filter.campaigns?.length) values.campaignTags = null;
  const [campaign] = filter.campaigns ?? [];
  const fields = values['missionfields'] as object | undefined;
  if (campaign && kpiType === 'MissionPhotosKpi') values['missionfields'] = { selectedDescription: campaign };
  if (campaign && kpiType === 'MissionDatasKpi' && fields) {
    values['missionfields'] = { ...fields, selectedDescription: campaign };
  }
  if (values.lockedDate || !dates) return;
  // The period that a tab of the chart has chosen would replace this one.
  Object.assign(values, { customDates: dates, dates: null, groupBySlider: null });
  // The grouping was chosen for another period: in the new one, a single point might be left. A pivot table keeps it, as its
  // columns depend on it.
  if (kpiType !== 'CampaignsPivotTableKpi') values.customDateGrouping = null;
}

/** Values that occur nowhere else. When they turn up in what a chart asks for, the chart follows that condition. */
const [MARK, DAY] = ['any-filter', '1999-12'];
const PROBES: DashboardFilter = {
  campaigns: [{ _id: MARK }],
  campaignTags: [MARK],
  locationTags: [MARK],
  dates: { operator: DateFilterOperator.absoluteAfter, value: `${DAY}-15` },
};

/** The campaigns that the chart itself is about. */
function campaignsOf({ kpiFormValues: values, missionfields }: ChartDefinition): { _id: string }[] {
  const { campaign } = askedIn({ missionfields, ...values });
  return campaign ? [campaign] : (values?.campaigns ?? []);
}

/** Whether the chart is about these campaigns anyway. */
function isOf(campaigns: DashboardFilter['campaigns'], definition: ChartDefinition): boolean {
  const own = campaignsOf(definition);
  return own.length > 0 && own.every(({ _id }) => campaigns?.some((one) => one._id === _id));
}

/** The filter for a chart that keeps a campaign of its own, if it has one. */
export function filterFor(definition: ChartDefinition, { campaigns, ...others }: DashboardFilter = {}): DashboardFilter {
  const isOfOther = campaigns?.length && campaignsOf(definition).length && !isOf(campaigns, definition);
  return isOfOther ? others : { campaigns, ...others };
}

/** The conditions of a filter that do not change the figures of a chart. */
export function unheededBy({ definition }: DashboardItem, filter: DashboardFilter): string[] {
  const isHeeded = (name: string): boolean => {
    if (name === 'campaigns' && campaignsOf(definition).length) return isOf(filter.campaigns, definition);
    const probed = filtered({ definition }, { [name]: PROBES[name as keyof DashboardFilter] }).definition;
    if (probed === definition) return false;
    // Like the card of the chart, which may have a period of its own.
    getKpiClass(probed.kpiType ?? '')?.getChartDefinition(probed.kpiFormValues ?? {}, probed);
    prepareCard(probed);
    return asksFor(probed, name === 'dates' ? DAY : MARK);
  };
  return Object.keys(PROBES).filter((name) => !isEmptyValue(filter[name as keyof DashboardFilter]) && !isHeeded(name));
}

const idsOf = ({ campaigns }: DashboardFilter): string[] => (campaigns ?? []).map(({ _id }) => _id);

/** Charts that somebody has made for another campaign than that of the tab go on with it, unless the filter gets other campaigns. */
export function filteredTab(tab: DashboardTab, filter: DashboardFilter, before: DashboardFilter = {}): DashboardTab {
  const hasSameCampaigns = isDeepEqual(idsOf(filter), idsOf(before));
  const filterOf = ({ definition }: DashboardItem) => (hasSameCampaigns ? filterFor(definition, filter) : filter);
  return { ...tab, items: (tab.items ?? []).map((item) => filtered(item, filterOf(item))) };
}

/** A dashboard that others have changed, with the filters that its reader has set for himself since he opened it. */
export function withOwnFilters(stored: Dashboard, shown: Dashboard, opened?: Dashboard): Dashboard {
  const { tabs = [], filters = [] } = stored;
  const before = shown.tabs ?? [];
  const own = tabs.map(({ title }, at) => {
    // Tabs have only their names, and only when one is added or deleted do the others move.
    const place = tabs.length === before.length ? at : before.findIndex((tab) => tab.title === title);
    const filter = shown.filters?.[place] ?? {};
    return isDeepEqual(filter, opened?.filters?.[place] ?? {}) ? undefined : filter;
  });
  return {
    ...stored,
    filters: tabs.map((_, at) => own[at] ?? filters[at] ?? {}),
    tabs: tabs.map((tab, at) => (own[at] ? filteredTab(tab, own[at], filters[at]) : tab)),
  };
}
