import { Field, Model } from './decorators';
import { type ShownBatch, keepOutOfStockButton, nextDate, shownBatch } from './shared/product-batch-form';

/** A product that was out of stock: it has come back, or not yet. */
@Model({ className: 'ProductBatchOutOfStockControl' })
export class ProductBatchOutOfStockControl {
  @Field('ProductBatchOutOfStockControl', shownBatch)
  productBatch?: ShownBatch;

  @Field('ProductBatchOutOfStockControl', {
    ...nextDate,
    title: 'PRODUCTBATCHCHANGEDATE',
    required: 'keepInOutOfStock != "KEEPINOUTOFSTOCK"',
  })
  newDate?: string | Date;

  @Field('ProductBatchOutOfStockControl', keepOutOfStockButton)
  keepInOutOfStock?: string;
}
