/** Tells those who can answer a request that it has come. Whoever asks need not know them. */
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller } from '../backend';
import { textsOf } from '../campaigns/audience';
import { notify } from '../outbox/notify';

export async function announceRequest(backend: Backend, { userId }: Caller, request: EntityBase): Promise<void> {
  const { database, accounts } = backend;
  const { _id, _tenantRef, locationRef, serviceGroups, title, creatorDisplayName } = request;
  const tenantId = String(_tenantRef);
  const named = textsOf(serviceGroups);
  const people = named.length ? named : textsOf(database.collection('locations').get(String(locationRef))?.['group']);
  // Other stores do not answer for this one.
  const answersFor = (id: string): boolean => {
    const own = database.collection('user').get(id)?.['locationRef'];
    return !own || !locationRef || own === locationRef;
  };
  await notify(backend, {
    tenantId,
    userIds: accounts.usersOfGroups(tenantId, people).filter((id) => id !== userId && answersFor(id)),
    senderId: userId,
    params: { request_name: title, user_fullname: creatorDisplayName },
    notification: {
      title: `%REQUEST% - ${String(title ?? '')}`,
      body: '%REQUESTCREATED%',
      useServerTranslations: true,
      data: { entityType: 'Mission', entityId: _id, iconName: 'mission' },
      pendingBadgePath: 'pendingBadges.activity',
      notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
    },
  });
}
