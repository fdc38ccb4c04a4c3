/** A tile with the aisles of the user's store: how much of the work is done in each, and in all together. */
import { Directive, inject } from '@angular/core';
import type { PipelineStage } from '@contract/wire';
import type { PagedResult } from '@core/data/broker-options';
import { LocationsService } from '@core/services/locations/locations.service';
import type { Filters } from '@models';
import type { Location } from '@models/location.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { HomeGridWidgetBase } from '@shell/pages/home-grid-widget';
import { firstValueFrom } from 'rxjs';

interface Aisle {
  total: number;
}

@Directive()
export abstract class AisleWidget<Activity extends Aisle> extends HomeGridWidgetBase {
  protected readonly locations = inject(LocationsService);
  protected readonly isMarkdownFixed = (this.session.user?.location as Location | undefined)?.disableMarkdownDragging === true;

  /** The pipeline that counts the work in each aisle. */
  protected abstract readonly pipeline: (skip: number, limit: number) => PipelineStage[];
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
      progressCss: 'success',
      hideTags: true,
      forceSelect: true,
      mapTransform: (page: PagedResult<Activity> | Activity[] | null) =>
        Array.isArray(page) ? this.told(page) : page && { ...page, data: this.told(page.data) },
      ...settings,
    });
  }

  /** Adds to each aisle a line that says how far its work is. */
  private told(aisles: Activity[]): Activity[] {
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

  protected override onDataLoaded(_aisles: unknown[]): void {
    void this.initProgress();
  }
}
