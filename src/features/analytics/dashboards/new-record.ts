/** What another dashboard takes over: its charts, and nothing of who made it, who reads it or where it was sent. */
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
