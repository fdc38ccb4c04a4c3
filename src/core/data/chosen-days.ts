import { currentTimeZone } from '@helpers/dates';

const QUARTER_OF_AN_HOUR = 900_000;
const HOUR = 3_600_000;

/** An expression for the day that somebody has chosen, stored as a midnight: see `dayOf`. `date` is the expression for its moment. */
export function chosenDay(date: unknown, format = '%Y-%m-%d'): object {
  const isMidnight = { $eq: [{ $mod: [{ $subtract: [date, { $toDate: 0 }] }, QUARTER_OF_AN_HOUR] }, 0] };
  return {
    $cond: [
      isMidnight,
      { $dateToString: { date: { $add: [date, 13 * HOUR] }, format } },
      { $dateToString: { date, format, timezone: currentTimeZone() } },
    ],
  };
}
