/*
 * Checks the rules behind the daily control without a page or a network: what an answer writes for
 * each state, which ids new batches get, and which batches the day's list holds. The control tests
 * share one batch and vary the state and the answers. The list test runs through `BATCH_CASES`,
 * whose `due` field gives the expected result.
 */
import { enteredId } from '@helpers/batch-ids';
import { BATCH_CASES, batchOf } from '@design-system/testing/batch-cases';
import type { ProductBatch } from '@models/product-batch.model';
import { type ControlAnswers, missingOutcome, outcomeOf } from './controls';
import { progressOf, withBatch } from './day-list';

const ID = '65f0c0ffee0123456789abcd';
const batch = { _id: ID, inventoryOrder: 4, date: '2026-12-24T00:00:00Z', productTitle: 'Comté' } as ProductBatch;
/**
 * Begun 90 seconds ago: 90,000 / 600 is 150, and 150 / 100 gives the 1.5 minutes expected below.
 * The rounding absorbs a delay of just under 300 ms in the test itself.
 */
const start = (state: 'withdrawal' | 'markdown' | 'outOfStock' | 'valid' | 'undated') => ({ state, begun: Date.now() - 90_000 });
/**
 * A fixed date after that of the batch, not reckoned from the clock.
 */
const tomorrow = '2027-01-05T00:00:00Z';

describe('the control of a batch', () => {
  // Each row holds the state, the answers, the fields expected on the batch, and those expected on
  // its follower. Undefined in the last place means that there is no follower.
  it.each<[Parameters<typeof start>[0], ControlAnswers, object, object | undefined]>([
    [
      'withdrawal',
      { newDate: tomorrow },
      { status: 'withdrawal', archived: true, timeSpent: 1.5 },
      { date: tomorrow, isOutOfStock: false },
    ],
    ['withdrawal', { outOfStock: 'OUTOFSTOCK' }, { archived: true }, { date: batch.date, isOutOfStock: true }],
    ['markdown', { newDate: tomorrow, removedCount: 3 }, { status: 'markdown', removedCount: 3 }, { date: tomorrow }],
    [
      'outOfStock',
      { newDate: tomorrow },
      { archived: true },
      { date: tomorrow, isOutOfStock: false, outOfStockInitialDate: null },
    ],
    ['outOfStock', { keepInOutOfStock: 'KEEPINOUTOFSTOCK' }, { archived: true }, { date: batch.date, isOutOfStock: true }],
    ['valid', { date: tomorrow }, { date: tomorrow, isOutOfStock: false }, undefined],
    ['undated', { outOfStock: 'OUTOFSTOCK' }, { isOutOfStock: true }, undefined],
  ])('writes of %s with %o', (state, answers, changed, next) => {
    const outcome = outcomeOf(batch, answers, start(state));
    expect(outcome.batch).toMatchObject({ _id: ID, ...changed });
    // Without a follower the batch must not be archived either, or the product would drop out of
    // the controls.
    if (next) expect(outcome.next).toMatchObject({ inventoryOrder: 4, ...next });
    else expect([outcome.next, outcome.batch.archived]).toEqual([undefined, undefined]);
    // The rows share `batch`, so the outcome has to be a copy.
    expect(batch.archived).toBeUndefined();
  });

  it('has one follower, however often it is written', () => {
    // Two different ways of closing the same batch must lead to one follower id, so that a
    // repeated write meets the same record.
    const ids = [outcomeOf(batch, {}, start('withdrawal')), missingOutcome(batch, start('markdown'))].map(
      ({ next }) => next?._id,
    );
    expect(ids[0]).toMatch(/^[\da-f]{24}$/);
    expect(ids[1]).toBe(ids[0]);
    // The follower of the follower must not lead back to the first batch.
    expect(outcomeOf({ ...batch, _id: ids[0]! }, {}, start('withdrawal')).next?._id).not.toBe(ID);
  });
});

it('two phones give the same goods the same id, whichever way they write the day', () => {
  // Only the first 6 is replaced, which is enough for two different ids.
  const [aisle, product] = [ID, ID.replace('6', '7')];
  const ids = [new Date('2026-12-24T00:00:00Z'), '2026-12-24', '2026-12-25', undefined].map((day) =>
    enteredId(aisle, product, day),
  );
  expect(ids[0]).toMatch(/^[\da-f]{24}$/);
  // Four days give three ids: the `Date` and the text for December 24 agree, while December 25 and
  // a missing day each have their own.
  expect([ids[1], new Set(ids).size]).toEqual([ids[0], 3]);
});

it('the list of the day takes what is due, and knows how far somebody is', () => {
  const all = BATCH_CASES.map((entry, at) => ({ _id: String(at), ...batchOf(entry) }) as ProductBatch);
  const day = all.reduce(withBatch, [] as ProductBatch[]);
  expect(day).toHaveLength(BATCH_CASES.filter(({ due }) => due).length);
  const treated = BATCH_CASES.filter(({ due }) => due === 'treated').length;
  expect(progressOf(day)).toEqual({ treated, total: day.length, value: Math.round((100 * treated) / day.length) });
  // Treated batches stand at the end. This needs at least one treated case, since `slice(-0)`
  // would return the whole list.
  expect(day.slice(-treated).every(({ archived }) => archived)).toBe(true);
  const [first] = day;
  // A batch already in the list is replaced, not added twice; without a date, as in the next line,
  // it leaves the list.
  expect(withBatch(day, { ...first!, archived: true, treatedDate: new Date() })).toHaveLength(day.length);
  expect(withBatch(day, { ...first!, date: undefined, archived: true })).toHaveLength(day.length - 1);
  // An empty day counts as complete, with no division by zero.
  expect(progressOf([]).value).toBe(100);
});
