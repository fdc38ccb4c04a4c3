import type { Aisle } from './aisle.model';
import { Field, Model } from './decorators';
import { aislePicker } from './shared/pickers';
import { type ShownBatch, nextDate, outOfStockButton, shownBatch } from './shared/product-batch-form';

/** Creates a new batch of a scanned product. */
@Model({ className: 'ProductBatchCreation' })
export class ProductBatchCreation {
  /** Hidden, except where the form is opened outside an aisle. */
  @Field('ProductBatchCreation', { ...aislePicker, required: true, forceHidden: true })
  aisle?: Aisle;
  aisleRef?: string;

  @Field('ProductBatchCreation', shownBatch)
  productBatch?: ShownBatch;

  @Field('ProductBatchCreation', { ...nextDate, title: 'PRODUCTBATCHDATE', autofocus: true })
  date?: string | Date;

  @Field('ProductBatchCreation', outOfStockButton)
  outOfStock?: string;
}
