/** Times of day, written like those of the device's own clock. */
import { type DateInput, formatDate, parseDate } from './dates';

/** Goes by the language of the device, not by that of the client. */
export const is24HourClock = (): boolean =>
  !new Intl.DateTimeFormat(navigator.language, { hour: 'numeric' }).resolvedOptions().hour12;

export const formatTimeValue = (value: DateInput | null | undefined, is24Hour = is24HourClock()): string =>
  formatDate(value, is24Hour ? 'HH:mm' : 'h:mm a');

/** Rounds to the nearest step of so many minutes, and removes the seconds. */
export function roundToMinuteStep(value: DateInput, step: number): Date {
  const date = new Date(parseDate(value));
  date.setMinutes(Math.round(date.getMinutes() / step) * step, 0, 0);
  return date;
}

/** The day `day` at the hour and minute of `time`. */
export function atTimeOf(day: DateInput, time: DateInput): Date {
  const [date, clock] = [new Date(parseDate(day)), parseDate(time)];
  date.setHours(clock.getHours(), clock.getMinutes(), 0, 0);
  return date;
}

/** The date itself, or the nearest allowed one. A latest day without a time is allowed until its end. */
export function holdBetween(date: Date, earliest?: DateInput | null, latest?: DateInput | null): Date {
  const [first, last] = [earliest, latest].map((bound) => (bound ? new Date(parseDate(bound)) : undefined));
  if (last && !last.getHours() && !last.getMinutes()) last.setHours(23, 59, 59, 999);
  if (last && date > last) return last;
  return first && date < first ? first : date;
}
