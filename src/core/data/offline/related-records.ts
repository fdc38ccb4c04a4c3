/** Conditions of lists on related records, as far as the local copy has these records. */
import type { EntityBase, SubQuery } from '@contract/wire';
import { exportSubQuery, withoutRelated } from '@models/filter-export';
import type { Filters } from '@models/filters';
import type { OfflineOptions } from '../broker-options';
import { valueOf, whereTest } from './offline-conditions';

/** Parts the filters into those on the collection itself and those on related records. */
export function splitFilters(options: OfflineOptions): { own: OfflineOptions; related: SubQuery[] } {
  const { collectionName, filters, queryBuilderFilters, subQuery } = options;
  const lists = [filters, queryBuilderFilters].map((given) => (Array.isArray(given) ? countedHere(given as Filters) : null));
  const [ownFilters, ownBuilderFilters] = lists.map((list) => list && withoutRelated(collectionName, list));
  return {
    own: { ...options, filters: ownFilters ?? filters, queryBuilderFilters: ownBuilderFilters },
    related: [subQuery, ...lists.map((list) => exportSubQuery(collectionName, list))].flat().filter((query) => !!query),
  };
}

const countedHere = (filters: Filters): Filters =>
  filters.map((group) => (group ?? []).filter((condition) => condition?.removeFromOffline !== true));

/** Keeps the records that fit all conditions on related records. Without a copy of the related records none fits. */
export async function keepRelated(
  records: EntityBase[],
  subQueries: readonly SubQuery[],
  read: (collectionName: string) => Promise<EntityBase[]>,
): Promise<EntityBase[]> {
  let kept = records;
  for (const { collectionName, where, field, values, exclude } of subQueries) {
    if (!kept.length) return kept;
    const related = await read(collectionName);
    const value = related.filter(whereTest(where ?? {})).flatMap((record) => valueOf(record, values) ?? []);
    const isMeant = whereTest({ [field]: { [exclude ? 'nin' : 'inq']: value } });
    kept = related.length ? kept.filter(isMeant) : [];
  }
  return kept;
}
