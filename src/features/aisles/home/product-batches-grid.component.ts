/*
 * Fills a home page tile with aisles and the batches due in each, and opens the batch page of the
 * aisle that is selected. The base class drives it: `pipeline` does the counting with a network,
 * `countHere` does it from the batches on the device without one. `doneOf` and `progressOf` then
 * turn these rows into the line under an aisle and the progress of the tile.
 */
import { Component, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { orWithoutNetwork } from '@core/data/failures';
import type { AisleActivity } from '@core/services/products/batch-queries';
import { ProductBatchesService } from '@core/services/products/product-batches.service';
import { isDueToday, isTreatedToday } from '@helpers/batch-rules';
import type { Aisle } from '@models/aisle.model';
import { oneOf } from '@models/filters';
import type { ProductBatch } from '@models/product-batch.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { firstValueFrom } from 'rxjs';
import { AisleWidget } from './aisle-widget';

type Activity = Pick<AisleActivity, '_id' | 'title' | 'total' | 'treated'>;

/** A tile with the aisles of the store, and how many best-before dates are due in each today. */
@Component({ selector: 'app-productbatch-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class ProductBatchesGridComponent extends AisleWidget<Activity> {
  /**
   * Has to stand before `pipeline`, because fields are set in the order they are written and
   * `pipeline` calls this service.
   */
  private readonly productBatches = inject(ProductBatchesService);
  protected readonly pipeline = this.productBatches.getProductBatchAggregateOptions(this.isMarkdownFixed);

  /**
   * Reads the batches of the given aisles in one query and sorts them out by `aisleRef` in memory.
   * Aisles with nothing due are kept with a total of 0, and the base class then shows the text for
   * nothing due.
   */
  protected override async countHere(aisles: Aisle[]): Promise<Activity[]> {
    const ids = aisles.map(({ _id }) => _id);
    const kept = this.productBatches.getAll([[oneOf('aisleRef', ids)]], []).pipe(orWithoutNetwork<ProductBatch[]>([]));
    const batches = await firstValueFrom(kept);
    const location = { disableMarkdownDragging: this.isMarkdownFixed };
    return aisles.map((aisle) => {
      // `isDueToday` gets a copy of the batch with its aisle and a location that carries the
      // markdown setting alone. Treated batches are counted among the due ones, so `treated`
      // cannot exceed `total`: of three batches with two due and one of these treated, the row
      // says 1 of 2.
      const due = batches.filter((batch) => batch.aisleRef === aisle._id && isDueToday({ ...batch, aisle, location }));
      return {
        _id: aisle._id,
        title: aisle.title,
        total: due.length,
        treated: due.filter((batch) => isTreatedToday(batch)).length,
      };
    });
  }

  protected override progressOf(aisles: Activity[]): number {
    return this.productBatches.getProductBatchProgress(aisles);
  }

  protected override doneOf({ treated }: Activity): number {
    return treated;
  }

  override async init(): Promise<void> {
    // Read once, so the create text and the button of the empty tile agree. Both are left out
    // without a network.
    const canCreate = !this.isOffline();
    this.createText.set(canCreate ? 'CREATENEWAISLE' : undefined);
    this.show({
      heading: 'AISLES',
      isFramed: true,
      pageSize: 100,
      showSeeAll: true,
      emptyState: 'aisles',
      emptyStateDescription: 'PRODUCTBATCHEMPTY',
      ...(canCreate && { emptyStateButtonText: 'PRODUCTBATCHSTARTNOW', emptyStateHandler: () => this.onCreate() }),
    });
  }

  override onCreate(): unknown {
    return this.utils.showAisleUpsert();
  }

  protected override async onSelected({ _id }: EntityBase): Promise<void> {
    await this.utils.showProductBatchPage(_id);
  }
}
