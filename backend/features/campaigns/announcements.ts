/** Tells the people of the stores that there is work for them: at once, or on the day that its author has chosen. */
import type { MissionGenerate } from '@contract/campaigns';
import type { PushNotification } from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../../backend';
import { forEach } from '../../work/clocks';
import { inRoles } from '../missions/mission-rights';
import { notify } from '../../outbox/notify';
import { instantOf, textsIn } from '../../query/values';
import { peopleAt, withBeginners } from './people-to-remind';

/** Announcements that wait for their day. */
const WAITING = 'publicationNotices';
const SYSTEM = { userId: '', operation: 'announce' };

/** Who is notified of a campaign: those who do the work of some stores, and groups or people by name. */
export interface Audience {
  stores?: string[];
  groups: string[];
}

/** Keeps the notice of a campaign until `announceDue` sends it: on its day, or now. */
export async function planNotice(
  backend: Backend,
  _id: string,
  campaign: EntityBase,
  settings: MissionGenerate,
  audience: Audience,
  senderId: string,
): Promise<void> {
  const { _id: descriptionRef, _tenantRef } = campaign;
  const title = String(settings.title ?? campaign['title'] ?? '');
  // Each round of a recurring campaign is announced when it comes.
  const day = campaign['recurrenceType'] === 'recurring' ? undefined : instantOf(settings['notifyScheduledDate']);
  const notice = { _id, descriptionRef, _tenantRef, title, body: settings['notifyBody'], ...audience, senderRef: senderId };
  await backend.database.collection(WAITING).put([{ ...notice, day: new Date(day ?? 0) }], SYSTEM);
}

/** The notices that are being sent. */
const underWay = new Set<string>();

export async function announceDue(backend: Backend, now: Date): Promise<void> {
  const waiting = backend.database.collection(WAITING);
  const due = waiting.all().filter(({ _id, day }) => !underWay.has(_id) && (instantOf(day) ?? 0) <= now.getTime());
  for (const { _id } of due) underWay.add(_id);
  await forEach(backend, due, async (notice) => {
    const campaign = backend.database.collection('missiondescriptions').get(String(notice['descriptionRef']));
    try {
      if (campaign && campaign['archived'] !== true) await tell(backend, campaign, notice);
    } catch (error) {
      // What has reached nobody yet is tried again at the next look.
      if (!backend.database.collection('notifications').get(notice._id)) throw error;
      backend.app.log.error(error);
    } finally {
      underWay.delete(notice._id);
    }
    // Deleted after it was sent: a restart in between never leaves anybody out.
    await waiting.delete([notice._id], SYSTEM);
  });
}

async function tell(backend: Backend, campaign: EntityBase, notice: EntityBase): Promise<void> {
  const tenantId = campaign._tenantRef ?? '';
  const senderId = String(notice['senderRef']);
  const readers = backend.accounts.usersOfGroups(tenantId, textsIn(notice['groups']));
  const people = new Set(inRoles(backend.database, withBeginners(backend.database, campaign), readers));
  await forEach(backend, textsIn(notice['stores']), (store) => {
    for (const id of peopleAt(backend, store, campaign)) people.add(id);
  });
  people.delete(senderId);
  const notification: PushNotification = {
    title: String(notice['title']),
    body: String(notice['body'] || '%SOMETHINGTODO%'),
    useServerTranslations: true,
    data: { entityType: 'missiondescriptions', entityId: campaign._id, iconName: 'mission' },
    pendingBadgePath: 'pendingBadges.activity',
    notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
  };
  await notify(backend, { _id: notice._id, tenantId, userIds: [...people], notification, params: {}, senderId });
}
