/** What the user may do with a campaign. The backend checks the same. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { parseDate } from '@helpers/dates';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { MissionDescription } from '@models/mission-description.model';
import { SharingFlows } from '@shell/dialogs/sharing.flows';

const PUBLISHING = ['owner', 'editor', 'publisher'];

@Injectable({ providedIn: 'root' })
export class CampaignRights {
  private readonly sharing = inject(SharingFlows);

  canManagePermissions(campaign: MissionDescription): boolean {
    return this.sharing.canManagePermissions(campaign as EntityBase);
  }

  canUserPublishOrEdit(campaign: MissionDescription): boolean {
    return PUBLISHING.includes(this.sharing.getCampaignUserRole(campaign as EntityBase) ?? '');
  }

  /** Whether the user may change everything. Publishers may only decide when a campaign runs, and translate it. */
  canEdit(campaign: MissionDescription): boolean {
    return ['owner', 'editor'].includes(this.sharing.getCampaignUserRole(campaign as EntityBase) ?? '');
  }

  /** The campaigns, among those chosen, that can be published by this user. */
  filterCampaignsToPublish(campaigns: MissionDescription[]): MissionDescription[] {
    return campaigns.filter(
      (campaign) => !campaign.archived && traitsOf(campaign).start === 'published' && this.canUserPublishOrEdit(campaign),
    );
  }
}

/** Whether the campaign takes place only once: then it can be paused, and its results can be changed as a whole. */
export const isRegularCampaign = (campaign: Pick<MissionDescription, 'type'> & { recurrence?: unknown }): boolean =>
  traitsOf(campaign).start === 'published' && !campaign.recurrence;

/** The due date, if it is over already, as in a copy of last week's campaign: stores would be late at once. Recurring ones have none. */
export function missedDateOf({ duedate, recurrenceType }: MissionDescription): Date | undefined {
  const due = recurrenceType === 'recurring' ? undefined : duedate;
  return due && parseDate(due) < new Date() ? parseDate(due) : undefined;
}
