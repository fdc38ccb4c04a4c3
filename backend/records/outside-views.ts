/** Dashboards can frame pages of other services. Which ones, administrators decide; others may copy and move what is there. */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';
import { forbidden } from '../errors';
import { isObject } from '../query/paths';

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** Each with its service: the same name means another page there. */
function viewsIn(dashboard: EntityInput | undefined): string[] {
  const items = listOf(dashboard?.['tabs']).flatMap((tab) => (isObject(tab) ? listOf(tab['items']) : []));
  return items.flatMap((item) => {
    const definition = isObject(item) ? item['definition'] : undefined;
    const values = isObject(definition) ? definition['kpiFormValues'] : undefined;
    if (!isObject(values) || !values['dashboardId']) return [];
    return JSON.stringify([values['provider'] ?? 'Url', values['dashboardId']]);
  });
}

export function guardViews(database: Database, caller: Caller, record: EntityInput, before: EntityBase | undefined): void {
  if (caller.isAdmin) return;
  const known = new Set(viewsIn(before));
  const added = viewsIn(record).filter((view) => !known.has(view));
  if (!added.length) return;
  const chosen = new Set(database.collection('dashboards').all(caller.tenantId).flatMap(viewsIn));
  if (added.some((view) => !chosen.has(view))) throw forbidden('Only administrators choose outside views');
}
