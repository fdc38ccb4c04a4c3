import { Field, Model } from './decorators';
import { type ShownBatch, keepOutOfStockButton, nextDate, shownBatch } from './shared/product-batch-form';

/** For a product that was out of stock: asks whether it has come back. */
@Model({ className: 'ProductBatchOutOfStockControl' })
export class ProductBatchOutOfStockControl {
  @Field(shownBatch)
  productBatch?: ShownBatch;

  @Field({
    ...nextDate,
    title: 'PRODUCTBATCHCHANGEDATE',
    required: 'keepInOutOfStock != "KEEPINOUTOFSTOCK"',
  })
  newDate?: string | Date;

  @Field(keepOutOfStockButton)
  keepInOutOfStock?: string;
}
