import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { groupPicker, tagPicker } from './shared/pickers';
import { query } from './shared/relations';

/** A selection of products from which forms and stores choose. */
@Model({ className: 'Catalog', collectionName: 'catalogs', icon: 'catalogue', ...query() })
export class Catalog extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true, filterable: true, sortable: true })
  title?: string;

  @Field({ type: FormFieldType.textarea, filterable: false })
  description?: string;

  @Field({ ...groupPicker, title: 'GROUPS', required: true, filterable: true })
  group?: string[];

  @Searchable()
  @Field({ ...tagPicker('catalogs'), filterable: true })
  tags?: string[];
}
