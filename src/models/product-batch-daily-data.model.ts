import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** How much of an aisle's work was done on one day. The backend writes it; charts sum it up. */
@Model({ className: 'ProductBatchDailyData', collectionName: 'productbatchdailydata', ...query() })
export class ProductBatchDailyData extends Entity {
  date?: string | Date;
  locationRef?: string;
  aisleRef?: string;
  /** Batches that were due. */
  total?: number;
  treated?: number;
  /** All batches of the aisle. */
  productbatchTotal?: number;
}
