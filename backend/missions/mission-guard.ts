/** What a mission says of its campaign and of whoever does it, when somebody makes or changes it without the procedures for that. */
import { hasPermission } from '@contract/permissions';
import type { Acl, EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';
import { otherPollAnswers } from '../news/polls';
import { isObject } from '../query/paths';
import type { Entry, Guard } from '../records/entry';
import { businessCard } from '../records/joiner';
import { idsOf, withReaders } from '../rights/readers';
import { mayWrite } from '../rights/rights';
import { mayJudgeWork, withNamed } from './answers-guard';
import { findForm, pricersOf } from './mission-form';
import { displayNameOf, hasGoneOn, isOfAnother, isOfEverybody, mayJudge } from './mission-rights';
import { guardAddresses } from './report-guard';
import { withTicks } from './todo-tasks';

export const missionGuard: Guard = {
  begun: begunPoll,
  merged: withTicks,
  settled: [keepDone],
  kept: [
    nameHelpers,
    askThose,
    keepWorker,
    nameJudge,
    begin,
    change,
    endByAnswers,
    signEnd,
    openToHelpers,
    nameInRequest,
    knowStore,
    guardAddresses,
  ],
  named: [nameDoer],
};

/** A poll takes one answer of each person. One that is nobody's yet is for others to answer. */
function begunPoll(database: Database, caller: Caller, input: EntityInput): EntityBase | undefined {
  const isNew = !database.collection('missions').get(String(input._id));
  return isNew && (input['ownerRef'] || input['status']) ? otherPollAnswers(database, caller, input)[0] : undefined;
}

const WORKER = ['ownerRef', 'ownerDisplayName'];
const END = ['status', 'finishedDate'];
const SHARING = ['hasBeenShared', 'sharedWith', 'sharedWithUsersRef'];
const VERDICT = ['validated', 'validatedByRef', 'validatedDate', 'unvalidatedReason', 'unvalidatedReasonKey', 'rating'];

/** Puts back what was there, but for the fields that are `free`. */
function keepOthers(record: EntityInput, before: EntityBase, free: readonly string[]): void {
  for (const name of Object.keys({ ...before, ...record })) if (!free.includes(name)) record[name] = before[name];
}
const keep = (record: EntityInput, before: EntityBase, names: readonly string[]): void => {
  for (const name of names) record[name] = before[name];
};

/**
 * A finished mission stays as it was done, also for those who judge it: what was wrong is corrected or rejected. A visit is noted
 * down after it was made, and may be mended until somebody has judged it.
 */
function keepDone({ record, before }: Entry): void {
  if (before?.['status'] !== 'finished' || isOfEverybody(before)) return;
  if (before['type'] === 'visit' && !before['validatedByRef']) keep(record, before, WORKER);
  else keepOthers(record, before, [...SHARING, ...VERDICT, 'price', 'skipValidation', 'tags']);
}

/** A new mission is of its campaign: that says how it goes on, and what is paid for it. */
function begin({ database, caller, record, before }: Entry): void {
  if (before) return;
  // It counts in no campaign, but for a to-do that follows from an answer.
  if (record['type'] === 'visit' || (record['type'] === 'todo' && !record['originalMissionId']))
    record['descriptionRef'] = undefined;
  const form = findForm(database, record['descriptionRef']);
  guardPlace(database, caller, record, form);
  if (form?.['type'] === 'poll' && record['type'] !== 'todo') record['type'] = 'poll';
  // Only a campaign makes a process: its steps decide, and nobody begins one at its end. A to-do that follows from one has none.
  record['hasWorkflow'] = record['type'] === 'todo' ? undefined : form?.['hasWorkflow'];
  if (record['hasWorkflow'] === true) for (const name of END) record[name] = undefined;
  record['skipValidation'] = form?.['skipValidation'];
  record['pricedByRef'] = form && pricersOf(database, form);
}

/** Whoever has planned a mission himself changes it; who judges it, too, but for its end. Others do what they were asked to do. */
function change({ database, caller, record, before }: Entry): void {
  if (!before) return;
  const [isJudge, isOwn] = [mayJudge(caller, before), isOwnPlan(caller, before)];
  if (!isJudge && !isOwn) {
    keepOthers(record, before, SHARING);
    return;
  }
  guardPlace(database, caller, record, findForm(database, before['descriptionRef']), before);
  // How far a process is, its moves say.
  const isProcess = before['hasWorkflow'] === true;
  if (isProcess || !isOwn) keep(record, before, END);
  if (isProcess && !isJudge) keep(record, before, ['ownerRef']);
}

/**
 * What a campaign asks for ends by its answers, which the procedures take. To-dos and cards are ticked, and visits noted down
 * when they are over. Whoever runs the company may bring along what was done elsewhere.
 */
function endByAnswers({ database, caller, record, before }: Entry): void {
  if (record['status'] !== 'finished' || before?.['status'] === 'finished' || caller.isAdmin) return;
  const { type, descriptionRef } = record as Record<string, unknown>;
  const isCard = type === 'kanban' && findForm(database, descriptionRef)?.['type'] === 'kanban';
  if (type === 'todo' || type === 'visit' || isCard) return;
  for (const name of END) record[name] = before?.[name];
}

/** Whoever finishes something has done it. A to-do stays with whom it was for, and bears the name of whoever has ticked it. */
function signEnd({ database, caller, record, before }: Entry): void {
  // Cards are done by all who work on a board.
  if (record['status'] !== 'finished' || record['type'] === 'kanban') return;
  if (before && (before['ownerRef'] || !isOfEverybody(before))) keep(record, before, WORKER);
  // Who judges others also writes down what nobody is named for.
  else if (record['ownerRef'] || (!before && !mayJudge(caller, record)))
    Object.assign(record, { ownerRef: caller.userId, ownerDisplayName: displayNameOf(database, caller.userId) });
}

function nameInRequest({ record }: Entry): void {
  if (isObject(record['serviceData'])) record['serviceData'] = withNamed(record['serviceData']);
}

/** Charts tell stores apart by it. */
function knowStore({ database, record, before }: Entry): void {
  const { locationRef } = record;
  if (locationRef !== before?.['locationRef'])
    record['locationTypeRef'] = database.collection('locations').get(String(locationRef))?.['typeRef'];
}

/** Who answers a request, says the form; what is asked in a store, or noted of a visit, is read there. */
function askThose({ database, record, before }: Entry): void {
  const form = findForm(database, (before ?? record)['descriptionRef']);
  if (isRequest(record) && !before) {
    const asked = idsOf(record['serviceGroups']).filter((id) => idsOf(form?.['serviceGroups']).includes(id));
    record['serviceGroups'] = asked.length ? asked : undefined;
  }
  const isMoved = !before || record['locationRef'] !== before['locationRef'];
  // Clients send the groups of whoever visits stores with each change.
  if (record['type'] === 'visit' || (isMoved && isRequest(record))) openToStore(database, record, form);
}

/**
 * Who does a mission, say those who book, assign and share it: a record names nobody else. With a new one people write down what
 * they have done themselves.
 */
function keepWorker({ caller, record, before }: Entry): void {
  if (isOfEverybody(before ?? record) || caller.isAdmin || hasPermission(caller.roles, 'canAssign')) return;
  if (before) record['ownerRef'] = before['ownerRef'];
  else record['ownerRef'] &&= caller.userId;
  // Nobody takes his request from those who answer it.
  if (before && isOfAnother(caller, before)) record._acl = before._acl;
  if (record['ownerRef'] !== caller.userId) for (const name of SHARING) record[name] = before?.[name];
  else if (record['sharedWithUsersRef'])
    record['sharedWithUsersRef'] = idsOf(record['sharedWithUsersRef']).filter((id) => id !== caller.userId);
}

const isRequest = (record: EntityInput): boolean => record['type'] === 'service' && record['isService'] === true;

/**
 * What a store asks for is read there, by those who answer it, and by whoever made the form; what somebody notes of a visit, there.
 * Its creator reads it anyway. Where it names neither store nor groups, whoever may ask may answer.
 */
function openToStore(database: Database, record: EntityInput, form: EntityBase | undefined): void {
  const store = database.collection('locations').get(String(record['locationRef']));
  const asked = idsOf(record['serviceGroups']);
  if (!store && !asked.length) return;
  const authors = [form?.['ownerRef'] ?? form?.['creatorRef'] ?? form?._acl?.creator, form?.['editorsRef']];
  const readers = idsOf([store?._acl?.groups.r, asked, ...authors].flat());
  record._acl = withReaders(record, idsOf((record as EntityBase)._acl?.groups.r), readers)._acl;
}

/** What others have begun or done counts, whoever planned it; visits are noted down afterwards. */
const isOwnPlan = (caller: Caller, mission: EntityBase): boolean =>
  mission['type'] === 'visit' ||
  isOfEverybody(mission) ||
  ((mission['creatorRef'] ?? mission._acl?.creator) === caller.userId && !hasGoneOn(caller, mission));

/** Whoever reads a mission learns no more of those who help with it than wherever he meets them. */
function nameHelpers({ record }: Entry): void {
  const { sharedWith } = record as { sharedWith?: unknown };
  if (!Array.isArray(sharedWith)) return;
  record['sharedWith'] = sharedWith
    .filter(Array.isArray)
    .flatMap(([user, pages]: unknown[]) => (isObject(user) ? [[businessCard(user as EntityBase), pages]] : []));
}

/**
 * A mission is shared with people, and they read it as long as they help. `guestsRef` are those who would not read it otherwise:
 * nobody else is taken off.
 */
function openToHelpers({ database, record, before }: Entry): void {
  const isPerson = (id: string): boolean => database.collection('user').get(id)?._tenantRef === record._tenantRef;
  const helpers = idsOf(record['sharedWithUsersRef']).filter(isPerson);
  if (record['sharedWithUsersRef']) record['sharedWithUsersRef'] = helpers;
  if (!before?._acl || !record._acl) return;
  const former = idsOf(before['sharedWithUsersRef']);
  const guests = before['guestsRef'] ? idsOf(before['guestsRef']) : former;
  const gone = guests.filter((id) => former.includes(id) && !helpers.includes(id));
  const { r: readers } = before._acl.groups;
  const added = helpers.filter((id) => !former.includes(id) && !readers.includes(id));
  record._acl = withReaders(record, gone, helpers)._acl;
  if (helpers.length || former.length) record['guestsRef'] = idsOf([...guests.filter((id) => !gone.includes(id)), ...added]);
}

/** Whom it is for, say the store and those who publish the campaign. */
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
  // `openToStore` has said who reads a request, a board who works on its cards.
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

/** A to-do says who has done it, whosever it is. */
function nameDoer({ database, caller, record, before }: Entry): void {
  const name = 'ownerDisplayName';
  if (record['type'] !== 'todo' || record['status'] !== 'finished') return;
  record[name] = before?.['status'] === 'finished' ? before[name] : displayNameOf(database, caller.userId);
}

/** Nobody judges in another's name. */
export function nameJudge(entry: Entry): void {
  const { caller, record, before } = entry;
  if (!mayJudgeWork(entry)) return;
  const [verdict, former] = [record['validated'] ?? undefined, before?.['validated'] ?? undefined];
  record['validatedByRef'] = verdict === former ? before?.['validatedByRef'] : verdict === undefined ? undefined : caller.userId;
}
