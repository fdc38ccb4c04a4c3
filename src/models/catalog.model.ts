import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { groupPicker, tagPicker } from './shared/pickers';
import { query } from './shared/relations';

/** A selection of products from which forms and stores choose. */
@Model({ className: 'Catalog', collectionName: 'catalogs', icon: 'catalogue', ...query() })
export class Catalog extends Entity {
  @Searchable('Catalog')
  @Field('Catalog', { type: FormFieldType.text, required: true, filterable: true, sortable: true })
  title?: string;

  @Field('Catalog', { type: FormFieldType.textarea, filterable: false })
  description?: string;

  @Field('Catalog', { ...groupPicker, title: 'GROUPS', required: true, filterable: true })
  group?: string[];

  @Searchable('Catalog')
  @Field('Catalog', { ...tagPicker('catalogs'), filterable: true })
  tags?: string[];
}
