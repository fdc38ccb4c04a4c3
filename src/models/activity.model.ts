import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import { Entity } from './shared/entity';
import { timestamp, userPicker } from './shared/pickers';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** Something that a user has done with a record: a like, a view, an answer to an invitation. */
@Model({ className: 'Activity', collectionName: 'activity', icon: 'activity', ...query(person('user')) })
export class Activity extends Entity {
  /** "like", "view", "read", "bookmark", "join", "decline", "maybe" … */
  @Field({ type: FormFieldType.text, readonly: true, filterable: true, sortable: true })
  action!: string;

  /** The collection to which the record belongs. */
  @Field({ type: FormFieldType.text, title: 'ENTITY', readonly: true, filterable: true })
  entityName!: string;
  entityRef!: string;

  @Field({ ...userPicker, readonly: true, filterable: true, columnDefinition: { cellRenderer: 'userRenderer' } })
  user?: User;
  userRef?: string;

  @Field({ ...timestamp, title: 'DATE', columnDefinition: { width: 180 } })
  override _ect?: string | Date;
}
