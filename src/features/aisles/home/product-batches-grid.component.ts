import { Component, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type { AisleActivity } from '@core/services/products/batch-queries';
import { ProductBatchesService } from '@core/services/products/product-batches.service';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { AisleWidget } from './aisle-widget';

/** A tile with the aisles of the store, and how many best-before dates are due in each today. */
@Component({ selector: 'app-productbatch-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class ProductBatchesGridComponent extends AisleWidget<AisleActivity> {
  private readonly productBatches = inject(ProductBatchesService);
  protected readonly pipeline = this.productBatches.getProductBatchAggregateOptions(this.isMarkdownFixed);

  protected override progressOf(aisles: AisleActivity[]): number {
    return this.productBatches.getProductBatchProgress(aisles);
  }

  protected override doneOf({ treated }: AisleActivity): number {
    return treated;
  }

  override async init(): Promise<void> {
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
