import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { Location } from './location.model';
import { Entity } from './shared/entity';
import { storePicker } from './shared/pickers';
import { query, store } from './shared/relations';

const level = { type: FormFieldType.text, filterable: true, sortable: true };

/** The regions to which a store belongs, such as its country, region and district. Charts combine stores by them. */
@Model({ className: 'Hierarchy', collectionName: 'hierarchy', icon: 'categories', ...query(store()) })
export class Hierarchy extends Entity {
  @Field({ ...storePicker, title: 'LOCATION', required: true, filterable: true })
  location?: Location;
  locationRef?: string;

  @Searchable()
  @Field({ ...level, title: 'HIERARCHYLEVEL1', required: true })
  level1?: string;

  @Searchable()
  @Field({ ...level, title: 'HIERARCHYLEVEL2' })
  level2?: string;

  @Searchable()
  @Field({ ...level, title: 'HIERARCHYLEVEL3' })
  level3?: string;
}
