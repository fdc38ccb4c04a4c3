/*
 * Checks over HTTP what users learn of a store: its score with the parts and the comparison, and
 * the contacts and notes kept of it. Before each test a new backend gets the same stores and
 * missions, and tests that need more add to them. The expected numbers follow from the ages of the
 * missions in days, as a score counts the 30 days before its moment.
 */
import { type TestBackend, acl, startTestBackend } from '../../testing/test-backend';

let backend: TestBackend;
const own = { _tenantRef: 'garden', _acl: acl(['all'], 'manager') };
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000);

beforeEach(async () => {
  backend = await startTestBackend();
  // Spread into each mission below; what differs, such as the status of m3 or the store of m4, has
  // to stand after the spread to win.
  const mission = { status: 'finished', locationRef: 'lyon', ...own };
  const manager = backend.database.collection('user').get('manager')!;
  // The store "nice" replaces the shared access list with one that leaves the manager out, yet its
  // kept score of 61 still counts in the comparison.
  await backend.fill({
    user: [{ ...manager, roles: ['manager', 'healthscore'] }],
    locations: [
      { _id: 'lyon', ...own },
      { _id: 'lille', kpiData: { healthscore: { value: 100 } }, ...own },
      { _id: 'brest', kpiData: { healthscore: { value: 0 } }, ...own },
      { _id: 'new', ...own },
      { _id: 'nice', kpiData: { healthscore: { value: 61, variation: 1 } }, ...own, _acl: acl([], 'admin') },
    ],
    missions: [
      { _id: 'm1', finishedDate: daysAgo(2), duedate: daysAgo(2), validated: true, score: { value: 90 }, ...mission },
      { _id: 'm2', finishedDate: daysAgo(20), duedate: daysAgo(20), validated: false, score: { value: 50 }, ...mission },
      { _id: 'm3', duedate: daysAgo(1), ...mission, status: 'booked' },
      { _id: 'refused request', type: 'service', finishedDate: daysAgo(1), validated: false, ...mission },
      { _id: 'm4', finishedDate: daysAgo(3), validated: true, ...mission, locationRef: 'lille' },
      { _id: 'm5', finishedDate: daysAgo(3), validated: false, ...mission, locationRef: 'brest' },
    ],
  });
});
afterEach(() => backend.stop());

it('tells how a store is doing beside the others, to those who may read it', async () => {
  const score = (user: 'manager' | 'seller', store: string) =>
    backend.call(user, 'GET', `/api/locations/healthScore?storeId=${store}&days=[7,30]`);
  const { body } = await score('manager', 'lyon');
  // Today one of two verdicts is good (50), two of three due missions are done (67) and the audits
  // average 70, which makes 62. A week ago there was only m2: 0, 100 and 50 make 50. The refused
  // request is of type "service" and changes nothing.
  expect(body.data).toHaveLength(2);
  // The figures are of the last month. A week ago all missions had been sent in, and all of them were bad.
  expect(body.data[0]).toMatchObject({
    healthscore: { today: 62, change: 12 },
    review: { today: 50, change: 50 },
    operations: { today: 67, change: -33 },
    stock: { today: 70, change: 20 },
  });
  // No mission is older than 20 days, so there was no score 30 days ago and the change is null,
  // not 62.
  expect(body.data[1].healthscore).toEqual({ today: 62, change: null });
  const { evolution, comparison } = body.data[0].evolution;
  // The average is that of 62, 100, 0 and 61, which is 55.75; the store "new" has no score and is
  // left out instead of counting as 0.
  expect([evolution.length, evolution.at(-1).value, comparison.average.value]).toEqual([12, 62, 56]);
  // Group 7 holds scores from 60 to 69: here the 62 just worked out for lyon and the 61 kept for
  // nice.
  expect(comparison.numberOfStoresInGroup[6]).toEqual({ groupNumber: 7, value: 2 });
  const placeOf = async (store: string) => (await score('manager', store)).body.data[0].evolution.comparison.myStore;
  // A score of 100 would come to group 11 by division alone and is held at 10.
  expect(await Promise.all(['brest', 'lille', 'new'].map(placeOf))).toEqual([
    { value: 0, groupNumber: 1 },
    { value: 100, groupNumber: 10 },
    { value: null, groupNumber: null },
  ]);
  // An unreadable store is answered like one that does not exist, while the seller is refused
  // before any store is looked up.
  expect((await score('manager', 'nice')).status).toBe(404);
  expect((await score('seller', 'lyon')).status).toBe(403);
  expect((await backend.call('manager', 'GET', '/api/locations/healthScore?storeId=lyon&days=[x]')).status).toBe(400);
});

it('counts late work from the day on which it is done, and neither paused missions nor copied ones', async () => {
  const operations = async () => {
    const { body } = await backend.call('manager', 'GET', '/api/locations/healthScore?storeId=lyon&days=[7]');
    return body.data[0].operations;
  };
  const mission = { ...own, locationRef: 'lyon', duedate: daysAgo(10) };
  const late = { ...mission, _id: 'late', status: 'booked' };
  await backend.fill({ missions: [late] });
  // One of two a week ago, and two of four today.
  expect(await operations()).toEqual({ today: 50, change: 0 });
  const verdict = { validated: true, validatedDate: daysAgo(0) };
  // The same id replaces the booked mission. Its finish date is later than a week ago, so the
  // earlier share stays at one of two while today's rises to three of four.
  await backend.fill({ missions: [{ ...late, ...verdict, status: 'finished', finishedDate: daysAgo(0) }] });
  expect(await operations()).toEqual({ today: 75, change: 25 });
  await backend.fill({
    missions: [
      { ...mission, _id: 'paused', status: 'archived', pausedStatus: 'open' },
      { ...mission, _id: 'open' },
      { ...mission, _id: 'copy', bookedFromRef: 'open', status: 'finished', finishedDate: daysAgo(10) },
    ],
  });
  // Today four of five are done, and a week ago two of three (67). Only the copy joins the count:
  // the paused mission is archived, and the open one is named by the copy's bookedFromRef. Counted
  // as undone, these two would lower today's share to four of seven.
  expect(await operations()).toEqual({ today: 80, change: 13 });
});

it('shows what is kept of a store to those who read the store, and to nobody else', async () => {
  const add = (storeId: string) =>
    backend.call('manager', 'POST', '/api/contacts', { lastName: `of ${storeId}`, locationRef: storeId });
  await add('lyon');
  await add('nice');
  // A note names its store in notableRef, where a contact has locationRef, so both ways of
  // belonging to a store are covered.
  await backend.call('manager', 'POST', '/api/notes', { text: 'The shutter jams', notableRef: 'lyon' });
  const read = async (collection: string) => {
    const { body } = await backend.call('seller', 'POST', `/api/${collection}/query`, { where: {} });
    return body.map(({ lastName, text }: Record<string, string>) => lastName ?? text);
  };
  expect(await read('contacts')).toEqual(['of lyon']);
  expect(await read('notes')).toEqual(['The shutter jams']);
});
