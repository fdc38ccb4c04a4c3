import { FormFieldType } from '@helpers/field-types';
import { userDisplayName } from '@helpers/text';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import { Entity } from './shared/entity';
import { creationDate, picture, storePicker, tagPicker } from './shared/pickers';
import { query, store } from './shared/relations';
import { RoleCondition } from './shared/role-conditions';

const { text, email, tel, toggle, textarea } = FormFieldType;
const name = { type: text, required: true, sortable: true, filterable: true, icon: 'text-predefined' } as const;

/** A contact person in a store who does not use the client. */
@Model({
  className: 'Contact',
  collectionName: 'contacts',
  icon: 'contact',
  ...query(store()),
})
export class Contact extends Entity {
  static getDisplayName = userDisplayName;

  @Field({ ...creationDate, hideInReadOnly: true })
  override _ect?: string | Date;

  @Field({ type: text, visible: false })
  override _id!: string;

  @Searchable()
  @Field(name)
  firstName?: string;

  @Searchable()
  @Field(name)
  lastName?: string;

  @Searchable()
  @Field({ type: email, filterable: true, icon: 'email' })
  email?: string;

  @Field({ type: tel })
  telephone?: string;

  @Field({ type: text })
  company?: string;

  /** Whether the contact gets a mail about every finished mission of the store. Only people who lead work there can set this. */
  @Field({ type: toggle, condition: RoleCondition.leadsWork, deleteOnHidden: false })
  sendFinishedEmail?: boolean;

  @Searchable()
  @Field({ type: textarea, title: 'ZUVEXANOTE' })
  note?: string;

  @Searchable()
  @Field({ ...tagPicker('contacts'), filterable: true, secondary: true })
  tags?: string[];

  @Field({ ...storePicker, required: true, condition: 'not (getAttributeValue("locationRef"))', filterable: true })
  location?: Location;
  locationRef?: string;

  @Field({ ...picture, title: 'PHOTO', secondary: true })
  imageData?: string;
}
