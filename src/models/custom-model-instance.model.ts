import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** A record of a dataset, whatever its fields. Lists read it through the dataset's own model. */
@Model({ className: 'CustomModelInstance', collectionName: 'custommodelinstances', icon: 'database', ...query() })
export class CustomModelInstance extends Entity {
  /** Its dataset. */
  custommodelRef!: string;
  missionRef?: string;
  userRef?: string;
  date?: string | Date;
}
