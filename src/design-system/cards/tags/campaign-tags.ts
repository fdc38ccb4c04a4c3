/** What a campaign is and whether it runs, as tags. */
import { translateKey } from '@helpers/texts';
import { type TagElement, asTyped } from '../../widgets/render-tag';
import { iconTag, stateTag } from './tag-parts';

interface Repeated {
  autoRenew?: boolean | null;
  autoRenewOnBooking?: boolean | null;
  recurrenceType?: string | null;
}

export interface CampaignState extends Repeated {
  type?: string | null;
  uniqueKeyPrefix?: string | null;
  active?: boolean | null;
  recurring?: boolean | null;
  archived?: boolean | null;
  hasWorkflow?: boolean | null;
}

/**
 * Either renewal flag is enough, whatever `recurrenceType` says. The type "permanent" alone does
 * not count as recurring.
 */
export const isRecurring = ({ autoRenew, autoRenewOnBooking, recurrenceType }: Repeated): boolean =>
  Boolean(autoRenew || autoRenewOnBooking) || recurrenceType === 'recurring';

const plainIcon = (icon: string): TagElement => ({
  icon,
  iconOnlyColor: 'stable-to-stable-20',
  noBackground: true,
  iconOnlySize: 'medium',
});

/**
 * Builds a list with gaps and filters it at the end, so the order in the array is the order on the
 * card.
 */
export function getCampaignTags(campaign: CampaignState | null | undefined): TagElement[] {
  if (!campaign) return [];
  const { uniqueKeyPrefix, type, active, archived, recurrenceType } = campaign;
  const prefix = uniqueKeyPrefix && { innerHTML: asTyped(uniqueKeyPrefix), color: 'stable-light-to-light-10', isSign: true };
  // "permanent" gets its own icon only if a renewal flag is set as well. Without recurrence, only
  // a mission is marked "1x"; other types get no icon.
  const rhythm = isRecurring(campaign)
    ? plainIcon(recurrenceType === 'permanent' ? 'right-circle' : 'repeat')
    : type === 'mission' && plainIcon('1x');
  // Archiving outweighs both flags: an active but archived campaign shows as paused, without the
  // running icon.
  const isRunning = (active || campaign.recurring) && !archived;
  const tags =
    type === 'kanban'
      ? [prefix]
      : [
          prefix,
          rhythm,
          type && stateTag(type.toUpperCase(), active ? 'app-color' : 'stable-to-stable-20'),
          archived && stateTag('PAUSEDCAMPAIGN', 'dark-to-light'),
          campaign.hasWorkflow && stateTag('WORKFLOW', 'app-color'),
          isRunning && iconTag('circle1', undefined, translateKey('ACTIVE'), 'success'),
        ];
  // Conditions that fail leave false, null, undefined or an empty string in the list; all of them
  // are dropped here.
  return tags.filter((tag): tag is TagElement => Boolean(tag));
}

/**
 * Unlike `getCampaignTags`, this marks each campaign that does not recur with "1x", whatever its
 * type, and leaves out the prefix and the running state.
 */
export const getCampaignTypeTags = (campaign: CampaignState): TagElement[] => [
  plainIcon(isRecurring(campaign) ? 'repeat' : '1x'),
  ...(campaign.type ? [stateTag(campaign.type.toUpperCase(), 'stable-to-stable-20')] : []),
];
