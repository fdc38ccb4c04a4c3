import { Field, Model } from './decorators';
import { aislesOfMissions, audienceStores, missionPerAisle, missionPerPerson } from './shared/pickers';

/** The stores and people that several campaigns reach. */
@Model({ className: 'MissionDescriptionAudienceMultiple' })
export class MissionDescriptionAudienceMultiple {
  @Field('MissionDescriptionAudienceMultiple', { ...audienceStores, required: false })
  storesQuery?: { query: unknown; total?: number };

  @Field('MissionDescriptionAudienceMultiple', missionPerAisle)
  publishOnAisles?: boolean;

  @Field('MissionDescriptionAudienceMultiple', missionPerPerson)
  publishOnUsers?: boolean;

  @Field('MissionDescriptionAudienceMultiple', aislesOfMissions)
  aislesTags?: string[];
}
