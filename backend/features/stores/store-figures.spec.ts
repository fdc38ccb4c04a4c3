/*
 * Runs keepAllFigures on stores with known missions and sales, then reads back what their records
 * and the weekly scores hold. Every test starts a backend of its own and fills it with dates
 * counted back from now, so the expected numbers follow from ages in days.
 */
import { type TestBackend, acl, startTestBackend } from '../../testing/test-backend';
import { keepAllFigures } from './store-figures.module';
import { EVERY_COMPANY } from '../../database/companies';

let backend: TestBackend;
const own = { _tenantRef: 'garden', _acl: acl(['all'], 'manager') };
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000);
beforeEach(async () => (backend = await startTestBackend()));
afterEach(() => backend.stop());

it('a store that was made by hand has the figures that its work and its sales come to, and they follow', async () => {
  const { database } = backend;
  const company = database.collection('tenants').get('garden')!;
  const sale = (category: string, days: number, value: number) =>
    ({ _id: `${category}${days}`, category, value, reporting_date: daysAgo(days), locationRef: 'kiosk', ...own }); // prettier-ignore
  const mission = (days: number, validated: boolean) =>
    ({ _id: `m${days}`, finishedDate: daysAgo(days), validated, status: 'finished', locationRef: 'kiosk', ...own }); // prettier-ignore
  await backend.fill({
    tenants: [{ ...company, locationKpis: [{ category: 'healthscore' }] }],
    locations: [{ _id: 'kiosk', title: 'Kiosk', ...own }, { _id: 'empty', ...own }], // prettier-ignore
    missions: [mission(1, true), mission(10, false)],
    salesdata: [sale('sales', 1, 110), sale('sales', 2, 90), sale('sales', 8, 100), sale('basket', 3, 7)],
  });
  const figures = () => database.collection('locations').get('kiosk')!['kpiData'];
  await keepAllFigures(database);
  // One of two judged missions is good today, which gives 50; a week ago only the rejected one
  // counted, which gave 0. Sales compare 110 with the 100 of seven days earlier, as the 90 is just
  // one day older. The basket has no earlier figure to compare with.
  expect(figures()).toMatchObject({
    healthscore: { value: 50, variation: 50 },
    sales: { value: 110, variation: 10 },
    basket: { value: 7, variation: null },
  });
  expect(database.collection('locations').get('empty')).not.toHaveProperty('kpiData');
  const scores = () => database.collection('salesdata').find({ category: 'healthscore' }, EVERY_COMPANY);
  // On whichever day the weeks begin, one beginning falls between the two missions, where the
  // rejected one alone gives 0.
  expect(scores().map(({ value }) => value)).toContain(0);

  const before = scores().length;
  await backend.fill({ missions: [{ ...mission(1, false) }], salesdata: [sale('sales', 0, 50)] });
  await keepAllFigures(database);
  expect(figures()).toMatchObject({ healthscore: { value: 0 }, sales: { value: 50, variation: -50 } });
  // This week's score is already kept, so keepPastScores adds no row, although the verdict on a
  // mission has changed.
  expect(scores()).toHaveLength(before);
});

it('the figures of a store stay the latest when much of its past is imported', async () => {
  const { database } = backend;
  const sale = (days: number) => ({ _id: `sales${days}`, category: 'sales', value: days, reporting_date: daysAgo(days), locationRef: 'kiosk', ...own }); // prettier-ignore
  await backend.fill({ locations: [{ _id: 'kiosk', ...own }], salesdata: [sale(1), sale(8)] });
  // These are more than the 1000 figures that keepFigures reads, and written last: taking the last
  // written would miss days 1 and 8.
  await database.collection('salesdata').put(Array.from({ length: 1200 }, (_, at) => sale(at + 100)));
  await keepAllFigures(database);
  // 100 * (1 - 8) / 8 is -87.5, which Math.round takes up to -87.
  expect(database.collection('locations').get('kiosk')!['kpiData']).toMatchObject({ sales: { value: 1, variation: -87 } });
});
