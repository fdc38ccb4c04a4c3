/** Notifies people of work that comes to them, of verdicts on theirs, and of the end of what they have asked for. */
import type { PushNotification } from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import { standardLanguageTag } from '@helpers/locales';
import { newTurn, type WorkflowMission } from '@models/form-definition/workflow-place';
import type { Backend, Caller, EntityInput } from '../../backend';
import { keepersOf } from '../campaigns/campaign-rights';
import { languageOf } from '../../outbox/dictionary';
import { notify } from '../../outbox/notify';
import { instantOf, textsIn, without } from '../../query/values';
import { withReaders } from '../../rights/readers';
import { clockOf } from '../stores/store-clock';
import { findForm } from './mission-form';
import { displayNameOf, mayMove } from './mission-rights';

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
    params: { request_name: request['title'], user_fullname: displayNameOf(backend.database, caller.userId) },
  });

export const announceAssigned = (backend: Backend, doer: Doer, mission: EntityBase): Promise<void> =>
  tell(backend, doer, mission, [String(mission['ownerRef'])], {
    title: String(mission['title'] ?? ''),
    body: '%MISSIONASSIGNEDTOYOU%',
    params: { mission_name: mission['title'], user_fullname: displayNameOf(backend.database, String(doer.userId)) },
  });

/**
 * Tells the people whose turn has come since `before`. When somebody corrects what he has `sent` a moment ago, those who know of it hear
 * nothing.
 */
export async function announceTurn(
  backend: Backend,
  doer: Doer,
  mission: EntityBase,
  before?: EntityBase,
  sent?: EntityBase,
): Promise<void> {
  const peopleOf = (now: EntityBase, former?: EntityBase): string[] => {
    const { userRefs, group } = newTurn(now as WorkflowMission, former as WorkflowMission | undefined);
    return [...userRefs, ...backend.accounts.usersOfGroups(String(now._tenantRef), group)];
  };
  const fresh = without(peopleOf(mission, before), sent ? peopleOf(sent) : []);
  const people = fresh.filter((id) => isHisTurn(backend, mission, id));
  await sayTurn(backend, doer, mission, people);
}

/** Whether somebody can do the step at which a mission stands: a group may have people of many roles. */
export function isHisTurn({ accounts, database }: Backend, mission: EntityBase, userId: string): boolean {
  const person = accounts.callerOfUser(userId, mission._tenantRef);
  return person !== undefined && mayMove(database, person, mission);
}

/** Somebody who has done a step may also have the next one. */
export const sayTurn = (backend: Backend, doer: Doer, mission: EntityBase, people: string[]): Promise<void> =>
  tell(backend, doer, mission, people, {
    excludeSenderFromRecipients: false,
    title: '%ITSYOURTURN%',
    body: `%WORKFLOW${String(mission['type']).toUpperCase()}NOTIFY%`,
    params: { missionName: mission['title'], storeName: storeOf(backend, mission)?.['title'] ?? '' },
  });

/** Tells whoever has asked for it that somebody has done it: a process that he began, his request or to-do, or a mission that he assigned. */
export async function announceDone(backend: Backend, doer: Doer, mission: EntityBase): Promise<void> {
  const { title, type, isService, hasWorkflow, workflowHistory, creatorRef, assignedByRef, validated } = mission as WorkflowMission & EntityBase; // prettier-ignore
  const isOfMaker = isService === true || type === 'todo';
  const asker = hasWorkflow === true && type !== 'todo' ? workflowHistory?.[0]?.userRef : isOfMaker ? creatorRef : assignedByRef;
  if (!asker) return;
  const store = String(storeOf(backend, mission)?.['title'] ?? mission['address'] ?? '');
  const params = {
    mission_name: title,
    request_name: title,
    store_name: store,
    user_fullname: displayNameOf(backend.database, String(doer.userId)),
  };
  const say = (body: string, more: Partial<Words> = {}) =>
    tell(backend, doer, mission, [String(asker)], { title: '%{mission_name}', body, params, ...more });
  if (hasWorkflow === true && validated === false) return say('%MISSIONREJECTED2%', { data: REJECTED });
  if (isService === true || (hasWorkflow === true && type === 'service')) return say('%REQUESTANSWERED%');
  await say(store ? '%MISSIONDONE%' : '%MISSIONDONEANYWHERE%', { isCounted: false });
}

/** Tells the owner of a shared mission that somebody has filled in his pages. */
export const announcePart = (backend: Backend, doer: Doer, mission: EntityBase): Promise<void> =>
  tell(backend, doer, mission, [String(mission['ownerRef'])], {
    title: '%{mission_name}',
    body: '%MISSIONSHAREDUPDATED%',
    params: { mission_name: mission['title'], name: displayNameOf(backend.database, String(doer.userId)) },
    isCounted: false,
  });

/** Tells whoever has done a mission how it was judged, and whether it waits for him again, as `next`. */
export async function announceVerdict(backend: Backend, caller: Caller, mission: EntityBase, next?: EntityBase): Promise<void> {
  const { database } = backend;
  const { ownerRef, type, validated, finishedDate, descriptionRef } = mission;
  if (mission['isService'] === true || !ownerRef) return;
  const isVisit = type === 'visit';
  const store = storeOf(backend, mission);
  const finished = instantOf(finishedDate);
  const language = standardLanguageTag(languageOf(database, String(ownerRef)));
  const dayIn = new Intl.DateTimeFormat(language, { day: '2-digit', month: '2-digit', year: 'numeric' });
  const params = {
    mission_name: mission['title'],
    store_name: store?.['title'] ?? mission['address'] ?? '',
    user_fullname: displayNameOf(database, caller.userId),
    date: finished === undefined ? '' : dayIn.format(clockOf(store ?? mission).at(new Date(finished))),
  };
  const say = (body: string, more: Partial<Words> = {}) =>
    tell(backend, caller, mission, [String(ownerRef)], { title: String(mission['title'] ?? ''), body, params, ...more });
  const title = isVisit ? { title: '%VISITNOTIFTITLE%' } : {};
  if (validated === true) {
    const look = { iconName: 'check', customIcon: 'check', customCssClass: 'app-color' };
    return say(isVisit ? '%VISITVALIDATED%' : '%MISSIONVALIDATED2%', { ...title, data: look });
  }
  await say(isVisit ? '%VISITREJECTED%' : '%MISSIONREJECTED2%', {
    ...title,
    important: true,
    data: { ...REJECTED, iconName: 'cross' },
  });
  if (!next) return;
  // Missions that people give each other have no campaign.
  const ofCampaign = { entityId: String(descriptionRef), entityType: 'missiondescriptions', extraFilter: { field: 'originalId', operator: { _id: 'eq' }, value: mission._id } } as const; // prettier-ignore
  await say('%MISSIONREPUBLISHED%', { data: { ...(descriptionRef ? ofCampaign : { entityId: next._id }), iconName: 'repeat' } });
}

type Doer = { userId?: string };

const COUNTED = { ios_badgeType: 'Increase', ios_badgeCount: 1 };
const REJECTED = { customIcon: 'rejected', customCssClass: 'danger' };

const storeOf = ({ database }: Backend, { locationRef }: EntityBase) => database.collection('locations').get(String(locationRef));

interface Words {
  title: string;
  body: string;
  params: Record<string, unknown>;
  important?: boolean;
  excludeSenderFromRecipients?: boolean;
  /** What differs from a notice that opens the mission. */
  data?: PushNotification['data'];
  /** Whether it raises the number on the badge: people have to do something. */
  isCounted?: boolean;
}

/** What was stored stands, whatever becomes of the notice. */
async function tell(
  backend: Backend,
  { userId }: Doer,
  mission: EntityBase,
  userIds: string[],
  { params, data, isCounted = true, ...said }: Words,
): Promise<void> {
  const notice = {
    tenantId: String(mission._tenantRef),
    userIds,
    senderId: userId,
    params,
    notification: {
      excludeSenderFromRecipients: true,
      ...said,
      useServerTranslations: true,
      data: { entityType: 'Mission' as const, entityId: mission._id, iconName: 'mission', ...data },
      ...(isCounted && { pendingBadgePath: 'pendingBadges.activity' }),
      notificationOptions: isCounted ? COUNTED : { ios_badgeType: 'None', ios_badgeCount: 0 },
    },
  };
  await notify(backend, notice).catch((error: unknown) => {
    backend.app.log.error(error);
  });
}
