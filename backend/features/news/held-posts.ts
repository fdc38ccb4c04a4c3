/**
 * A post may show another record, such as a poll, an event or a file. When somebody changes that record who may not release
 * posts, the post waits for a release again.
 */
import type { EntityBase } from '@contract/wire';
import type { Backend, Change, Database } from '../../backend';
import { areEqual } from '../../query/values';
import { mayRelease } from './polls';
import { asWaiting, tellsOfOwnEvent } from './post-guard';

/** The records that posts show: by which field a post names them, and what its readers see of them. */
const SHOWN = {
  missiondescriptions: { by: 'pollRef', seen: ['title', 'text', 'icon', 'slides'] },
  calendarEvents: {
    by: 'eventRef',
    seen: [
      ...['title', 'description', 'address', 'virtualRoomUrl', 'tags'],
      ...['documentsRef', 'photosSrc', 'videosSrc', 'audiosSrc'],
    ],
  },
  questions: { by: 'questionRef', seen: ['title', 'description', 'imageData', 'videoData', 'tags'] },
  plans: { by: 'planRef', seen: ['title', 'description', 'background'] },
  broadcasts: { by: 'broadcastRef', seen: ['title', 'description'] },
  files: { by: 'documentsRef', seen: ['_downloadURL', '_filename', 'boxId'] },
} as const;
type ShownName = keyof typeof SHOWN;
export const SHOWN_NAMES = Object.keys(SHOWN) as ShownName[];

export async function holdBackShowing(backend: Backend, name: ShownName, { before, after, by }: Change): Promise<void> {
  if (!before || !after || SHOWN[name].seen.every((field) => areEqual(before[field], after[field]))) return;
  await holdBack(backend, postsShowing(backend.database, name, after), by, name === 'calendarEvents' ? before : undefined);
}

/** The translated texts of polls and courses are records of their own. */
export async function holdBackTranslated(backend: Backend, { before, after, by }: Change): Promise<void> {
  const said = ({ _acl, _lmt, group: _, ...text }: EntityBase) => text;
  if (!before || !after || areEqual(said(before), said(after))) return;
  const owner = { _id: String(after['missionDescriptionRef']), _tenantRef: after._tenantRef };
  const names = ['missiondescriptions', 'plans'] as const;
  await holdBack(
    backend,
    names.flatMap((name) => postsShowing(backend.database, name, owner)),
    by,
  );
}

function postsShowing(database: Database, name: ShownName, { _id, _tenantRef }: EntityBase): EntityBase[] {
  const by = { [SHOWN[name].by]: _id } as Record<(typeof SHOWN)[typeof name]['by'], string>;
  const posts = database.collection('feeds').find(by, _tenantRef);
  // The post of an event also shows the files of the event.
  const events = name === 'files' ? database.collection('calendarEvents').find({ documentsRef: _id }, _tenantRef) : [];
  return [...posts, ...events.flatMap((event) => postsShowing(database, 'calendarEvents', event))];
}

/** `event`: as it was before the change. */
async function holdBack(
  { database, accounts }: Backend,
  posts: EntityBase[],
  { userId }: Change['by'],
  event?: EntityBase,
): Promise<void> {
  const feeds = database.collection('feeds');
  for (const { _id, _tenantRef } of posts) {
    const caller = userId ? accounts.callerOfUser(userId, _tenantRef) : undefined;
    if (!caller || mayRelease(caller)) return;
    // Somebody may have changed it while those before it were written.
    const post = feeds.get(_id);
    if (!post) continue;
    const author = accounts.callerOfUser(String(post['userRef']), _tenantRef);
    // Posts of people who may release them never wait, and neither do those that tell the guests of an event about it.
    const needsNone = author && (mayRelease(author) || tellsOfOwnEvent(database, author, post, event));
    if (post['validated'] === false || needsNone) continue;
    await feeds.put([{ ...post, ...asWaiting(post) }], { userId: caller.userId, operation: 'patch' });
  }
}
