/*
 * Keeps the list's filter model and its tags, and loads what they need. updateModelAndTags builds
 * the model first, then fetches products and tags side by side; getAllTags can also run alone on
 * the present model. Answers may come late, so both remember the model they began with and show
 * nothing if the list has another by then or is destroyed.
 */
import { Directive, inject, output } from '@angular/core';
import type { TagCount } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { DataHelperService } from '@core/data/data-helper.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { ModelRegistry } from '@models';
import { type FilterModel, filterModelOf, loadProducts, loadTags } from './filter-model';
import type { GridSettings } from './grid-inputs';
import { GridRows } from './grid-rows';
import { listConditions } from './list-conditions';

/** The fields and tags by which people can narrow a list. */
@Directive()
export abstract class GridFilters extends GridRows {
  readonly tagsLoaded = output<TagCount[]>();

  model?: FilterModel;
  tags: TagCount[] = [];
  isLoadingTags = false;
  isDestroyed = false;

  protected readonly broker = inject(BrokerService);
  protected readonly log = inject(LogService);
  protected readonly authentication = inject(AuthenticationService);
  protected readonly coreConfig = inject(CoreConfigService);
  protected readonly dataHelper = inject(DataHelperService);
  /**
   * Fields are initialised in order, so dataHelper and coreConfig have to stand above this one.
   */
  protected readonly rules = { dataHelper: this.dataHelper, edition: this.coreConfig.getAppType() };

  updateModel(): void {
    this.model = filterModelOf(this, this.authentication.isAdmin());
  }

  /** By what people can narrow the list. */
  async updateModelAndTags(): Promise<void> {
    if (this.isFramed) return;
    this.updateModel();
    this.tags = [];
    const { model } = this;
    if (!model) return;
    const hasTags = ModelRegistry.getModelByCollectionName(model.collectionName)?.hasField('tags');
    const failed = (error: unknown): void => this.log.error('A list has no filters for now.', error);
    // A failure is logged and goes no further, so the list is still shown, with whatever its
    // fields have got so far.
    await Promise.all([loadProducts(model, this.broker), hasTags && this.getAllTags()]).catch(failed);
    if (!this.isDestroyed && this.model === model) this.show();
  }

  async getAllTags(): Promise<void> {
    this.isLoadingTags = true;
    const { model } = this;
    try {
      // selectedTags is set to null, so the conditions for counting tags are made without those
      // already chosen.
      const conditions = listConditions({ ...(this as GridSettings), selectedTags: null }, this.rules);
      const tags = await loadTags(this, model, conditions, this.broker, (name) => this.dataHelper.hasTags(name));
      if (this.isDestroyed || model !== this.model) return;
      this.tags = tags;
      this.tagsLoaded.emit(tags);
      this.show();
    } finally {
      this.isLoadingTags = false;
    }
  }

  /** Tags that are new to the list can be searched at once. */
  protected addTags({ tags }: { tags?: string[] }): void {
    const known = new Set(this.tags.map(({ _id }) => _id));
    const added = (tags ?? []).filter((tag) => typeof tag === 'string' && !known.has(tag));
    if (!added.length) return;
    // If a is known and a record brings a and b, only b is added, at the end and with a count of
    // 1, until the tags are loaded again.
    this.tags = [...this.tags, ...added.map((tag) => ({ _id: tag, tag, count: 1 }))];
    this.show();
  }
}
