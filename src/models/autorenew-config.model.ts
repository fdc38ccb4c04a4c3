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
  @Searchable('AutorenewConfig')
  @Field('AutorenewConfig', { type: text, required: true })
  title?: string;

  @Searchable('AutorenewConfig')
  @Field('AutorenewConfig', { type: text, title: 'PREFIX', required: true })
  prefix_title?: string;

  @Field('AutorenewConfig', { type: autocomplete, values: [1, 2, 3, 4, 5], clearable: true, icon: 'flag' })
  priority?: number;

  @Field('AutorenewConfig', { ...campaign, title: 'SOURCE' })
  descriptionSource?: MissionDescription;
  descriptionSourceRef?: string;

  @Field('AutorenewConfig', { ...campaign, title: 'AUTORENEWCONFIGTARGET' })
  descriptionTarget?: MissionDescription;
  descriptionTargetRef?: string;

  @Searchable('AutorenewConfig')
  @Field('AutorenewConfig', { type: toggle })
  active?: boolean;
}
