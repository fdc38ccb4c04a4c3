import { Field, Model } from './decorators';
import { audienceStores, roleTypePicker } from './shared/pickers';

/** Which stores get the missions of a campaign, and who may fill them in there. */
@Model({ className: 'MissionDescriptionAudience' })
export class MissionDescriptionAudience {
  @Field('MissionDescriptionAudience', audienceStores)
  storesQuery?: { query: unknown; total?: number };

  /** Nobody in particular means everybody. */
  @Field('MissionDescriptionAudience', { ...roleTypePicker, multiple: true, clearable: true, tab: 'CAMPAIGNUSERGROUPTAB' })
  roles?: string[] | null;
}
