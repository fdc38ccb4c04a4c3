/** Tells those who can answer a request that it has come. Whoever asks need not know them. */
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller, EntityInput } from '../backend';
import { keepersOf } from '../campaigns/campaign-rights';
import { notify } from '../outbox/notify';
import { textsIn } from '../query/values';
import { withReaders } from '../rights/readers';
import { findForm } from './mission-form';

/** Those who answer a request: the groups that it names, else the people of its store, else those who look after its form. */
function askedBy(backend: Backend, { serviceGroups, locationRef, descriptionRef, _tenantRef }: Partial<EntityBase>): string[] {
  const { database } = backend;
  const ofStore = () => textsIn(database.collection('locations').get(String(locationRef))?.['group']);
  const groups = [textsIn(serviceGroups), ofStore()].find(({ length }) => length);
  return groups ?? keepersOf(backend, String(_tenantRef), findForm(database, descriptionRef));
}

/** The request with those as readers who are to answer it. */
export const openToAsked = (backend: Backend, request: EntityInput): EntityInput =>
  withReaders(request, [], askedBy(backend, request));

export function answerersOf(backend: Backend, request: EntityBase): string[] {
  const { database, accounts } = backend;
  const { locationRef, creatorRef, _tenantRef } = request;
  // People of other stores do not answer for this one.
  const answersFor = (id: string): boolean => {
    const own = database.collection('user').get(id)?.['locationRef'];
    return !own || !locationRef || own === locationRef;
  };
  return accounts
    .usersOfGroups(String(_tenantRef), askedBy(backend, request))
    .filter((id) => id !== creatorRef && answersFor(id));
}

export async function announceRequest(backend: Backend, { userId }: Caller, request: EntityBase): Promise<void> {
  const { _id, _tenantRef, title, creatorDisplayName } = request;
  await notify(backend, {
    tenantId: String(_tenantRef),
    userIds: answerersOf(backend, request).filter((id) => id !== userId),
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
