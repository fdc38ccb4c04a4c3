import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** How much of the work in an aisle was done on one day. The backend creates these records, and charts add them up. */
@Model({ className: 'ProductBatchDailyData', collectionName: 'productbatchdailydata', ...query() })
export class ProductBatchDailyData extends Entity {
  date?: string | Date;
  locationRef?: string;
  aisleRef?: string;
  /** The batches that had to be checked on that day. */
  total?: number;
  treated?: number;
  /** All batches in the aisle. */
  productbatchTotal?: number;
}
