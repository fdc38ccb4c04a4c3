/*
 * Describes the form that sets the audience of several campaigns together, from the same shared
 * options as the form for one campaign.
 */
import { Field, Model } from './decorators';
import { aislesOfMissions, audienceStores, missionPerAisle, missionPerPerson } from './shared/pickers';

/** The stores and people that several campaigns reach. */
@Model({ className: 'MissionDescriptionAudienceMultiple' })
export class MissionDescriptionAudienceMultiple {
  /**
   * Overrides the shared options, so the stores can be left empty here.
   */
  @Field({ ...audienceStores, required: false })
  storesQuery?: { query: unknown; total?: number };

  @Field(missionPerAisle)
  publishOnAisles?: boolean;

  @Field(missionPerPerson)
  publishOnUsers?: boolean;

  @Field(aislesOfMissions)
  aislesTags?: string[];
}
