/**
 * Whether a challenge is planned, under way or over. The names of these states are in a file of their own, as the models
 * need them before anything reads a date.
 */
import { type DateInput, isDateAfter, isDateBefore } from './dates';
import { IncentiveStatus } from './incentive-types';

interface Timed {
  status?: string | null;
  startDate?: DateInput | null;
  endDate?: DateInput | null;
}

/** The stored state, or else the one that follows from the dates. */
export function incentiveStatus({ status, startDate, endDate }: Timed): string | undefined {
  if (status || !startDate || !endDate) return status || undefined;
  const now = new Date();
  if (isDateBefore(now, startDate)) return IncentiveStatus.scheduled;
  return isDateAfter(now, endDate) ? IncentiveStatus.completed : IncentiveStatus.inProgress;
}
