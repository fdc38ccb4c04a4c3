import { invalid } from '../../http/errors';
import type { Entry, Guard } from '../../records/entry';

export const courseGuard: Guard = { kept: [checkStars] };

/** The average rating of a course is made of these stars. */
function checkStars({ record: { rating: stars }, before }: Entry): void {
  if (stars === before?.['rating'] || stars === undefined || stars === null) return;
  if (!Number.isInteger(stars) || Number(stars) < 1 || Number(stars) > 5) throw invalid('A course gets one to five stars');
}
