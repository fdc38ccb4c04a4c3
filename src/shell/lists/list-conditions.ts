/**
 * Decides which records a list contains. Its pages, its count, its tags, actions on all records and exports use the same
 * conditions from here, so they agree.
 */
import type { EntityQuery, SubQuery } from '@contract/wire';
import { mergeQueryBuilderFilters } from '@core/data/advanced-filters';
import { type QueryOptions, type SortModel, columnOf } from '@core/data/broker-options';
import type { DataHelperService } from '@core/data/data-helper.service';
import { type GridQuery, getGridQuery } from '@core/data/grid-query';
import { FormFieldType } from '@helpers/field-types';
import { compactList, deepCopy } from '@helpers/objects';
import type { GridFetchDataDetail } from '@grid/state/grid-types';
import type { FilterField, Filters } from '@models';
import { is, oneOf } from '@models/filters';
import type { FieldFilter, SortsAndFilters } from '@models/sorts-and-filters';
import type { GridSettings } from './grid-inputs';
import type { GroupsBelow } from './groups-below';

/** The settings of the page, and the search, tags, sort order and filters that the user has chosen. */
export type ListState = Pick<
  GridSettings,
  | ('collectionName' | 'filters' | 'hiddenFilter' | 'sorts' | 'subQuery' | 'customFilter' | 'fields' | 'modelInclude' | 'hint')
  | ('campaignFields' | 'suffix' | 'displayType' | 'calendarDateField' | 'calendarDateEndField' | 'gridExtraOptions')
  | ('treeParentFieldName' | 'treeAppendFilter' | 'treeGetSubFilters')
  | ('search' | 'selectedTags' | 'sortsAndFilters')
>;

/** The last request of the list, as far as it decides which records are wanted. */
export type ListRequest = Partial<
  Pick<GridFetchDataDetail, 'search' | 'customPosition' | 'startDate' | 'endDate' | 'sorts' | 'groupKeys' | 'sortsAndFilters'>
> & {
  /** In a tree: includes the records in its branches. */
  isWholeTree?: boolean;
};

export interface ListRules {
  dataHelper: Pick<DataHelperService, 'mergeAdvancedFilters' | 'mergeAdvancedSorts'>;
  /** The kinds of campaigns depend on the edition. */
  edition: string;
  groupsBelow?: Pick<GroupsBelow, 'find' | 'widen'>;
}

export type ListConditions = QueryOptions & { filters: Filters; sorts: SortModel };

export function listConditions(list: ListState, rules: ListRules, request: ListRequest = {}): ListConditions {
  const { collectionName, campaignFields, suffix, fields, modelInclude, hint } = list;
  const parent = parentOf(list, request);
  // Below a row that was found, all children are listed.
  const search = (!parent && (request.search ?? list.search)?.trim()) || null;
  const chosen = request.sortsAndFilters ?? list.sortsAndFilters;
  const narrowed = rules.groupsBelow ? rules.groupsBelow.widen(chosen) : chosen;
  const isBestFirst = search && list.gridExtraOptions?.bestMatchFirst && !request.sorts?.length && !narrowed?.sorts?.length;
  // The backend sorts by how well records match.
  const sorts = isBestFirst ? [] : sortsOf(list, rules, request, narrowed);
  return {
    collectionName: collectionName ?? '',
    search,
    sorts,
    // All children of a row are listed, whatever filters apply to the top level.
    ...(parent && !list.treeAppendFilter && !list.treeGetSubFilters
      ? { filters: [[parent]], subQuery: list.subQuery }
      : {
          filters: filtersOf(list, rules, { ...request, search }, sorts, narrowed, parent),
          queryBuilderFilters: mergeQueryBuilderFilters(narrowed?.advancedFilters, narrowed?.advandedFiltersOperators),
          subQuery: relatedOf(list.subQuery, narrowed),
        }),
    customFilter: (search && list.gridExtraOptions?.gridSearchCustomFilter) || list.customFilter,
    fields,
    include: modelInclude,
    campaignFields,
    suffix,
    hint,
  };
}

/** The choice in a list: the ids of ticked rows, or "all" with the conditions of the list. */
export interface Chosen {
  selection?: unknown;
  /** Records that were deselected after "select all". */
  selectionRemoved?: unknown;
  isSelectAll?: boolean;
  totalSelected?: number;
  total?: number;
}

export function chosenQuery(
  conditions: ListConditions,
  chosen: Chosen,
  broker: { getQuery(options: QueryOptions): EntityQuery },
): GridQuery {
  const records = (entries: unknown): { _id: string }[] => compactList([entries].flat()) as { _id: string }[];
  return getGridQuery(
    {
      ...conditions,
      ...chosen,
      keepSelection: !chosen.isSelectAll,
      selection: records(chosen.selection),
      selectionRemoved: records(chosen.selectionRemoved),
    },
    broker,
  );
}

function sortsOf(
  { sorts }: ListState,
  { dataHelper }: ListRules,
  request: ListRequest,
  narrowed?: SortsAndFilters | null,
): SortModel {
  const merged = dataHelper.mergeAdvancedSorts(dataHelper.mergeAdvancedSorts(sorts, request.sorts), narrowed?.sorts);
  const [only] = merged;
  // A list that is filtered by the day of creation is sorted by it, too.
  const isByChange = merged.length === 1 && typeof only !== 'string' && only.colId === '_lmt';
  return isByChange && allFilters(narrowed).some(({ fieldfiltername }) => fieldfiltername === '_ect')
    ? [{ ...only, colId: '_ect' }]
    : merged;
}

function filtersOf(
  list: ListState,
  { dataHelper, edition }: ListRules,
  request: ListRequest,
  sorts: SortModel,
  narrowed: SortsAndFilters | null | undefined,
  parent: FilterField | undefined,
): Filters {
  const { collectionName = '', selectedTags } = list;
  // A search finds rows at every level of the tree.
  const isAnywhere = !!parent || (!!list.treeParentFieldName && (!!request.search || request.isWholeTree));
  const own = isAnywhere && !list.treeAppendFilter ? list.treeGetSubFilters?.() : list.filters;
  const added = [
    ...(list.hiddenFilter ?? []),
    ...(parent ? [parent] : []),
    ...(selectedTags?.length ? [oneOf('tags', selectedTags)] : []),
  ];
  const wanted = calendarRanges(list, request).flatMap((range) =>
    (own?.length ? own : [[]]).map((group) => deepCopy([...group, ...added, ...range])),
  );
  const groups = wanted.map((conditions) => {
    if (collectionName === 'locations')
      return aroundPosition(conditions, list.displayType === 'card-map' ? request : { search: request.search }, sorts);
    return collectionName === 'missiondescriptions' ? ofEdition(conditions, edition) : conditions;
  });
  return dataHelper.mergeAdvancedFilters(groups, narrowed?.filters?.map(withOwnType), collectionName ?? '');
}

/** Lists stores around a point of the map. A search, or sorting by name, finds stores everywhere. */
function aroundPosition(group: FilterField[], { customPosition, search }: ListRequest, sorts: SortModel): FilterField[] {
  const { latitude, longitude } = customPosition ?? {};
  if (typeof latitude === 'number' && typeof longitude === 'number') {
    const value = [longitude, latitude];
    if (group.some(({ field }) => field === '_geoloc')) {
      return group.map((entry) => (entry.field === '_geoloc' ? { ...entry, value } : entry));
    }
    const max = metresSeen(customPosition?.zoom);
    return max > FARTHEST ? group : [...group, { ...is('_geoloc', 'nearSphere', value), max }];
  }
  const isAnywhere = search || sorts.some((sort) => columnOf(sort) === 'title');
  return isAnywhere ? group.filter(({ field }) => field !== '_geoloc') : group;
}

/** A map that shows more than this radius, in metres, lists all stores. */
const FARTHEST = 400_000;
/** The distance in metres from the middle of the map to its corners, with a margin. */
const metresSeen = (zoom = 10): number => Math.max(20_000, 60_000_000 / 2 ** zoom);

const KINDS: Record<string, FilterField | undefined> = {
  quelm: is('type', 'inq', ['lesson', 'process']),
  tolvarin: is('type', 'nin', ['lesson']),
};

/** Short polls in posts are stored as campaigns, but lists of campaigns leave them out. */
const NO_POST = is('isFeed', 'neq', true);

function ofEdition(group: FilterField[], edition: string): FilterField[] {
  const kind = KINDS[edition];
  const isKind = kind && !group.some(({ field }) => field === 'type');
  return [...group, ...(isKind ? [deepCopy(kind)] : []), deepCopy(NO_POST)];
}

/** The condition for the branch that the table opens. */
function parentOf({ treeParentFieldName }: ListState, { groupKeys }: ListRequest): FilterField | undefined {
  return treeParentFieldName && groupKeys?.length ? is(treeParentFieldName, 'eq', groupKeys.at(-1)) : undefined;
}

/** What is in the visible days of a calendar: what begins there or, with a field for the end, began before and still lasts. */
function calendarRanges(
  { displayType, calendarDateField, calendarDateEndField, suffix = '' }: ListState,
  { startDate, endDate }: ListRequest,
): FilterField[][] {
  if (displayType !== 'calendar' || !calendarDateField || !startDate || !endDate) return [[]];
  // Records without an end last only at their beginning.
  return compactList([calendarDateField, calendarDateEndField]).map((last) => [
    is(`${last}${suffix}`, 'gte', startDate.toISOString()),
    is(`${calendarDateField}${suffix}`, 'lt', endDate.toISOString()),
  ]);
}

const allFilters = (narrowed?: SortsAndFilters | null): FieldFilter[] =>
  compactList([...(narrowed?.filters ?? []), ...(narrowed?.advancedFilters ?? []).flat()]);

const isRelated = ({ type, originalFieldType }: FieldFilter): boolean =>
  [type, originalFieldType].includes(FormFieldType.subquery);

const withOwnType = (filter: FieldFilter): FieldFilter =>
  isRelated(filter) ? { ...filter, type: FormFieldType.subquery } : filter;

/** Conditions on the existence of related records: those of the page and those of the chosen filters, all of which must hold. */
function relatedOf(subQuery: ListState['subQuery'], narrowed?: SortsAndFilters | null): ListState['subQuery'] {
  const chosen = allFilters(narrowed).flatMap((filter): SubQuery[] => {
    if (!isRelated(filter) || !filter.subQuery) return [];
    // "No" comes as a record, or as a plain `false`.
    const [first] = [filter.values].flat() as ({ _id?: unknown } | boolean | null | undefined)[];
    const exclude = first === false || (typeof first === 'object' && first?._id === false);
    const { collectionName = '' } = filter;
    return [{ where: {}, collectionName, ...filter.subQuery, exclude }];
  });
  return chosen.length ? [...compactList([subQuery].flat()), ...chosen] : subQuery;
}
