/**
 * The polls of posts. A short poll is a form that is made with its post (`isFeed`). The form and its translations have the same
 * readers as the post. Answers of others are read by those who may see the results.
 */
import { isDeepStrictEqual } from 'node:util';
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../../backend';
import { invalid } from '../../http/errors';
import { findForm } from '../missions/mission-form';
import type { Entry } from '../../records/entry';

export const mayRelease = ({ isAdmin, roles }: Caller): boolean => isAdmin || hasPermission(roles, 'canCreateFeedNoValidation');

const isPostPoll = (form: Partial<EntityBase> | undefined): boolean => form?.['type'] === 'poll' && form['isFeed'] === true;

const readersOf = (post: EntityBase | undefined): string[] => (post?.['validated'] === false ? [] : (post?._acl?.groups.r ?? []));

/** A post that names the form of somebody else does not change who reads that form. */
const belongsTo = (form: EntityBase | EntityInput, post: EntityBase): boolean =>
  post['pollRef'] === form._id && (form._acl as EntityBase['_acl'])?.creator === post._acl?.creator;

const postOf = (database: Database, form: EntityBase | EntityInput): EntityBase | undefined =>
  database
    .collection('feeds')
    .find({ pollRef: form._id ?? '' }, form._tenantRef as string | undefined)
    .find((post) => belongsTo(form, post));

/**
 * The post of this poll, if it still waits for a release. Until then the poll is read by its author and by those who release
 * posts.
 */
export const waitingPostOf = (database: Database, form: EntityBase): EntityBase | undefined => {
  const post = isPostPoll(form) && !form._acl?.groups.r.length ? postOf(database, form) : undefined;
  return post?.['validated'] === false ? post : undefined;
};

export const isAnswered = (database: Database, formId: unknown, tenantId: string | undefined): boolean =>
  database.collection('missions').latest({ descriptionRef: String(formId), status: 'finished' }, tenantId, 1).length > 0;

/** Readers of the form follow from its post, whatever was sent. Once somebody has answered, its questions stay as they are. */
export function guardPoll({ database, record: form, before }: Entry): void {
  if (before && isPostPoll(form) && !isPostPoll(before)) throw invalid('A campaign does not become the poll of a post');
  if (!isPostPoll(before ?? form)) return;
  form['isFeed'] = true;
  if (before && isAnswered(database, before._id, before._tenantRef))
    for (const field of ['title', 'slides']) form[field] = before[field];
  const post = postOf(database, form);
  const acl = form._acl as EntityBase['_acl'];
  form['group'] = readersOf(post);
  form['pollHideResults'] = post?.['pollHideResults'] === true;
  form._acl = { groups: { r: readersOf(post), w: [] }, creator: acl?.creator ?? null };
}

/** When a post changes its readers, its form and the translations of that get the same. */
export async function followPost(
  database: Database,
  before: EntityBase | undefined,
  after: EntityBase | undefined,
): Promise<void> {
  const post = after ?? before;
  const id = post?.['pollRef'];
  if (typeof id !== 'string') return;
  const forms = database.collection('missiondescriptions');
  const form = forms.get(id);
  if (!post || !isPostPoll(form) || !form || !belongsTo(form, post)) return;
  const r = readersOf(after);
  const pollHideResults = post['pollHideResults'] === true;
  const isFor = (record: EntityBase): boolean => isDeepStrictEqual(record._acl?.groups.r, r);
  const open = (record: EntityBase) => ({
    ...record,
    group: r,
    _acl: { groups: { r, w: [] }, creator: record._acl?.creator ?? null },
  });
  if (!isFor(form) || form['pollHideResults'] !== pollHideResults) await forms.put([{ ...open(form), pollHideResults }]);
  const translations = database.collection('translations');
  const texts = translations.all(form._tenantRef).filter((text) => text['missionDescriptionRef'] === id && !isFor(text));
  if (texts.length) await translations.put(texts.map(open));
}

/** Other missions of the caller for this poll, finished or not, where each person answers once. */
export function otherPollAnswers(database: Database, caller: Caller, mission: EntityInput): EntityBase[] {
  const form = findForm(database, mission['descriptionRef']);
  if (form?.['type'] !== 'poll' || form['allowMultiple'] === true || mission['type'] === 'todo') return [];
  // To-dos that follow from answers belong to the same form.
  const mine = { type: 'poll', descriptionRef: form._id, ownerRef: caller.userId };
  const own = database.collection('missions').find(mine, caller.tenantId);
  return own.filter(({ _id }) => _id !== mission._id);
}

const ANSWERING = ['missions', 'missiondatas'];

/**
 * Whether the caller reads an answer to the poll of a post. He reads his own answers, all answers to his own polls, and those of
 * others if he reads the post and the results are not hidden. The test answers undefined for all other records.
 */
export function pollAnswerTest(
  database: Database,
  caller: Caller,
  collectionName: string,
  mayReadForm: (form: EntityBase) => boolean,
): ((record: EntityBase) => boolean | undefined) | undefined {
  if (!ANSWERING.includes(collectionName)) return undefined;
  const known = new Map<unknown, boolean | undefined>();
  const test = (id: unknown): boolean | undefined => {
    const form = findForm(database, id);
    if (!form || !isPostPoll(form)) return undefined;
    return form._acl?.creator === caller.userId || (form['pollHideResults'] !== true && mayReadForm(form));
  };
  return (record) => {
    const id = record['missiondescriptionRef'] ?? record['descriptionRef'];
    if (!known.has(id)) known.set(id, test(id));
    const isOpen = known.get(id);
    return isOpen === false ? [record['ownerRef'], record['userRef']].includes(caller.userId) : isOpen;
  };
}
