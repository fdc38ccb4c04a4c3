/*
 * Lists products that no `productbatch` record refers to and that are not marked out of stock, the
 * latest `_ect` first. Once a batch is created for the selected product, it leaves the tile.
 */
import { Component } from '@angular/core';
import { formatDay } from '@helpers/dates';
import type { Product } from '@models/product.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { HomeGridWidgetBase, WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';

/** A tile with products that are on no shelf yet. */
@Component({ selector: 'app-newproducts-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class NewProductsGridComponent extends HomeGridWidgetBase {
  override async init(): Promise<void> {
    this.list.set({
      heading: 'NEWPRODUCTS',
      collectionName: 'products',
      sorts: [{ colId: '_ect', sort: 'desc' }],
      filters: [[{ field: 'outofstock', operator: { _id: 'neq' }, value: true }]],
      subQuery: { collectionName: 'productbatch', where: {}, field: '_id', values: 'productRef', exclude: true },
      headerFn: ({ _ect }: Product) => (_ect ? formatDay(_ect) : null),
      hideTags: true,
      forceSelect: true,
      hideIfEmpty: !this.isWeb,
    });
  }

  /**
   * The list was queried before the batch existed, so the product is taken out here by hand. When
   * the dialog gives back nothing, no batch is assumed and the product stays.
   */
  protected override async onSelected(product: Product): Promise<void> {
    if (await this.utils.showProductBatchCreate(product)) this.remove(product);
  }
}
