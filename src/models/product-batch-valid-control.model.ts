import { Field, Model } from './decorators';
import { type ShownBatch, nextDate, outOfStockButton, shownBatch } from './shared/product-batch-form';

/** A batch that nothing has to be done with; its date may be put right. */
@Model({ className: 'ProductBatchValidControl' })
export class ProductBatchValidControl {
  @Field('ProductBatchValidControl', shownBatch)
  productBatch?: ShownBatch;

  @Field('ProductBatchValidControl', { ...nextDate, title: 'PRODUCTBATCHCHANGEDATE' })
  date?: string | Date;

  @Field('ProductBatchValidControl', outOfStockButton)
  outOfStock?: string;
}
