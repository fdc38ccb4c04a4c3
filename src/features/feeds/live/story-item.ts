import type { UserWizardItem } from '@design-system/widgets/people/zux-user-wizard';
import type { Broadcast } from '@models/broadcast.model';

export type StoryItem = UserWizardItem & { broadcast: Broadcast };

/** Why a story closes when the next one is to come. */
export const STORY_ENDED = 'ended';

/** The ring around the face of who has filmed it. */
export function storyOf(broadcast: Broadcast, userId: string | null | undefined): Omit<StoryItem, 'user' | 'broadcast'> {
  const hasViewedStory = broadcast.watchersRef?.includes(userId ?? '') ?? false;
  const hasLiveVideo = broadcast.bambuserPayload?.type === 'live';
  return { hasViewedStory, hasStoryToView: !hasViewedStory, hasLiveVideo, hasRecordedVideo: !hasLiveVideo };
}
