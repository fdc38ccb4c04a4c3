import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { FormField } from './form-field';
import type { MissionDescription } from './mission-description.model';
import { Entity } from './shared/entity';

const { text, toggle, autocomplete } = FormFieldType;
const campaign: Partial<FormField> = {
  type: autocomplete,
  collectionName: 'missiondescriptions',
  hiddenFields: 'archived',
  filterable: false,
  sortable: false,
  icon: 'campaign',
  columnDefinition: { name: 'title' },
};

/** Says which campaign is renewed, and from which other one. The client only stores this. */
@Model({
  className: 'AutorenewConfig',
  collectionName: 'autorenewConfig',
  fields: ['*'],
  include: ['descriptionSource', 'descriptionTarget'],
})
export class AutorenewConfig extends Entity {
  @Searchable()
  @Field({ type: text, required: true })
  title?: string;

  @Searchable()
  @Field({ type: text, title: 'PREFIX', required: true })
  prefix_title?: string;

  @Field({ type: autocomplete, values: [1, 2, 3, 4, 5], clearable: true, icon: 'flag' })
  priority?: number;

  @Field({ ...campaign, title: 'SOURCE' })
  descriptionSource?: MissionDescription;
  descriptionSourceRef?: string;

  @Field({ ...campaign, title: 'AUTORENEWCONFIGTARGET' })
  descriptionTarget?: MissionDescription;
  descriptionTargetRef?: string;

  @Searchable()
  @Field({ type: toggle })
  active?: boolean;
}
