/** The part of a dashboard that a copy takes over: its charts, but nothing about who has made, read or received it. */
import type { Dashboard, DashboardItem, DashboardTab } from '@models/dashboard.model';
import { copyOf } from './dashboard-draft';

type Template = Pick<Dashboard, 'title' | 'description' | 'tabs' | 'filters' | 'isQuelm' | 'tags'>;

export function newRecordOf({ title, description, tabs = [], filters = [], isQuelm, tags }: Template): Template {
  const copied = (item: DashboardItem): DashboardItem => ({ ...item, definition: copyOf(item.definition) });
  return {
    title,
    description,
    filters,
    isQuelm,
    tags,
    tabs: tabs.map((tab): DashboardTab => ({ ...tab, items: (tab.items ?? []).map(copied) })),
  };
}
