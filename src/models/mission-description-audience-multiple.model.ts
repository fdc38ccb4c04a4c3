import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model } from './decorators';
import { audienceStores, tagPicker } from './shared/pickers';
import { RoleCondition } from './shared/role-conditions';

const ofPeople = { tab: 'CAMPAIGNUSERGROUPTAB', section: 'ADVANCED' } as const;

/** Whom several campaigns reach. */
@Model({ className: 'MissionDescriptionAudienceMultiple' })
export class MissionDescriptionAudienceMultiple {
  @Field('MissionDescriptionAudienceMultiple', { ...audienceStores, required: false })
  storesQuery?: { query: unknown; total?: number };

  @Field('MissionDescriptionAudienceMultiple', {
    ...ofPeople,
    type: FormFieldType.toggle,
    help: 'PUBLISHONAISLESHELP',
    condition: RoleCondition.hasAisle,
    columnDefinition: { hide: true },
  })
  publishOnAisles?: boolean;

  @Field('MissionDescriptionAudienceMultiple', {
    ...ofPeople,
    type: FormFieldType.toggle,
    help: 'PUBLISHONUSERSHELP',
    columnDefinition: { hide: true },
  })
  publishOnUsers?: boolean;

  @Field('MissionDescriptionAudienceMultiple', {
    ...tagPicker('aisles'),
    ...ofPeople,
    filterable: true,
    exportOrder: 10,
    subQuery: { field: 'aisleRef', values: '_id' },
    condition: 'publishOnAisles == 1',
  })
  aislesTags?: string[];
}
