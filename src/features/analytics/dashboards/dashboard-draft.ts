/** Changes of a dashboard. Each function takes the tabs and answers new ones; charts that are not concerned stay the same objects. */
import { newObjectId } from '@helpers/ids';
import { mergeEdits } from '@helpers/merge-edits';
import { deepCopy, isDeepEqual } from '@helpers/objects';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { DashboardItem, DashboardTab } from '@models/dashboard.model';
import { type DashboardFilter, filterFor, filtered } from './filters';
import { placesOf } from './places';

/** Views of outside services are whole pages. */
const sizeOf = ({ kpiType }: ChartDefinition): number => (kpiType === 'ChartIOKpi' ? 5 : 2);

type Tabs = readonly DashboardTab[];
/** A change of the charts on one tab. */
type Change = (items: DashboardItem[]) => DashboardItem[];

const changeTab = (tabs: Tabs, at: number, change: Change): DashboardTab[] =>
  tabs.map((tab, index) => (index === at ? { ...tab, items: change([...(tab.items ?? [])]) } : tab));

/** A copy with an id of its own: places, cards and stored rows are found by the id of the chart. */
export const copyOf = (definition: ChartDefinition): ChartDefinition => ({ ...deepCopy(definition), _id: newObjectId() });

/** Adds charts to a tab. The filter of the tab holds for them, too. */
export const addCharts = (
  tabs: Tabs,
  at: number,
  definitions: readonly ChartDefinition[],
  filter: DashboardFilter = {},
): DashboardTab[] =>
  changeTab(tabs, at, (items) => [
    ...items,
    ...definitions.map((definition) =>
      filtered({ definition: copyOf(definition), size: sizeOf(definition) }, filterFor(definition, filter)),
    ),
  ]);

/** The chart as it is without the filter of its tab. */
export const ownDefinition = (tabs: Tabs, id?: string): ChartDefinition | undefined => {
  const item = tabs.flatMap(({ items }) => items ?? []).find(({ definition }) => definition._id === id);
  return item && filtered(item, {}).definition;
};

/** Puts in what an editor has made of a chart, with the filter of each tab on it. */
export const replaceChart = (tabs: Tabs, definition: ChartDefinition, filters: readonly DashboardFilter[] = []): DashboardTab[] =>
  changeChart(tabs, definition._id, definition).map((tab, index) => ({
    ...tab,
    items: tab.items?.map((item) =>
      item.definition._id === definition._id
        ? filtered({ ...item, unfiltered: undefined }, filterFor(definition, filters[index]))
        : item,
    ),
  }));

export const removeChart = (tabs: Tabs, at: number, id?: string): DashboardTab[] =>
  changeTab(tabs, at, (items) => items.filter(({ definition }) => definition._id !== id));

/** Changes some fields of a chart. Its card draws it again, since it gets another definition. */
export const changeChart = (tabs: Tabs, id: string | undefined, change: Partial<ChartDefinition>): DashboardTab[] =>
  tabs.map((tab) =>
    tab.items?.some(({ definition }) => definition._id === id)
      ? {
          ...tab,
          items: tab.items.map((item) =>
            item.definition._id === id ? { ...item, definition: { ...item.definition, ...change } } : item,
          ),
        }
      : tab,
  );

/** Takes over what the backend has changed in the stored charts since `before`, as when a choice is renamed that they ask for. */
export function withStoredWords(tabs: Tabs, before: Tabs, stored: Tabs): DashboardTab[] {
  const partOf = (item: DashboardItem) => ({ ...item, _id: item.definition._id });
  const chartsOf = (all: Tabs) =>
    new Map(all.flatMap(({ items }) => items ?? []).map((item) => [item.definition._id, partOf(item)]));
  const [known, now] = [chartsOf(before), chartsOf(stored)];
  const renew = (item: DashboardItem): DashboardItem => {
    const [was, is] = [known.get(item.definition._id), now.get(item.definition._id)];
    if (!was || !is || isDeepEqual(was, is)) return item;
    const { _id, ...renewed } = mergeEdits(was, partOf(item), is).value;
    return renewed;
  };
  return tabs.map((tab) => ({ ...tab, items: tab.items?.map(renew) }));
}

export interface Moved {
  id?: string;
  x?: number;
  y?: number;
  w?: number;
  h?: number;
}

/**
 * Moves a chart. From now on it stays where somebody has put it, and so do the others on its tab, for which a free place would
 * be looked for anew.
 */
export const moveChart = (tabs: Tabs, at: number, { id, x, y, w, h }: Moved): DashboardTab[] =>
  changeTab(tabs, at, (items) => {
    const places = placesOf(items);
    return items.map((item, index) => {
      if (item.definition._id === id) return { ...item, isGridstack: true, x, y, w, h };
      if (item.isGridstack || item.definition.type === 'header') return item;
      const { x: left, y: top, w: width, h: height } = places[index];
      return { ...item, isGridstack: true, x: left, y: top, w: width, h: height };
    });
  });

export const addTab = (tabs: Tabs, title: string): DashboardTab[] => [...tabs, { title, items: [] }];

export const renameTab = (tabs: Tabs, at: number, title: string): DashboardTab[] =>
  tabs.map((tab, index) => (index === at ? { ...tab, title } : tab));

/** Copies a tab, without its filter. */
export const copyTab = (tabs: Tabs, at: number, title: string): DashboardTab[] => [
  ...tabs,
  {
    title,
    items: (tabs[at]?.items ?? []).map((item) => {
      const own = filtered(item, {});
      return { ...own, definition: copyOf(own.definition) };
    }),
  },
];

export const removeTab = (tabs: Tabs, at: number): DashboardTab[] => tabs.filter((_, index) => index !== at);
