/** Turns what pages ask for into the backend's query language. */
import type { AggregateParams, EntityQuery, Include, SubQuery, Where } from '@contract/wire';
import type { PlaceholderSession } from '@helpers/conditions/session-placeholders';
import { compactList, deepCopy, isEmptyValue } from '@helpers/objects';
import { exportSearch, exportSubQuery, exportWhere, withSessionValues } from '@models/filter-export';
import type { FilterField, Filters } from '@models/filters';
import type { ModelMetadata } from '@models/model-metadata';
import { fixCollectionName } from '@models/registry/collection-names';
import { getModelByCollectionName } from '@models/registry/registered-models';
import type { AggregateQueryOptions, QueryOptions, Selecting, SortModel } from './broker-options';

export type AggregateQueryParams = AggregateParams;

/**
 * Every read begins here: placeholders such as "me" become the user's own values, for the backend and the local copy alike.
 * The filters are copies, so that callers can keep and share theirs.
 */
export function withOwnFilters<T extends Selecting>(options: T, session: PlaceholderSession): T {
  const own = (filters: Selecting['filters']) =>
    Array.isArray(filters) ? withSessionValues(filters, session) : deepCopy(filters);
  return { ...options, filters: own(options.filters), queryBuilderFilters: own(options.queryBuilderFilters) };
}

/** Expects options that went through `withOwnFilters`. */
export function buildQuery(options: QueryOptions): EntityQuery {
  const { collectionName, search, campaignFields, suffix, sorts, skip, limit = 20, customFilter, hint } = options;
  const model = getModelByCollectionName(collectionName);
  const filters = model?.isCustom ? ofDataset(model, options.filters) : options.filters;
  const { fields, include } = fieldsAndRelations(options, model);
  const { queryBuilderFilters } = options;
  const where = joinAnd([
    search && !model?.searchSubquery ? exportSearch(collectionName, search, campaignFields, suffix) : null,
    Array.isArray(filters) ? exportWhere(collectionName, filters, null) : filters,
    exportWhere(collectionName, queryBuilderFilters, null),
    customFilter,
  ]);
  const related = [Array.isArray(filters) ? filters : null, queryBuilderFilters].map((list) =>
    exportSubQuery(collectionName, list),
  );
  return {
    ...((skip ?? 0) > 0 && { skip: skip as number }),
    ...((limit ?? 0) > 0 && { limit: limit as number }),
    order: orderOf(sorts),
    where: withoutDuels(collectionName, where),
    ...(fields?.length && { fields }),
    ...(include?.length && { include }),
    subQuery: withSearch(compactList([options.subQuery, ...related].flat()), model, search),
    ...(!isEmptyValue(hint) && { hint }),
  };
}

/** Conditions that people made in the query builder are sent as they are. */
export function buildAggregateQuery(options: AggregateQueryOptions, session: PlaceholderSession): AggregateQueryParams {
  const { collectionName, search, excludedFields, queryBuilderFilters, customFilter, includeCount, subQuery } = options;
  const model = getModelByCollectionName(collectionName);
  const own = withOwnFilters(options, session).filters;
  const filters = model?.isCustom ? ofDataset(model, own) : own;
  const list = Array.isArray(filters) ? filters : null;
  const where = joinAnd([
    search ? exportSearch(collectionName, search) : null,
    list ? exportWhere(collectionName, list, excludedFields) : (filters as Where),
    exportWhere(collectionName, queryBuilderFilters, excludedFields),
    customFilter,
  ]);
  return {
    collectionName: model?.isCustom ? 'custommodelinstances' : fixCollectionName(collectionName, true),
    includeCount: !!includeCount,
    where: withoutDuels(collectionName, where),
    options: options.aggregateOptions ?? [],
    subQuery:
      subQuery ?? oneOrMany([list, queryBuilderFilters].flatMap((each) => exportSubQuery(collectionName, each, true) ?? [])),
  };
}

const oneOrMany = <T>(list: T[]): T | T[] | null => (list.length > 1 ? list : (list[0] ?? null));

const NAMED = /"(_id|type|planRef|battleStatus)":/;

/**
 * Battles between colleagues are stored as plans and courses, too. They are left out unless the query names a type, a
 * battle's status or a certain plan.
 */
function withoutDuels(collectionName: string, where: Where): Where {
  if (!['plans', 'courses'].includes(collectionName) || NAMED.test(JSON.stringify(where))) return where;
  return joinAnd([where, { type: { nin: ['battle'] } }]);
}

/** The records of all datasets lie in one collection, so every group of conditions names the dataset. */
function ofDataset({ _id }: ModelMetadata, filters: QueryOptions['filters']): QueryOptions['filters'] {
  if (filters && !Array.isArray(filters)) return filters;
  const groups: Filters = filters?.length ? filters : [[]];
  const condition: FilterField = { field: 'custommodelRef', operator: { _id: 'eq' }, value: _id };
  for (const group of groups) if (!group.some(({ field }) => field === condition.field)) group.push({ ...condition });
  return groups;
}

/**
 * A field such as "location.title" adds the related record's field to what is read. When no fields are chosen, related
 * records come whole.
 */
function fieldsAndRelations(options: QueryOptions, model?: ModelMetadata): { fields?: string[]; include?: Include[] } {
  const fields = options.fields?.length ? options.fields : model?.fields;
  const include = options.include ?? model?.include;
  if (!model) return { fields, include };
  const isChosen = !!fields?.length && !(fields.length === 1 && fields[0] === '*');
  if (!isChosen && model.collectionName !== 'feeds') {
    return { fields, include: include?.map((entry) => (typeof entry === 'string' ? entry : entry.relation)) };
  }
  const dotted = (fields ?? []).filter((field) => field.indexOf('.') > 0).map((field) => field.split('.'));
  const widened = include?.map((entry) => {
    if (typeof entry === 'string' || !entry.scope?.fields?.length) return entry;
    const further = dotted.filter(([relation]) => relation === entry.relation).map(([, field]) => field);
    return { ...entry, scope: { ...entry.scope, fields: [...new Set([...entry.scope.fields, ...further])] } };
  });
  return { fields, include: widened };
}

function orderOf(sorts: SortModel | null | undefined): string[] {
  if (!sorts) return ['_lmt DESC'];
  return sorts.flatMap((entry) => {
    if (typeof entry === 'string') return entry;
    return entry?.colId && entry.sort ? `${entry.colId} ${entry.sort.toUpperCase()}` : [];
  });
}

function joinAnd(parts: (Where | null | undefined | false | '')[]): Where {
  const conditions = parts.filter((part): part is Where => !!part && Object.keys(part).length > 0);
  return conditions.length > 1 ? { and: conditions } : (conditions[0] ?? {});
}

/** Records of some collections are searched by the texts of related records. */
function withSearch(subQueries: SubQuery[], model?: ModelMetadata, search?: string | null): SubQuery | SubQuery[] {
  if (!model?.searchSubquery || !search) return subQueries;
  const { collectionName, field, values } = model.searchSubquery;
  const where = exportSearch(collectionName, search);
  const related = where && { collectionName, field, values, where };
  return related && subQueries.length ? [...subQueries, related] : (related ?? subQueries);
}
