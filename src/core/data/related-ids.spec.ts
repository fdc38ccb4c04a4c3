/*
 * Runs filters through `withRelatedIds` and then `buildQuery`, with a fake reader that notes each
 * request, to see which store conditions become plain ids and which stay sub-queries.
 */
import { type FilterField, is } from '@models/filters';
import type { GetAllOptions } from './broker-options';
import { buildQuery } from './entity-query';
import { withRelatedIds } from './related-ids';

it('finds the records that meet one of two conditions, also where one of them is about the store', async () => {
  const asked: GetAllOptions[] = [];
  const read = async (options: GetAllOptions) => {
    asked.push(options);
    return JSON.stringify(options.filters).includes('Sunday') ? [{ _id: 'lyon' }] : [];
  };
  const ofStore = (tag: string): FilterField => ({
    ...is('tags', 'inq', [tag]),
    collectionName: 'locations',
    subQuery: { field: 'locationRef', values: '_id' },
  });
  const flagged = is('flagged', 'eq', true);
  // Each argument is one group: two groups become an `or`, while two conditions in one group do
  // not.
  const query = async (...groups: FilterField[][]) => {
    const options = await withRelatedIds({ collectionName: 'photos', queryBuilderFilters: groups }, read);
    const { where, subQuery } = buildQuery(options);
    // Counts a single sub-query as well as a list. A count of 0 needs an empty list, as
    // `[undefined].flat()` still has length 1.
    return [where, [subQuery].flat().length];
  };
  const inLyon = { locationRef: { inq: ['lyon'] } };
  expect(await query([ofStore('Sunday')], [flagged])).toEqual([{ or: [inLyon, { flagged: true }] }, 0]);
  // Matching an array also compares its length, so the first query has read exactly once, and
  // `flagged` caused no read.
  expect(asked).toMatchObject([{ collectionName: 'locations', filters: [[is('tags', 'inq', ['Sunday'])]], limit: -1 }]);
  // No store has this tag, so only the other condition can find records.
  expect(await query([ofStore('never')], [flagged])).toEqual([{ or: [{ _id: { inq: [] } }, { flagged: true }] }, 0]);
  // A condition that is not joined by "or" is left to the backend.
  expect(await query([ofStore('Sunday'), flagged])).toEqual([{ flagged: true }, 1]);
});
