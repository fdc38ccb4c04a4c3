/** Tells the people of the stores that there is work for them: at once, or on the day that its author has chosen. */
import type { MissionGenerate } from '@contract/campaign.procedures';
import type { PushNotification } from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../backend';
import { inRoles } from '../missions/mission-rights';
import { notify } from '../outbox/notify';
import { instantOf, textsIn } from '../query/values';
import { peopleAt } from './people-to-remind';

/** Announcements that wait for their day. */
const WAITING = 'publicationNotices';
const SYSTEM = { userId: '', operation: 'announce' };

/** Who is notified of a campaign: those who do the work of some stores, and groups or people by name. */
export interface Audience {
  stores?: string[];
  groups: string[];
}

export async function announce(
  backend: Backend,
  campaign: EntityBase,
  settings: MissionGenerate,
  audience: Audience,
  senderId: string,
): Promise<void> {
  const { _id: descriptionRef, _tenantRef } = campaign;
  const title = String(settings.title ?? campaign['title'] ?? '');
  const notice = { descriptionRef, _tenantRef, title, body: settings['notifyBody'], ...audience, senderRef: senderId };
  // Each round of a recurring campaign is announced when it comes.
  const day = campaign['recurrenceType'] === 'recurring' ? undefined : instantOf(settings['notifyScheduledDate']);
  if (day === undefined || day <= Date.now()) return tell(backend, campaign, notice);
  await backend.database.collection(WAITING).put([{ ...notice, day: new Date(day) }], SYSTEM);
}

export async function announceDue(backend: Backend, now: Date): Promise<void> {
  const waiting = backend.database.collection(WAITING);
  const due = waiting.all().filter(({ day }) => (instantOf(day) ?? 0) <= now.getTime());
  for (const notice of due) {
    // Deleted before it is sent, so that nobody hears of it twice.
    await waiting.delete([notice._id], SYSTEM);
    const campaign = backend.database.collection('missiondescriptions').get(String(notice['descriptionRef']));
    if (campaign && campaign['archived'] !== true) await tell(backend, campaign, notice);
  }
}

async function tell(backend: Backend, campaign: EntityBase, notice: Partial<EntityBase>): Promise<void> {
  const tenantId = campaign._tenantRef ?? '';
  const senderId = String(notice['senderRef']);
  const named = inRoles(backend.database, campaign, backend.accounts.usersOfGroups(tenantId, textsIn(notice['groups'])));
  const inStores = textsIn(notice['stores']).flatMap((store) => peopleAt(backend, store, campaign));
  const userIds = [...named, ...inStores].filter((id) => id !== senderId);
  const notification: PushNotification = {
    title: String(notice['title']),
    body: String(notice['body'] || '%SOMETHINGTODO%'),
    useServerTranslations: true,
    data: { entityType: 'missiondescriptions', entityId: campaign._id, iconName: 'mission' },
    pendingBadgePath: 'pendingBadges.activity',
    notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
  };
  await notify(backend, { tenantId, userIds, notification, params: {}, senderId });
}
