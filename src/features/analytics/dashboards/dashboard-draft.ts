/** Changes of a dashboard: each takes the tabs and gives new ones, whose other charts stay as they are. */
import { newObjectId } from '@design-system/foundation/helpers/ids';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { DashboardItem, DashboardTab } from '@models/dashboard.model';
import { type DashboardFilter, filtered } from './filters';

type Tabs = readonly DashboardTab[];
/** Of a tab, by their index. */
type Change = (items: DashboardItem[]) => DashboardItem[];

const changeTab = (tabs: Tabs, at: number, change: Change): DashboardTab[] =>
  tabs.map((tab, index) => (index === at ? { ...tab, items: change([...(tab.items ?? [])]) } : tab));

/** No two charts share an id: places, cards and kept rows go by it. */
export const copyOf = (definition: ChartDefinition): ChartDefinition => ({ ...deepCopy(definition), _id: newObjectId() });

/** What stands above the charts of the tab narrows the new ones, too. */
export const addCharts = (
  tabs: Tabs,
  at: number,
  definitions: readonly ChartDefinition[],
  filter: DashboardFilter = {},
): DashboardTab[] =>
  changeTab(tabs, at, (items) => [
    ...items,
    ...definitions.map((definition) => filtered({ definition: copyOf(definition), size: 2 }, filter)),
  ]);

/** The chart as it is without the filter of its tab. */
export const ownDefinition = (tabs: Tabs, id?: string): ChartDefinition | undefined => {
  const item = tabs.flatMap(({ items }) => items ?? []).find(({ definition }) => definition._id === id);
  return item && filtered(item, {}).definition;
};

/** Somebody has decided anew what it counts of its own; the filter of its tab narrows that, too. */
export const replaceChart = (tabs: Tabs, definition: ChartDefinition, filters: readonly DashboardFilter[] = []): DashboardTab[] =>
  changeChart(tabs, definition._id, definition).map((tab, index) => ({
    ...tab,
    items: tab.items?.map((item) =>
      item.definition._id === definition._id ? filtered({ ...item, unfiltered: undefined }, filters[index] ?? {}) : item,
    ),
  }));

export const removeChart = (tabs: Tabs, at: number, id?: string): DashboardTab[] =>
  changeTab(tabs, at, (items) => items.filter(({ definition }) => definition._id !== id));

/** Its card is drawn anew, since it sees another definition. */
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

export interface Moved {
  id?: string;
  x?: number;
  y?: number;
  w?: number;
  h?: number;
}

/** From now on it stands where somebody has put it. */
export const moveChart = (tabs: Tabs, at: number, { id, x, y, w, h }: Moved): DashboardTab[] =>
  changeTab(tabs, at, (items) =>
    items.map((item) => (item.definition._id === id ? { ...item, isGridstack: true, x, y, w, h } : item)),
  );

export const addTab = (tabs: Tabs, title: string): DashboardTab[] => [...tabs, { title, items: [] }];

export const renameTab = (tabs: Tabs, at: number, title: string): DashboardTab[] =>
  tabs.map((tab, index) => (index === at ? { ...tab, title } : tab));

/** It begins without a filter. */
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
