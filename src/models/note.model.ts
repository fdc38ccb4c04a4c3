/*
 * Describes the form, the search and the query of notes that users write about a store. The
 * decorators register the fields when the class is loaded, and `query` supplies the owner and the
 * title and address of the store along with each note.
 */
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
  /**
   * Declared again only so that the decorator can turn the inherited date into a field.
   */
  @Field(creationDate)
  override _ect?: string | Date;

  @Searchable()
  @Field({ type: FormFieldType.textarea, title: 'ZUVEXANOTE', required: true })
  text?: string;

  @Field({ ...picture, title: 'PHOTO', secondary: true })
  imageData?: string;

  /** The groups that can read the note, too. */
  @Field({ ...recordGroups, clearable: true, secondary: true, icon: 'assign' })
  group?: string[];

  @Searchable()
  @Field({ ...tagPicker('notes'), filterableAdvanced: true })
  tags?: string[];

  /**
   * The store is asked for only while `notableRef` is empty. Options after the spread replace
   * those of the picker.
   */
  @Field({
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
