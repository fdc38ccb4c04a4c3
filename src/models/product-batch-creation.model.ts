import type { Aisle } from './aisle.model';
import { Field, Model } from './decorators';
import { aislePicker } from './shared/pickers';
import { type ShownBatch, nextDate, outOfStockButton, shownBatch } from './shared/product-batch-form';

/** Creates a new batch of a scanned product. */
@Model({ className: 'ProductBatchCreation' })
export class ProductBatchCreation {
  /** Hidden, except where the form is opened outside an aisle. */
  @Field({ ...aislePicker, required: true, forceHidden: true })
  aisle?: Aisle;
  aisleRef?: string;

  @Field(shownBatch)
  productBatch?: ShownBatch;

  @Field({ ...nextDate, title: 'PRODUCTBATCHDATE', autofocus: true })
  date?: string | Date;

  @Field(outOfStockButton)
  outOfStock?: string;
}
