import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { type ShownBatch, closestDate, nextDate, outOfStockButton, shownBatch } from './shared/product-batch-form';

/** For a batch that has to be marked down. The batch that replaces it may expire earlier. */
@Model({ className: 'ProductBatchMarkdownHoursControl' })
export class ProductBatchMarkdownHoursControl {
  @Field(shownBatch)
  productBatch?: ShownBatch;

  @Field(closestDate)
  date?: string | Date;

  @Field({
    type: FormFieldType.number,
    title: 'PRODUCTBATCHWITHDRAWALCOUNTPRODUCTS',
    visible: false,
  })
  removedCount?: number;

  @Field({ ...nextDate, title: 'PRODUCTBATCHCHANGEDATE', notBeforeToday: false })
  newDate?: string | Date;

  @Field(outOfStockButton)
  outOfStock?: string;
}
