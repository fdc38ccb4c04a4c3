/** Which stores a manager finds at the top and at the bottom, and when somebody was there. */
import { storePipeline } from '../../../src/core/services/locations/store-pipelines';
import { rankedStores, visitedOffline, visitedStores } from '../../../src/features/analytics/stores/store-pipelines';
import { reviveDates } from '../../http/dates';
import { aggregate } from '../../query/pipeline';

const store = (_id: string, value?: number | null) => ({
  _id,
  title: _id,
  kpiData: value === undefined ? {} : { sales: { value } },
});
/**
 * Three stores share 90, so that a page of two has to end among equals; d has null and e no figure
 * at all.
 */
const STORES = [store('a', 90), store('b', 70), store('c', 90), store('d', null), store('e'), store('f', 60), store('g', 90)];
const visit = (locationRef: string, ownerRef: string, day: string, validated?: boolean) => ({
  _id: `${locationRef}${ownerRef}${day}`,
  locationRef,
  ownerRef,
  status: 'finished',
  finishedDate: `2026-05-${day}T10:00:00.000Z`,
  validated,
});
/**
 * Its date lies ahead whenever the test runs, although its status says finished.
 */
const planned = { ...visit('a', 'ada', '05'), finishedDate: '2999-05-05T10:00:00.000Z' };
const VISITS = reviveDates([
  ...[visit('a', 'ada', '02'), visit('b', 'ada', '04'), visit('a', 'ben', '03'), visit('a', 'ada', '03', true)],
  ...[planned, visit('a', 'ada', '06', false)],
]);
const OTHERS: Record<string, object[]> = { locations: STORES, missions: VISITS, user: [{ _id: 'ada' }, { _id: 'ben' }] };
/**
 * The stages get a copy of the rows, so that no test can change them for the next. A collection
 * that OTHERS does not name is empty.
 */
const run = (rows: object[], stages: object[]) =>
  aggregate(structuredClone(rows) as never, stages, (name: string) => (OTHERS[name] ?? []) as never) as Record<string, unknown>[];
const idsOf = (rows: Record<string, unknown>[]) => rows.map(({ _id }) => _id).join('');

it('Each further page of a ranking brings other stores, and none without a value', () => {
  const pages = (descending: boolean) =>
    [0, 2, 4, 6].map((skip) => idsOf(run(STORES, rankedStores('sales', descending, undefined, true)(skip, 2))));
  // Equal values keep the order of their ids in both directions: a, c and g spread over two pages,
  // and none is repeated or lost.
  expect(pages(true)).toEqual(['ac', 'gb', 'f', '']);
  expect(pages(false)).toEqual(['fb', 'ac', 'g', '']);
});

it('Neither a planned visit nor a rejected one is the last, in no list of stores', () => {
  const [store] = run(STORES, storePipeline(null, () => ({ userId: 'ada', groups: [], isAdmin: false }))(0, 1));
  const [offline] = visitedOffline(0, 1)(VISITS.filter(({ locationRef }) => locationRef === 'a'));
  // The visits to a that are dated 2999 and the 6th are later, but the one is still to come and
  // the other rejected, which leaves the 3rd.
  const last = new Date('2026-05-03T10:00:00.000Z');
  expect([store, offline]).toMatchObject([{ _id: 'a', lastVisit: last }, { _id: 'a', lastVisit: last }]); // prettier-ignore
});

it('Who visits stores sees the own last visit beside the figure', () => {
  // Only five stores have a value, so skipping 40 would leave no row: with 1 as the third
  // argument, the top store comes all the same.
  const [first] = run(STORES, rankedStores('sales', true, 1, true, 'ada')(40, 20));
  // Ben was in the store at the same moment, but aada03 is the id of ada's visit.
  expect(first).toMatchObject({ _id: 'a', kpiValue: 90, lastVisit: new Date('2026-05-03T10:00:00.000Z'), missionId: 'aada03' });
});

it('Visits are a row for each store, or for each of its days', () => {
  const last = run(VISITS, visitedStores(true)(0, 20));
  // Of the five visits to a, the planned and the rejected one are not counted. The store b comes
  // first because its last visit is later.
  expect(last).toMatchObject([
    { _id: 'b', count: 1, users: [{ _id: 'ada' }] },
    { _id: 'a', title: 'a', count: 3, lastVisit: new Date('2026-05-03T10:00:00.000Z'), users: [{ _id: 'ada' }, { _id: 'ben' }] },
  ]);
  // Both visits to a on the 3rd share a row, so four visits make three rows.
  expect(run(VISITS, visitedStores(false)(0, 20)).map(({ _id, lastVisit }) => `${_id}${lastVisit}`)).toEqual([
    ...['b2026-05-04', 'a2026-05-03', 'a2026-05-02'],
  ]);
});
