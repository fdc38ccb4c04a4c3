/** The options in the fields of a schedule, and the check whether a schedule is complete. */
import { formatTimeValue, is24HourClock } from '@helpers/clock';
import { isDateBefore } from '@helpers/dates';
import type { RecurrenceOptions, RecurrenceSchedule } from '@helpers/recurrence';
import { translateKey } from '@helpers/texts';
import type { LocalChoice } from '../picking/local-picker';

export const FREQUENCIES = ['ZUVEXADAY', 'ZUVEXAWEEK', 'MONTH'];
export const WEEKDAYS = ['MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY', 'SUNDAY'];
export const END_MODES = ['DYNAMIC', 'FIXEDBYCOUNT', 'FIXEDBYDATE'];
/** The earliest end that can be chosen for a schedule without a start. */
export const LOADED = new Date();

/** The options of a new schedule: every morning at nine, without an end. */
export const NEW_OPTIONS: RecurrenceOptions = { frequency: 'ZUVEXADAY', interval: 1, byhour: [9] };

/** The hours of a day, shown in the format of the device's clock and stored as numbers. */
export function hourChoices(): LocalChoice[] {
  const is24Hour = is24HourClock();
  return Array.from({ length: 24 }, (_, hour) => ({ _id: hour, title: formatTimeValue(new Date(2000, 0, 1, hour), is24Hour) }));
}

export const monthModes = (): LocalChoice[] => [
  { _id: 'MONTHDAY', title: translateKey('REPEATSONASPECIFICDAY') },
  { _id: 'WEEKDAY', title: translateKey('REPEATSONASPECIFICPOSITION') },
];
export const monthDays = (): LocalChoice[] => Array.from({ length: 31 }, (_, day) => ({ _id: day + 1, title: String(day + 1) }));

/** The key "SECOND" means a part of a minute, so two of the positions have keys of their own. */
export const positions = (): LocalChoice[] =>
  ['FIRST', 'SECOND', 'THIRD', 'ZUVEXALAST'].map((position) => ({
    _id: position,
    title: translateKey(position === 'SECOND' || position === 'THIRD' ? `REPEAT${position}` : position),
  }));

export function isScheduleValid({ start, end }: RecurrenceSchedule = {}): boolean {
  if (!start?.date || !end?.mode) return false;
  if (end.mode === 'FIXEDBYCOUNT') return (end.count ?? 0) >= 1;
  if (end.mode === 'FIXEDBYDATE') return Boolean(end.date) && !isDateBefore(end.date, start.date);
  return true;
}
