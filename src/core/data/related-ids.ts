/**
 * The backend knows conditions on related records only as further ones, which must hold as well. Where somebody has joined
 * them by "or", the ids of the records that they select take their place.
 */
import type { EntityBase } from '@contract/wire';
import { getAtPath } from '@helpers/objects';
import { isOnRelated, relatedCollection } from '@models/filter-export';
import { type FilterField, oneOf } from '@models/filters';
import { fixCollectionName } from '@models/registry/collection-names';
import type { GetAllOptions, Selecting } from './broker-options';

type Read = (options: GetAllOptions & { noCount: true }) => Promise<EntityBase[]>;

/** Whether people have joined conditions on related records by "or" in this list. */
export const joinsRelated = ({ collectionName, queryBuilderFilters }: Selecting): boolean => {
  const groups = queryBuilderFilters ?? [];
  return groups.length > 1 && groups.flat().some((condition) => isOnRelated(condition, collectionName));
};

export async function withRelatedIds<T extends Selecting>(options: T, read: Read): Promise<T> {
  const { collectionName, queryBuilderFilters: groups } = options;
  if (!groups || !joinsRelated(options)) return options;
  const idsFor = (condition: FilterField) => (isOnRelated(condition, collectionName) ? selectedBy(condition, read) : condition);
  return { ...options, queryBuilderFilters: await Promise.all(groups.map((group) => Promise.all(group.map(idsFor)))) };
}

async function selectedBy(condition: FilterField, read: Read): Promise<FilterField> {
  const { subQuery, collectionName: _choices, ...own } = condition;
  if (!subQuery) return condition;
  const { field, values } = subQuery;
  const collectionName = fixCollectionName(relatedCollection(condition) ?? '');
  const found = await read({ collectionName, filters: [[own]], fields: [values], include: [], limit: -1, noCount: true });
  const ids = found.flatMap((record) => getAtPath(record, values) ?? []);
  return oneOf(field, ids);
}
