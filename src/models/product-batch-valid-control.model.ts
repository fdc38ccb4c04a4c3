import { Field, Model } from './decorators';
import { type ShownBatch, nextDate, outOfStockButton, shownBatch } from './shared/product-batch-form';

/** For a batch that needs no work. Its date can be corrected. */
@Model({ className: 'ProductBatchValidControl' })
export class ProductBatchValidControl {
  @Field(shownBatch)
  productBatch?: ShownBatch;

  @Field({ ...nextDate, title: 'PRODUCTBATCHCHANGEDATE' })
  date?: string | Date;

  @Field(outOfStockButton)
  outOfStock?: string;
}
