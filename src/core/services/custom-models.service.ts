import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CacheService } from '@core/data/offline/cache.service';
import { SessionService } from '@core/session/session.service';
import { getSlideFields } from '@helpers/conditions/field-value';
import { isDateBefore } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { asTitle } from '@helpers/texts';
import type { Filters, FormField, ModelRegistry } from '@models';
import type { CustomModel } from '@models/custom-model.model';
import { ReplaySubject, firstValueFrom } from 'rxjs';
import { is } from '@models/filters';
import { LogService } from './log.service';
import { NetworkService } from './network.service';

const BUCKET = 'custommodels';
const SEARCHED: readonly (string | undefined)[] = [undefined, FormFieldType.text, FormFieldType.textarea, FormFieldType.email];

/** The addresses at which the rows of a dataset are imported from sheets and exported to them. */
export const datasetFiles = ({ _id }: Pick<CustomModel, '_id'>): { importUrl: string; exportUrl: string } => ({
  importUrl: `custom-model-instances/import?custom_model_id=${_id}`,
  exportUrl: `custom-model-instances/export?custom_model_id=${_id}`,
});

/**
 * The datasets of the tenant: kinds of records that it has defined itself. Each becomes a model, so that lists, forms and
 * the local copy treat its records like all others.
 */
@Injectable({ providedIn: 'root' })
export class CustomModelsService {
  private readonly broker = inject(BrokerService);
  private readonly cache = inject(CacheService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly log = inject(LogService);
  private readonly datasets = new Map<string, CustomModel>();
  private readonly registered$ = new ReplaySubject<void>(1);
  private owner = '';
  private ahead?: { owner: string; end: Promise<void> };

  /** Begins to read the datasets while the client's pages still load. The next call of `registerModelsForClient` uses that answer. */
  registerModelsAhead(): void {
    const end = this.registerModelsForClient();
    end.catch(() => undefined);
    this.ahead = { owner: this.owner, end };
  }

  /**
   * Registers the datasets of the tenant. Datasets that are stored on the device are there at once, and the backend's
   * changes follow. Those of another user or tenant are removed.
   */
  async registerModelsForClient(tenantId = this.session.tenant?._id, isExternal = this.session.isExternal): Promise<void> {
    const owner = `${tenantId ?? ''}/${isExternal ? '' : (this.session.userId ?? '')}`;
    const { ahead } = this;
    this.ahead = undefined;
    if (ahead?.owner === owner) return ahead.end;
    const isRenewal = this.owner === owner && this.datasets.size > 0 && !this.network.isOffline();
    this.owner = owner;
    try {
      // What is registered is newer than the device's copy.
      if (isRenewal) await this.replaceAll(await this.read(tenantId, owner), owner);
      else await this.registerAll(tenantId, owner);
    } finally {
      this.registered$.next();
    }
  }

  /** Resolves when the datasets are registered. For pages that may open earlier. */
  async whenRegistered(): Promise<void> {
    await firstValueFrom(this.registered$);
  }

  private async registerAll(tenantId: string | undefined, owner: string): Promise<void> {
    const kept = firstValueFrom(this.cache.get<CustomModel[]>(BUCKET, owner));
    const reading = this.network.isOffline() ? undefined : this.read(tenantId, owner);
    // Does not wait for a local database that does not open.
    const giveUp = reading ? reading.then(() => true).catch(() => false) : this.cache.isAtHand().then((isOpen) => !isOpen);
    const known = await Promise.race([kept, giveUp.then((isOver) => (isOver ? null : kept))]);
    await this.replaceAll(known ?? [], owner);
    const renewing = reading?.then((datasets) => this.replaceAll(datasets, owner));
    if (!known) return renewing;
    renewing?.catch((error: unknown) => this.log.error('The datasets are as they were.', error));
  }

  /** Registers a dataset, or registers it anew after a change. */
  async registerModelForClient(dataset: CustomModel): Promise<void> {
    const { ModelRegistry } = await import('@models');
    this.register(dataset, ModelRegistry);
  }

  /** Forgets deleted datasets, so that new ones can have their names. */
  async forget(deleted: readonly Pick<CustomModel, '_id'>[]): Promise<void> {
    const { ModelRegistry } = await import('@models');
    for (const { _id } of deleted) {
      const known = this.datasets.get(_id);
      if (known) ModelRegistry._models.delete(known.name);
      this.datasets.delete(_id);
    }
  }

  /** Registers a dataset of a list, unless the list is older than what is registered, as it may be without a network. */
  async registerListed(dataset: CustomModel): Promise<void> {
    if (!isDateBefore(dataset._lmt, this.datasets.get(dataset._id)?._lmt)) await this.registerModelForClient(dataset);
  }

  /** Loads a dataset that was made after this client has read them all. */
  async readDataset(name: string): Promise<CustomModel | null> {
    const filters = [[is('name', 'eq', name)]];
    const [dataset] = await firstValueFrom(
      this.broker.getAll<CustomModel>({ collectionName: BUCKET, filters, fields: ['*'], limit: 1, noCount: true }),
    );
    if (dataset) await this.registerListed(dataset);
    return dataset ?? null;
  }

  getAll(): CustomModel[] {
    return [...this.datasets.values()];
  }

  /** The datasets that add fields to the records of a model, such as "Location". */
  getByExtended(className: string): CustomModel[] {
    return this.getAll().filter(({ isExtended, extends: base }) => isExtended !== false && base === className);
  }

  /** Saves the given members, as others may have changed the rest. Answers the whole dataset. */
  async update(changes: Partial<CustomModel> & { _id: string }): Promise<CustomModel> {
    const answer = await firstValueFrom(this.broker.upsert('custommodels', changes));
    // Without a network the device answers only what it knows.
    const saved = { ...this.datasets.get(changes._id), ...answer } as CustomModel;
    await this.registerModelForClient(saved);
    return saved;
  }

  // Lists of datasets

  getInventoryFilters(customAppRef?: string | null): Filters {
    const ofApp = customAppRef ? is('customAppRef', 'eq', customAppRef) : is('customAppRef', 'exists', false);
    return [[is('allowInventory', 'eq', true), ofApp]];
  }

  getInventorySorts = () => [{ colId: 'title', sort: 'asc' }];

  getInventoryAdvancedFiltersFields = (): FormField[] => ['title', 'group'].map((name) => ({ name, filterable: true }));

  private async read(tenantId: string | undefined, owner: string): Promise<CustomModel[]> {
    const customFilter = tenantId ? { _tenantRef: tenantId } : null;
    const options = { collectionName: 'custommodels', customFilter, sorts: [], limit: -1 };
    const datasets = await firstValueFrom(this.broker.getAll<CustomModel>({ ...options, noCount: true }));
    this.cache.add(BUCKET, owner, datasets).catch((error: unknown) => this.log.error('The datasets are not kept.', error));
    return datasets;
  }

  private async replaceAll(datasets: readonly CustomModel[], owner: string): Promise<void> {
    if (!datasets.length && !this.datasets.size) return;
    const { ModelRegistry } = await import('@models');
    // Another user may have signed in meanwhile.
    if (owner !== this.owner) return;
    for (const { name } of this.datasets.values()) ModelRegistry._models.delete(name);
    this.datasets.clear();
    for (const dataset of datasets) this.register(dataset, ModelRegistry);
  }

  private register(dataset: CustomModel, registry: typeof ModelRegistry): void {
    const { _id, name, group, appearance } = dataset;
    const model = registry.setCollectionName({
      className: name,
      collectionName: name,
      _id,
      isCustom: true,
      group,
      icon: 'database',
      fields: ['*'],
      include: [],
    });
    // A dataset with the name of one of the client's own models is not registered.
    if (!model) return;
    const ofSlides = getSlideFields<FormField>(dataset.slides);
    const stored = ofSlides.length ? ofSlides : (dataset.fields ?? []);
    const fields = stored.map((field) => ({ ...field, title: asTitle(field.title) }));
    model.formFields = fields;
    model.searchableFields = fields.filter(({ type }) => SEARCHED.includes(type)).map((field) => field.name);
    model.appearance = appearance ?? {};
    if (dataset.isExtended !== false) Object.assign(model, { extendedClass: dataset.extends, addedPages: dataset.slides });
    registry.updateModel(name, model);
    this.datasets.set(_id, dataset);
  }
}
