/** Nobody publishes without the right: what others write waits, its groups aside, until somebody releases it. */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';
import { areEqual } from '../query/values';
import { isAnswered, mayRelease } from './polls';
import { isAhead } from './post-day';
import { guardShared } from './shared-posts';
import type { Entry, Guard } from '../records/entry';

export const postGuard: Guard = { addressed: [guardPost], sent: [publishNow], returned: [waitAgain] };

/** What a post asks of its readers, when it comes out and whom it is for. All else is what they see, and what was released. */
const SETTINGS = [
  ...['_id', '_tenantRef', '_acl', '_ect', '_lmt', 'userRef', 'creatorRef', 'userLanguage', 'mediaDimension'],
  ...['group', 'unvalidatedGroup', 'language', 'postType', 'date', 'startDate', 'endDate', 'showCalendar'],
  ...['requireReadReceipts', 'enableTranslation', 'disableNotifications', 'disableLikes', 'disableComments', 'disableSharing'],
  ...['validated', 'pollIsLong', 'pollHideResults'],
];
const SHORT_POLL = ['pollTitle', 'pollQuestion1', 'pollQuestion2', 'pollQuestion3', 'pollQuestion4', 'pollQuestion5'];
/** Joined, translated or counted when a post is read: nobody says anything with it that was not released. */
const ADDED = [
  ...['user', 'event', 'plan', 'question', 'broadcast', 'poll', 'missiondescription', 'descriptionTranslated', 'firstComment'],
  ...['pollChartDefinition', 'pollChartConfig'],
];
const OF_RELEASE = ['validatedBy', 'validatedByRef', 'sticky'];

const texts = (value: unknown): string[] =>
  [value ?? []].flat().filter((entry): entry is string => typeof entry === 'string' && entry !== '');
const isBlank = (value: unknown): boolean => value === undefined || value === null || value === '' || [value].flat().length === 0;
const contentOf = (...posts: object[]): string[] =>
  [...new Set(posts.flatMap(Object.keys))].filter((name) => ![...SETTINGS, ...OF_RELEASE, ...ADDED].includes(name));

function guardPost({ database, caller, record, before }: Entry): void {
  guardShared(database, caller, record, before);
  record['date'] = dateOf(record, before);
  if (before?.['pollRef'] && before['pollIsLong'] !== true && isAnswered(database, before['pollRef'])) {
    // Who has answered has answered this.
    for (const field of ['pollRef', ...SHORT_POLL]) record[field] = before[field];
  }
  const wanted = texts(record['group']);
  const held = texts(record['unvalidatedGroup']);
  const groups = wanted.length ? wanted : held;
  if (mayRelease(caller)) {
    // Some clients leave it out: what waits goes on waiting.
    if (record['validated'] !== true)
      record['validated'] = record['validated'] === false ? false : before?.['validated'] !== false;
    if (before?.['validated'] === false && record['validated']) record['validatedByRef'] = caller.userId;
  } else {
    for (const field of [...OF_RELEASE, ...ADDED]) record[field] = before?.[field];
    const isReleased = before ? before['validated'] !== false && !saysMore(record, before) : false;
    record['validated'] = isReleased || tellsOfOwnEvent(database, caller, record);
  }
  const isOut = record['validated'] === true;
  // Nobody reads what waits, or gets it past its release.
  if (record._acl && !(isOut && mayRelease(caller))) record._acl = { ...record._acl, groups: { r: [], w: [] } };
  // Some name their readers in the access list alone.
  if (mayRelease(caller) && !('group' in record) && !groups.length) return;
  record['group'] = isOut ? groups : [];
  record['unvalidatedGroup'] = isOut ? undefined : groups;
}

/** When it came out, whatever its day in the calendar. Lists are sorted by it. */
function dateOf(record: EntityInput, before: EntityBase | undefined): unknown {
  if (record['postType'] === 'schedule') return record['startDate'];
  // One that was written without a network comes out when it arrives.
  return before && !isAhead(before) ? (before['date'] ?? before['startDate']) : new Date();
}

/** New words or media, or the same for more people. */
function saysMore(record: EntityInput, before: EntityBase): boolean {
  const known = texts(before['group']);
  const isChanged = (field: string): boolean =>
    !areEqual(record[field], before[field]) && !(isBlank(record[field]) && isBlank(before[field]));
  return contentOf(record, before).some(isChanged) || texts(record['group']).some((id) => !known.includes(id));
}

/** It tells its guests what the event says. */
export function saysNothingElse({ title, description, group }: EntityBase, post: EntityInput): boolean {
  const others = contentOf(post).filter((field) => !['title', 'description', 'eventRef'].includes(field));
  return (
    others.every((field) => isBlank(post[field])) &&
    [post['title'], post['description']].every((text) => isBlank(text) || text === title || text === description) &&
    texts(post['group']).every((id) => texts(group).includes(id))
  );
}

/** Somebody may have put it away for what it says: it comes back as a new one comes. */
function waitAgain({ database, caller, record }: Entry): void {
  const isOut = record['validated'] !== false && !mayRelease(caller) && !tellsOfOwnEvent(database, caller, record);
  if (isOut) Object.assign(record, asWaiting(record));
}

/** Its groups are set aside until somebody releases it. */
export const asWaiting = (post: EntityInput): object => ({
  validated: false,
  group: [],
  unvalidatedGroup: post['group'],
  _acl: { groups: { r: [], w: [] }, creator: (post as EntityBase)._acl?.creator ?? null },
});

/** What the caller tells of his own event to its guests waits for nobody. */
export function tellsOfOwnEvent(
  database: Database,
  caller: Caller,
  post: EntityInput,
  event = database.collection('calendarEvents').get(String(post['eventRef'])),
): boolean {
  if (event?.['creatorRef'] !== caller.userId) return false;
  const guests = event['isPublic'] === true ? [] : texts(event['usersRef']);
  // Whom he invites, and colleagues in his own store. What tells of it to a region or to everybody waits like other news.
  const isOwn = (id: string): boolean => {
    const { list } = (database.collection('groups').get(id)?.['users'] ?? {}) as { list?: unknown };
    return id === caller.userId || guests.includes(id) || texts(list).includes(caller.userId);
  };
  return saysNothingElse(event, post) && texts(post['group']).every(isOwn);
}

/** A post that waited for its release is news from now on, unless its day is still to come. Its day in the calendar stays. */
function publishNow({ record: post, before }: Entry): void {
  if (before?.['validated'] !== false || post['validated'] === false || isAhead(post)) return;
  post['date'] = new Date();
  if (post['showCalendar'] !== true) post['startDate'] = post['date'];
}
