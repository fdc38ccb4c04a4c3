/** The opening hours of a week: how they are stored, and how they change while somebody edits them. */
import { formatTimeValue } from '@helpers/clock';
import { twoDigits } from '@helpers/text';

/** A period of a day, from one time to another, both as "HH:mm". The end of the day is "24:00". */
export interface Period {
  from: string;
  to: string;
}

export interface DayHours {
  isOpen?: boolean;
  periods?: Period[] | null;
}

export const DAYS = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'] as const;
export type Day = (typeof DAYS)[number];
export type OpeningHours = Partial<Record<Day, DayHours>>;
/** The hours of a store that may be in another time zone than this device. */
export type HoursElsewhere = OpeningHours & { timeZone?: string };
export type DayState = 'ALLDAY' | 'OPENED' | 'CLOSED';

export const STEP = 30;
const HOUR = 60;
const WHOLE_DAY = 24 * HOUR;
export const MOST_PERIODS = 5;

const ALL_DAY: Period = { from: '00:00', to: '24:00' };
const USUAL: Period = { from: '09:00', to: '18:00' };

export function minutesOf(time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * HOUR + minutes;
}

export const timeOf = (minutes: number): string => [Math.floor(minutes / HOUR), minutes % HOUR].map(twoDigits).join(':');

/** The time in the format of the device's clock, such as "12:00 pm". */
export function shownTime(minutes: number, is24Hour: boolean): string {
  return is24Hour ? timeOf(minutes) : formatTimeValue(new Date(2000, 0, 1, 0, minutes), false);
}

const isAllDay = ({ from, to }: Period): boolean => from === ALL_DAY.from && to === ALL_DAY.to;
export const listedPeriods = (day: DayHours | undefined): Period[] => (day?.periods ?? []).filter((period) => !isAllDay(period));

/** Whether a day is open, open all day, or closed. A day without any data is open all day. */
export function stateOf(day: DayHours | undefined): DayState {
  if (day && day.isOpen !== true) return 'CLOSED';
  return listedPeriods(day).length ? 'OPENED' : 'ALLDAY';
}

const PERIODS: Record<DayState, Period[]> = { ALLDAY: [ALL_DAY], OPENED: [USUAL], CLOSED: [] };
export const withState = (day: DayHours | undefined, state: DayState): DayHours => ({
  ...day,
  isOpen: state !== 'CLOSED',
  periods: PERIODS[state],
});

export const startsOf = (): number[] => timesBetween(0, WHOLE_DAY - STEP);
export const endsOf = ({ from }: Period): number[] => timesBetween(minutesOf(from) + STEP, WHOLE_DAY);

const timesBetween = (first: number, last: number): number[] =>
  Array.from({ length: Math.max(0, Math.floor((last - first) / STEP) + 1) }, (_, index) => first + index * STEP);

/** The period with another start. It lasts half an hour at least. */
export const withStart = ({ to }: Period, start: number): Period => ({
  from: timeOf(start),
  to: start < minutesOf(to) ? to : timeOf(start + STEP),
});

/** A new period of one hour, which begins an hour after the last one. Undefined when the day has no room for it. */
export function nextPeriod(periods: readonly Period[]): Period | undefined {
  const end = Math.max(0, ...periods.map(({ to }) => minutesOf(to)));
  const start = Math.ceil((end + HOUR) / STEP) * STEP;
  if (periods.length >= MOST_PERIODS || start + STEP > WHOLE_DAY) return undefined;
  return { from: timeOf(start), to: timeOf(Math.min(start + HOUR, WHOLE_DAY)) };
}

const weekOf = (stateOn: (day: Day) => DayState): OpeningHours =>
  Object.fromEntries(DAYS.map((day) => [day, withState(undefined, stateOn(day))]));

export const closedWeek = (): OpeningHours => weekOf(() => 'CLOSED');
export const usualWeek = (): OpeningHours => weekOf((day) => (day === 'sun' ? 'CLOSED' : 'OPENED'));

/** The closed days, numbered as by `Date.getDay`. A day without any data counts as closed, because it takes no bookings. */
export function closedWeekdays(hours: OpeningHours | null | undefined): number[] {
  if (!hours) return [];
  const fromSunday = [...DAYS.slice(-1), ...DAYS.slice(0, -1)];
  return [...fromSunday.keys()].filter((index) => !hours[fromSunday[index]]?.isOpen);
}
