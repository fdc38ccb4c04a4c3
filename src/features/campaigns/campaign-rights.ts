/** Who may do what with a campaign; the backend asks the same. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { type DateInput, parseDate } from '@design-system/foundation/helpers/dates';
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

  /** Publishers decide when it runs, and translate it. */
  canEdit(campaign: MissionDescription): boolean {
    return ['owner', 'editor'].includes(this.sharing.getCampaignUserRole(campaign as EntityBase) ?? '');
  }

  /** Those of the chosen ones that can be published, by this user. */
  filterCampaignsToPublish(campaigns: MissionDescription[]): MissionDescription[] {
    return campaigns.filter(
      (campaign) => !campaign.archived && traitsOf(campaign).start === 'published' && this.canUserPublishOrEdit(campaign),
    );
  }
}

/** It comes once, so that it can be paused and its results changed as a whole. */
export const isRegularCampaign = (campaign: Pick<MissionDescription, 'type'> & { recurrence?: unknown }): boolean =>
  traitsOf(campaign).start === 'published' && !campaign.recurrence;

/** When it was due already, as in a copy of last week’s: whoever gets it is late at once. What comes again has no such day. */
export function missedDateOf({ type, todo, duedate, recurrenceType }: MissionDescription): Date | undefined {
  const due = recurrenceType === 'recurring' ? undefined : ((type === 'todo' ? todo?.duedate : duedate) as DateInput | null);
  return due && parseDate(due) < new Date() ? parseDate(due) : undefined;
}
