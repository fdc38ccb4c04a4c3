import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { groupPicker } from './shared/pickers';
import { query } from './shared/relations';

/** The columns and filters of a table, as groups share them. */
@Model({ className: 'GridState', collectionName: 'gridstate', ...query() })
export class GridState extends Entity {
  @Searchable('GridState')
  @Field('GridState', { type: FormFieldType.text, required: true })
  title?: string;

  @Searchable('GridState')
  @Field('GridState', { type: FormFieldType.textarea, required: true })
  description?: string;

  @Field('GridState', { ...groupPicker, title: 'GROUPS', clearable: true })
  group?: string[];
}
