/** The client's queries about best-before dates on the shelves, answered as the backend does. */
import { activityPipeline, dueFilters } from '@core/services/products/batch-queries';
import { batchState, isDueToday } from '@helpers/batch-rules';
import { BATCH_CASES, type BatchCase, batchOf } from '@design-system/testing/batch-cases';
import { exportWhere } from '@models/filter-export';
import { reviveDates } from '../http/dates';
import { aggregate } from './pipeline';
import { whereTest } from './where';

/** The value as it arrives in a request. */
const asBody = <T>(value: T): T => reviveDates(JSON.parse(JSON.stringify(value)) as T);
const isFixed = ({ aisle }: BatchCase): boolean => aisle.location?.disableMarkdownDragging === true;

// In the second and third case the clocks change a few hours later; the last is the first day of a year.
describe.each([
  ['at noon', '2026-06-10T12:00:00'],
  ['before midnight, when the night is short', '2026-03-28T23:40:00'],
  ['past midnight, when the night was long', '2026-10-25T00:10:00'],
  ['at midnight', '2027-01-01T00:00:00'],
])('batches on the shelf %s', (_, now) => {
  const zone = process.env['TZ'];
  beforeAll(() => {
    process.env['TZ'] = 'Europe/Paris';
    vi.useFakeTimers({ now: new Date(now) });
    expect(new Date(2026, 6, 1).getTimezoneOffset()).toBe(-120);
  });
  afterAll(() => {
    vi.useRealTimers();
    process.env['TZ'] = zone;
  });

  it('have the control that their date asks for, and stand in the list of the day', () => {
    const found = BATCH_CASES.map((entry) => [entry.is, batchState(batchOf(entry)), isDueToday(batchOf(entry))]);
    expect(found).toEqual(BATCH_CASES.map(({ is, state, due }) => [is, state, due !== undefined]));
  });

  it('are found by the question for that list', () => {
    const found = BATCH_CASES.filter((entry) => {
      const where = exportWhere('productbatch', dueFilters(entry.aisle, isFixed(entry), []));
      return whereTest(asBody(where))({ _id: 'a', ...batchOf(entry) });
    });
    expect(found.map(({ is }) => is)).toEqual(BATCH_CASES.filter(({ due }) => due).map(({ is }) => is));
  });

  it('are counted for their aisle', () => {
    const counted = BATCH_CASES.map((entry) => {
      const aisle = { _id: 'a', title: 'Fresh', ...entry.aisle };
      const batch = { _id: 'b', aisleRef: 'a', ...batchOf(entry) };
      const [row] = aggregate([aisle], asBody(activityPipeline(isFixed(entry), 0, -1)), () => [batch]);
      const names = ['treated', 'withdrawal', 'markdown', 'outOfStock'].filter((name) => row![name]);
      return [entry.is, row!['total'], ...names];
    });
    expect(counted).toEqual(BATCH_CASES.map(({ is, due }) => [is, due ? 1 : 0, ...(due && due !== 'undated' ? [due] : [])]));
  });

  it('have the day that somebody has chosen, in whatever time zone', () => {
    const now = new Date();
    const dayOf = (days: number) => [now.getFullYear(), now.getMonth(), now.getDate() + days] as const;
    const chosenOn = (days: number) => ({
      Athens: new Date(Date.UTC(...dayOf(days), -3)),
      Montreal: new Date(Date.UTC(...dayOf(days), 4)),
      'a phone that stored the time as well': new Date(...dayOf(days), 14, 37, 12),
    });
    const isDue = (date: Date) => {
      const where = exportWhere('productbatch', dueFilters({}, false, []));
      const pipeline = asBody(activityPipeline(false, 0, -1));
      const [row] = aggregate([{ _id: 'a' }], pipeline, () => [{ _id: 'b', aisleRef: 'a', date }]);
      return [isDueToday({ date }), whereTest(asBody(where))({ _id: 'b', date }), row!['total'] === 1];
    };
    for (const [place, date] of Object.entries(chosenOn(0))) expect(isDue(date), place).toEqual([true, true, true]);
    for (const [place, date] of Object.entries(chosenOn(1))) expect(isDue(date), place).toEqual([false, false, false]);
  });
});
