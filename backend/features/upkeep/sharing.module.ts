/** Tells people with whom somebody shares a campaign, a board or a course, or to whom he gives a card of a board, and leads them to it. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../../backend';
import { mayReach } from '../../outbox/free-words';
import { notify } from '../../outbox/notify';
import { announceAssigned } from '../missions/mission-notices';
import { displayNameOf } from '../missions/mission-rights';
import { BY_PEOPLE } from '../missions/todo-ends.module';
import { textsIn } from '../../query/values';

export const sharingModule: BackendModule = {
  name: 'sharing',
  start(backend) {
    // Campaigns and boards share one collection and are told apart by their type; courses have
    // their own.
    for (const name of ['missiondescriptions', 'plans'])
      backend.database.onChange(name, (change) => tellThoseWhoJoined(backend, name, change));
    backend.database.onChange('missions', (change) => tellWhoHasCard(backend, change));
  },
};

/**
 * What a notification opens when it is tapped, and its icon, for each kind of shared thing.
 */
const LEADS_TO = {
  plans: { entityType: 'courseeditor', iconName: 'courses' },
  boards: { entityType: 'kanban', iconName: 'kanban' },
  campaigns: { entityType: 'campaigns', iconName: 'campaign' },
} as const;

/**
 * Everybody on the record in whatever role, so that a change of role does not look like joining.
 */
const peopleOn = ({ editorsRef, publishersRef, viewersRef, usersRef }: EntityBase): string[] =>
  textsIn([editorsRef, publishersRef, viewersRef, usersRef].flat());

async function tellThoseWhoJoined(backend: Backend, name: string, { before, after, by }: Change): Promise<void> {
  const { userId } = by;
  // Only changes to an existing record that a user made, and not silently, are told; creating one
  // with people already on it tells nobody.
  if (!before || !after || !userId || by.isSilent) return;
  // Whoever makes the change counts as known, so nobody is told of adding himself. If a viewer
  // becomes an editor while one new viewer is added, only the new one is told.
  const known = new Set([...peopleOn(before), userId]);
  const userIds = peopleOn(after).filter((id) => !known.has(id));
  // If the sender may not reach these people, nobody is told; the sharing itself has already been
  // saved.
  if (!userIds.length || !mayTell(backend, after, userId, userIds)) return;
  const kind = name === 'plans' ? 'plans' : after['type'] === 'kanban' ? 'boards' : 'campaigns';
  await notify(backend, {
    tenantId: String(after._tenantRef),
    userIds,
    senderId: userId,
    params: { user_fullname: displayNameOf(backend.database, userId), shared_name: after['title'] },
    notification: {
      title: String(after['title'] ?? ''),
      body: '%SHARESTHISWITHYOU%',
      useServerTranslations: true,
      data: { ...LEADS_TO[kind], entityId: after._id },
      pendingBadgePath: 'pendingBadges.activity',
    },
  });
}

async function tellWhoHasCard(backend: Backend, { before, after, by }: Change): Promise<void> {
  // Only cards of boards that are unfinished and have an owner matter here.
  if (after?.['type'] !== 'kanban' || after['status'] === 'finished' || !after['ownerRef']) return;
  // A new card has no earlier owner, so creating it for somebody counts as giving it. Other edits
  // leave the owner as he was and stop here, as do operations that are not in BY_PEOPLE.
  if (after['ownerRef'] === before?.['ownerRef'] || !BY_PEOPLE.includes(by.operation ?? '')) return;
  if (mayTell(backend, after, by.userId, [String(after['ownerRef'])])) await announceAssigned(backend, by, after);
}

/** A board or a card is no way to write to the whole company. */
function mayTell({ accounts }: Backend, { _tenantRef }: EntityBase, senderId = '', userIds: readonly string[]): boolean {
  // Without a user the id is empty. A sender for whom no account is found in this company can tell
  // nobody.
  const sender = accounts.callerOfUser(senderId, _tenantRef);
  return sender !== undefined && mayReach(sender, userIds);
}
