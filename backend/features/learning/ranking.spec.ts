/*
 * Checks the ranking through its endpoint with 700 learners, worth 1000 down to 301 points, and a
 * caller placed among them by 400.5 points. The half point rules out a tie, so each expected rank
 * follows from plain counting.
 */
import { acl, startTestBackend } from '../../testing/test-backend';

it('names the learners with the most points, and those around the caller', async () => {
  const backend = await startTestBackend();
  const own = { _tenantRef: 'garden' };
  const numbers = Array.from({ length: 700 }, (_, at) => at);
  const learner = { ...own, roles: ['academy', 'store'] };
  await backend.fill({
    user: [
      ...numbers.map((at) => ({
        ...learner,
        _id: `p${at}`,
        tags: [at % 2 ? 'Region: North' : 'Region: South'],
        _acl: acl(['all']),
      })),
      { ...backend.database.collection('user').get('seller')!, roles: ['academy', 'store'] },
    ],
    courses: [...numbers.map((at) => [`p${at}`, 1000 - at]), ['seller', 400.5]].map(([ownerRef, earnedPoints]) => ({ ...own, _id: `c-${ownerRef}`, ownerRef, earnedPoints, _acl: acl(['all']) })), // prettier-ignore
    pointtransactions: [{ ...own, _id: 't', userRef: 'p9', amount: 50, status: 'done', _acl: acl(['all']) }],
  });
  const ask = async (tags: string[]) =>
    (await backend.call('seller', 'POST', '/api/businesslogic/getLearnerRanks', { params: { tags, groups: [] } })).body.data;
  const all = await ask([]);
  // p9 has 991 points from its course and 50 from the transaction, which lifts it past p0.
  expect(all.slice(0, 2)).toMatchObject([{ _id: 'p9', points: 1041, rank: 1 }, { _id: 'p0', points: 1000, rank: 2 }]); // prettier-ignore
  expect(all.slice(499, 501).map(({ rank }: { rank: number }) => rank)).toEqual([500, 581]);
  // 600 learners are ahead of the caller, so the ranks 581 to 621 join the first 500: 541 entries,
  // with the caller at index 520.
  expect([all.length, all[520]._id]).toEqual([541, 'seller']);
  expect((await ask(['Region: North'])).slice(0, 2)).toMatchObject([{ _id: 'p9' }, { _id: 'p1', rank: 2 }]);
  await backend.stop();
});
