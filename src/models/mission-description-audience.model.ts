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
  @Field('MissionDescriptionAudience', audienceStores)
  storesQuery?: { query: unknown; total?: number };

  @Field('MissionDescriptionAudience', { ...ofNextMissions('AUDIENCEOFNEXTMISSIONS'), tab: 'CAMPAIGNUSERGROUPTAB' })
  info?: never;

  @Field('MissionDescriptionAudience', { ...roleTypePicker, ...whoFillsIn, tab: 'CAMPAIGNUSERGROUPTAB' })
  roles?: string[] | null;

  /** The value stays for users to whom this setting is not shown. */
  @Field('MissionDescriptionAudience', { ...missionPerAisle, deleteOnHidden: false })
  publishOnAisles?: boolean;

  @Field('MissionDescriptionAudience', missionPerPerson)
  publishOnUsers?: boolean;

  @Field('MissionDescriptionAudience', aislesOfMissions)
  aislesTags?: string[];
}
