/** Who may do what with a campaign; the backend asks the same. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type { MissionDescription } from '@models/mission-description.model';
import { SharingFlows } from '@shell/dialogs/sharing.flows';

const PUBLISHING = ['owner', 'editor', 'publisher'];
const REGULAR = ['mission', 'todo', 'poll'];

@Injectable({ providedIn: 'root' })
export class CampaignRights {
  private readonly sharing = inject(SharingFlows);

  canManagePermissions(campaign: MissionDescription): boolean {
    return this.sharing.canManagePermissions(campaign as EntityBase);
  }

  canUserPublishOrEdit(campaign: MissionDescription): boolean {
    return PUBLISHING.includes(this.sharing.getCampaignUserRole(campaign as EntityBase) ?? '');
  }

  /** Publishers decide when it runs, and translate it. */
  canEdit(campaign: MissionDescription): boolean {
    return ['owner', 'editor'].includes(this.sharing.getCampaignUserRole(campaign as EntityBase) ?? '');
  }

  /** Those of the chosen ones that can be published, by this user. */
  filterCampaignsToPublish(campaigns: MissionDescription[]): MissionDescription[] {
    return campaigns.filter(
      (campaign) => !campaign.archived && REGULAR.includes(campaign.type ?? '') && this.canUserPublishOrEdit(campaign),
    );
  }
}

/** It comes once, so that it can be paused and its results changed as a whole. */
export const isRegularCampaign = ({
  type = '',
  recurrence,
}: Pick<MissionDescription, 'type'> & { recurrence?: unknown }): boolean => REGULAR.includes(type) && !recurrence;
