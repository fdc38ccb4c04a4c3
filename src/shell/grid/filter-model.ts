/** By which fields and tags people can narrow a list. */
import type { BrokerService } from '@core/data/broker.service';
import type { TagCount, TagOptions } from '@core/data/broker-options';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { type FormField, ModelRegistry } from '@models';
import { firstValueFrom } from 'rxjs';
import type { GridSettings } from './grid-inputs';
import type { ListConditions } from './list-conditions';

/**
 * The object itself serves as a token: GridFilters holds it and compares it after loading, to tell
 * whether an answer still belongs to the list. loadProducts and loadTags write into the entries of
 * `fields`, so these are filled in place and not replaced.
 */
export interface FilterModel {
  id: string;
  collectionName: string;
  fields: FormField[];
}

type Narrowed = Pick<
  GridSettings,
  | ('collectionName' | 'advancedFiltersFields' | 'campaignFields' | 'suffix' | 'showSearch' | 'showFilters' | 'forceTagFetch')
  | ('isFramed' | 'hideTags' | 'hideAdvancedFilters' | 'tagsSubQuery')
>;

/** Nothing for lists that people can't narrow. */
export function filterModelOf(list: Narrowed, isAdmin: boolean): FilterModel | undefined {
  const { collectionName, advancedFiltersFields, campaignFields, suffix, showSearch, showFilters, forceTagFetch } = list;
  // One of the three switches is enough, so forceTagFetch gives a model even to a list that shows
  // neither search nor filters.
  if (!collectionName || !(showSearch || showFilters || forceTagFetch)) return undefined;
  const fields = ModelRegistry.getFilterableFields(collectionName, advancedFiltersFields, campaignFields, isAdmin, suffix);
  const model = ModelRegistry.getModelByCollectionName(collectionName);
  if (model?.isCustom) {
    for (const field of fields) if (field.type === FormFieldType.tags) Object.assign(field, { customModel: model });
  }
  return { id: collectionName, collectionName, fields };
}

/** Gives fields that ask for products those of their catalog. */
export async function loadProducts({ fields }: FilterModel, broker: BrokerService): Promise<void> {
  const asked = fields.filter(({ type }) => type === FormFieldType.catalog);
  const loads = asked.map(async (field) => {
    const { catalog } = field as { catalog?: { _id?: string } | string };
    // The catalog may be a record or its bare id: { _id: 'c1' } and 'c1' both give 'c1'. Without
    // one, the filter below is a single group with no conditions, so products are asked for
    // without regard to a catalog.
    const catalogRef = typeof catalog === 'object' ? catalog._id : catalog;
    const filters = catalogRef ? [[{ field: 'catalogRef', operator: { _id: 'eq' }, value: catalogRef }]] : [[]];
    const sorts = [{ colId: 'title', sort: 'asc' }];
    const page = await firstValueFrom(broker.getAllOffline({ collectionName: 'products', filters, sorts, skip: 0, limit: -1 }));
    Object.assign(field, { products: Array.isArray(page) ? page : page.data });
  });
  await Promise.all(loads);
}

/** The tags of the list's records, those used most first; fields that refer to other records get the tags of these. */
export async function loadTags(
  list: Narrowed,
  model: FilterModel | undefined,
  { filters }: ListConditions,
  broker: BrokerService,
  hasTags: (collectionName: string) => boolean,
): Promise<TagCount[]> {
  const { collectionName, hideTags, hideAdvancedFilters, tagsSubQuery: subQuery } = list;
  if (!collectionName) return [];
  // The tags of this collection are handed on as they come: no filters are sent, nothing is
  // sorted, and no field gets tags.
  if (collectionName === 'violetproducts') return (await firstValueFrom(broker.getAllTags({ collectionName }))).data;
  const isOwn = !hideTags && hasTags(collectionName) && !ModelRegistry.getModelByCollectionName(collectionName)?.isCustom;
  const others = hideAdvancedFilters ? [] : (model?.fields ?? []).filter((field) => refersToTagged(field, hasTags));
  // The list's own request has to come first, since answers are matched by position: with it, the
  // first field reads answers[1], without it answers[0].
  const requests: TagOptions[] = [
    ...(isOwn ? [{ collectionName, filters, subQuery }] : []),
    ...others.map((field) => ({ collectionName: field.collectionName ?? '', filters: field.filters, subQuery })),
  ];
  if (!requests.length) return [];
  const answers = await firstValueFrom(broker.getMultipleAllTags(requests));
  others.forEach((field, index) => Object.assign(field, { tags: answers[index + (isOwn ? 1 : 0)]?.data }));
  // By now the referring fields have got their tags, even when the list has none of its own to
  // return.
  if (!isOwn) return [];
  // Copied first, as sort would reorder the answer in place. Equal counts go by _id: b with 3, a
  // with 3 and c with 5 come out as c, a, b.
  return [...answers[0].data].sort((a, b) => b.count - a.count || (a._id < b._id ? -1 : 1));
}

const refersToTagged = ({ type, filterable, collectionName }: FormField, hasTags: (name: string) => boolean): boolean =>
  type === FormFieldType.autocomplete && !!filterable && !!collectionName && hasTags(collectionName);
