/** Decides who may read, make, change and delete a record, by the table in `collection-rights.ts`. */
import { isDeepStrictEqual } from 'node:util';
import { COLLECTION_NAMES } from '@contract/collections';
import { POSTED } from '@contract/notifications';
import { hasOneOf, hasPermission, SERVING, type StaffPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import { GENERATED_KEY } from '@helpers/conditions/translation-key';
import { rolesOf } from '../accounts/memberships';
import type { Caller, Database, EntityInput } from '../backend';
import { incentiveOf, isIncentiveOwner } from '../features/incentives/sales-guard';
import { isPlannedVisit } from '../features/missions/mission-place';
import { hasGoneOn, isOfAnother, isOfEverybody, mayFillIn, mayJudge } from '../features/missions/mission-rights';
import { helpsIn } from '../features/missions/todo-tasks';
import { pollAnswerTest, waitingPostOf } from '../features/news/polls';
import { isChatAdministrator, isMember } from './chats';
import { hasTenant, type Involved, type Makers, type Removers, isModerator, rightsOf, type Writers } from './collection-rights';
import { learnedBy, plansOf } from './learners';
import { linkTest } from './public-links';
import { subjectOf } from './subjects';
import { EVERY_COMPANY } from '../database/companies';
import { HELPERS, RESPONSIBLE } from '../database/named-readers';
import { archiveName, type CollectionName } from '../database/names';

const MANAGER_ROLES = ['manager', 'clientadmin'];

const holds = (list: unknown, ids: ReadonlySet<string>) =>
  Array.isArray(list) && list.some((entry) => typeof entry === 'string' && ids.has(entry));

/** The test is made once for a query, and then asked for each record. `collectionName` is the plain name, also for archives. */
export function readTest(
  database: Database,
  caller: Caller,
  collectionName: string,
  kind: CollectionName['kind'] = 'records',
): (record: EntityBase) => boolean {
  const { read, needs } = rightsOf(collectionName);
  if (!caller.tenantId || read === 'nobody') return () => false;
  // What somebody has taken back or worded anew is no longer for his colleagues.
  if (kind === 'history' && !caller.isAdmin) return () => false;
  if (read === 'company') return (record) => caller.isOperator || record._id === caller.tenantId;
  const ofTenant = hasTenant(collectionName) ? (record: EntityBase) => record._tenantRef === caller.tenantId : () => true;
  if (caller.link) {
    const opens = linkTest(database, caller.link, collectionName);
    return (record) => ofTenant(record) && opens(record);
  }
  if (caller.isAdmin) return ofTenant;
  if (read === 'administrators' || (needs && !hasOneOf(caller.roles, needs))) return () => false;
  if (read === 'tenant') return ofTenant;
  if (read === 'learner') {
    const isTeacher = isManager(caller) || hasPermission(caller.roles, 'canAssignCourse');
    const known = new Map<unknown, boolean>();
    const isAuthor = (record: EntityBase): boolean => {
      const answer = known.get(record['planRef']) ?? mayChangePlan(database, caller, record);
      known.set(record['planRef'], answer);
      return answer;
    };
    return (record) => ofTenant(record) && (isTeacher || isResponsible(record, caller.userId) || isAuthor(record));
  }
  if (read === 'subject') {
    const isHeard = subjectTest(database, caller, collectionName);
    const { isHidden = () => false, shownTo = () => [] } = rightsOf(collectionName);
    const isShown = (record: EntityBase): boolean =>
      !isHidden(record) ||
      isResponsible(record, caller.userId) ||
      hasOneOf(caller.roles, shownTo(record)) ||
      isResponsible(subjectOf(database, collectionName, record)!.record, caller.userId);
    return (record) => ofTenant(record) && isHeard(record) && isShown(record);
  }
  // The access list still names people who have left the chat.
  if (read === 'members') return (record) => ofTenant(record) && isMember(record, caller.userId);
  const groups = new Set(caller.groups);
  const {
    isHidden = () => false,
    isForAll = () => false,
    isNamed = () => false,
    moderatorsSee,
    ofApps,
    ofPosts,
  } = rightsOf(collectionName);
  const isOfApp = (record: EntityBase) => ofApps === true && Boolean(record['customAppRef']);
  const isLearned = learnedBy(database, caller, collectionName);
  const isOfOpenForm = collectionName === 'translations' ? formTextTest(database, caller) : () => false;
  // Whoever decides about a record has to read it, also when it is not for him.
  const isToDecide = (record: EntityBase) => {
    if (moderatorsSee) return isModerator(caller.roles, collectionName, record);
    const post = ofPosts ? waitingPostOf(database, record) : undefined;
    return post !== undefined && isModerator(caller.roles, 'feeds', post);
  };
  const isVote = pollAnswerTest(database, caller, collectionName, (form) =>
    readTest(database, caller, 'missiondescriptions')(form),
  );
  const isStillTold = quoteTest(database, caller, collectionName);
  const isOpen = (record: EntityBase) =>
    ofTenant(record) &&
    isStillTold(record) &&
    (isVote?.(record) ??
      (isToDecide(record) ||
        ((isListed(record, caller.userId, groups) ||
          isForAll(record) ||
          isNamed(record) ||
          isLearned?.(record) === true ||
          isOfApp(record) ||
          isOfOpenForm(record)) &&
          (!isHidden(record) || isResponsible(record, caller.userId)))));
  if (read !== 'mission') return isOpen;
  return (record) => {
    if (isOpen(record)) return true;
    const mission = missionOf(database, record);
    return mission !== undefined && ofTenant(record) && isOpen(mission);
  };
}

/** Whoever reads a form reads its texts, also when they were written for other groups than those that the form has now. */
function formTextTest(database: Database, caller: Caller): (text: EntityBase) => boolean {
  const tests = new Map<string, (form: EntityBase) => boolean>();
  const known = new Map<unknown, boolean>();
  const isReadable = ({ name, form }: { name: string; form: EntityBase }): boolean => {
    const mayRead = tests.get(name) ?? readTest(database, caller, name);
    tests.set(name, mayRead);
    return mayRead(form);
  };
  return (text) => {
    const id = text['missionDescriptionRef'];
    // A form may have hundreds of them.
    const isRead = known.get(id) ?? formsWith(database, caller, text).some(isReadable);
    known.set(id, isRead);
    return isRead;
  };
}

/** The notification of a new post repeats its words, so it is gone for whoever can no longer read the post. */
function quoteTest(database: Database, caller: Caller, collectionName: string): (record: EntityBase) => boolean {
  if (collectionName !== 'notifications') return () => true;
  const mayRead = readTest(database, caller, 'feeds');
  return ({ data }) => {
    const { customMessage, entityId } = (data ?? {}) as Record<string, unknown>;
    const post = customMessage === POSTED && database.collection('feeds').get(String(entityId));
    return customMessage !== POSTED || (Boolean(post) && mayRead(post as EntityBase));
  };
}

/** For comments, likes and the like: whoever reads the record that they are about reads them. */
export function subjectTest(database: Database, caller: Caller, collectionName: string): (about: Partial<EntityBase>) => boolean {
  const tests = new Map<string, (record: EntityBase) => boolean>();
  const known = new Map<EntityBase, boolean>();
  return (about) => {
    const subject = subjectOf(database, collectionName, about);
    if (!subject) return false;
    const { base, record } = subject;
    const mayRead = tests.get(base) ?? readTest(database, caller, base);
    tests.set(base, mayRead);
    // One post may have hundreds of them.
    const isRead = known.get(record) ?? mayRead(record);
    known.set(record, isRead);
    return isRead;
  };
}

/** The mission to which answers belong. */
const missionOf = (database: Database, answers: Partial<EntityBase>) =>
  database.collection('missions').get(String(answers['missionRef']));

/** … also if it was put into the archive, from which it may come back. */
export const keptMissionOf = (database: Database, answers: Partial<EntityBase>) =>
  missionOf(database, answers) ?? database.collection('missions_archive').get(String(answers['missionRef']));

/** A record without an access list is read by the whole tenant. */
function isListed(record: EntityBase, userId: string, groups: ReadonlySet<string>): boolean {
  const acl = record._acl;
  return !acl || holds(acl.groups?.r, groups) || holds(acl.groups?.w, groups) || isInvolved(record, userId);
}

const names = (record: EntityBase, field: string, userId: string) =>
  Array.isArray(record[field]) ? record[field].includes(userId) : record[field] === userId;

const isInvolved = (record: EntityBase, userId: string) =>
  isResponsible(record, userId) || HELPERS.some((field) => names(record, field, userId));

const isResponsible = (record: EntityBase, userId: string) =>
  record._id === userId || record._acl?.creator === userId || RESPONSIBLE.some((field) => names(record, field, userId));

/** Whoever has invited somebody may fill in his name, until he signs in himself. */
export const isInvitedBy = (user: EntityBase, userId: string) => user['invited'] === true && user._acl?.creator === userId;

/** A to-do without an owner is done by anybody. What was ticked without a network may arrive after the to-do has ended. */
const isForAnybody = ({ type, status, ownerRef, isOwnedSinceEnd }: EntityBase) =>
  type === 'todo' && (!status || status === 'finished') && (!ownerRef || isOwnedSinceEnd === true);

interface Asked {
  database: Database;
  caller: Caller;
  collectionName: string;
  record: EntityBase;
}
type Test = (asked: Asked) => boolean;

/** `decidedByRole` has answered for these before. */
const never: Test = () => false;
const WRITERS: Record<Writers, Test> = {
  readers: () => true,
  parts: ({ caller }) => hasOneOf(caller.roles, SERVING),
  canKeepStores: ({ caller }) => hasPermission(caller.roles, 'canKeepStores'),
  owners: ({ caller, collectionName, record }) => isOwn(caller, collectionName, record),
  askers: (asked) => {
    const mission = keptMissionOf(asked.database, asked.record);
    const isUnderWay =
      mission && !isOfEverybody(mission) && (isOfAnother(asked.caller, mission) || hasGoneOn(asked.caller, mission));
    return !isUnderWay && WRITERS.owners(asked);
  },
  plan: ({ database, caller, record }) => mayChangePlan(database, caller, record),
  administrators: never,
  admin: never,
  operator: never,
  backend: never,
};
const INVOLVED: Record<Involved, Test> = {
  himself: ({ caller, record }) => record._id === caller.userId,
  inviter: ({ caller, record }) => isInvitedBy(record, caller.userId),
  finder: ({ caller, record }) => isForAnybody(record) || helpsIn(record, caller),
  filler: ({ database, caller, record }) => {
    const mission = missionOf(database, record);
    return mission !== undefined && (isManager(caller) || mayFillIn(caller, mission));
  },
  storeLeader: ({ database, caller, record }) => leadsStore(database, caller, record),
  translator: ({ database, caller, record }) => isTranslator(database, caller, record),
  learner: ({ caller, record }) => record['ownerRef'] === caller.userId,
  planner: ({ database, caller, record }) => mayChangePlan(database, caller, record),
  incentiveOwner: ({ database, caller, record }) => isIncentiveOwner(caller, incentiveOf(database, record)),
};

/** Whether the caller may change a record, as it is stored now. */
export function mayWrite(database: Database, caller: Caller, collectionName: string, record: EntityBase): boolean {
  if (caller.link || !readTest(database, caller, collectionName)(record)) return false;
  const decided = decidedByRole(caller, collectionName, record);
  if (decided !== undefined)
    return decided && (caller.roles.includes('admin') || !isAdministrator(database, collectionName, record));
  return hasPartIn({ database, caller, collectionName, record });
}

/** Whether the caller may change the record because it is his or he works on it, and not only because of a role. */
function hasPartIn(asked: Asked): boolean {
  const { write, also = [] } = rightsOf(asked.collectionName);
  return WRITERS[write](asked) || also.some((who) => INVOLVED[who](asked));
}

/** Whether the caller only keeps order here: then he decides about what somebody else has written, and writes nothing in it. */
export const onlyDecides = (database: Database, caller: Caller, collectionName: string, record: EntityBase): boolean =>
  rightsOf(collectionName).decides !== undefined &&
  !caller.isAdmin &&
  isModerator(caller.roles, collectionName, record) &&
  !hasPartIn({ database, caller, collectionName, record });

/** Whether a change is one of tags alone, by somebody who may sort his colleagues by tags. */
export function isTagging(
  database: Database,
  caller: Caller,
  collectionName: string,
  before: EntityBase,
  after: EntityInput,
): boolean {
  const { taggedBy } = rightsOf(collectionName);
  if (!taggedBy || caller.link) return false;
  const own = database.collection('user').get(caller.userId);
  const roleType = database.collection('aclRole').get(String(own?.['aclRoleRef']))?.['roleType'] ?? own?.['role'];
  return (
    taggedBy.includes(String(roleType)) &&
    isDeepStrictEqual({ ...after, tags: undefined }, { ...before, tags: undefined }) &&
    readTest(database, caller, collectionName)(before)
  );
}

/** Whoever may change a course may change its lessons, results and questions. */
const mayChangePlan = (database: Database, caller: Caller, record: EntityBase): boolean =>
  plansOf(database, record).some((plan) => mayWrite(database, caller, 'plans', plan));

/** Answers nothing where the role does not decide, but what the record is to the caller. */
function decidedByRole(caller: Caller, collectionName: string, record?: EntityBase): boolean | undefined {
  const { write } = rightsOf(collectionName);
  if (write === 'backend') return false;
  if (write === 'operator') return caller.isOperator;
  if (caller.roles.includes('admin')) return true;
  if (caller.isAdmin) return write !== 'admin';
  return isModerator(caller.roles, collectionName, record) || undefined;
}

/** Accounts of administrators are changed by administrators alone, and not by others who run a tenant. */
const isAdministrator = (database: Database, collectionName: string, record: EntityBase) =>
  rightsOf(collectionName).areAccounts === true && rolesOf(database, record).includes('admin');

const isCommon = (collectionName: string): boolean => ['readers', 'parts'].includes(rightsOf(collectionName).write);

/** Everybody may write in common work, so there only the records that the caller has made count as his own. */
const isOwn = (caller: Caller, collectionName: string, record: EntityBase) =>
  isCommon(collectionName)
    ? record._acl?.creator === caller.userId
    : isResponsible(record, caller.userId) || holds(record._acl?.groups?.w, new Set(caller.groups));

/**
 * Whether the caller may give the record to somebody else: its creator and owner may, and not those who edit, publish or
 * translate it.
 */
export function mayHandOver(caller: Caller, collectionName: string, record: EntityBase): boolean {
  if (caller.isAdmin || record._acl?.creator === caller.userId) return true;
  if (isCommon(collectionName)) return false;
  if (rightsOf(collectionName).write === 'canKeepStores') return hasPermission(caller.roles, 'canKeepStores');
  return ['ownerRef', 'userRef'].some((field) => names(record, field, caller.userId));
}

/** Members of a group with write access may share the record with more people, but take it from nobody. */
export const mayShareOn = (caller: Caller, collectionName: string, record: EntityBase): boolean =>
  !isCommon(collectionName) && holds(record._acl?.groups?.w, new Set(caller.groups));

/**
 * Whether the caller may say whom a record is for and to what it belongs. Of common work only its maker may, and who leads
 * others.
 */
export const mayMove = (caller: Caller, collectionName: string, record: EntityBase): boolean =>
  !isCommon(collectionName) || isOwn(caller, collectionName, record) || leadsWork(caller, collectionName);

/** The owner, and whoever edits the record; not those who only publish or translate it. */
export function isAuthor(caller: Caller, record: EntityBase): boolean {
  if (caller.isAdmin || holds(record._acl?.groups?.w, new Set(caller.groups))) return true;
  return (
    (record['ownerRef'] ?? record['creatorRef'] ?? record._acl?.creator) === caller.userId ||
    names(record, 'editorsRef', caller.userId)
  );
}

/**
 * Whether the caller may delete a mission. A mission that others have asked for can only be given back by its owner, and a finished one
 * counts, even if he judges others. He may delete to-dos and cards, and a visit that he has noted down, until somebody has judged it. One that
 * is still to come can always be called off.
 */
function mayTakeAway(caller: Caller, mission: EntityBase | undefined): boolean {
  if (!mission || isOfEverybody(mission) || caller.isAdmin) return true;
  const isVisit = mission['type'] === 'visit';
  const [isOwn, isDone] = [mission['ownerRef'] === caller.userId, mission['status'] === 'finished'];
  if (isVisit && isOwn) return !mission['validatedByRef'] || isPlannedVisit(mission);
  const isPlanned = isVisit || (mission['creatorRef'] ?? mission._acl?.creator) === caller.userId;
  if (isPlanned && !isDone) return true;
  return hasPermission(caller.roles, isVisit ? 'canValidateVisit' : 'canEditOrPauseMissions') && !(isDone && isOwn);
}

/** Whoever deletes a record must be allowed to change it, too. */
const REMOVERS: Record<Removers, Test> = {
  makers: ({ caller, collectionName, record }) => mayMove(caller, collectionName, record),
  planners: (asked) =>
    mayTakeAway(asked.caller, asked.record) &&
    (asked.caller.isAdmin || !helpsIn(asked.record, asked.caller) || WRITERS.owners(asked)),
  missionPlanners: ({ database, caller, record }) => {
    const mission = keptMissionOf(database, record);
    return !mission || mayDelete(database, caller, 'missions', mission);
  },
  judges: ({ database, caller, collectionName, record }) =>
    mayJudge(caller, missionOf(database, record)) || isOwn(caller, collectionName, record),
  formAuthors: ({ database, caller, record }) => caller.isAdmin || writesText(database, caller, record),
  // The authors of a course may delete its lessons.
  authors: ({ database, caller, record }) =>
    // All members of a board edit it, and only its owner deletes it.
    record['type'] === 'kanban'
      ? mayHandOver(caller, 'missiondescriptions', record)
      : [record, ...plansOf(database, record)].some((each) => isAuthor(caller, each)),
  owners: ({ caller, record }) => record._acl?.creator === caller.userId || isAuthor(caller, { ...record, editorsRef: [] }),
  reporters: ({ database, caller, record }) => !record['sendFinishedEmail'] || saysWhoGetsReports(database, caller, record),
  chatLeaders: ({ caller, record }) => caller.isAdmin || isChatAdministrator(record, caller.userId),
  canDeleteQuestion: ({ caller, collectionName, record }) =>
    hasPermission(caller.roles, 'canDeleteQuestion') || caller.isAdmin || isOwn(caller, collectionName, record),
  administrators: ({ caller }) => caller.isAdmin,
  admin: ({ caller }) => caller.roles.includes('admin'),
  others: ({ caller, record }) => caller.isAdmin && record._id !== caller.userId,
  nobody: () => false,
};

/** Whether the caller may delete a record. */
export function mayDelete(database: Database, caller: Caller, collectionName: string, record: EntityBase): boolean {
  const { remove, write } = rightsOf(collectionName);
  const asked = { database, caller, collectionName, record };
  if (write === 'parts' || (remove && !REMOVERS[remove](asked))) return false;
  if (write === 'plan' && !caller.isAdmin && !mayChangePlan(database, caller, record)) return false;
  // Logs are written by the backend alone, and some may be cleared.
  if (write === 'backend' && remove) return readTest(database, caller, collectionName)(record);
  return mayWrite(database, caller, collectionName, record);
}

/** … or archive it, or bring it back. Whoever publishes a campaign also puts it away, but deletes nothing. */
export const mayArchive: typeof mayDelete = (database, caller, collectionName, record) =>
  mayDelete(database, caller, collectionName, record) ||
  (collectionName === 'missiondescriptions' &&
    names(record, 'publishersRef', caller.userId) &&
    mayWrite(database, caller, collectionName, record));

/** The answers of a finished mission can only be deleted together with it, because others rely on them. */
export function staysWithMission(database: Database, collectionName: string, record: EntityBase): boolean {
  const mission = collectionName === 'missiondatas' ? keptMissionOf(database, record) : undefined;
  return mission?.['status'] === 'finished' && !isOfEverybody(mission);
}

/**
 * Whether a record joins when many are changed with one request. Common work of others does not, nor what stands on their cards,
 * unless the caller leads them. Members of chats add themselves to lists and take themselves off this way; `guardChat` says what
 * else they may.
 */
export function mayChangeInBulk(database: Database, caller: Caller, collectionName: string, record: EntityBase): boolean {
  if (rightsOf(collectionName).read === 'members') return true;
  const mission = collectionName === 'missiondatas' ? keptMissionOf(database, record) : undefined;
  return mayMove(caller, collectionName, record) && (!mission || isNoCardOfOthers(caller, 'missions', mission));
}

/**
 * … and when many are deleted with one request. Cards and tasks of others, and what they have written, are deleted one by one.
 */
export const mayClear = (database: Database, caller: Caller, collectionName: string, record: EntityBase): boolean =>
  mayChangeInBulk(database, caller, collectionName, record) &&
  (!rightsOf(collectionName).decides || caller.isAdmin || isOwn(caller, collectionName, record)) &&
  isNoCardOfOthers(caller, collectionName, record);

const isNoCardOfOthers = (caller: Caller, collectionName: string, record: EntityBase): boolean =>
  !isOfEverybody(record) || mayHandOver(caller, collectionName, record) || leadsWork(caller, collectionName);

/** Whether the caller may delete and move what others have made in common work. */
const leadsWork = (caller: Caller, collectionName: string): boolean =>
  caller.isAdmin || [rightsOf(collectionName).ledBy ?? 'canValidate'].flat().every((name) => hasPermission(caller.roles, name));

type MakerTest = (asked: Omit<Asked, 'record'> & { record: Partial<EntityBase> }) => boolean;
const permitted =
  (name: StaffPermission): MakerTest =>
  ({ caller }) =>
    caller.isAdmin || hasPermission(caller.roles, name);

const MAKERS: Record<Makers, MakerTest> = {
  operator: ({ caller }) => caller.isOperator,
  announcers: ({ database, caller, record }) => mayAnnounce(database, caller, record),
  fillers: ({ database, caller, record }) => mayAnswer(database, caller, record),
  // The backend makes photos of the answers to missions. Whoever judges those may add some.
  leaders: ({ caller, collectionName }) => leadsWork(caller, collectionName),
  filers: ({ caller, collectionName, record }) =>
    caller.isAdmin || !isFiled(collectionName, record) || isModerator(caller.roles, collectionName, record),
  translators: ({ database, caller, record }) =>
    caller.isAdmin || (isTranslator(database, caller, record) && isNewText(database, caller, record)),
  canCreateCourse: permitted('canCreateCourse'),
  canCreateIncentives: permitted('canCreateIncentives'),
};

/** Whether the caller may add a record to a collection. */
export function mayCreate(database: Database, caller: Caller, collectionName: string, record: Partial<EntityBase>): boolean {
  if (!caller.tenantId || caller.link) return false;
  const { read, write, make } = rightsOf(collectionName);
  if (['plan', 'parts'].includes(write)) return false;
  if (read === 'subject' && !subjectTest(database, caller, collectionName)(record)) return false;
  if (make && !MAKERS[make]({ database, caller, collectionName, record })) return false;
  const isKeeper = write === 'canKeepStores' && hasPermission(caller.roles, write);
  const isOpen = make !== undefined || isKeeper || ['readers', 'owners', 'askers'].includes(write);
  return decidedByRole(caller, collectionName) ?? isOpen;
}

/** Whether a file is a document of the company. Whatever is attached to a post or an answer is none. */
const isFiled = (collectionName: string, record: Partial<EntityBase>): boolean =>
  rightsOf(collectionName).moderated?.(asAttached(record)) !== false;

/** Clients send attachments of posts, tasks and answers with the origin "all", which documents of the company have. */
export const asAttached = <File extends Partial<EntityBase>>(file: File): File =>
  file['origin'] === 'all' ? { ...file, origin: 'attachment' } : file;

/** Whoever reads a broadcast may listen to its channel. So a new one must not name the channel of another. */
function mayAnnounce(database: Database, caller: Caller, { channelId }: Partial<EntityBase> & { channelId?: unknown }): boolean {
  if (!caller.isAdmin && !hasPermission(caller.roles, 'canBroadcast')) return false;
  return typeof channelId === 'string' && !database.collection('broadcasts').find({ channelId }, EVERY_COMPANY).length;
}

/** A mission has one record of answers, since each counts in the figures of its campaign. */
function mayAnswer(database: Database, caller: Caller, answers: Partial<EntityBase>): boolean {
  const mission = missionOf(database, answers);
  if (!mission || mission['type'] === 'todo' || !readTest(database, caller, 'missions')(mission)) return false;
  const isFirst = !database.collection('missiondatas').find({ missionRef: mission._id }, mission._tenantRef).length;
  return isFirst && (caller.isAdmin || isManager(caller) || mayFillIn(caller, mission));
}

/** The forms and courses that show a text. One id may stand in several collections. */
export function formsWith(
  database: Database,
  { tenantId }: Caller,
  text: Partial<EntityBase>,
): { name: string; form: EntityBase }[] {
  const id = text['missionDescriptionRef'];
  if (typeof id !== 'string') return [];
  return COLLECTION_NAMES.filter((name) => rightsOf(name).hasTexts).flatMap((name) => {
    const form = database.collection(name).get(id) ?? database.collection(archiveName(name)).get(id);
    return form?._tenantRef === tenantId ? [{ name, form }] : [];
  });
}

/** Whoever may change a form or course, also if he only publishes it, may translate its texts. */
function isTranslator(database: Database, caller: Caller, text: Partial<EntityBase>): boolean {
  const forms = formsWith(database, caller, text);
  return forms.length > 0 && forms.every(({ name, form }) => mayWrite(database, caller, name, form));
}

/** … and its authors say what they are in the language in which it was written. */
export const writesText = (database: Database, caller: Caller, text: Partial<EntityBase>): boolean =>
  isTranslator(database, caller, text) &&
  formsWith(database, caller, text).every(({ name, form }) => writesForm(database, caller, name, form));

/**
 * Whether the caller may change what is written in a form or course. Others who may change it can only publish it, or move cards on a
 * board.
 */
export function writesForm(database: Database, caller: Caller, collectionName: string, form: EntityBase): boolean {
  if (form['type'] === 'kanban') return mayHandOver(caller, collectionName, form) || names(form, 'editorsRef', caller.userId);
  // Lessons are in the hands of those who have their course.
  const shared = collectionName === 'plans' ? [form] : [form, ...plansOf(database, form)];
  return !shared.some((each) => names(each, 'publishersRef', caller.userId)) || shared.some((each) => isAuthor(caller, each));
}

/**
 * A translation replaces every text with its key, also those of the client. So a new one must not use the key of another form.
 */
function isNewText(database: Database, { tenantId }: Caller, text: Partial<EntityBase>): boolean {
  const { key, missionDescriptionRef: owner } = text as Record<string, unknown>;
  if (typeof key !== 'string' || !GENERATED_KEY.test(key)) return false;
  return database
    .collection('translations')
    .find({ key }, tenantId)
    .every((known) => known['missionDescriptionRef'] === owner);
}

/** Whether the caller decides who gets the reports of a store. They contain all answers, so only those who lead work there may do that. */
export function saysWhoGetsReports(database: Database, caller: Caller, { locationRef }: Partial<EntityBase>): boolean {
  const store = database.collection('locations').get(String(locationRef));
  return hasPermission(caller.roles, 'canValidate') && (!store || readTest(database, caller, 'locations')(store));
}

/**
 * Whether the caller leads this store, or the one that the record belongs to. In the store itself `guardStore` lets him change
 * its queue alone.
 */
const leadsStore = (database: Database, { userId, roles }: Caller, record: EntityBase): boolean =>
  roles.includes('storemanager') &&
  database.collection('user').get(userId)?.['locationRef'] === (record['locationRef'] ?? record._id);

export const isManager = (caller: Caller) => caller.roles.some((role) => MANAGER_ROLES.includes(role));
