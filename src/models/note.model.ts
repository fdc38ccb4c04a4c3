import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import { Entity } from './shared/entity';
import { creationDate, picture, recordGroups, storePicker, tagPicker } from './shared/pickers';
import { part, person, query } from './shared/relations';
import type { User } from './user.model';

/** A note about a store. */
@Model({
  className: 'Note',
  collectionName: 'notes',
  icon: 'note',
  ...query(person('owner'), part('notable', ['title', 'address'])),
})
export class Note extends Entity {
  @Field('Note', creationDate)
  override _ect?: string | Date;

  @Searchable('Note')
  @Field('Note', { type: FormFieldType.textarea, title: 'ZUVEXANOTE', required: true })
  text?: string;

  @Field('Note', { ...picture, title: 'PHOTO', secondary: true })
  imageData?: string;

  /** The groups that can read the note, too. */
  @Field('Note', { ...recordGroups, clearable: true, secondary: true, icon: 'assign' })
  group?: string[];

  @Searchable('Note')
  @Field('Note', { ...tagPicker('notes'), filterableAdvanced: true })
  tags?: string[];

  @Field('Note', {
    ...storePicker,
    title: 'LOCATION',
    required: true,
    condition: 'not (getAttributeValue("notableRef"))',
    filterable: true,
  })
  notable?: Location;
  notableRef?: string;

  owner?: User;
  ownerRef?: string;
}
