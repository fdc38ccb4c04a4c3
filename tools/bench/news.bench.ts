/** The news on a simple phone: posts against plain rows, what a long list holds, and what likes cost where there are many. */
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

  const [few, many] = [await likesAmong(1_000), await likesAmong(100_000)];
  await compare('The likes of a page among 100,000 rows, against 1,000', many.read, few.read, { atMost: 3 });
  await Promise.all([few.stop(), many.stop()]);
}

/** Ten posts have 200 likes, all others belong to older ones. */
async function likesAmong(rows: number) {
  const backend = await startTestBackend();
  const feeds = Array.from({ length: rows / 20 }, (_, at) => ({ _id: `p${at}`, _tenantRef: 'garden', _acl: acl(['all']) }));
  const activity = Array.from({ length: rows }, (_, at) => ({
    ...{ _id: `a${at}`, _tenantRef: 'garden', entityName: 'feeds', action: 'like' },
    ...{ entityRef: `p${Math.floor(at / 20)}`, userRef: `u${at % 20}` },
  }));
  await backend.fill({ feeds, activity });
  const ids = feeds.slice(0, POSTS).map(({ _id }) => _id);
  const $group = { _id: { _id: '$entityRef', action: '$action' }, count: { $sum: 1 }, users: { $addToSet: '$userRef' } };
  const params = { collectionName: 'activity', where: { entityRef: { inq: ids } }, options: [{ $group }], includeCount: false };
  const read = async (): Promise<void> => {
    const { body } = await backend.call('seller', 'POST', '/api/businesslogic/aggregateQuery', { params });
    if (body.data.length !== POSTS) throw new Error(JSON.stringify(body).slice(0, 300));
  };
  return { read, stop: () => backend.stop() };
}
