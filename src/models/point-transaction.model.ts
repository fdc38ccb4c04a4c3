import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { choice, timestamp, userPicker } from './shared/pickers';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** Points that a user has won, lost or put at stake. */
@Model({ className: 'PointTransaction', collectionName: 'pointtransactions', icon: 'points', ...query(person('user')) })
export class PointTransaction extends Entity {
  @Field({
    ...userPicker,
    readonly: true,
    filterable: true,
    columnDefinition: { cellRenderer: 'userRenderer' },
  })
  user?: User;
  userRef?: string;
  /** The battle to which the points belong. */
  planRef?: string;

  /** Negative for points that the user loses. */
  @Field({
    type: FormFieldType.number,
    readonly: true,
    filterable: true,
    sortable: true,
    columnDefinition: { type: 'rightAligned' },
  })
  amount!: number;

  @Field({ ...choice('done', 'pending'), readonly: true, filterable: true })
  status?: 'done' | 'pending';

  @Field({ ...timestamp, title: 'DATE', columnDefinition: { width: 180 } })
  override _ect?: string | Date;
}
