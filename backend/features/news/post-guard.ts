/**
 * Posts of people who may not publish wait until somebody releases them (`validated` is false). Until then the groups that they
 * are for are kept in `unvalidatedGroup`, so that nobody reads them.
 */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../../backend';
import { areEqual, textsIn, without } from '../../query/values';
import { isAnswered, mayRelease } from './polls';
import { isAhead } from './post-day';
import { guardShared } from './shared-posts';
import type { Entry, Guard } from '../../records/entry';

export const postGuard: Guard = { addressed: [guardPost], sent: [publishNow], returned: [waitAgain] };

/** Fields that an author may change after the release. All others are what readers see, and what somebody has released. */
const SETTINGS = [
  ...['_id', '_tenantRef', '_acl', '_ect', '_lmt', 'userRef', 'creatorRef', 'userLanguage', 'mediaDimension'],
  ...['group', 'unvalidatedGroup', 'language', 'postType', 'date', 'startDate', 'endDate', 'showCalendar'],
  ...['requireReadReceipts', 'enableTranslation', 'disableNotifications', 'disableLikes', 'disableComments', 'disableSharing'],
  ...['validated', 'pollIsLong', 'pollHideResults'],
];
const SHORT_POLL = ['pollTitle', 'pollQuestion1', 'pollQuestion2', 'pollQuestion3', 'pollQuestion4', 'pollQuestion5'];
/** Clients send these along, since they were joined or counted when the post was read. They are not stored. */
const ADDED = [
  ...['user', 'event', 'plan', 'question', 'broadcast', 'poll', 'missiondescription', 'descriptionTranslated', 'firstComment'],
  ...['pollChartDefinition', 'pollChartConfig'],
];
const OF_RELEASE = ['validatedBy', 'validatedByRef', 'sticky'];

const isBlank = (value: unknown): boolean => value === undefined || value === null || value === '' || [value].flat().length === 0;
const contentOf = (...posts: object[]): string[] =>
  [...new Set(posts.flatMap(Object.keys))].filter((name) => ![...SETTINGS, ...OF_RELEASE, ...ADDED].includes(name));

function guardPost({ database, caller, record, before }: Entry): void {
  guardShared(database, caller, record, before);
  record['date'] = dateOf(record, before);
  if (before?.['pollRef'] && before['pollIsLong'] !== true && isAnswered(database, before['pollRef'], before._tenantRef)) {
    // People have answered this question, and no other.
    for (const field of ['pollRef', ...SHORT_POLL]) record[field] = before[field];
  }
  const wanted = textsIn(record['group']);
  const held = textsIn(record['unvalidatedGroup']);
  const groups = wanted.length ? wanted : held;
  if (mayRelease(caller)) {
    // Where a client leaves it out, a post that waits goes on waiting.
    if (record['validated'] !== true)
      record['validated'] = record['validated'] === false ? false : before?.['validated'] !== false;
    if (before?.['validated'] === false && record['validated']) record['validatedByRef'] = caller.userId;
  } else {
    // Whoever releases posts features them; their authors may end that.
    const isUnfeatured = record['sticky'] === false;
    for (const field of [...OF_RELEASE, ...ADDED]) record[field] = before?.[field];
    if (isUnfeatured) record['sticky'] = false;
    const isReleased = before ? before['validated'] !== false && !saysMore(record, before) : false;
    record['validated'] = isReleased || tellsOfOwnEvent(database, caller, record);
  }
  const isOut = record['validated'] === true;
  // A post that waits has no readers, and who may not release posts names none in the access list.
  if (record._acl && !(isOut && mayRelease(caller))) record._acl = { ...record._acl, groups: { r: [], w: [] } };
  // Some clients name the readers in the access list alone.
  if (mayRelease(caller) && !('group' in record) && !groups.length) return;
  record['group'] = isOut ? groups : [];
  record['unvalidatedGroup'] = isOut ? undefined : groups;
}

/** When the post appeared, by which lists are sorted. `startDate` may be the day of something in the calendar. */
function dateOf(record: EntityInput, before: EntityBase | undefined): unknown {
  if (record['postType'] === 'schedule') return record['startDate'];
  // A post that was written without a network appears when it arrives here.
  return before && !isAhead(before) ? (before['date'] ?? before['startDate']) : new Date();
}

/** Whether readers see something else, or more people see the same. */
function saysMore(record: EntityInput, before: EntityBase): boolean {
  const isChanged = (field: string): boolean =>
    !areEqual(record[field], before[field]) && !(isBlank(record[field]) && isBlank(before[field]));
  return contentOf(record, before).some(isChanged) || without(textsIn(record['group']), textsIn(before['group'])).length > 0;
}

/** Whether a post says no more than the event that it tells of, and to nobody else. */
export function saysNothingElse({ title, description, group }: EntityBase, post: EntityInput): boolean {
  const others = contentOf(post).filter((field) => !['title', 'description', 'eventRef'].includes(field));
  return (
    others.every((field) => isBlank(post[field])) &&
    [post['title'], post['description']].every((text) => isBlank(text) || text === title || text === description) &&
    !without(textsIn(post['group']), textsIn(group)).length
  );
}

/**
 * An administrator may have deleted or archived a post for what it says. If its author brings it back, it waits like a new one.
 */
function waitAgain({ database, caller, record }: Entry): void {
  const isOut = record['validated'] !== false && !mayRelease(caller) && !tellsOfOwnEvent(database, caller, record);
  if (isOut) Object.assign(record, asWaiting(record));
}

/** The fields of a post that waits for its release. */
export const asWaiting = (post: EntityInput): object => ({
  validated: false,
  group: [],
  unvalidatedGroup: post['group'],
  _acl: { groups: { r: [], w: [] }, creator: (post as EntityBase)._acl?.creator ?? null },
});

/** Whether a post tells of the caller's own event, and only to its guests: that needs no release. */
export function tellsOfOwnEvent(
  database: Database,
  caller: Caller,
  post: EntityInput,
  event = database.collection('calendarEvents').get(String(post['eventRef'])),
): boolean {
  if (event?.['creatorRef'] !== caller.userId) return false;
  const guests = new Set(event['isPublic'] === true ? [] : textsIn(event['usersRef']));
  // Guests are the people whom he has invited, and colleagues of his own groups. For a region or the whole company it has to
  // wait.
  const isOwn = (id: string): boolean => {
    const { list } = (database.collection('groups').get(id)?.['users'] ?? {}) as { list?: unknown };
    return id === caller.userId || guests.has(id) || textsIn(list).includes(caller.userId);
  };
  return saysNothingElse(event, post) && textsIn(post['group']).every(isOwn);
}

/** A post that is released now appears now, unless it is planned for later. Its day in the calendar stays. */
function publishNow({ record: post, before }: Entry): void {
  if (before?.['validated'] !== false || post['validated'] === false || isAhead(post)) return;
  post['date'] = new Date();
  if (post['showCalendar'] !== true) post['startDate'] = post['date'];
}
