/** The fields and tags by which people can filter a list. */
import type { BrokerService } from '@core/data/broker.service';
import type { TagCount } from '@core/data/broker-options';
import type { LogService } from '@core/services/log.service';
import type { NetworkService } from '@core/services/network.service';
import { FormFieldType } from '@helpers/field-types';
import { type FormField, ModelRegistry } from '@models';
import { firstValueFrom } from 'rxjs';
import type { GridSettings } from './grid-inputs';
import { type ListConditions, type ListRules, listConditions } from './list-conditions';

/**
 * Each update builds a new object, and ListFilters compares these objects by identity to recognise
 * answers that belong to an earlier one.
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

/**
 * The rules go to listConditions, so tags are counted under the same conditions as the rows of the
 * list.
 */
export interface FilterServices {
  broker: Pick<BrokerService, 'getAllOffline' | 'getAllTags' | 'getMultipleAllTags'>;
  log: Pick<LogService, 'error'>;
  network: Pick<NetworkService, 'isOffline'>;
  rules: ListRules;
  isAdmin(): boolean;
  hasTags(collectionName: string): boolean;
}

/**
 * Checked by name in both update and loadTags, because a lookup in the registry would find no tags
 * field for it.
 */
const SHOP = 'violetproducts';

/**
 * The model comes first, then products and tags load side by side. Whatever arrives after the
 * model has been replaced is dropped, so a slow answer can't overwrite the state of a newer one.
 */
export class ListFilters {
  model?: FilterModel;
  tags: TagCount[] = [];
  isLoadingTags = false;
  /** The answer came from the device, or none came: it has to be read again once there is a network. */
  isBehind = false;

  /**
   * The settings are kept by reference and read again on every call, so changes to them take
   * effect with the next update.
   */
  constructor(
    private readonly list: GridSettings,
    private readonly services: FilterServices,
    /** Called when fields or tags have changed. */
    private readonly changed: () => void,
    private readonly tagsLoaded: (tags: TagCount[]) => void,
  ) {}

  /**
   * Replaces only the fields. Tags that are still loading for the former model will be discarded
   * when they arrive.
   */
  updateModel(): void {
    this.model = filterModelOf(this.list, this.services.isAdmin());
  }

  async update(): Promise<void> {
    // Framed lists return before anything is touched, so their model and tags keep their present
    // values.
    if (this.list.isFramed) return;
    this.updateModel();
    this.tags = [];
    const { model, services } = this;
    // Set before loading, because a read without a network can still succeed with what the device
    // holds.
    this.isBehind = !!model && services.network.isOffline();
    if (!model) return;
    // The products of shops have tags, but no model.
    const { collectionName } = model;
    const hasTags = collectionName === SHOP || ModelRegistry.getModelByCollectionName(collectionName)?.hasField('tags');
    // A list without tags puts a plain false or undefined here, which Promise.all accepts. A
    // failure is logged and not thrown, and it marks the list as behind only if its model is still
    // the current one.
    await Promise.all([loadProducts(model, services.broker), hasTags && this.loadTags()]).catch((error: unknown) => {
      if (this.model === model) this.isBehind = true;
      services.log.error('A list has no filters for now.', error);
    });
    // Also reached after a failure, so the fields are shown even when their products or tags are
    // missing.
    if (this.model === model) this.changed();
  }

  async loadTags(): Promise<void> {
    this.isLoadingTags = true;
    const { model, list, services } = this;
    try {
      // Chosen tags are left out, or picking one would shrink the offer to tags that occur
      // together with it. No request is passed either, so the visible days, map position or open
      // branch don't narrow the tags.
      const conditions = listConditions({ ...list, selectedTags: null }, services.rules);
      // This calls the function at the end of the module, not the method of the same name.
      const tags = await loadTags(list, conditions, services.broker, (name) => services.hasTags(name));
      if (model !== this.model) return;
      this.tags = tags;
      this.tagsLoaded(tags);
      this.changed();
    } finally {
      this.isLoadingTags = false;
    }
  }

  /** Adds the tags of a new record, so that people can filter by them at once. */
  add({ tags }: { tags?: string[] }): void {
    const known = new Set(this.tags.map(({ _id }) => _id));
    const added = (tags ?? []).filter((tag) => typeof tag === 'string' && !known.has(tag));
    if (!added.length) return;
    // Builds a new array, since the old one may be the one that was handed to tagsLoaded. With "a"
    // known, a record tagged "a" and "b" appends only "b", with a count of 1.
    this.tags = [...this.tags, ...added.map((tag) => ({ _id: tag, tag, count: 1 }))];
    this.changed();
  }
}

/** Undefined for lists that people can't filter. */
function filterModelOf(list: Narrowed, isAdmin: boolean): FilterModel | undefined {
  const { collectionName, advancedFiltersFields, campaignFields, suffix, showSearch, showFilters, forceTagFetch } = list;
  // A collection alone is not enough: search, filters or a forced fetch of tags must be asked for
  // as well.
  if (!collectionName || !(showSearch || showFilters || forceTagFetch)) return undefined;
  const fields = ModelRegistry.getFilterableFields(collectionName, advancedFiltersFields, campaignFields, isAdmin, suffix);
  const model = ModelRegistry.getModelByCollectionName(collectionName);
  if (model?.isCustom) {
    for (const field of fields) if (field.type === FormFieldType.tags) Object.assign(field, { customModel: model });
  }
  return { id: collectionName, collectionName, fields };
}

/** Fields that ask for products get the products of their catalogue. */
async function loadProducts({ fields }: FilterModel, broker: FilterServices['broker']): Promise<void> {
  const asked = fields.filter(({ type }) => type === FormFieldType.catalog);
  const loads = asked.map(async (field) => {
    const { catalog } = field as { catalog?: { _id?: string } | string };
    const catalogRef = typeof catalog === 'object' ? catalog._id : catalog;
    // A catalogue may be given as a record or as its bare id. Without one, the single empty group
    // sets no condition, so products of every catalogue are asked for.
    const filters = catalogRef ? [[{ field: 'catalogRef', operator: { _id: 'eq' }, value: catalogRef }]] : [[]];
    const sorts = [{ colId: 'title', sort: 'asc' }];
    const page = await firstValueFrom(broker.getAllOffline({ collectionName: 'products', filters, sorts, skip: 0, limit: -1 }));
    // Written into the field object itself, which the model already holds, so the model need not
    // be rebuilt.
    Object.assign(field, { products: Array.isArray(page) ? page : page.data });
  });
  await Promise.all(loads);
}

/** Loads the tags of the list's records, the most used first. */
async function loadTags(
  list: Narrowed,
  { filters }: ListConditions,
  broker: FilterServices['broker'],
  hasTags: (collectionName: string) => boolean,
): Promise<TagCount[]> {
  const { collectionName, hideTags, forceTagFetch, tagsSubQuery: subQuery } = list;
  if (!collectionName) return [];
  // Asks for the tags of the whole collection; the list's filters and hideTags play no part here.
  if (collectionName === SHOP) return (await firstValueFrom(broker.getAllTags({ collectionName }))).data;
  // forceTagFetch overrides hideTags, but not a collection for which hasTags says no.
  const isAsked = (forceTagFetch || !hideTags) && hasTags(collectionName);
  if (!isAsked || ModelRegistry.getModelByCollectionName(collectionName)?.isCustom) return [];
  // One query is sent, so the first answer is the only one needed.
  const [{ data }] = await firstValueFrom(broker.getMultipleAllTags([{ collectionName, filters, subQuery }]));
  // Sorts a copy, because sort works in place. Equal counts give 0 and fall through to the id,
  // which keeps the order steady: b 3, c 5, a 3 becomes c, a, b.
  return [...data].sort((a, b) => b.count - a.count || (a._id < b._id ? -1 : 1));
}
