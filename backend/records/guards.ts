/** What no body decides: whose tenant a record belongs to, who made it, and who is who. */
import { isDeepStrictEqual } from 'node:util';
import type { EntityBase } from '@contract/wire';
import { rolesOf } from '../accounts/memberships';
import { loginMethods } from '../accounts/single-sign-on';
import type { Caller, Database, EntityInput } from '../backend';
import type { Workflow } from '@models/form-definition/definition';
import { type TranslationEntry, restoreFieldTexts } from '@models/form-definition/translations';
import { workSteps } from '@models/form-definition/workflow';
import { sayAsForm } from '../campaigns/same-answers';
import { archiveName } from '../database/names';
import { forbidden, gone, invalid } from '../errors';
import { guardIncentive, guardSale } from '../incentives/sales-guard';
import { guardAnswers, guardMission, isCard, keepJudged, nameRightly } from '../missions/mission-guard';
import { mayJudge } from '../missions/mission-rights';
import { guardPoll } from '../news/polls';
import { isAhead } from '../news/post-day';
import { guardPost, saysNothingElse } from '../news/post-guard';
import { isObject } from '../query/paths';
import { guardChat, isChatRecord } from '../rights/chats';
import { hasAcl, hasTenant, isModerator, rightsOf, type Setter } from '../rights/collection-rights';
import { plansOf } from '../rights/learners';
import { idsOf, openToMeant } from '../rights/readers';
import { asAttached, isAuthor, isManager, mayWrite, readTest } from '../rights/rights';
import { guardDashboard } from './dashboard-guard';
import { businessCard } from './joiner';
import { guardViews } from './outside-views';
import { guardApp } from './app-guard';
import { guardStore } from '../waitlist/store-guard';
import { checkWords, withOwnEntries } from './shared-lists';

/** Who may change them can have a new password sent to himself. */
const SIGN_IN_NAMES = ['username', 'email'];

/** What people hand over is theirs no longer. Whoever has made a course goes on looking after it. */
const HANDED_OVER = ['dashboards', 'incentives', 'missiondescriptions'];

const SAID = ['comments', 'feedsComments', 'questionsAnswers'];

export function guarded(
  database: Database,
  caller: Caller,
  collectionName: string,
  input: EntityInput,
  before: EntityBase | undefined,
): EntityInput {
  if (!isObject(input)) throw invalid('A record is expected');
  if (Object.keys(input).some((field) => field.startsWith('$'))) throw invalid('Field names do not begin with "$"');
  const { _tenant, _ect, _lmt, ...record } = input;
  // A change may set every field, but never makes another record of this one.
  if (before) record._id = before._id;
  // Nor does it belong to something else, whose readers it would be opened to.
  if (before) for (const name of rightsOf(collectionName).fields?.once ?? []) record[name] = before[name];
  record._tenantRef = hasTenant(collectionName) ? tenantOf(caller, input, before) : undefined;
  if (hasAcl(collectionName)) record._acl = aclOf(caller, input, before);
  if (collectionName === 'feeds') guardPost(database, caller, record, before);
  openToMeant(database, caller, collectionName, record, before);
  if (collectionName === 'missiondescriptions') {
    // Charts know it by this name.
    if ('skipValidation' in record) record['withoutValidation'] = record['skipValidation'];
    guardLesson(database, caller, record, before);
    guardPoll(database, record, before);
    if (record['workflow'] !== before?.['workflow']) record['workflow'] = withCards(record['workflow'] as Workflow | undefined);
  }
  if (collectionName === 'dashboards') guardViews(database, caller, record, before);
  if ('creatorRef' in record) {
    record['creatorRef'] = before ? (before['creatorRef'] ?? before._acl?.creator) : caller.userId;
  }
  if (collectionName === 'feeds' && before?.['validated'] === false && record['validated'] !== false) publishNow(record);
  // It joins the documents of the company only where somebody may make these.
  if (collectionName === 'files' && !before && !caller.isAdmin && !isModerator(caller.roles, collectionName, record))
    Object.assign(record, asAttached(record));
  const isKeeper = caller.isAdmin || isModerator(caller.roles, collectionName, before);
  guardAuthor(database, caller, collectionName, record, before);
  const { sharedList: list } = rightsOf(collectionName);
  if (SAID.includes(collectionName)) checkWords([record]);
  if (list && list in record) record[list] = withOwnEntries(before, record, list, caller.userId, isKeeper);
  if (before && collectionName in OF_PUBLISHERS) guardForm(database, caller, collectionName, record, before);
  guardFields(database, caller, collectionName, record, before);
  if (collectionName === 'customapps') guardApp(caller, record, before);
  if (collectionName === 'courses') checkStars(record['rating'], before?.['rating']);
  if (collectionName === 'dashboards') guardDashboard(database, caller, record, before, input);
  if (before && HANDED_OVER.includes(collectionName)) handOver(collectionName, record, before);
  if (collectionName === 'incentives') guardIncentive(record);
  if (collectionName === 'incentivesKpi') guardSale(database, caller, record, before);
  if (collectionName === 'locations') guardStore(database, caller, record, before);
  if (collectionName === 'missions') {
    guardMission(database, caller, record, before);
    nameRightly(database, caller, record, before);
    if (isObject(record['serviceData'])) record['serviceData'] = withNamed(record['serviceData']);
    // Charts tell stores apart by it.
    const { locationRef } = record;
    if (locationRef !== before?.['locationRef'])
      record['locationTypeRef'] = database.collection('locations').get(String(locationRef))?.['typeRef'];
  }
  if (collectionName === 'missiondatas') {
    if (before) keepJudged(database, caller, record, before);
    else guardAnswers(database, caller, record);
  }
  if (collectionName === 'missiondatas')
    Object.assign(record, sayAsForm(database, withNamed(record), record['missiondescriptionRef']));
  if (isChatRecord(collectionName)) guardChat(database, caller, collectionName, record, before);
  if (collectionName === 'tenants' && record['ssoOnly'] === true && before && before['ssoOnly'] !== true) {
    if (!loginMethods(database, before._id).length) throw invalid('SIGNONISOFF');
  }
  if (collectionName === 'user') guardUser(database, caller, record, before);
  if (collectionName === 'custommodelinstances' && !before) checkDataset(database, record['custommodelRef']);
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as EntityInput;
}

/** A row that was written without a network may come after its dataset is gone. */
function checkDataset(database: Database, id: unknown): void {
  const isThere = (name: string): boolean => database.collection(name).get(String(id)) !== undefined;
  if (id && !isThere('custommodels') && !isThere(archiveName('custommodels'))) throw gone();
}

/** Everybody who may begin a process reads who does its steps. */
function withCards(workflow: Workflow | undefined): Workflow | undefined {
  const copy = structuredClone(workflow);
  for (const step of workSteps(copy)) step.assignedToUsers &&= step.assignedToUsers.map((user) => businessCard(user));
  return copy;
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

/** Averages are made of them. */
function checkStars(stars: unknown, before: unknown): void {
  if (stars === before || stars === undefined || stars === null) return;
  if (!Number.isInteger(stars) || Number(stars) < 1 || Number(stars) > 5) throw invalid('A course gets one to five stars');
}

/** What only some may set stays as it was. Nothing is refused: clients send whole records, also those that others have judged since. */
function guardFields(
  database: Database,
  caller: Caller,
  collectionName: string,
  record: EntityInput,
  before: EntityBase | undefined,
): void {
  const { fields = {}, only, author = '' } = rightsOf(collectionName);
  if (only) for (const name of Object.keys({ ...before, ...record })) if (!only.includes(name)) record[name] = before?.[name];
  const about = before ?? record;
  const mission = collectionName === 'missions' ? about : database.collection('missions').get(String(about['missionRef']));
  const maySet: Record<Setter, () => boolean> = {
    judges: () => mayJudge(caller, mission) || (collectionName === 'missiondatas' && isCard(database, record)),
    owner: () => !before || caller.isAdmin || ownerOf(before) === caller.userId,
    author: () => !before || before[author] === caller.userId,
    once: () => !before,
    managers: () => !before || caller.isAdmin || isManager(caller),
    moderators: () => caller.isAdmin || isModerator(caller.roles, collectionName, before),
    administrators: () => caller.isAdmin,
    operator: () => caller.isOperator,
    backend: () => false,
  };
  for (const [setter, names] of Object.entries(fields)) {
    if (!maySet[setter as Setter]()) for (const name of names) record[name] = before?.[name];
  }
}

/** Whoever publishes a form or a course, but is no author of it, says when it runs, for whom and in which languages, and nothing else. */
const OF_PUBLISHERS: Record<string, readonly string[]> = {
  missiondescriptions: ['languages', 'active', 'recurring', 'archived', 'publishedDate'],
  plans: ['languages', 'isActive', 'group', 'autoAssignmentGroups'],
};

const WITH_TEXTS = ['title', 'text', 'description', 'section', 'sections', 'slides', 'scoring'];

function guardForm(database: Database, caller: Caller, collectionName: string, record: EntityInput, before: EntityBase): void {
  // Lessons are in the hands of those who have their course.
  const shared = collectionName === 'plans' ? [before] : [before, ...plansOf(database, before)];
  const isPublisher = shared.some((each) => idsOf(each['publishersRef']).includes(caller.userId));
  if (!isPublisher || shared.some((each) => isAuthor(caller, each))) return;
  const free = ['_id', '_acl', '_tenantRef', ...(OF_PUBLISHERS[collectionName] ?? [])];
  const others = Object.keys(record).filter((field) => !free.includes(field));
  // Once it is translated, tokens stand in the places of the texts.
  const translations = shared.flatMap(({ _id }) => database.collection('translations').find({ missionDescriptionRef: _id }));
  const asWritten = (holder: EntityInput, field: string): object => {
    const copy = structuredClone({ [field]: holder[field] });
    restoreFieldTexts(copy, translations as TranslationEntry[]);
    return copy;
  };
  const isSame = (field: string): boolean =>
    isDeepStrictEqual(record[field], before[field]) ||
    (WITH_TEXTS.includes(field) && isDeepStrictEqual(asWritten(record, field), asWritten(before, field)));
  const changed = others.filter((field) => record[field] !== undefined && !isSame(field));
  if (changed.length) throw forbidden('Its authors change the form');
}

const ownerOf = (record: EntityBase) => record['ownerRef'] ?? record['creatorRef'] ?? record._acl?.creator;

function handOver(collectionName: string, record: EntityInput, before: EntityBase): void {
  const ownerRef = record['ownerRef'];
  if (typeof ownerRef !== 'string' || !record._acl || ownerRef === ownerOf(before)) return;
  record._acl = { ...record._acl, creator: ownerRef };
  // Clients offer what can be done with a dashboard to whom this names.
  if (collectionName === 'dashboards') record['creatorRef'] = ownerRef;
}

/** People speak for themselves. */
function guardAuthor(
  database: Database,
  caller: Caller,
  collectionName: string,
  record: EntityInput,
  before: EntityBase | undefined,
): void {
  const { author } = rightsOf(collectionName);
  if (author && before) record[author] = before[author];
  else if (author && author in record) {
    // The post of an event is its creator's, whoever shares it.
    const event = collectionName === 'feeds' ? database.collection('calendarEvents').get(String(record['eventRef'])) : undefined;
    const isOfEvent = event && readTest(database, caller, 'calendarEvents')(event) && saysNothingElse(event, record);
    record[author] = isOfEvent ? event['creatorRef'] : caller.userId;
  }
}

function tenantOf(caller: Caller, input: EntityInput, before: EntityBase | undefined): string {
  const wanted = caller.isOperator && typeof input._tenantRef === 'string' ? input._tenantRef : undefined;
  return wanted ?? before?._tenantRef ?? caller.tenantId;
}

function aclOf(caller: Caller, input: EntityInput, before: EntityBase | undefined): EntityBase['_acl'] {
  if (before && !input._acl) return before._acl;
  const acl: Record<string, unknown> = isObject(input._acl) ? input._acl : {};
  const groups = isObject(acl['groups']) ? acl['groups'] : {};
  return {
    ...acl,
    groups: { r: idsOf(groups['r']), w: idsOf(groups['w']) },
    creator: before ? (before._acl?.creator ?? null) : caller.userId,
  };
}

/** A post that waited for its release is news from now on, unless its day is still to come. Its day in the calendar stays. */
function publishNow(post: EntityInput): void {
  if (isAhead(post)) return;
  post['date'] = new Date();
  if (post['showCalendar'] !== true) post['startDate'] = post['date'];
}

/** Its points count in every course that it belongs to. */
function guardLesson(database: Database, caller: Caller, record: EntityInput, before: EntityBase | undefined): void {
  if (!('plansRef' in record)) return;
  const known = new Set(idsOf(before?.['plansRef']));
  record['plansRef'] = idsOf(record['plansRef']).filter((id) => {
    const plan = database.collection('plans').get(id);
    return known.has(id) || (plan !== undefined && mayWrite(database, caller, 'plans', plan));
  });
}

function guardUser(database: Database, caller: Caller, record: EntityInput, before: EntityBase | undefined): void {
  // Clients name the company that they show, which is another one for an operator.
  if (before?._id === caller.userId) record._tenantRef = before._tenantRef;
  if (!caller.isAdmin) {
    for (const field of before?._id === caller.userId ? [] : SIGN_IN_NAMES) record[field] = before?.[field];
  } else if (!caller.roles.includes('admin') && rolesOf(database, record).includes('admin')) {
    throw forbidden('Only administrators make administrators');
  }
  record['username'] ??= record['email'];
  if (!nameOf(record, 'username')) throw invalid('USERNAMEREQUIRED');
  const isRenamed = SIGN_IN_NAMES.some((field) => nameOf(record, field) !== nameOf(before, field));
  if (isRenamed && isNameTaken(database, { ...record, _id: before?._id })) throw invalid('USERNAMEEXISTS');
}

const nameOf = (user: Record<string, unknown> | undefined, field: string): string =>
  String(user?.[field] ?? '')
    .trim()
    .toLowerCase();

/** The operator says how many people a company may have. Those who have left leave their place to others. */
export function checkPlaces(database: Database, tenantId: string, more: number): void {
  const limit = Number(database.collection('tenants').get(tenantId)?.['userLimit']);
  if (more && limit && database.collection('user').all(tenantId).length + more > limit) throw invalid('USERLIMITREACHED');
}

/** Whether somebody else signs in under one of the user's names. An address may be shared, a user name may not. */
export function isNameTaken(database: Database, user: Record<string, unknown>): boolean {
  const [username, email] = [nameOf(user, 'username'), nameOf(user, 'email')];
  return database
    .collection('user')
    .all()
    .some((other) => {
      const otherName = nameOf(other, 'username');
      const isSame = otherName === username || nameOf(other, 'email') === username || (email !== '' && otherName === email);
      return isSame && other._id !== user['_id'];
    });
}
