/** Notifies people of new work: those who can answer a request when it comes in, and those whom somebody assigns a mission. */
import type { PushNotification } from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller, EntityInput } from '../../backend';
import { keepersOf } from '../campaigns/campaign-rights';
import { notify } from '../../outbox/notify';
import { instantOf, textsIn } from '../../query/values';
import { withReaders } from '../../rights/readers';
import { findForm } from './mission-form';
import { displayNameOf } from './mission-rights';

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

export const announceRequest = (backend: Backend, caller: Caller, request: EntityBase): Promise<void> =>
  tell(backend, caller, request, answerersOf(backend, request), {
    title: `%REQUEST% - ${String(request['title'] ?? '')}`,
    body: '%REQUESTCREATED%',
    params: { request_name: request['title'], user_fullname: request['creatorDisplayName'] },
  });

export const announceAssigned = (backend: Backend, caller: Caller, mission: EntityBase): Promise<void> =>
  tell(backend, caller, mission, [String(mission['ownerRef'])], {
    title: String(mission['title'] ?? ''),
    body: '%MISSIONASSIGNEDTOYOU%',
    params: { mission_name: mission['title'], user_fullname: displayNameOf(backend.database, caller.userId) },
  });

/** Tells whoever has done a mission how it was judged, and whether it waits for him again. */
export async function announceVerdict(
  backend: Backend,
  caller: Caller,
  mission: EntityBase,
  isOpenAgain: boolean,
): Promise<void> {
  const { database } = backend;
  const { ownerRef, type, validated, locationRef, finishedDate, descriptionRef } = mission;
  if (mission['isService'] === true || !ownerRef) return;
  const owner = database.collection('user').get(String(ownerRef));
  const isVisit = type === 'visit';
  const finished = instantOf(finishedDate);
  const params = {
    mission_name: mission['title'],
    store_name: database.collection('locations').get(String(locationRef))?.['title'] ?? mission['address'] ?? '',
    user_fullname: displayNameOf(database, caller.userId),
    date: finished === undefined ? '' : new Intl.DateTimeFormat(String(owner?.['language'] ?? 'en')).format(finished),
  };
  const say = (body: string, more: Partial<Words> = {}) =>
    tell(backend, caller, mission, [String(ownerRef)], { title: String(mission['title'] ?? ''), body, params, ...more });
  const title = isVisit ? { title: '%VISITNOTIFTITLE%' } : {};
  if (validated === true) {
    const look = { iconName: 'check', customIcon: 'check', customCssClass: 'app-color' };
    return say(isVisit ? '%VISITVALIDATED%' : '%MISSIONVALIDATED2%', { ...title, data: look });
  }
  const look = { iconName: 'cross', customIcon: 'rejected', customCssClass: 'danger' };
  await say(isVisit ? '%VISITREJECTED%' : '%MISSIONREJECTED2%', { ...title, important: true, data: look });
  if (!isOpenAgain) return;
  // Missions that people give each other have no campaign.
  const ofCampaign = { entityId: String(descriptionRef), entityType: 'missiondescriptions', extraFilter: { field: 'originalId', operator: { _id: 'eq' }, value: mission._id } } as const; // prettier-ignore
  await say('%MISSIONREPUBLISHED%', { data: { ...(descriptionRef ? ofCampaign : {}), iconName: 'repeat' } });
}

interface Words {
  title: string;
  body: string;
  params: Record<string, unknown>;
  important?: boolean;
  /** What differs from a notice that opens the mission. */
  data?: PushNotification['data'];
}

async function tell(backend: Backend, { userId }: Caller, mission: EntityBase, people: string[], words: Words): Promise<void> {
  const { params, data, ...said } = words;
  await notify(backend, {
    tenantId: String(mission._tenantRef),
    userIds: people.filter((id) => id !== userId),
    senderId: userId,
    params,
    notification: {
      ...said,
      useServerTranslations: true,
      data: { entityType: 'Mission', entityId: mission._id, iconName: 'mission', ...data },
      pendingBadgePath: 'pendingBadges.activity',
      notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
    },
  });
}
