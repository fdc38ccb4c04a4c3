/*
 * Checks how the participants of challenges are ranked, measured against milestones and put into
 * words, and how records are changed for saving and for charts. Most cases feed on two samples: a
 * competition built from its sums, and a team challenge of which some targets are incomplete.
 */
import {
  type RankedIncentive,
  averageMilestoneResult,
  incentiveKpiPeriods,
  incentiveResults,
  incentiveStatusTag,
  incentiveTotalTarget,
  ordinalLabel,
  participantProgressText,
  participantResult,
  stripIncentiveRelations,
} from './incentives';
import { setTranslations } from './texts';

const competition = (winners: number, sums: number[]): RankedIncentive => ({
  type: 'competition',
  partType: 'individual',
  winners,
  participants: sums.map((sum, index) => ({ participantRef: `p${index}`, sum })),
});
/**
 * Two participants have nothing to reach: the target of "c" has no milestones, and that of "d" is
 * not in the list.
 */
const challenge: RankedIncentive = {
  type: 'milestones',
  partType: 'teams',
  unit: 'pairs',
  targets: [
    { id: 't', milestones: [{ value: 50 }, { value: 100 }] },
    { id: 'empty', milestones: [] },
  ],
  participants: [
    { participantRef: 'a', sum: 75, target: 't' },
    { participantRef: 'b', sum: 100, target: 't' },
    { participantRef: 'c', sum: 30, target: 'empty' },
    { participantRef: 'd', sum: 30, target: 'gone' },
  ],
};

// A plus marks a winner. Equal sums share a place, and the next sum takes the next number. A place
// wins while fewer than `winners` participants are ahead of it: with two winners, 10, 9, 9, 8
// gives three, but 10, 10, 9, 9 leaves the nines out.
it.each([
  [2, [10, 9, 9, 8], '1+ 2+ 2+ 3'],
  [2, [10, 10, 9, 9], '1+ 1+ 2 2'],
  [1, [3, 7, 7, 1], '2 1+ 1+ 3'],
  [5, [2, 1], '1+ 2+'],
  [0, [2, 1], '1 2'],
])('lets %i win with %o: %s', (winners, sums, ranks) => {
  const results = [...incentiveResults(competition(winners, sums)).values()];
  expect(results.map(({ position, isWinner }) => `${position}${isWinner ? '+' : ''}`).join(' ')).toBe(ranks);
});

it('measures everybody by the highest milestone of their target', () => {
  const results = [...incentiveResults(challenge).values()];
  expect(results.map(({ result, textResult, isWinner }) => [result, textResult, isWinner])).toEqual([
    [0.75, '75%', false],
    [1, '100%', true],
    [0, '0%', false],
    [0, '0%', false],
  ]);
  // Only "a" and "b" count: (0.75 + 1) / 2. Likewise, the total below is 100 for each of them.
  expect(averageMilestoneResult(challenge)).toBe(0.875);
  expect(averageMilestoneResult(competition(1, [1]))).toBeNaN();
  expect(incentiveTotalTarget(challenge)).toBe(200);
  // The user takes no part personally, so the result is found through the second of the group ids.
  const mine = participantResult(challenge, 'somebody', ['x', 'a']);
  expect(participantProgressText(mine)).toBe('75/100 pairs');
});

it.each([
  [{ unit: '€', isUnitCurrency: true }, true, '€ 1.5 K'],
  [{ unit: '€', isUnitCurrency: true }, false, '€ 1,500.13'],
  [{ unit: '€', isUnitCurrency: true, participants: [{ participantRef: 'p0', sum: 113.9 }] }, true, '€ 113.90'],
  [{ unit: 'pairs' }, true, '1.5 K pairs'],
  [{}, true, '1.5 K'],
])('writes progress with %o', (incentive, abbreviate, text) => {
  const result = participantResult({ ...competition(1, [1500.126]), ...incentive }, 'p0');
  expect(participantProgressText(result, abbreviate)).toBe(text);
});

it('counts places as people do', () => {
  setTranslations({ STSUFFIX: 'st', NDSUFFIX: 'nd', RDSUFFIX: 'rd', THSUFFIX: 'th', PLACELABEL: 'place' });
  // 11 and 112 take "th" although they end in 1 and 2; 0 stands for no place.
  const labels = [0, 1, 11, 22, 103, 112].map((position) => ordinalLabel({ position }));
  expect(labels).toEqual(['', '1st place', '11th place', '22nd place', '103rd place', '112th place']);
});

// Dates are days from now. A stored state wins over them, so a draft stays one after its end.
it.each<[{ startDate?: number; endDate?: number; status?: string }, string | undefined]>([
  [{}, undefined],
  [{ startDate: -1, endDate: 1 }, 'INPROGRESS'],
  [{ startDate: 1, endDate: 2 }, 'SCHEDULED'],
  [{ startDate: -2, endDate: -1 }, 'COMPLETED'],
  [{ status: 'draft', startDate: -2, endDate: -1 }, 'DRAFT'],
])('tells the state of %o', ({ startDate, endDate, status }, text) => {
  const day = (offset?: number) => (offset === undefined ? undefined : new Date(Date.now() + offset * 86_400_000));
  expect(incentiveStatusTag({ status, startDate: day(startDate), endDate: day(endDate) }).text).toBe(text);
});

it('takes the records of others out before saving, and joins those of products for showing', () => {
  const product = { _id: 'x', title: 'Boots' };
  const incentive: RankedIncentive = {
    products: [{ productRef: 'x', product }],
    participants: [{ participantRef: 'a', participant: { _id: 'a' } }],
  };
  expect(stripIncentiveRelations(incentive)).toEqual({
    products: [{ productRef: 'x' }],
    participants: [{ participantRef: 'a' }],
  });
  const sale = { productRef: 'x', count: 0, weight: 1, price: 5, value: 0 };
  const dates = { startDate: '2026-01-01', endDate: '2026-01-08' };
  const [period, ...others] = incentiveKpiPeriods(incentive, [
    { ...dates, value: 3, products: [sale, { productRef: 'x', count: 1 }] },
    { ...dates, value: 0 },
  ]);
  // The period with a value of 0 is left out.
  expect(others).toEqual([]);
  // The complete sale stays despite its zeros and gets its product record by `productRef`; the
  // entry with only a count goes.
  expect(period.products).toEqual([{ ...sale, product }]);
  expect(period.startDate).toBeInstanceOf(Date);
});
