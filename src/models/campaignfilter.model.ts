import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { MissionDescription } from './mission-description.model';
import { Entity } from './shared/entity';
import { nameUser } from './shared/form-hooks';
import { userPicker } from './shared/pickers';
import { part, person, query } from './shared/relations';
import type { User } from './user.model';

/** Limits a user to certain campaigns: he sees no others. */
@Model({
  className: 'Campaignfilter',
  collectionName: 'campaignfilters',
  ...query(person('user'), part('campaigns', ['_id', 'title', 'type'])),
})
export class Campaignfilter extends Entity {
  @Field({ ...userPicker, required: true, clearable: true, onChange: nameUser })
  user?: User;
  userRef?: string;

  @Field({
    type: FormFieldType.autocomplete,
    collectionName: 'missiondescriptions',
    multiple: true,
    required: true,
    clearable: true,
    hiddenFields: 'archived',
    columnDefinition: { name: 'length', width: 200 },
  })
  campaigns?: MissionDescription[];
  campaignsRef?: string[];
}
