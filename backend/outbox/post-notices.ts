/** Notifications about posts and other records: who may read the record, and how a post or mission stands on the day of a planned one. */
import { COLLECTION_NAMES, pluralCollectionName } from '@contract/collections';
import { POSTED } from '@contract/notifications';
import type { EntityBase } from '@contract/wire';
import { getFeedMedia } from '@helpers/feed-media';
import { words } from '@helpers/words';
import type { Backend, Database } from '../backend';
import { dayOf } from '../features/news/post-day';
import { isInLanguageOf } from '../features/news/readers';
import { textsIn } from '../query/values';
import { readTest } from '../rights/rights';
import type { Notice } from './notify';

/** The collection to which a notification leads, by the kind that it names. Those about what was said on a post lead to the post. */
const SHOWN: Record<string, string> = {
  feed: 'feeds',
  feeds: 'feeds',
  feedscomments: 'feeds',
  questions: 'questions',
  plans: 'plans',
  calendarevents: 'calendarEvents',
};
export const NAMED = 'MENTIONEDYOUINFEED';
/** Kinds whose collection is called otherwise. */
const KINDS: Record<string, string> = { ...SHOWN, mission: 'missions', memo: 'memos', broadcast: 'broadcasts' };
const LONGEST_WORDS = 100;

export interface ToldOf {
  /** The name of the collection. */
  name: string;
  record: EntityBase;
}

/** The record that a notification tells of. */
export function toldOf(
  database: Database,
  { entityType, entityId }: NonNullable<Notice['notification']['data']>,
): ToldOf | undefined {
  const name = KINDS[String(entityType).toLowerCase()] ?? pluralCollectionName(String(entityType));
  const record = COLLECTION_NAMES.includes(name) ? database.collection(name).get(String(entityId)) : undefined;
  return record && { name, record };
}

function collectionOf({ notification: { data } }: Notice): string | undefined {
  if (!data?.entityId) return undefined;
  const kind = String(data.entityType);
  const shown = SHOWN[kind.toLowerCase()];
  if (shown || !data['entityCommentId']) return shown;
  // People comment on records of many kinds.
  const name = pluralCollectionName(kind);
  return COLLECTION_NAMES.includes(name) ? name : undefined;
}

const recordOf = ({ database }: Backend, notice: Notice): EntityBase | undefined => {
  const name = collectionOf(notice);
  return name ? database.collection(name).get(String(notice.notification.data?.entityId)) : undefined;
};

const OVER = ['finished', 'archived'];
const isOfMission = ({ notification: { data } }: Notice): boolean => data?.entityType === 'Mission';
const missionOf = ({ database }: Backend, { notification: { data } }: Notice) =>
  database.collection('missions').get(String(data?.entityId));

/** Whether it tells people of a post, in words that `asItIsNow` finds. All else is said by the sender alone. */
export const isOfWork = (notice: Notice): boolean =>
  collectionOf(notice) === 'feeds' && [POSTED, NAMED].includes(String(notice.notification.data?.customMessage));

/**
 * When a planned notification goes out. "gone" when its post was deleted or held back meanwhile, or its mission is done. The post may also
 * have been put on another day.
 */
export function dayOfNotice(backend: Backend, notice: Notice): number | 'gone' {
  if (isOfMission(notice)) {
    const mission = missionOf(backend, notice);
    return mission && !OVER.includes(String(mission['status'])) ? 0 : 'gone';
  }
  if (collectionOf(notice) !== 'feeds') return 0;
  const post = recordOf(backend, notice);
  return post && post['validated'] !== false ? dayOf(post) : 'gone';
}

/** Whether the post has appeared: that may be earlier than it was planned. */
export function isOut(backend: Backend, notice: Notice): boolean {
  const day = collectionOf(notice) === 'feeds' ? dayOfNotice(backend, notice) : 'gone';
  return day !== 'gone' && day <= Date.now();
}

/**
 * The people of a course about which somebody has a question: its learners, and those who work on it. In words of his own, he writes to no more
 * people than he has named.
 */
function peopleOfCourse({ database }: Backend, { tenantId, notification }: Notice): string[] | undefined {
  const { title, body, data } = notification;
  if (title !== '%NEWQUESTION%' || body !== '%NEWQUESTIONPUBLISHED%' || data?.entityType !== 'plans') return undefined;
  const plan = database.collection('plans').get(String(data.entityId));
  if (plan?._tenantRef !== tenantId) return undefined;
  const { list } = (plan['users'] ?? {}) as { list?: unknown };
  return [...new Set([list, plan['ownerRef'], plan['editorsRef']].flatMap(textsIn))];
}

/** Keeps only people who can read the record. */
export function toReaders(backend: Backend, notice: Notice): Notice {
  const people = peopleOfCourse(backend, notice);
  if (people) return { ...notice, userIds: people };
  const record = recordOf(backend, notice);
  if (!record) return notice;
  // People whom a post names hear of it in any language. Its author hears nothing of his own post.
  const isNews = notice.notification.data?.customMessage === POSTED;
  if (isNews && record['disableNotifications'] === true) return { ...notice, userIds: [] };
  const isReader = (id: string): boolean => {
    const reader = backend.accounts.callerOfUser(id, notice.tenantId);
    if (!reader || (isNews && (id === record['userRef'] || !isInLanguageOf(backend.database, id, record)))) return false;
    return readTest(backend.database, reader, collectionOf(notice)!)(record);
  };
  return { ...notice, userIds: notice.userIds.filter(isReader) };
}

/** A planned notification as it has to be today: the post's words, picture, groups and people may have changed, or the mission's owner. */
export function asItIsNow(backend: Backend, notice: Notice): Notice {
  const owner = isOfMission(notice) && missionOf(backend, notice)?.['ownerRef'];
  if (owner) return { ...notice, userIds: [String(owner)] };
  const post = collectionOf(notice) === 'feeds' ? recordOf(backend, notice) : undefined;
  const { customMessage } = notice.notification.data ?? {};
  if (!post) return notice;
  if (customMessage === NAMED) {
    const named = (post['mentions'] ?? []) as { id?: string }[];
    const userIds = notice.userIds.filter((id) => named.some((person) => person.id === id));
    const words = { title: '%ZUVEXAFEED%', body: `%${NAMED}%`, useServerTranslations: true };
    return toReaders(backend, { ...notice, userIds, notification: { ...notice.notification, ...words } });
  }
  if (customMessage !== POSTED) return toReaders(backend, notice);
  const people = backend.accounts.usersOfGroups(notice.tenantId, (post['group'] ?? []) as string[]);
  return toReaders(backend, { ...saying(backend.database, post, notice), userIds: [...new Set([...notice.userIds, ...people])] });
}

/** The notification of a new post, made from the post itself: nothing in it comes from whoever asks for it. */
export function saying(database: Database, post: EntityBase, notice: Notice): Notice {
  const { notification, params } = notice;
  const { notificationOptions: { ios_attachments: _, big_picture: __, ...options } = {}, data } = notification;
  const read = (name: string, id: unknown): EntityBase | undefined => database.collection(name).get(String(id));
  const event = read('calendarEvents', post['eventRef']);
  const [media] = getFeedMedia({ ...post, event }).mediaSrc;
  // A post without words of its own shows a record that has a name.
  const shown = [read('missiondescriptions', post['pollRef']), event, read('feeds', post['sharedFeedRef'])];
  const named = shown.flatMap((one) => [one?.['title'], one?.['description']]);
  const texts = [post['description'], post['title'], post['pollTitle'], ...named];
  const content = texts.map((said) => (typeof said === 'string' ? wordsOf(said) : '')).find(Boolean) ?? '%ZUVEXAFEED%';
  const now = { ...params, content };
  return {
    ...notice,
    params: now,
    notification: {
      ...notification,
      title: `%${POSTED}%`,
      body: content,
      useServerTranslations: true,
      data: { ...data, customParams: now, rightMediaSrc: media ?? null },
      notificationOptions: { ...options, ...(media !== undefined && { ios_attachments: { 0: media }, big_picture: media }) },
    },
  };
}

/** The words of a post on one line, as many as phones show. */
export function wordsOf(markup: string): string {
  const line = words(markup).replace(/\s+/g, ' ').trim();
  // Ends before the word that would be cut, unless that is a very long one.
  return line.length > LONGEST_WORDS ? `${line.slice(0, LONGEST_WORDS).replace(/\s+\S{0,20}$/, '')}…` : line;
}
