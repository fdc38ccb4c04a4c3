import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { tagPicker } from './shared/pickers';
import { query } from './shared/relations';

/** A course package that was made with another program. */
@Model({ className: 'Scorm', collectionName: 'scorms', ...query() })
export class Scorm extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true })
  title?: string;

  @Searchable()
  @Field({ type: FormFieldType.number })
  version?: number;

  @Searchable()
  @Field({ ...tagPicker('scorms'), allowCustomTag: false, filterable: true })
  tags?: string[];

  /** The id of the package in the service that plays it. */
  scormCloudId?: string;
}
