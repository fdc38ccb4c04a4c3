/** Moves every date of a record by whole days; the time of day stays. */
import { reviveDate } from '../../http/dates';
import type { LogEntry } from '../../database/message-log';

const DAY = 24 * 60 * 60 * 1000;
const DAY_TEXT = /^\d{4}-\d{2}-\d{2}$/;

/**
 * Takes the local calendar day but places it at noon UTC, so that two days lie an exact multiple
 * of `DAY` apart even when the clocks change between them. From 23:50 to 00:10 the next day counts
 * as 1.
 */
const noon = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate(), 12);

/** How many midnights lie between two moments. */
export const daysBetween = (from: Date, to: Date): number => Math.round((noon(to) - noon(from)) / DAY);

export function shiftDate(date: Date, days: number): Date {
  const shifted = new Date(date);
  // Counts in local calendar days: 31 January plus 1 rolls over to 1 February, and the local hour
  // survives a clock change, which adding `DAY` would not ensure.
  shifted.setDate(date.getDate() + days);
  return shifted;
}

export function shiftDates<T>(value: T, days: number): T {
  // With 0 days the caller gets the same object back, not a copy.
  return (days ? shift(value, days) : value) as T;
}

/** When a message was sent: its token begins with the milliseconds. */
export const timeOf = ({ timetoken }: LogEntry): Date => new Date(Number(timetoken.slice(0, 13)));

export const shiftMessage = (entry: LogEntry, days: number): LogEntry => ({
  ...shiftDates(entry, days),
  timetoken: `${shiftDate(timeOf(entry), days).getTime()}${entry.timetoken.slice(13)}`,
});

function shift(value: unknown, days: number): unknown {
  if (typeof value === 'string') return shiftText(value, days);
  if (value instanceof Date) return shiftDate(value, days);
  if (Array.isArray(value)) return value.map((entry) => shift(entry, days));
  if (value === null || typeof value !== 'object') return value;
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, shift(member, days)]));
}

function shiftText(text: string, days: number): string {
  if (DAY_TEXT.test(text)) {
    const time = Date.parse(text) + days * DAY;
    // Text such as "2024-13-45" fits the pattern but is no date, and `toISOString` would throw on
    // it.
    return Number.isNaN(time) ? text : new Date(time).toISOString().slice(0, 10);
  }
  const date = reviveDate(text);
  return date instanceof Date ? shiftDate(date, days).toISOString() : text;
}
