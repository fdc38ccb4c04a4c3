import { Field, Model } from './decorators';
import { type ShownBatch, closestDate, nextDate, outOfStockButton, shownBatch } from './shared/product-batch-form';

/** A batch that leaves the shelf, and the date of what takes its place. */
@Model({ className: 'ProductBatchWithdrawalHoursControl' })
export class ProductBatchWithdrawalHoursControl {
  @Field('ProductBatchWithdrawalHoursControl', shownBatch)
  productBatch?: ShownBatch;

  @Field('ProductBatchWithdrawalHoursControl', closestDate)
  date?: string | Date;

  @Field('ProductBatchWithdrawalHoursControl', { ...nextDate, title: 'PRODUCTBATCHCHANGEDATE24HOURS' })
  newDate?: string | Date;

  @Field('ProductBatchWithdrawalHoursControl', outOfStockButton)
  outOfStock?: string;
}
