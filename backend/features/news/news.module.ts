/** Tells readers of a new post: when it is published, when it is released, or when its planned day has come. */
import { COMMENTS_CHANNEL } from '@contract/realtime';
import { serviceRoutes } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change, Database } from '../../backend';
import { EVERY_COMPANY } from '../../database/companies';
import { every, forEach } from '../../work/clocks';
import { forbidden, notFound } from '../../http/errors';
import { instantOf } from '../../query/values';
import { holdBackShowing, holdBackTranslated, SHOWN_NAMES } from './held-posts';
import { withoutFormerGuests } from './event-guard';
import { followPost } from './polls';
import { dayOf, isAhead } from './post-day';
import { followWithVideo } from './post-video';
import { isInLanguageOf, type PostNews, tellReaders } from './readers';
import { followOriginal, sharedPart } from './shared-posts';
import { checkShape } from '../../http/shapes';
import { inTurns } from '../../work/turns';

/** In milliseconds. */
const WEEK = 7 * 24 * 60 * 60 * 1000;

export const newsModule: BackendModule = {
  name: 'news',
  start(backend) {
    const { database, app } = backend;
    backend.serve(serviceRoutes.readers, async (body, { caller }) => {
      checkShape(body, { feedId: 'text', groupIds: 'texts' });
      const post = backend.records.get(caller, 'feeds', body.feedId);
      if (!post) throw notFound();
      if (!caller.isAdmin && post['userRef'] !== caller.userId) throw forbidden('Its author sees who has read a post');
      const about = { entityName: 'feeds', entityRef: post._id, action: 'read' };
      const read = new Set(
        (await database.collection('activity').read(about, caller.tenantId)).map(({ userRef }) => String(userRef)),
      );
      // Of groups that the post is not for, nobody learns the people this way.
      const groups = body.groupIds.filter((id) => (post['group'] as string[] | undefined)?.includes(id));
      const unread = backend.accounts
        .usersOfGroups(caller.tenantId, groups)
        .filter((id) => !read.has(id) && isInLanguageOf(database, id, post));
      return { read: [...read], unread };
    });
    /** The ids of posts that are planned for a later day. */
    const waiting = new Set<string>();
    const follow = (post: EntityBase): boolean => {
      if (isAhead(post)) waiting.add(post._id);
      else waiting.delete(post._id);
      return waiting.has(post._id);
    };
    const announce = (post: EntityBase, news: PostNews = { action: 'create' }): void => {
      if (post['validated'] === false) return;
      // The author's request is answered before hundreds of readers are told.
      setImmediate(() => void inTurns(tellReaders(backend, post, news)).catch((error: unknown) => app.log.error(error)));
    };
    for (const name of SHOWN_NAMES) database.onChange(name, (change) => holdBackShowing(backend, name, change));
    database.onChange('translations', (change) => holdBackTranslated(backend, change));
    backend.records.compute('feeds', ['sharedFeed'], (post) =>
      'sharedFeedRef' in post || 'sharedFeed' in post ? sharedPart(database, post) : {},
    );
    database.onChange('feeds', ({ before, after }) => followPost(database, before, after));
    database.onChange('feeds', (change) => followWithVideo(database, change));
    database.onChange('feeds', async ({ before, after, by }) => {
      if (before && !after) await followOriginal(database, before, by);
    });
    database.derive('calendarEvents', (event, before) => withoutFormerGuests(backend, event, before));
    database.onChange('calendarEvents', async ({ before, after, by }) => {
      if (before && before['shared'] !== false && (!after || after['shared'] === false)) await takeBack(database, before, by);
    });
    database.onChange('feeds', ({ before, after }) => {
      if (!after) {
        if (!before) return;
        const news: PostNews = { action: 'delete', feedRef: before._id };
        sayGone(backend, before, news);
        // Older posts stand so far down in the lists that hardly anybody has them open.
        if (Math.max(dayOf(before), instantOf(before._ect) ?? 0) > Date.now() - WEEK) announce(before, news);
        return void waiting.delete(before._id);
      }
      if (before?.['validated'] === false && after['validated'] !== false)
        tellAuthor(backend, after, { action: 'release', feedRef: after._id });
      const wasOut = before && before['validated'] !== false && !waiting.has(before._id) && dayOf(before) <= Date.now();
      if (!follow(after) && !wasOut) announce(after);
    });
    // Planned posts that were stored before the start are found with the first look, when the server already answers.
    let isKnown = false;
    every(backend, 'posts', async () => {
      // One that waits already may be due by now, and is still to be announced.
      const find = (post: EntityBase) => waiting.has(post._id) || follow(post);
      if (!isKnown) await inTurns(database.collection('feeds').each({ postType: 'schedule' }, EVERY_COMPANY, find));
      isKnown = true;
      return forEach(backend, waiting, (id) => {
        const post = database.collection('feeds').get(id);
        if (!post) waiting.delete(id);
        else if (!follow(post)) announce(post);
      });
    });
  },
};

/** When an event is deleted or no longer announced, its post is deleted. */
async function takeBack(database: Database, { _id, _tenantRef }: EntityBase, { userId }: Change['by']): Promise<void> {
  const posts = database.collection('feeds').find({ eventRef: _id }, _tenantRef);
  if (posts.length)
    await database.collection('feeds').delete(
      posts.map((post) => post._id),
      { userId, operation: 'delete' },
    );
}

/** Clients that show the post close it. Its author may not have deleted it himself, and has it in his lists also while it waits. */
function sayGone(backend: Backend, post: EntityBase, news: PostNews): void {
  backend.realtime.publish(String(post._tenantRef), `${COMMENTS_CHANNEL}${post._id}_feeds`, { type: 'gone' });
  tellAuthor(backend, post, news);
}

const tellAuthor = ({ realtime }: Backend, { _tenantRef, userRef }: EntityBase, news: PostNews): void =>
  realtime.publish(String(_tenantRef), `feeds_${String(userRef)}`, news);
