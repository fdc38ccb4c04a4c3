import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { groupPicker } from './shared/pickers';
import { person, query } from './shared/relations';
import type { User } from './user.model';

/** The settings of a list as somebody has saved them. The list adds further settings to the same record. */
@Model({ className: 'CustomView', collectionName: 'customviews', icon: 'eye', ...query(person('creator')) })
export class CustomView extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, title: 'TITLE', required: true })
  name?: string;

  @Searchable()
  @Field({ type: FormFieldType.textarea })
  description?: string;

  @Field({ type: FormFieldType.toggle })
  public?: boolean;

  @Field({ ...groupPicker, title: 'GROUPS', condition: 'public == 1', required: true })
  group?: string[];

  /** The id of the list to which the view belongs. */
  customViewsId?: string;
  creator?: User;
  creatorRef?: string;
}
