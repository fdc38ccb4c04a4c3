/** What people chose in a list, as a query that finds it again. */
import type { EntityBase, EntityQuery, Where } from '@contract/wire';
import { compactList } from '@helpers/objects';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import type { QueryOptions } from './broker-options';

/**
 * A choice is either the id itself or a record that carries it; `idOf` brings both to the id.
 */
type Chosen = string | Pick<EntityBase, '_id'>;

export interface GridState extends Pick<
  QueryOptions,
  | ('collectionName' | 'fields' | 'include' | 'search' | 'subQuery' | 'customFilter' | 'filters' | 'queryBuilderFilters')
  | ('sorts' | 'campaignFields' | 'suffix' | 'hint')
> {
  /** The selection stays when people turn the page or search. */
  keepSelection?: boolean;
  /**
   * Without `keepSelection` these ids are still reported in `selectiondIds`, but they produce no
   * query.
   */
  selection?: Chosen[] | null;
  isSelectAll?: boolean;
  /** Records that were deselected after "select all". */
  selectionRemoved?: (Chosen | null | undefined)[] | null;
  sortsAndFilters?: SortsAndFilters | null;
  tags?: string[] | null;
  total?: number;
  totalSelected?: number;
}

/**
 * `query` and `mode` are set together or not at all; without them the caller has just the ids and
 * totals.
 */
export interface GridQuery extends Pick<GridState, 'search' | 'tags' | 'sortsAndFilters'> {
  query?: Partial<EntityQuery>;
  total?: number;
  mode?: 'selection' | 'query';
  /** The name is misspelt, but stored queries use it. */
  selectiondIds?: string[];
  selectionRemovedIds?: string[];
}

/**
 * Reduces choices to ids, lets `chosenBy` build the query, and adds what describes the choice. The
 * broker is passed in, so select-all uses the same query building as its `getQuery`.
 */
export function getGridQuery(state: GridState, broker: { getQuery(options: QueryOptions): EntityQuery }): GridQuery {
  const { selection, selectionRemoved, search, tags, sortsAndFilters, total, totalSelected } = state;
  const selectiondIds = selection?.map(idOf);
  // Empty entries have to go first, as `idOf` would fail on null.
  const selectionRemovedIds = selectionRemoved && compactList(selectionRemoved).map(idOf);
  return {
    ...chosenBy(state, broker, selectiondIds, selectionRemovedIds ?? []),
    search,
    tags,
    sortsAndFilters,
    total: typeof totalSelected === 'number' ? totalSelected || undefined : total,
    selectiondIds,
    selectionRemovedIds: selectionRemovedIds ?? undefined,
  };
}

/**
 * Picked ids come before "select all": when both are set, the query names the ids and ignores
 * search and filters.
 */
function chosenBy(
  state: GridState,
  broker: { getQuery(options: QueryOptions): EntityQuery },
  ids: string[] = [],
  removedIds: string[],
): Pick<GridQuery, 'query' | 'mode'> {
  if (state.keepSelection && ids.length) return { query: { where: { _id: { inq: ids } } }, mode: 'selection' };
  if (!state.isSelectAll) return {};
  const { collectionName, fields, include, search, filters, queryBuilderFilters, sorts, subQuery, customFilter } = state;
  const { campaignFields, suffix, hint } = state;
  // The state's search, filters and sorts are handed on, but no page: `skip` and `limit` are 0,
  // since the choice covers more than the rows in view.
  const query = broker.getQuery({
    collectionName,
    fields,
    include,
    search,
    filters,
    queryBuilderFilters,
    sorts,
    subQuery,
    customFilter,
    campaignFields,
    suffix,
    hint,
    skip: 0,
    limit: 0,
  });
  // Deselected records are excluded on top of the list's own condition. With a and b removed from
  // a search for "lyon", both parts stand under `and`; an absent condition becomes an empty one.
  const where: Where = removedIds.length ? { and: [{ _id: { nin: removedIds } }, query.where ?? {}] } : query.where;
  return { query: { ...query, where }, mode: 'query' };
}

const idOf = (chosen: Chosen): string => (typeof chosen === 'string' ? chosen : chosen._id);
