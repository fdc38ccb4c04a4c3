/*
 * Feeds the home page widget that lists the inventories. `init` puts the settings into the
 * inherited `list` signal, with filters and sorts from `CustomModelsService`. Clicking the header
 * opens the full list, and choosing a dataset opens its entries, both through `utils`.
 */
import { Component, inject } from '@angular/core';
import { CustomModelsService } from '@core/services/custom-models.service';
import type { CustomModel } from '@models/custom-model.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { HomeGridWidgetBase, WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';

@Component({ selector: 'app-inventories-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class InventoriesGridComponent extends HomeGridWidgetBase {
  private readonly datasets = inject(CustomModelsService);

  override async init(): Promise<void> {
    const { datasets } = this;
    // Null leaves out the advanced filters when the base class says they are not used.
    this.list.set({
      heading: 'INVENTORY',
      collectionName: 'custommodels',
      emptyState: 'inventory',
      filters: datasets.getInventoryFilters(),
      sorts: datasets.getInventorySorts(),
      advancedFiltersFields: this.useAdvancedFilters() ? datasets.getInventoryAdvancedFiltersFields() : null,
      headerClickFn: () => this.utils.showInventory(this.isDevice),
    });
  }

  protected override onSelected(dataset: CustomModel): unknown {
    // The class of the modal matters beyond styling: `showInventoryGrid` looks for 'quickview' in
    // it to choose the animation.
    return this.utils.showInventoryGrid(dataset, this.getWebQuickviewModalClass(), this.isDevice);
  }
}
