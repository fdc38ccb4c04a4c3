/** Fields that a company adds to stores, people and other records by its datasets. */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';

export const datasetsExtending = (database: Database, tenantId: string, models: readonly unknown[]): EntityBase[] =>
  database.collection('custommodels').all(tenantId).filter((dataset) => dataset['isExtended'] !== false && models.includes(dataset['extends'])); // prettier-ignore

export function fieldsOfDatasets(database: Database, tenantId: string, isWanted: (dataset: EntityBase) => boolean): string[] {
  const datasets = database.collection('custommodels').all(tenantId).filter(isWanted);
  const slides = datasets.flatMap((dataset) => (dataset['slides'] ?? []) as { items?: { name?: string }[] }[]);
  return slides.flatMap(({ items = [] }) => items.flatMap(({ name }) => name ?? []));
}
