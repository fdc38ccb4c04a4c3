import { Field, Model } from './decorators';
import { type ShownBatch, closestDate, nextDate, outOfStockButton, shownBatch } from './shared/product-batch-form';

/** For a batch that has to be taken off the shelf. Asks for the date of the next one. */
@Model({ className: 'ProductBatchWithdrawalHoursControl' })
export class ProductBatchWithdrawalHoursControl {
  @Field(shownBatch)
  productBatch?: ShownBatch;

  @Field(closestDate)
  date?: string | Date;

  @Field({ ...nextDate, title: 'PRODUCTBATCHCHANGEDATE24HOURS' })
  newDate?: string | Date;

  @Field(outOfStockButton)
  outOfStock?: string;
}
