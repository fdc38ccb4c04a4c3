import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { recordGroups, tagPicker } from './shared/pickers';
import { query } from './shared/relations';

/** Tags of stores that belong together, such as all regions. Dashboards use them in their filters. */
@Model({ className: 'TagGroup', collectionName: 'tagGroups', ...query() })
export class TagGroup extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true })
  title?: string;

  @Field({
    ...tagPicker('locations'),
    title: 'LOCATIONTAGS',
    forceDisableCustomTags: true,
    required: true,
    subQuery: { field: 'locationRef', values: '_id' },
  })
  tags?: string[];

  @Field({ ...recordGroups, title: 'GROUPS', required: true })
  group?: string[];
}
