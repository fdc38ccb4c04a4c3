/**
 * Dashboards can show pages of other services in frames. Only the role "admin" chooses these pages; others may copy and move existing ones.
 */
import { OUTSIDE_VIEW_PATHS } from '@contract/outside-views';
import type { EntityInput } from '../backend';
import { forbidden } from '../http/errors';
import { isObject } from '../query/paths';
import type { Entry } from './entry';

const READY_MADE: string[] = Object.values(OUTSIDE_VIEW_PATHS);
const isReadyMade = ([service, address]: unknown[]): boolean =>
  service === 'Tableau' && READY_MADE.includes(String(address).split('?')[0]!);

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** The outside pages in a dashboard, each with its service: the same name means another page elsewhere. */
function viewsIn(dashboard: EntityInput | undefined): string[] {
  const items = listOf(dashboard?.['tabs']).flatMap((tab) => (isObject(tab) ? listOf(tab['items']) : []));
  return items.flatMap((item) => {
    const definition = isObject(item) ? item['definition'] : undefined;
    if (!isObject(definition)) return [];
    const { kpiFormValues: values, chartConfig, custom } = definition;
    const chosen = isObject(values) && values['dashboardId'] ? [[values['provider'] ?? 'Url', values['dashboardId']]] : [];
    // The stored settings of a chart may hold the address of a page, too.
    const stored = [chartConfig, parsed(custom)].flatMap((display) =>
      isObject(display) && display['url'] ? [['Url', display['url']]] : [],
    );
    return [...chosen.filter((view) => !isReadyMade(view)), ...stored].map((view) => JSON.stringify(view));
  });
}

function parsed(text: unknown): unknown {
  try {
    return JSON.parse(String(text));
  } catch {
    return undefined;
  }
}

export function guardViews({ database, caller, record, before }: Entry): void {
  if (caller.roles.includes('admin')) return;
  const known = new Set(viewsIn(before));
  const added = viewsIn(record).filter((view) => !known.has(view));
  if (!added.length) return;
  const chosen = new Set(database.collection('dashboards').all(caller.tenantId).flatMap(viewsIn));
  if (added.some((view) => !chosen.has(view))) throw forbidden('Only administrators choose outside views');
}
