/*
 * Tests the cards and the chart columns that `historyCards` builds from checks at fixed distances
 * before one moment.
 */
import type { MissionDescription } from '@models/mission-description.model';
import { type Check, historyCards } from './history-cards';

const HOUR = 3_600_000;
/**
 * The moment has no time zone, so it is noon in local time wherever the test runs. The result is
 * in UTC, as ISO text.
 */
const ago = (hours: number): string => new Date(Date.parse('2026-03-10T12:00:00') - hours * HOUR).toISOString();
const check = (descriptionRef: string, hours: number, ownerDisplayName = 'Ana'): Check => ({
  _id: `${descriptionRef}${hours}`,
  descriptionRef,
  finishedDate: ago(hours),
  ownerDisplayName,
});
const campaign = (_id: string, more = {}) => ({ _id, title: _id, ...more }) as MissionDescription;
/**
 * Reads the column heights from all series and drops the zeros, so empty columns between the dates
 * do not matter.
 */
const heights = ({ chartConfig }: ReturnType<typeof historyCards>[number]) =>
  chartConfig.series.flatMap(({ data }) => data.map((point) => (point as { y?: number }).y ?? 0)).filter(Boolean);

describe('What visitors read of the campaigns in a store', () => {
  it('has one card for each that was done there, the latest first', () => {
    // `round` is listed twice but must give one card, and `never` has no checks and must give
    // none.
    const campaigns = [campaign('round'), campaign('fridge', { processIcon: 'snow' }), campaign('round'), campaign('never')];
    const cards = historyCards(campaigns, [check('fridge', 1, 'Ben'), check('round', 2), check('fridge', 30)]);
    expect(cards.map(({ _id, icon, count, lastDate, user }) => [_id, icon, count, lastDate, user])).toEqual([
      ['fridge', 'snow', 2, ago(1), 'Ben'],
      ['round', 'campaign', 1, ago(2), 'Ana'],
    ]);
  });

  // In the second row, 1 and 2 hours ago fall on the same day, 30 and 240 hours ago on two others,
  // which gives the heights 1, 1 and 2. In the third, 1 hour and 9 days ago are both in March.
  it.each([
    ['hours', [1, 1.5, 20], [1, 1, 1]],
    ['days', [1, 2, 30, 240], [1, 1, 2]],
    ['months', [1, 24 * 9, 24 * 400], [1, 2]],
  ])('shows how often it was done by %s, as its columns can be told apart', (_, hours, expected) => {
    const [card] = historyCards(
      [campaign('round')],
      hours.map((at) => check('round', at)),
    );
    expect(heights(card!).sort()).toEqual(expected);
  });
});
