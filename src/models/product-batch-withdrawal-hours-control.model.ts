import { Field, Model } from './decorators';
import { type ShownBatch, closestDate, nextDate, outOfStockButton, shownBatch } from './shared/product-batch-form';

/** For a batch that has to be taken off the shelf. Asks for the date of the next one. */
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
