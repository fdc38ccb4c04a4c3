/**
 * Dates: reading, writing and calculating, in the user's language and time zone. Everything takes a date, an ISO text
 * or milliseconds; a text without a time zone is local time.
 */
import dayjs, { type Dayjs, type ManipulateType } from 'dayjs/esm';
// These languages are built in: loading them would make the login wait longer than they take.
import 'dayjs/esm/locale/en-gb';
import 'dayjs/esm/locale/fr';
import localizedFormat from 'dayjs/esm/plugin/localizedFormat';
import relativeTime from 'dayjs/esm/plugin/relativeTime';
import { languageOf, loadDateLocale, standardLanguageTag } from './locales';
import { capitalizeFirst, twoDigits } from './text';
import { currentLanguageCode, hasText, translateKey } from './texts';
import { notifyUi } from './ui-state';

dayjs.extend(localizedFormat);
dayjs.extend(relativeTime);

export type DateInput = Date | string | number;
type MaybeDate = DateInput | null | undefined;
export type DateUnit = 'year' | 'quarter' | 'month' | 'week' | 'day' | 'hour' | 'minute' | 'second';

/** The names that callers and stored records use for the units: "m" is the month, "mm" the minute. */
const UNIT_NAMES: Record<DateUnit, string[]> = {
  year: ['years', 'year', 'y'],
  quarter: ['quarters', 'quarter', 'q'],
  month: ['months', 'month', 'm'],
  week: ['weeks', 'week', 'w'],
  day: ['days', 'day', 'd'],
  hour: ['hours', 'hour', 'h'],
  minute: ['minutes', 'minute', 'mm'],
  second: ['seconds', 'second', 's'],
};
const UNITS = new Map(Object.entries(UNIT_NAMES).flatMap(([unit, names]) => names.map((name) => [name, unit as DateUnit])));

const dateUnitOf = (name: string | null | undefined): DateUnit | undefined => UNITS.get((name ?? '').toLowerCase());

/** ISO texts and those that `Date` itself writes; browsers would also take "Shop 12" for a date. */
const DATE_TEXT = /^(\d{4}[-/]\d{1,2}\b|[A-Z][a-z]{2},? .+ \d{4} \d\d:)/;

/** The date that a value stands for; null without a value, an invalid date for a text that is none. */
export function parseDate(value: DateInput): Date;
export function parseDate(value: MaybeDate): Date | null;
export function parseDate(value: MaybeDate): Date | null {
  if (value === null || value === undefined || value === '') return null;
  return typeof value === 'string' && !DATE_TEXT.test(value) ? new Date(NaN) : dayjs(value).toDate();
}

export function isDateValue(value: unknown): value is DateInput {
  const readable = typeof value === 'string' || typeof value === 'number' || value instanceof Date;
  return readable && !Number.isNaN(parseDate(value)?.getTime() ?? NaN);
}

/** A text with a day and without a time zone. */
const LOCAL_DAY = /^\d{4}-\d\d-\d\d(?!.*(Z|[+-]\d\d:?\d\d)$)/;
const QUARTER_OF_AN_HOUR = 900_000;
const HOUR = 3_600_000;

/**
 * The day that somebody has chosen, such as "2026-05-06"; an empty text for a value that is no date. A chosen day is stored as
 * the midnight of his own clock, or as its last millisecond if it is a last day, and must be the same day for readers in other
 * time zones. 13 hours after midnight it is the same day in UTC, in whatever time zone he was. Midnights are recognised by the
 * full quarter of an hour. Any other moment has the day of the reader's clock, or the one that `onClock` shows in another time
 * zone.
 */
export function dayOf(day: unknown, onClock = (moment: Date): Date => moment): string {
  if (!isDateValue(day)) return '';
  if (typeof day === 'string' && LOCAL_DAY.test(day)) return day.slice(0, 10);
  const date = parseDate(day);
  const moment = date.getTime();
  const isLast = (moment + 1) % QUARTER_OF_AN_HOUR === 0;
  if (moment % QUARTER_OF_AN_HOUR && !isLast) return formatDate(onClock(date), 'YYYY-MM-DD');
  return new Date(moment + (isLast ? -11 : 13) * HOUR + 1).toISOString().slice(0, 10);
}

/** Whether a chosen day lies within these, both of them included; null for a bound that is open. */
export function isWithinDays(day: unknown, [first, last]: readonly unknown[]): boolean {
  const found = dayOf(day);
  return found !== '' && (!first || found >= String(first)) && (!last || found <= String(last));
}

/** The date some units later; 31 January plus a month is the last day of February. Unknown units count as days. */
export function addToDate(date: MaybeDate, unit?: string, amount = 0): Date {
  return shift(dayjs(parseDate(date) ?? undefined), dateUnitOf(unit) ?? 'day', amount).toDate();
}

export function subtractFromDate(date: MaybeDate, unit: string, amount: number): Date {
  const known = dateUnitOf(unit);
  if (!known) throw new Error(`type ${unit} not supported`);
  return shift(dayjs(parseDate(date) ?? undefined), known, -amount).toDate();
}

function shift(date: Dayjs, unit: DateUnit, amount: number): Dayjs {
  return unit === 'quarter' ? date.add(amount * 3, 'month') : date.add(amount, unit as ManipulateType);
}

/** The first moment of the year, quarter, month, week or day around a date; weeks start as the user's language has it. */
export const startOfUnit = (date: DateInput, unit: string): Date | undefined => edgeOf('startOf', date, unit);
/** The last millisecond of the year, quarter, month, week or day around a date. */
export const endOfUnit = (date: DateInput, unit: string): Date | undefined => edgeOf('endOf', date, unit);

function edgeOf(edge: 'startOf' | 'endOf', date: DateInput, name: string): Date | undefined {
  const unit = dateUnitOf(name);
  if (!unit || unit === 'hour' || unit === 'minute' || unit === 'second') return undefined;
  const local = localized(date);
  if (unit !== 'quarter') return local[edge](unit).toDate();
  const monthInQuarter = local.month() % 3;
  const edgeMonth = local.subtract(monthInQuarter - (edge === 'startOf' ? 0 : 2), 'month');
  return edgeMonth[edge]('month').toDate();
}

/** Whether the first date lies before the second, compared in whole units when one is given. */
export function isDateBefore(a: MaybeDate, b: MaybeDate, unit?: string): boolean {
  return compare(a, b, unit) < 0;
}

export function isDateAfter(a: MaybeDate, b: MaybeDate, unit?: string): boolean {
  return compare(a, b, unit) > 0;
}

/** NaN, so neither before nor after, when a date is missing. */
function compare(a: MaybeDate, b: MaybeDate, unit?: string): number {
  const [first, second] = [a, b].map((value) => {
    const date = parseDate(value);
    return (date && unit ? (startOfUnit(date, unit) ?? date) : date)?.getTime() ?? NaN;
  });
  return first - second;
}

/** The number of whole units from the earlier date to the later one, negative the other way round; null when a date is missing. */
export function dateDifference(later: DateInput, earlier: DateInput, unit: string): number;
export function dateDifference(later: MaybeDate, earlier: MaybeDate, unit: string): number | null;
export function dateDifference(later: MaybeDate, earlier: MaybeDate, unit: string): number | null {
  const [end, start] = [parseDate(later), parseDate(earlier)];
  if (!end || !start) return null;
  const known = dateUnitOf(unit);
  if (known === 'quarter') return Math.trunc(dayjs(end).diff(start, 'month', true) / 3);
  return dayjs(end).diff(start, known ?? 'millisecond');
}

/** Writes a date with a pattern such as "L", "L LT", "HH:mm" or "ddd D MMM"; an empty text for a value that is no date. */
export function formatDate(date: MaybeDate, pattern: string): string {
  const local = localized(date);
  return local.isValid() ? local.format(pattern) : '';
}

/** The time, preceded by the day unless that is today. */
export const formatMoment = (date: MaybeDate): string =>
  formatDate(date, formatDate(date, 'L') === formatDate(new Date(), 'L') ? 'LT' : 'L LT');

/** "Thursday 24 December" or "Thursday, December 24", with the year unless it is the current one. */
export function formatDay(date: MaybeDate): string {
  if (!isDateValue(date)) return '';
  const day = parseDate(date);
  const year = day.getFullYear() === new Date().getFullYear() ? undefined : 'numeric';
  const language = standardLanguageTag(currentLanguageCode());
  return capitalizeFirst(day.toLocaleDateString(language, { weekday: 'long', day: 'numeric', month: 'long', year }));
}

/** A period from one moment to another. The day is written once when both are on the same one. */
export function formatPeriod(start: MaybeDate, end: MaybeDate, isWholeDays?: boolean | null): string {
  const pattern = isWholeDays ? 'L' : 'L LT';
  const isOneDay = formatDate(start, 'L') === formatDate(end, 'L');
  const until = formatDate(end, isOneDay && !isWholeDays ? 'LT' : pattern);
  return [...new Set([formatDate(start, pattern), until])].filter(Boolean).join(' – ');
}

/** "3 hours ago", "in 2 days"; with `plain` only the duration. */
export function relativeTimeFromNow(date: MaybeDate, plain = false): string {
  const local = localized(date);
  if (!local.isValid()) return '';
  useOwnRelativeTexts(dayjs.Ls[local.locale()]);
  return local.fromNow(plain);
}

const RELATIVE_TEXTS: Record<string, string> = {
  future: 'FUTURE',
  past: 'PAST',
  s: 'S',
  m: 'MIN',
  mm: 'MINS',
  h: 'H',
  hh: 'HH',
  d: 'D',
  dd: 'DD',
  M: 'M',
  MM: 'MM',
  y: 'Y',
  yy: 'YY',
};

/** Replaces the date library's texts for relative times by the client's own, where the dictionary has them. */
function useOwnRelativeTexts(locale: ILocale): void {
  const own = Object.entries(RELATIVE_TEXTS).map(([name, suffix]) => [name, `RELATIVETIME_${suffix}`]);
  const texts = own.filter(([, key]) => hasText(key)).map(([name, key]) => [name, translateKey(key)]);
  if (texts.length) locale.relativeTime = { ...locale.relativeTime, ...Object.fromEntries(texts) };
}

/** The names of the months in the user's language, in the form that they have outside a date. */
export function monthNames(): string[] {
  // Languages with another form within dates have a function here, which carries the plain names in `s`.
  const months = currentLocale().months as string[] | { s?: string[] } | undefined;
  return (Array.isArray(months) ? months : (months?.s ?? [])).map(capitalizeFirst);
}

/** The names of the weekdays in the user's language, beginning with the day on which its weeks start. */
export function weekdayNames(): string[] {
  const { weekdays, weekStart = 0 } = currentLocale();
  const names = (weekdays ?? dayjs.Ls['en'].weekdays ?? []).map(capitalizeFirst);
  return [...names.slice(weekStart), ...names.slice(0, weekStart)];
}

/** 3907 seconds as "1h05m07s", or "1:05:07" when not `long`. */
export function formatDuration(seconds: number, long = true): string {
  if (!(seconds >= 0)) return '';
  const [hours, minutes, rest] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, Math.floor(seconds) % 60];
  const text = `${hours ? `${hours}h` : ''}${seconds >= 60 ? `${twoDigits(minutes)}m${twoDigits(rest)}` : rest}s`;
  return long ? text : text.replace(/[hm]/g, ':').replace('s', '');
}

/** The name of the device's time zone, for example "Europe/Paris". */
export const currentTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

const awaited = new Set<string>();

const localized = (date: MaybeDate): Dayjs => dayjs(parseDate(date)).locale(currentLocale().name);

/** The locale of the user's language. Until it has loaded, English is used; then the elements are drawn again. */
function currentLocale(): ILocale {
  const language = currentLanguageCode();
  const { dates } = languageOf(language);
  if (!(dates in dayjs.Ls) && !awaited.has(language)) {
    awaited.add(language);
    loadDateLocale(language).then(
      () => notifyUi('texts'),
      () => awaited.delete(language),
    );
  }
  return dayjs.Ls[dates] ?? dayjs.Ls['en'];
}
