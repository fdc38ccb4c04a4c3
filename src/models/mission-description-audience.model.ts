import { Field, Model } from './decorators';
import {
  aislesOfMissions,
  audienceStores,
  missionPerAisle,
  missionPerPerson,
  ofNextMissions,
  roleTypePicker,
  whoFillsIn,
} from './shared/pickers';

/** The stores that get the missions of a campaign, and who can fill them in there. */
@Model({ className: 'MissionDescriptionAudience' })
export class MissionDescriptionAudience {
  @Field(audienceStores)
  storesQuery?: { query: unknown; total?: number };

  @Field({ ...ofNextMissions('AUDIENCEOFNEXTMISSIONS'), tab: 'CAMPAIGNUSERGROUPTAB' })
  info?: never;

  @Field({ ...roleTypePicker, ...whoFillsIn, tab: 'CAMPAIGNUSERGROUPTAB' })
  roles?: string[] | null;

  /** The value stays for users to whom this setting is not shown. */
  @Field({ ...missionPerAisle, deleteOnHidden: false })
  publishOnAisles?: boolean;

  @Field(missionPerPerson)
  publishOnUsers?: boolean;

  @Field(aislesOfMissions)
  aislesTags?: string[];
}
