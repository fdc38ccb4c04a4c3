/**
 * Opens what was tapped on the card of a post: people, groups, the user's answer, a course, an article. Lists and dialogs
 * pass the card's events on through these functions, and the application opens the record.
 */
import { sendHostRequest } from '@helpers/host-bridge';
import { onCardUserClicked } from '../entries/user-click';
import type { AnyRecord } from '../entries/record-parts';
import type { Listeners } from '../late-element';

type Part = (post: AnyRecord, detail: unknown) => { type: string; params: object } | undefined;
type Owned = { user?: object | null } | null | undefined;

const PARTS = {
  groupClicked: (feed) => ({ type: 'groups-of-post', params: { feed } }),
  pollVoteClicked: (feed) => ({ type: 'poll-of-post', params: { feed } }),
  embeddedEntityClicked: (_, detail) => {
    const { entity, entityType } = detail as { entity: { _id: string }; entityType: string };
    return { type: 'show-entity-by-id', params: { entityType, entityId: entity._id } };
  },
} satisfies Record<string, Part>;

/** The listener for all of these events. */
export function openTappedPart(event: Event, post: object): void {
  const record = post as AnyRecord;
  if (event.type === 'userClicked') return onCardUserClicked(event, record as Owned);
  if (event.type === 'sharedUserClicked') return onCardUserClicked(event, record['sharedFeed'] as Owned);
  event.stopPropagation();
  const request = (PARTS as Record<string, Part | undefined>)[event.type]?.(record, (event as CustomEvent).detail);
  if (request) void sendHostRequest(request);
}

export const tappedParts = (post: object): Listeners =>
  Object.fromEntries(
    ['userClicked', 'sharedUserClicked', ...Object.keys(PARTS)].map((name) => [
      name,
      (event: Event) => openTappedPart(event, post),
    ]),
  );
