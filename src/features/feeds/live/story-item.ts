import type { UserWizardItem } from '@design-system/widgets/people/zux-user-wizard';
import type { Broadcast } from '@models/broadcast.model';

export type StoryItem = UserWizardItem & { broadcast: Broadcast };

/** The role with which a story closes when the next one follows. */
export const STORY_ENDED = 'ended';

/** How the ring around the face of the user who has filmed the broadcast looks. */
export function storyOf(broadcast: Broadcast, userId: string | null | undefined): Omit<StoryItem, 'user' | 'broadcast'> {
  const hasViewedStory = broadcast.watchersRef?.includes(userId ?? '') ?? false;
  const hasLiveVideo = broadcast.bambuserPayload?.type === 'live';
  return { hasViewedStory, hasStoryToView: !hasViewedStory, hasLiveVideo, hasRecordedVideo: !hasLiveVideo };
}
