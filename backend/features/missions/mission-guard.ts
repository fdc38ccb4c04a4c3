/**
 * What a mission says of its campaign and of whoever does it, when somebody makes or changes the record without the procedures for that.
 */
import { hasPermission } from '@contract/permissions';
import type { Acl, EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../../backend';
import { nextNumber } from '../campaigns/publication';
import { otherPollAnswers } from '../news/polls';
import { isObject } from '../../query/paths';
import { textsIn, without } from '../../query/values';
import type { Entry, Guard } from '../../records/entry';
import { withReaders } from '../../rights/readers';
import { mayWrite, readTest } from '../../rights/rights';
import { businessCard } from '../../rights/visible-part';
import { mayJudgeWork, withNamed } from './answers-guard';
import { findForm, pricersOf } from './mission-form';
import { displayNameOf, hasGoneOn, isOfAnother, isOfEverybody, mayJudge } from './mission-rights';
import { guardAddresses } from './report-guard';
import { followTasks, helpsIn, withDeeds, withTicks } from './todo-tasks';

export const missionGuard: Guard = {
  begun: begunPoll,
  merged: withTicks,
  settled: [keepDone],
  kept: [
    nameHelpers,
    askThose,
    keepWorker,
    keepWords,
    nameJudge,
    begin,
    change,
    endByAnswers,
    signEnd,
    openToHelpers,
    nameInRequest,
    guardAddresses,
    followTasks,
  ],
  named: [nameDoer],
};

/** The caller's earlier answer to a poll that takes one answer of each person. A poll that nobody has begun is for others to answer. */
function begunPoll(database: Database, caller: Caller, input: EntityInput): EntityBase | undefined {
  const isNew = !database.collection('missions').get(String(input._id));
  return isNew && (input['ownerRef'] || input['status']) ? otherPollAnswers(database, caller, input)[0] : undefined;
}

const WORKER = ['ownerRef', 'ownerDisplayName'];
const END = ['status', 'finishedDate'];
const SHARING = ['hasBeenShared', 'sharedWith', 'sharedWithUsersRef'];
const VERDICT = ['validated', 'validatedByRef', 'validatedDate', 'unvalidatedReason', 'unvalidatedReasonKey', 'rating'];

/** Puts back all fields as they were, except those that are `free`. */
function keepOthers(record: EntityInput, before: EntityBase, free: readonly string[]): void {
  for (const name of Object.keys({ ...before, ...record })) if (!free.includes(name)) record[name] = before[name];
}
const keep = (record: EntityInput, before: EntityBase, names: readonly string[]): void => {
  for (const name of names) record[name] = before[name];
};

/**
 * A finished mission stays as it was done, also for those who judge it: what was wrong is corrected or rejected. A visit is written down
 * after it was made, and may be changed until somebody has judged it.
 */
function keepDone({ record, before }: Entry): void {
  if (before?.['status'] !== 'finished' || isOfEverybody(before)) return;
  if (before['type'] === 'visit' && !before['validatedByRef']) keep(record, before, WORKER);
  else keepOthers(record, before, [...SHARING, ...VERDICT, 'price', 'skipValidation', 'tags']);
}

/** Gives a new mission what its campaign says: whether it is a process, whether it is validated, and who has set its price. */
function begin({ database, caller, record, before }: Entry): void {
  if (before) return;
  // Visits and to-dos count in no campaign, except a to-do that follows from an answer.
  if (record['type'] === 'visit' || (record['type'] === 'todo' && !record['originalMissionId']))
    record['descriptionRef'] = undefined;
  const form = findForm(database, record['descriptionRef']);
  guardPlace(database, caller, record, form);
  if (record['type'] === 'todo' && !record['originalMissionId']) openToPeople(database, caller, record);
  if (form?.['type'] === 'poll' && record['type'] !== 'todo') record['type'] = 'poll';
  // A new process begins at its first step, so it cannot be finished. To-dos that follow from a process have no steps.
  record['hasWorkflow'] = record['type'] === 'todo' ? undefined : form?.['hasWorkflow'];
  if (record['hasWorkflow'] === true) for (const name of END) record[name] = undefined;
  record['skipValidation'] = form?.['skipValidation'];
  // The numbers of a campaign are those of its missions, not of the to-dos that follow from their answers.
  if (record['isCalendar'] === true && !record['originalMissionId']) Object.assign(record, nextNumber({ database }, form));
  record['pricedByRef'] = form && pricersOf(database, form);
}

/** A to-do for a store is read by all who work there: whoever writes it without a network does not know them. */
function openToPeople(database: Database, caller: Caller, record: EntityInput): void {
  const store = database.collection('locations').get(String(record['locationRef']));
  if (!store || !record._acl || !readTest(database, caller, 'locations')(store)) return;
  const people = database.collection('user').find({ locationRef: store._id }, store._tenantRef);
  record._acl = withReaders(record, [], textsIn(people.map(({ _id }) => _id)))._acl;
}

/**
 * A to-do speaks in the name of whoever has written it. Others do its tasks, with photos and comments. Nothing is refused: clients send
 * whole records, even old ones.
 */
function keepWords({ caller, record, before }: Entry): void {
  if (before?.['type'] !== 'todo' || caller.isAdmin || authorOf(before) === caller.userId) return;
  const ofAll = ['_acl', 'isOwnedSinceEnd', 'tags', ...WORKER, ...SHARING, ...VERDICT];
  keepOthers(record, before, ['todo', 'progress', ...END, ...(helpsIn(before, caller) ? [] : ofAll)]);
  record['todo'] = withDeeds(before['todo'], record['todo']);
}

/**
 * Users may change missions that they have planned themselves. Those who judge a mission may change it, too, but not whether it is done.
 */
function change({ database, caller, record, before }: Entry): void {
  if (!before) return;
  const [isJudge, isOwn] = [mayJudge(caller, before), isOwnPlan(caller, before)];
  if (!isJudge && !isOwn) {
    keepOthers(record, before, SHARING);
    return;
  }
  guardPlace(database, caller, record, findForm(database, before['descriptionRef']), before);
  // How far a process is follows from its moves.
  const isProcess = before['hasWorkflow'] === true;
  if (isProcess || !isOwn) keep(record, before, END);
  if (isProcess && !isJudge) keep(record, before, ['ownerRef']);
}

/**
 * Refuses to finish a campaign's mission here: it ends by its answers, which the procedures take. To-dos and cards are ticked, and visits
 * written down when they are over. Administrators may bring along what was done elsewhere.
 */
function endByAnswers({ database, caller, record, before }: Entry): void {
  if (record['status'] !== 'finished' || before?.['status'] === 'finished' || caller.isAdmin) return;
  const { type, descriptionRef } = record as Record<string, unknown>;
  const isCard = type === 'kanban' && findForm(database, descriptionRef)?.['type'] === 'kanban';
  if (type === 'todo' || type === 'visit' || isCard) return;
  for (const name of END) record[name] = before?.[name];
}

/** Says whose a finished mission is: a new one belongs to the caller, and so does a to-do of nobody's. Others stay with their owner. */
function signEnd({ database, caller, record, before }: Entry): void {
  // Cards are done by all who work on a board.
  if (record['status'] !== 'finished' || record['type'] === 'kanban') return;
  if (before && (before['ownerRef'] || !isOfEverybody(before))) keep(record, before, WORKER);
  // Users who may judge missions may also create finished ones without an owner.
  else if (record['ownerRef'] || (!before && !mayJudge(caller, record)))
    Object.assign(record, { ownerRef: caller.userId, ownerDisplayName: displayNameOf(database, caller.userId) });
}

function nameInRequest({ record }: Entry): void {
  if (isObject(record['serviceData'])) record['serviceData'] = withNamed(record['serviceData']);
}

/** Sets who answers a request: the groups that its form names. Requests to a store, and visits, are read in that store. */
function askThose({ database, record, before }: Entry): void {
  const form = findForm(database, (before ?? record)['descriptionRef']);
  if (isRequest(record) && !before) {
    const ofForm = new Set(textsIn(form?.['serviceGroups']));
    const asked = textsIn(record['serviceGroups']).filter((id) => ofForm.has(id));
    record['serviceGroups'] = asked.length ? asked : undefined;
  }
  const isMoved = !before || record['locationRef'] !== before['locationRef'];
  // Clients send the groups of whoever visits a store with each change of the visit, so these are set again.
  if (record['type'] === 'visit' || (isMoved && isRequest(record))) openToStore(database, record, form);
}

/**
 * Only users who book, assign or share a mission may change who does it. A new mission can only name its author, for work that he has done.
 */
function keepWorker({ caller, record, before }: Entry): void {
  if (isOfEverybody(before ?? record) || caller.isAdmin || hasPermission(caller.roles, 'canAssign')) return;
  if (before) record['ownerRef'] = before['ownerRef'];
  else record['ownerRef'] &&= caller.userId;
  // The author of a request cannot take it from those who answer it.
  if (before && isOfAnother(caller, before)) record._acl = before._acl;
  if (record['ownerRef'] !== caller.userId) for (const name of SHARING) record[name] = before?.[name];
  else if (record['sharedWithUsersRef'])
    record['sharedWithUsersRef'] = textsIn(record['sharedWithUsersRef']).filter((id) => id !== caller.userId);
}

const isRequest = (record: EntityInput): boolean => record['type'] === 'service' && record['isService'] === true;

/**
 * A request to a store is read there, by those who answer it, and by whoever made the form; a visit is read in its store. Their creator
 * reads them anyway. A request that names neither store nor groups may be answered by everybody who may make one.
 */
function openToStore(database: Database, record: EntityInput, form: EntityBase | undefined): void {
  const store = database.collection('locations').get(String(record['locationRef']));
  const asked = textsIn(record['serviceGroups']);
  if (!store && !asked.length) return;
  const authors = [form?.['ownerRef'] ?? form?.['creatorRef'] ?? form?._acl?.creator, form?.['editorsRef']];
  const readers = textsIn([store?._acl?.groups.r, asked, ...authors].flat());
  record._acl = withReaders(record, textsIn((record as EntityBase)._acl?.groups.r), readers)._acl;
}

/** Whether it is still the caller's plan: not once others have begun or done the mission. Visits are written down after they were made. */
const isOwnPlan = (caller: Caller, mission: EntityBase): boolean =>
  mission['type'] === 'visit' || isOfEverybody(mission) || (authorOf(mission) === caller.userId && !hasGoneOn(caller, mission));

const authorOf = ({ creatorRef, _acl }: EntityBase): unknown => creatorRef ?? _acl?.creator;

/** Cuts the people who help with a mission down to their business cards: everybody who reads the mission reads these. */
function nameHelpers({ record }: Entry): void {
  const { sharedWith } = record as { sharedWith?: unknown };
  if (!Array.isArray(sharedWith)) return;
  record['sharedWith'] = sharedWith
    .filter(Array.isArray)
    .flatMap(([user, pages]: unknown[]) => (isObject(user) ? [[businessCard(user as EntityBase), pages]] : []));
}

/**
 * People with whom a mission is shared read it as long as they help. `guestsRef` are those who would not read it otherwise: only they lose
 * it afterwards.
 */
function openToHelpers({ database, record, before }: Entry): void {
  const isPerson = (id: string): boolean => database.collection('user').get(id)?._tenantRef === record._tenantRef;
  const helpers = textsIn(record['sharedWithUsersRef']).filter(isPerson);
  if (record['sharedWithUsersRef']) record['sharedWithUsersRef'] = helpers;
  if (!before?._acl || !record._acl) return;
  const former = textsIn(before['sharedWithUsersRef']);
  const guests = before['guestsRef'] ? textsIn(before['guestsRef']) : former;
  const left = new Set(without(former, helpers));
  const added = without(helpers, [...former, ...before._acl.groups.r]);
  const gone = guests.filter((id) => left.has(id));
  record._acl = withReaders(record, gone, helpers)._acl;
  if (helpers.length || former.length) record['guestsRef'] = textsIn([...without(guests, gone), ...added]);
}

/** Removes readers for whom the mission is not meant: that is decided by the store, and by those who publish the campaign. */
function guardPlace(
  database: Database,
  caller: Caller,
  record: EntityInput,
  form: EntityBase | undefined,
  before?: EntityBase,
): void {
  if (caller.isAdmin) return;
  const { type, locationRef, ownerRef, sharedWithUsersRef } = record as Record<string, unknown>;
  const store = locationRef ? database.collection('locations').get(String(locationRef)) : undefined;
  // For these, the readers are settled already: by `openToStore` for a request, by the board for its cards.
  const isSettled =
    (isRequest(record) && Boolean(store ?? record['serviceGroups'])) || (type === 'kanban' && form?.['type'] === 'kanban');
  if (!record._acl || isSettled || hasPermission(caller.roles, 'canViewCampaigns')) return;
  const isOwnForm = !form || mayWrite(database, caller, 'missiondescriptions', form);
  const ofForm = isOwnForm ? [] : [form['group'], form['serviceGroups'], form._acl?.groups.r, form._acl?.groups.w];
  const { r: readers, w: writers } = before?._acl?.groups ?? {};
  const known = ['admin', caller.userId, ownerRef, sharedWithUsersRef, readers, writers];
  const meant = new Set([...known, store?._acl?.groups.r, store?.['group'], ...ofForm].flat());
  // People write to-dos for each other.
  const isMeant = (id: string): boolean =>
    meant.has(id) || (type === 'todo' && database.collection('user').get(id) !== undefined);
  const acl = record._acl as Acl;
  const { r, w } = acl.groups;
  record._acl = { ...acl, groups: { r: r.filter(isMeant), w: w.filter(isMeant) } };
}

/** A to-do names whoever has done it, even when it belongs to somebody else. */
function nameDoer({ database, caller, record, before }: Entry): void {
  const name = 'ownerDisplayName';
  if (record['type'] !== 'todo' || record['status'] !== 'finished') return;
  record[name] = before?.['status'] === 'finished' ? before[name] : displayNameOf(database, caller.userId);
}

/** Puts the caller's name on a verdict: nobody judges in another's name. */
export function nameJudge(entry: Entry): void {
  const { caller, record, before } = entry;
  if (!mayJudgeWork(entry)) return;
  const [verdict, former] = [record['validated'] ?? undefined, before?.['validated'] ?? undefined];
  record['validatedByRef'] = verdict === former ? before?.['validatedByRef'] : verdict === undefined ? undefined : caller.userId;
}
