import { clockIn, momentIn } from '@helpers/time-zones';
import type { SeedContext } from '../backend';
import { brandOf } from './brands';
import type { Store } from './organisation';

/** A moment so many days from the day on which the demo data is made. */
export function daysFrom(today: Date, days: number, hour = 9, minute = 0): Date {
  const date = new Date(today);
  date.setDate(date.getDate() + days);
  date.setHours(hour, minute, 0, 0);
  return date;
}

/** The same for the past, and so never later than now. */
export function daysAgo(today: Date, days: number, hour = 9, minute = 0): Date {
  const date = daysFrom(today, -days, hour, minute);
  return date < today ? date : new Date(today.getTime() - (25 - hour) * 60_000);
}

/** In stores of other time zones, work begins and ends by their own clocks. */
export function atStore({ tenant, today }: SeedContext, { timezone }: Store, date: Date): Date {
  const office = brandOf(tenant.edition).timezone;
  if (timezone === office) return date;
  const there = momentIn(timezone, clockIn(office, date));
  return date < today && there > today ? today : there;
}
