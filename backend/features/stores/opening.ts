/** When a store is open, by its own clock. */
import type { EntityBase } from '@contract/wire';
import { clockOf } from './store-clock';

interface Day {
  isOpen?: boolean;
  periods?: { from: string; to: string }[] | null;
}
export type Week = Record<string, Day | undefined> | null | undefined;

const DAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];
const ALL_DAY = { from: '00:00', to: '24:00' };

interface Span {
  start: number;
  end: number;
}

function at(day: Date, time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), hours, minutes).getTime();
}

/** The opening hours with all days. Days that nobody has entered count as open, as they look where people enter the hours. */
export function wholeWeek(week: Week): Week {
  if (!week || !Object.keys(week).length) return week;
  return Object.fromEntries(DAYS.map((day) => [day, week[day] ?? { isOpen: true, periods: [ALL_DAY] }]));
}

/** When a store is open on one day. A store without opening hours is always open. */
function spansOn(week: Week, day: Date): Span[] {
  const hours = week?.[DAYS[day.getDay()]!];
  if (hours && hours.isOpen !== true) return [];
  const periods = hours?.periods?.length ? hours.periods : [ALL_DAY];
  return periods.map(({ from, to }) => ({ start: at(day, from), end: at(day, to) })).sort((a, b) => a.start - b.start);
}

/** When a store closes that is open now; nothing while it is closed, `Infinity` when it never closes. */
export function closingTime(store: Partial<EntityBase> & { openingHours?: Week }, now: Date): number | undefined {
  const clock = clockOf(store);
  const end = endOnClock(store.openingHours, clock.at(now));
  return end === undefined || end === Infinity ? end : clock.momentOf(new Date(end)).getTime();
}

function endOnClock(week: Week, now: Date): number | undefined {
  let end: number | undefined;
  for (let days = 0; days <= DAYS.length; days++) {
    const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() + days);
    for (const span of spansOn(week, day)) {
      if (end === undefined ? span.start <= now.getTime() && now.getTime() < span.end : span.start <= end) {
        end = Math.max(end ?? 0, span.end);
      }
    }
    // The store closes before midnight.
    const midnight = new Date(day.getFullYear(), day.getMonth(), day.getDate() + 1).getTime();
    if (end === undefined || end < midnight) return end;
  }
  return Infinity;
}
