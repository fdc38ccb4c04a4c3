import { FormFieldType } from '@helpers/field-types';
import { CalculatedField, Field, Model, Searchable } from './decorators';
import { groupPicker, iconPicker } from './shared/pickers';
import { query } from './shared/relations';

/** A category of the course catalogue. */
@Model({ className: 'CourseCategories', collectionName: 'coursecategories', icon: 'catalogue', ...query() })
export class CourseCategories {
  @Searchable()
  _id!: string;

  @Field({
    type: FormFieldType.datetime,
    title: 'LASTUPDATE',
    visible: false,
    sortable: true,
    columnDefinition: { hide: true, width: 150 },
  })
  _lmt?: string | Date;

  @Searchable()
  @Field({ type: FormFieldType.text, required: true })
  title?: string;

  @Field({
    ...groupPicker,
    required: true,
    columnDefinition: { width: 200, cellRenderer: 'groupRenderer' },
  })
  group?: string[];

  @Field({ type: FormFieldType.number, sortable: true, filterable: false })
  order?: number;

  @Field({ ...iconPicker, required: true })
  icon?: string;

  /** How many courses the category contains. */
  @CalculatedField()
  count?: number;
}
