/** Tells the people of the stores that there is work for them: at once, or on the day that its author has chosen. */
import type { MissionGenerate } from '@contract/campaign.procedures';
import type { PushNotification } from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../backend';
import { inRoles } from '../missions/mission-rights';
import { notify } from '../outbox/notify';
import { instantOf } from '../query/values';
import { textsOf } from './audience';

/** Those that wait for their day, by the id of their campaign. */
const WAITING = 'publicationNotices';
const SYSTEM = { userId: '', operation: 'announce' };

/** `groups` may name people, too. */
export async function announce(
  backend: Backend,
  campaign: EntityBase,
  settings: MissionGenerate,
  groups: readonly string[],
  senderId: string,
): Promise<void> {
  const { _id, _tenantRef } = campaign;
  const title = String(settings.title ?? campaign['title'] ?? '');
  const notice = { _id, _tenantRef, title, body: String(settings['notifyBody'] ?? ''), groups, senderRef: senderId };
  // Each round tells of itself.
  const day = campaign['recurrenceType'] === 'recurring' ? undefined : instantOf(settings['notifyScheduledDate']);
  if (day === undefined || day <= Date.now()) return tell(backend, campaign, notice);
  await backend.database.collection(WAITING).put([{ ...notice, day: new Date(day) }], SYSTEM);
}

export async function announceDue(backend: Backend, now: Date): Promise<void> {
  const waiting = backend.database.collection(WAITING);
  const due = waiting.all().filter(({ day }) => (instantOf(day) ?? 0) <= now.getTime());
  for (const notice of due) {
    // Noted first: nobody hears of it twice.
    await waiting.delete([notice._id], SYSTEM);
    const campaign = backend.database.collection('missiondescriptions').get(notice._id);
    if (campaign && campaign['archived'] !== true) await tell(backend, campaign, notice);
  }
}

async function tell(backend: Backend, campaign: EntityBase, notice: EntityBase): Promise<void> {
  const tenantId = campaign._tenantRef ?? '';
  const senderId = String(notice['senderRef']);
  const readers = backend.accounts.usersOfGroups(tenantId, textsOf(notice['groups']));
  const userIds = inRoles(backend.database, campaign, readers).filter((id) => id !== senderId);
  const notification: PushNotification = {
    title: String(notice['title']),
    body: String(notice['body']),
    data: { entityType: 'missiondescriptions', entityId: campaign._id, iconName: 'mission' },
    pendingBadgePath: 'pendingBadges.activity',
    notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
  };
  await notify(backend, { tenantId, userIds, notification, params: {}, senderId });
}
