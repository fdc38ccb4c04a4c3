/*
 * Fills a backend with a few missions of one campaign and checks the average score that different
 * people get for it. Rights, filters and a deletion each change which missions count.
 */
import { acl, type PersonName, startTestBackend } from '../../testing/test-backend';

it('averages the scores that somebody may read, of some stores or days, as they are now', async () => {
  const backend = await startTestBackend();
  const day = (date: number) => new Date(Date.UTC(2030, 0, date));
  // Without a value the `score` field is left out altogether, so `d` is finished but adds nothing
  // to an average.
  const done = (_id: string, value: number | undefined, group: string, date: number) => ({
    _id,
    _tenantRef: 'garden',
    descriptionRef: 'daily',
    locationRef: `at-${group}`,
    status: 'finished',
    finishedDate: day(date),
    ...(value !== undefined && { score: { value } }),
    _acl: acl([group]),
  });
  const missions = [
    done('a', 10, 'north', 1),
    done('b', 20, 'north-1', 2),
    done('c', 60, 'all', 3),
    done('d', undefined, 'all', 3),
  ];
  // `open` has a score of 90 but is not finished; counting it would raise the first average from
  // 30 to 45.
  await backend.fill({ missions: [...missions, { ...done('open', 90, 'all', 3), status: 'booked' }] });
  const ask = async (who: PersonName, query?: object) =>
    (await backend.call(who, 'POST', '/api/businesslogic/getCampaignScore', { campaignId: 'daily', query })).body.score;
  expect(await ask('admin')).toBe(30);
  // `b` is out of the manager's reach, which leaves (10 + 60) / 2.
  expect(await ask('manager')).toBe(35);
  expect(await ask('admin', { locationRef: { nin: ['at-all'] }, status: 'finished' })).toBe(15);
  expect(await ask('admin', { finishedDate: { gte: day(2), lte: day(3) } })).toBe(40);
  // What is not counted is read.
  expect(await ask('admin', { finishedDate: { gt: day(2) }, score: { exists: true } })).toBe(60);
  await backend.database.collection('missions').delete(['c']);
  // Without `c`, (10 + 20) / 2 remains. Somebody with no score to average gets 0.
  expect([await ask('admin'), await ask('stranger')]).toEqual([15, 0]);
  await backend.stop();
});
