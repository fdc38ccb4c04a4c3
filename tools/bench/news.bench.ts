/**
 * News on a simple phone: posts compared with plain rows, how many elements a long list holds, and reading likes where there
 * are very many.
 */
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import type { Compare } from './compare';
import { openPage } from './page';

const POSTS = 10;

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('news', true);
  await compare('Ten posts with likes and comments, against ten rows', timed('cards'), timed('rows'), { atMost: 1.5 });
  await compare('Elements after 300 posts, against 30', timed('elements', 300), timed('elements', 30), {
    atMost: 1.3,
    rounds: 2,
  });
  await close();

  // The backends are filled one after the other, but both keep running during the comparison, so
  // its rounds can switch between them.
  const [few, many] = [await likesAmong(1_000), await likesAmong(100_000)];
  await compare('The likes of a page among 100,000 rows, against 1,000', many.read, few.read, { atMost: 3 });
  await Promise.all([few.stop(), many.stop()]);

  const { post, stop } = await groupsOf([10, 1_000]);
  await compare('A post to 1,000 people, against one to ten', post(1_000), post(10), { atMost: 1.2, rounds: 40 });
  await stop();
}

/** Measures how long the author of a post waits, for groups of different sizes. */
async function groupsOf(sizes: readonly number[]) {
  const backend = await startTestBackend();
  const _acl = acl(['all']);
  // The largest group decides how many users there are. Smaller groups take the first of them, so
  // the ten readers of `of10` also belong to `of1000`.
  const user = Array.from({ length: Math.max(...sizes) }, (_, at) => ({
    _id: `reader${at}`,
    _tenantRef: 'garden',
    username: `reader${at}`,
    roles: ['seller'],
    _acl,
  }));
  const groups = sizes.map((size) => ({
    _id: `of${size}`,
    _tenantRef: 'garden',
    title: String(size),
    _acl,
    users: { list: user.slice(0, size).map(({ _id }) => _id) },
  }));
  await backend.fill({ user, groups });
  const post = (size: number) => async () => {
    const start = performance.now();
    const { body } = await backend.call('office', 'POST', '/api/feeds', { description: 'Good morning', group: [`of${size}`] });
    // The time is taken before the pause below, which is not part of what the author waits for.
    const time = performance.now() - start;
    // A post that lost its group would reach nobody and be fast for the wrong reason, so it fails.
    if (body.group?.[0] !== `of${size}`) throw new Error(JSON.stringify(body).slice(0, 300));
    // Wait until the backend has notified the readers.
    await new Promise((resolve) => setTimeout(resolve, 100));
    return time;
  };
  return { post, stop: () => backend.stop() };
}

/** Measures reading the likes of ten posts among `rows` likes in all. Each post has 20 likes. */
async function likesAmong(rows: number) {
  // There is one post for every 20 likes, so `rows` should be a multiple of 20 and at least 200 to
  // fill a page of ten posts. With 1,000 rows there are 50 posts.
  const backend = await startTestBackend();
  const feeds = Array.from({ length: rows / 20 }, (_, at) => ({ _id: `p${at}`, _tenantRef: 'garden', _acl: acl(['all']) }));
  // Twenty likes in a row belong to the same post, each from another user: like 45 is for `p2` by
  // `u5`.
  const activity = Array.from({ length: rows }, (_, at) => ({
    _id: `a${at}`,
    _tenantRef: 'garden',
    entityName: 'feeds',
    action: 'like',
    entityRef: `p${Math.floor(at / 20)}`,
    userRef: `u${at % 20}`,
  }));
  await backend.fill({ feeds, activity });
  const ids = feeds.slice(0, POSTS).map(({ _id }) => _id);
  // Groups by post and action. As the data holds nothing but likes, each post gives exactly one
  // row, which is why `read` can expect `POSTS` rows.
  const $group = { _id: { _id: '$entityRef', action: '$action' }, count: { $sum: 1 }, users: { $addToSet: '$userRef' } };
  const params = { collectionName: 'activity', where: { entityRef: { inq: ids } }, options: [{ $group }], includeCount: false };
  const read = async (): Promise<void> => {
    const { body } = await backend.call('seller', 'POST', '/api/businesslogic/aggregateQuery', { params });
    if (body.data.length !== POSTS) throw new Error(JSON.stringify(body).slice(0, 300));
  };
  return { read, stop: () => backend.stop() };
}
