import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** A record of a dataset. Lists read it through the model that is made for the dataset. */
@Model({ className: 'CustomModelInstance', collectionName: 'custommodelinstances', icon: 'database', ...query() })
export class CustomModelInstance extends Entity {
  /** The dataset to which the record belongs. */
  custommodelRef!: string;
  missionRef?: string;
  userRef?: string;
  date?: string | Date;
}
