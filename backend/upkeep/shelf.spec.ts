/*
 * Fills one aisle with batches that differ in when they came, when they were dealt with and whose
 * they are, closes the days twice, and reads back the rows of the last two days. Batches and rows
 * are dated from one `now`, so they agree on where a day begins.
 */
import { startTestBackend, type TestBackend } from '../testing/test-backend';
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
  // The second run finds yesterday's row at its first step and stops there, so it adds nothing.
  await closeDays(backend, now);
  const rows = backend.database.collection('productbatchdailydata').all();
  const [yesterday, before] = [...rows].sort((one, other) => Number(other['date']) - Number(one['date']));
  // At the end of yesterday `taken-today` was still open, as its `treatedDate` is later, and
  // `new-today` was not there yet. Open were `taken-today` and `good-for-long`: 2.
  expect(yesterday).toMatchObject({ aisleRef: 'fresh', locationRef: 'north', total: 2, treated: 1, productbatchTotal: 2 });
  // A day earlier `taken-yesterday` was open as well, which makes 3.
  expect(before).toMatchObject({ total: 2, treated: 0, productbatchTotal: 3 });
  // One for each of the `MOST_DAYS`, also for days before the batches came: those count 0.
  expect(rows).toHaveLength(30);
});
