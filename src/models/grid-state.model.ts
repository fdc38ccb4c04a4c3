/*
 * Declares a saved table view as a record: title and description are required and searchable,
 * while the groups that share it may stay empty.
 */
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { groupPicker } from './shared/pickers';
import { query } from './shared/relations';

/** Columns and filters of a table, which are shared with groups. */
@Model({ className: 'GridState', collectionName: 'gridstate', ...query() })
export class GridState extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true })
  title?: string;

  @Searchable()
  @Field({ type: FormFieldType.textarea, required: true })
  description?: string;

  /**
   * `title` stands after the spread, so it wins over a title from `groupPicker`.
   */
  @Field({ ...groupPicker, title: 'GROUPS', clearable: true })
  group?: string[];
}
