/*
 * Describes a category of missions, kept in `missioncategories`, with a title, a picture and the
 * groups it belongs to. The picture is a record from `files`, not data within the category.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity, type StoredFile } from './shared/entity';
import { imageFilters, imageMimeTypes } from './shared/mime-types';
import { groupPicker } from './shared/pickers';
import { query } from './shared/relations';

/** A category of missions, with a picture by which people recognise it. */
@Model({ className: 'MissionCategory', collectionName: 'missioncategories', ...query() })
export class MissionCategory extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true, icon: 'text-predefined' })
  title?: string;

  /**
   * `imageFilters` narrows the list of existing files, while `accept` takes the MIME types as one
   * string, hence the join: two types become 'image/png, image/jpeg'.
   */
  @Field({
    type: FormFieldType.autocomplete,
    collectionName: 'files',
    required: true,
    filters: imageFilters,
    accept: imageMimeTypes.join(', '),
    hiddenFields: 'mimeType',
    pageSize: 20,
    maxWidth: 600,
    maxHeight: 300,
    crop: 'square',
    columnDefinition: { name: '_downloadURL' },
  })
  background?: StoredFile;
  backgroundRef?: string;

  @Field({ ...groupPicker, title: 'GROUPS', required: true })
  group?: string[];
}
