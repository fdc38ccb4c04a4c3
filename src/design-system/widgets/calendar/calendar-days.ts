/** Calculates the days that a calendar shows, and the range that is chosen on them. */
import { type DateInput, addToDate, endOfUnit, isDateValue, parseDate, startOfUnit } from '@helpers/dates';

/** The period that a calendar shows at once, and by which it moves on. */
export type CalendarUnit = 'month' | 'week';

export interface Period {
  start: Date;
  end: Date;
  /** Always whole weeks: the first and the last may contain days of the months beside. */
  weeks: Date[][];
}

/** A number by which days can be compared: 20260916. */
export const dayNumber = (date: Date): number => date.getFullYear() * 10_000 + (date.getMonth() + 1) * 100 + date.getDate();
export const isSameDay = (a: Date, b: Date): boolean => dayNumber(a) === dayNumber(b);

export const daysLater = (date: Date, days: number): Date => new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);

export const readDate = (value: unknown): Date | undefined => (isDateValue(value) ? parseDate(value) : undefined);

/** The month or week around a day. Weeks begin with the first day of the week in the user's language. */
export function periodAround(day: DateInput, unit: CalendarUnit): Period {
  const start = startOfUnit(day, unit) as Date;
  const end = endOfUnit(day, unit) as Date;
  const weeks: Date[][] = [];
  for (let first = startOfUnit(start, 'week') as Date; first <= end; first = daysLater(first, 7)) {
    weeks.push(Array.from({ length: 7 }, (_, index) => daysLater(first, index)));
  }
  return { start, end, weeks };
}

/** The period around a day, between the one before and the one after it. */
export function periodsAround(day: Date, unit: CalendarUnit): Period[] {
  const own = periodAround(day, unit);
  return [periodAround(addToDate(own.start, unit, -1), unit), own, periodAround(addToDate(own.start, unit, 1), unit)];
}

export interface DayRange {
  lower?: Date;
  upper?: Date;
}

/** The range after a tap on a day. A second tap on the same day makes it a range of this one day. */
export function pickInRange({ lower, upper }: DayRange, day: Date): DayRange {
  if (!lower) return { lower: day };
  if (upper && !isSameDay(lower, upper)) {
    if (day > upper) return { lower, upper: day };
    if (day < lower) return { lower: day, upper };
    if (day > lower && day < upper) return { lower, upper: day };
    return isSameDay(day, upper) ? { lower: day } : { lower: day, upper: day };
  }
  if (isSameDay(day, lower)) return { lower: day, upper: day };
  return day > lower ? { lower, upper: day } : { lower: day };
}
