/*
 * Describes a small form that shows a batch and takes a date for it, with a button for products
 * out of stock.
 */
import { Field, Model } from './decorators';
import { type ShownBatch, nextDate, outOfStockButton, shownBatch } from './shared/product-batch-form';

/** Asks for the missing date of a batch. */
@Model({ className: 'ProductBatchAddDateControl' })
export class ProductBatchAddDateControl {
  @Field(shownBatch)
  productBatch?: ShownBatch;

  @Field({ ...nextDate, title: 'PRODUCTBATCHDATE' })
  date?: string | Date;

  @Field(outOfStockButton)
  outOfStock?: string;
}
