/*
 * Runs `getGridQuery` on small list states and compares just the fields that each case names, so
 * an expected object may be partial.
 */
import type { EntityQuery } from '@contract/wire';
import { type GridState, getGridQuery } from './grid-query';

const broker = {
  // Echoes `search` and `limit` into the query, which shows what was passed on to the broker.
  getQuery: ({ limit, search }: object & Partial<GridState> & { limit?: number | null }) =>
    ({ where: { search }, limit }) as EntityQuery,
};
const collectionName = 'contacts';
/**
 * Mixes a plain id with a record, as both forms may stand in a selection.
 */
const chosen = { keepSelection: true, selection: ['a', { _id: 'b' }], totalSelected: 2 };

// prettier-ignore
const cases: [string, Partial<GridState>, object][] = [
  ['rows that were picked', chosen, { query: { where: { _id: { inq: ['a', 'b'] } } }, mode: 'selection', selectiondIds: ['a', 'b'], total: 2 }],
  ['all rows', { isSelectAll: true, search: 'lyon', total: 40 }, { query: { where: { search: 'lyon' }, limit: 0 }, mode: 'query', total: 40 }],
  [
    'all rows but two',
    { isSelectAll: true, search: 'lyon', selectionRemoved: ['a', null, { _id: 'b' }] },
    { query: { where: { and: [{ _id: { nin: ['a', 'b'] } }, { search: 'lyon' }] } }, selectionRemovedIds: ['a', 'b'] },
  ],
  ['nothing', { selection: [], total: 40, totalSelected: 0 }, { total: undefined, selectiondIds: [] }],
];

// In the case "nothing", a `totalSelected` of 0 must win over the 40 rows of the list and give no
// total.
for (const [what, state, query] of cases) {
  it(`Finds again what was chosen: ${what}`, () =>
    expect(getGridQuery({ collectionName, ...state }, broker)).toMatchObject(query));
}
