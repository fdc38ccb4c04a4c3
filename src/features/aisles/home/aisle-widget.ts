/** A tile with the aisles of the user's store: how much of the work is done in each, and in all together. */
import { Directive, inject } from '@angular/core';
import type { EntityBase, PipelineStage } from '@contract/wire';
import type { PagedResult } from '@core/data/broker-options';
import { selectRecords } from '@core/data/offline/offline-evaluator';
import { LocationsService } from '@core/services/locations/locations.service';
import type { Filters } from '@models';
import type { Aisle as AisleRecord } from '@models/aisle.model';
import type { Location } from '@models/location.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { HomeGridWidgetBase } from '@shell/pages/home-grid-widget';
import { firstValueFrom } from 'rxjs';

interface Aisle {
  total: number;
}
type Rows<Activity> = PagedResult<Activity> | Activity[] | null;

@Directive()
export abstract class AisleWidget<Activity extends Aisle> extends HomeGridWidgetBase {
  protected readonly locations = inject(LocationsService);
  protected readonly isMarkdownFixed = (this.session.user?.location as Location | undefined)?.disableMarkdownDragging === true;

  /** The pipeline that counts the work in each aisle. */
  protected abstract readonly pipeline: (skip: number, limit: number) => PipelineStage[];
  /** The same without a network, for the aisles that are on the device. */
  protected abstract countHere(aisles: AisleRecord[]): Promise<Activity[]>;
  protected abstract progressOf(aisles: Activity[]): number;
  /** How much of the work in an aisle is done. */
  protected abstract doneOf(aisle: Activity): number;

  protected get filters(): Filters {
    return this.locations.getAisleFilters();
  }

  protected show(settings: GridSettings): void {
    this.list.set({
      collectionName: 'aisles',
      filters: this.filters,
      sorts: this.sorts,
      aggregateOptions: this.pipeline,
      aggregateOptionsOffline: () => (aisles: EntityBase[]) => selectRecords(aisles, { sorts: ['title ASC'] }),
      progressCss: 'success',
      hideTags: true,
      forceSelect: true,
      mapTransform: async (page: Rows<Activity>) => {
        if (!page || Array.isArray(page)) return page && this.told(page);
        const data = await this.told(page.data);
        // Without a network, not all aisles of the device have something to do.
        return { ...page, data, count: this.network.isOffline() ? data.length : page.count };
      },
      mapTransformAsync: true,
      ...settings,
    });
  }

  /** Adds to each aisle a line that says how far its work is. */
  private async told(found: Activity[]): Promise<Activity[]> {
    const aisles = this.network.isOffline() ? await this.countHere(found as unknown as AisleRecord[]) : found;
    return aisles.map((aisle) => {
      const counts = { done: this.doneOf(aisle), total: aisle.total };
      return { ...aisle, description: this.translate.get(aisle.total ? 'DONEOFTOTAL' : 'NOTHINGDUETODAY', counts) };
    });
  }

  private async initProgress(): Promise<void> {
    if (!this.session.user?.locationRef) return;
    try {
      const question = { collectionName: 'aisles', filters: this.filters, aggregateOptions: this.pipeline(0, -1) };
      this.progress.set(this.progressOf(await firstValueFrom(this.broker.aggregateQuery<Activity>(question))));
    } catch (error) {
      this.log.error('How far the aisles are is not known.', error);
    }
  }

  protected override onDataLoaded(aisles: unknown[]): void {
    if (this.network.isOffline()) this.progress.set(this.progressOf(aisles as Activity[]));
    else void this.initProgress();
  }
}
