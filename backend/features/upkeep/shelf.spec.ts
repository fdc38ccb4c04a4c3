/*
 * Runs closeDays for chosen moments and reads the rows it leaves in productbatchdailydata. All
 * tests share one backend, and what they fill in stays there. The first test counts the rows of
 * the whole collection, so it must run before the others, which pick out their own rows by store
 * or aisle.
 */
import { startTestBackend, type TestBackend } from '../../testing/test-backend';
import { archiveName } from '../../database/names';
import { closeDays } from './shelf.module';

let backend: TestBackend;
beforeAll(async () => (backend = await startTestBackend()));
afterAll(() => backend.stop());

it('keeps how much of the work on the shelf was done on the days that are over, once', async () => {
  const now = new Date();
  const at = (days: number, hour = 0) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour);
  const shared = { aisleRef: 'fresh', _tenantRef: 'garden', _ect: at(-20) };
  await backend.fill({
    aisles: [{ _id: 'fresh', _tenantRef: 'garden', locationRef: 'north', withdrawalDelay: 0, markdownDelay: 2 }],
    productbatch: [
      { _id: 'taken-yesterday', ...shared, date: at(-1), archived: true, treatedDate: at(-1, 10) },
      { _id: 'taken-today', ...shared, date: at(-1), archived: true, treatedDate: at(0) },
      { _id: 'good-for-long', ...shared, date: at(30) },
      { _id: 'of-another-company', ...shared, _tenantRef: 'paper', date: at(-1) },
      { _id: 'new-today', ...shared, date: at(-1), _ect: at(0) },
    ],
  });
  await closeDays(backend, now);
  await closeDays(backend, now);
  const rows = backend.database.collection('productbatchdailydata').all();
  const [yesterday, before] = [...rows].sort((one, other) => Number(other['date']) - Number(one['date']));
  // Both taken batches were due yesterday, but only the one treated at 10:00 counts as done, since
  // midnight today belongs to the next day. The two left on the shelf are 'taken-today' and
  // 'good-for-long'.
  expect(yesterday).toMatchObject({ aisleRef: 'fresh', locationRef: 'north', total: 2, treated: 1, productbatchTotal: 2 });
  // Nothing was treated yet, so three batches stood there. Two already count as work because of
  // the markdownDelay of 2: the aisles of the next test have none, and show 0 on the day before
  // the date.
  expect(before).toMatchObject({ total: 2, treated: 0, productbatchTotal: 3 });
  expect(rows).toHaveLength(30);
  // Somebody has checked it in the evening, and his phone finds the network again today.
  const batches = backend.database.collection('productbatch');
  // 23:00 yesterday lies in a day that is already closed, so the next run must correct the row
  // under its old _id.
  await batches.put([{ ...batches.get('taken-today')!, treatedDate: at(-1, 23) }]);
  await closeDays(backend, now);
  expect(backend.database.collection('productbatchdailydata').get(yesterday!._id)).toMatchObject({ total: 2, treated: 2 });
});

it('counts the days of each store by the clock there', async () => {
  const places = { warsaw: [21.01, 52.23], newYork: [-74, 40.71] };
  const names = Object.keys(places) as (keyof typeof places)[];
  // On the sixth at three in Greenwich, it is still the fifth in New York.
  const night = new Date(Date.UTC(2030, 0, 6, 3));
  const midnightOfFifth = { warsaw: Date.UTC(2030, 0, 4, 23), newYork: Date.UTC(2030, 0, 5, 5) };
  const shared = { _tenantRef: 'garden', _ect: new Date(Date.UTC(2030, 0, 1)) };
  await backend.fill({
    locations: names.map((_id) => ({ _id, _tenantRef: 'garden', _geoloc: places[_id] })),
    aisles: names.map((_id) => ({ _id: `in-${_id}`, _tenantRef: 'garden', locationRef: _id, withdrawalDelay: 0 })),
    productbatch: names.map((_id) => ({ _id, ...shared, aisleRef: `in-${_id}`, date: new Date(midnightOfFifth[_id]) })),
  });
  await closeDays(backend, night);
  const daysOf = (name: string) =>
    backend.database
      .collection('productbatchdailydata')
      .all()
      .filter(({ locationRef }) => locationRef === name)
      .sort((one, other) => Number(other['date']) - Number(one['date']))
      .slice(0, 2)
      .map(({ date, total }) => `${(date as Date).toISOString().slice(0, 13)} ${String(total)}`);
  // Rows carry noon of the store's own day, which is 11:00 UTC for Warsaw and 17:00 UTC for New
  // York. Warsaw has closed the fifth, when its batch is due; New York has closed only the fourth.
  expect(names.map(daysOf)).toEqual([
    ['2030-01-05T11 1', '2030-01-04T11 0'],
    ['2030-01-04T17 0', '2030-01-03T17 0'],
  ]);
});

it('misses nothing in a store that is closed, also once it is open again', async () => {
  const [open, closed] = ['locations', archiveName('locations')].map((name) => backend.database.collection(name));
  const now = new Date();
  const days = (count: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + count);
  const shared = { _tenantRef: 'garden', _ect: days(-5) };
  const store = { _id: 'rebuilt', _tenantRef: 'garden' };
  await backend.fill({
    locations: [store],
    aisles: [{ _id: 'resting', ...shared, locationRef: 'rebuilt', withdrawalDelay: 0 }],
    productbatch: [{ _id: 'left', ...shared, aisleRef: 'resting', date: days(-3) }],
  });
  const missed = () => {
    const rows = backend.database.collection('productbatchdailydata').all();
    return rows.filter(({ aisleRef, total }) => aisleRef === 'resting' && total).length;
  };
  await closeDays(backend, days(0));
  // The batch is dated three days ago and still there: days -3, -2 and -1.
  expect(missed()).toBe(3);
  // The store closes by moving to the archive collection; its aisle and batch stay in place.
  await open!.delete(['rebuilt']);
  await closed!.put([store]);
  await closeDays(backend, days(4));
  await closed!.delete(['rebuilt']);
  await open!.put([store]);
  await closeDays(backend, days(5));
  // Only day 4 is added. Counting days 0 to 3 as well would give 8.
  expect(missed()).toBe(4);
});
