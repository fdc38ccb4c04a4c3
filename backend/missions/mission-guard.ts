/** What a mission says of its campaign and its owner, when somebody makes or changes it without the procedures for that. */
import { hasPermission } from '@contract/permissions';
import type { Acl, EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';
import { sayAsForm } from '../campaigns/same-answers';
import { stableId } from '../database/ids';
import { invalid } from '../errors';
import { isObject } from '../query/paths';
import { businessCard } from '../records/joiner';
import { idsOf, withReaders } from '../rights/readers';
import { mayWrite } from '../rights/rights';
import { findForm, pricersOf } from './mission-form';
import { displayNameOf, hasGoneOn, isOfAnother, isOfEverybody, mayJudge } from './mission-rights';
import type { Entry, Guard } from '../records/entry';

export const missionGuard: Guard = { kept: [guardMission, openToHelpers, nameInRequest, knowStore], named: [nameDoer] };
export const answersGuard: Guard = { kept: [keepJudged, guardAnswers, sayRightly] };

function nameInRequest({ record }: Entry): void {
  if (isObject(record['serviceData'])) record['serviceData'] = withNamed(record['serviceData']);
}

/** Charts tell stores apart by it. */
function knowStore({ database, record, before }: Entry): void {
  const { locationRef } = record;
  if (locationRef !== before?.['locationRef'])
    record['locationTypeRef'] = database.collection('locations').get(String(locationRef))?.['typeRef'];
}

function sayRightly({ database, record }: Entry): void {
  Object.assign(record, sayAsForm(database, withNamed(record), findForm(database, record['missiondescriptionRef'])));
}

/** Everybody who reads answers reads whom they name. */
function withNamed<Answers extends object>(answers: Answers): Answers {
  const cardOf = (user: unknown): unknown => (isObject(user) ? businessCard(user as EntityBase) : user);
  const named = Object.entries(answers).flatMap(([name, answer]) => {
    if (!isObject(answer) || answer['fieldType'] !== 'user') return [];
    const { value } = answer;
    return [[name, { ...answer, value: Array.isArray(value) ? value.map(cardOf) : cardOf(value) }]];
  });
  return { ...answers, ...Object.fromEntries(named) };
}

function guardMission({ database, caller, record, before }: Entry): void {
  const form = findForm(database, (before ?? record)['descriptionRef']);
  nameHelpers(record);
  if (isRequest(record) && !before) {
    // Who answers, says the form.
    const asked = idsOf(record['serviceGroups']).filter((id) => idsOf(form?.['serviceGroups']).includes(id));
    record['serviceGroups'] = asked.length ? asked : undefined;
  }
  const isMoved = !before || record['locationRef'] !== before['locationRef'];
  // Clients send the groups of whoever visits stores with each change.
  if (record['type'] === 'visit' || (isMoved && isRequest(record))) openToStore(database, record, form);
  keepWorker(caller, record, before);
  const isJudge = mayJudge(caller, before ?? record);
  if (isJudge) nameJudge(caller, record, before);
  if (before) {
    if (!isJudge && !isOwnPlan(caller, before)) return keepAsked(record, before);
    guardPlace(database, caller, record, form, before);
    if (isJudge) return;
    // It would be judged already when it comes back with other answers.
    if (before['status'] === 'finished' && before['validatedByRef'] && !isOfEverybody(before))
      for (const field of ['status', 'finishedDate']) record[field] = before[field];
    // How far a process is, its moves say.
    if (before['hasWorkflow'] === true) for (const field of ['status', 'finishedDate', 'ownerRef']) record[field] = before[field];
    else if (record['status'] === 'finished' && !isOfEverybody(before))
      for (const field of ['ownerRef', 'ownerDisplayName']) record[field] = before[field];
    return;
  }
  guardPlace(database, caller, record, form);
  if (form?.['type'] === 'poll' && record['type'] !== 'todo') record['type'] = 'poll';
  // Only a campaign makes a process: its steps decide, and nobody begins one at its end. A to-do that follows from one has none.
  record['hasWorkflow'] = record['type'] === 'todo' ? undefined : form?.['hasWorkflow'];
  record['skipValidation'] = form?.['skipValidation'];
  record['pricedByRef'] = form && pricersOf(database, form);
  if (isJudge) return;
  if (record['hasWorkflow'] === true) for (const field of ['status', 'finishedDate']) record[field] = undefined;
  if (record['status'] === 'finished' && record['type'] !== 'todo')
    Object.assign(record, { ownerRef: caller.userId, ownerDisplayName: displayNameOf(database, caller.userId) });
}

/**
 * Who does a mission, say those who book, assign and share it: a record names nobody else. With a new one people write down what
 * they have done themselves.
 */
function keepWorker(caller: Caller, record: EntityInput, before: EntityBase | undefined): void {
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

const SHARING = ['hasBeenShared', 'sharedWith', 'sharedWithUsersRef'];

/** Whoever does what others have asked for may share it. Everything else is theirs, or done by procedures. */
function keepAsked(record: EntityInput, before: EntityBase): void {
  for (const name of Object.keys({ ...before, ...record })) if (!SHARING.includes(name)) record[name] = before[name];
  record._acl = before._acl;
}

/** Whoever reads a mission learns no more of those who help with it than wherever he meets them. */
function nameHelpers(record: EntityInput): void {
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
function nameDoer({ database, caller, record, before, input }: Entry): void {
  const name = 'ownerDisplayName';
  if (!before || !input[name] || record['type'] !== 'todo' || record['status'] !== 'finished') return;
  if (record['ownerRef'] === before['ownerRef'])
    record[name] = input[name] === before[name] ? before[name] : displayNameOf(database, caller.userId);
}

/** Nobody judges in another's name. */
function nameJudge({ userId }: Caller, record: EntityInput, before: EntityBase | undefined): void {
  const [verdict, former] = [record['validated'] ?? undefined, before?.['validated'] ?? undefined];
  record['validatedByRef'] = verdict === former ? before?.['validatedByRef'] : verdict === undefined ? undefined : userId;
}

/** Answers count for the campaign, the store and the owner of their mission, whatever they say of themselves. */
function guardAnswers({ database, caller, record, before }: Entry): void {
  if (before) return;
  const mission = database.collection('missions').get(String(record['missionRef']));
  if (!mission) return;
  const { descriptionRef: missiondescriptionRef, locationRef, ownerRef } = mission;
  // One record for each mission, also when several are sent at once.
  const _id = stableId('answers', mission._id);
  if (record._id !== undefined && record._id !== _id) throw invalid('Answers have the id that follows from their mission');
  Object.assign(record, { _id, missiondescriptionRef, locationRef });
  if (!mayJudge(caller, mission) && !isCard(database, record)) record['userRef'] = ownerRef ?? caller.userId;
}

/** What somebody has judged stays as it was then: second thoughts change nothing. */
function keepJudged({ database, caller, record, before }: Entry): void {
  if (!before) return;
  const mission = database.collection('missions').get(String(before['missionRef']));
  if (mission?.['status'] !== 'finished' || !mission['validatedByRef'] || mayJudge(caller, mission)) return;
  for (const name of Object.keys({ ...before, ...record })) record[name] = before[name];
}

/** A mission, its answers and its photos are judged together. */
export function mayJudgeWork({ database, caller, collectionName, record, before }: Entry): boolean {
  const about = before ?? record;
  const mission = collectionName === 'missions' ? about : database.collection('missions').get(String(about['missionRef']));
  return mayJudge(caller, mission) || (collectionName === 'missiondatas' && isCard(database, record));
}

/** What stands on the card of a board is everybody's who works on the board, and nobody judges it. */
function isCard(database: Database, { missionRef }: EntityInput): boolean {
  const mission = database.collection('missions').get(String(missionRef));
  const board = findForm(database, mission?.['descriptionRef']);
  return mission?.['type'] === 'kanban' && board?.['type'] === 'kanban';
}
