/**
 * The words in the cells of a sheet. The import compares cells with the same words: a cell that nobody has changed leaves the stored value
 * as it is, however it looks in the sheet.
 */
import { listCell } from '@contract/sheet-rows';
import type { EntityBase } from '@contract/wire';
import { NOT_APPLICABLE } from '@helpers/conditions/field-value';
import { dayOf, parseDate } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { twoDigits, titleOfRecord } from '@helpers/text';
import { fillText } from '@helpers/texts';
import { clockIn } from '@helpers/time-zones';
import { type Wording, answerText } from '@models/form-definition/answer-text';
import type { FormField } from '@models/form-definition/definition';
import type { Backend, Call } from '../../backend';
import { dictionaryOf, sayIn } from '../../outbox/dictionary';
import { findNamed } from '../../rights/places';

export interface SheetColumn {
  /** The title of the column. */
  name: string;
  /** The field of the record that the column shows. */
  field: string;
  /** The question whose answers the column holds. */
  question?: FormField;
}

/** The column that names the time zone of the sheet's days and times: the sheet may come back from elsewhere. */
export const CLOCK = 'time_zone';

/** Whether the value is a day or a time without a zone. */
export const isClock = (value: unknown): boolean => typeof value === 'string' && !/(Z|[+-]\d\d:?\d\d)$/.test(value);

/** Whether the field holds a day, and no moment: those of people do, and the best-before date of a product. */
const isDay = (field: string, record: EntityBase): boolean =>
  ['hiringDate', 'dateOfBirth'].includes(field) || (field === 'date' && 'productRef' in record);

/** Programs for sheets take no more letters in one cell. */
const LONGEST = 32_000;

export const timeZoneOf = ({ query }: Call): string | undefined => zoneNamed(query[CLOCK]);

export function zoneNamed(name: string | undefined): string | undefined {
  try {
    return name && Intl.DateTimeFormat('en', { timeZone: name }) ? name : undefined;
  } catch {
    return undefined;
  }
}

export function cellOf(record: EntityBase, { field, question }: SheetColumn, words: Wording): string | number | undefined {
  const value = record[field];
  if (value === undefined || value === null || value === '') return undefined;
  if (typeof value === 'number' && value !== NOT_APPLICABLE) return value;
  const shown = question ?? (isDay(field, record) ? { type: FormFieldType.date } : undefined);
  return (shown ? answerText(shown, value, words) : storedText(value, words)).slice(0, LONGEST) || undefined;
}

export const isCutOff = (text: unknown): boolean => String(text).length === LONGEST;

/** The text of a value that is no answer, so that an import can read it again. */
export function storedText(value: unknown, words: Pick<Wording, 'date' | 'list' | 'say'>): string {
  if (value instanceof Date) return words.date(value, 'moment');
  const isList = Array.isArray(value) && value.every((entry) => typeof entry !== 'object' || entry instanceof Date);
  if (isList) return words.list(value.map((entry) => storedText(entry, words)));
  if (typeof value === 'object') return JSON.stringify(value);
  const text = String(value);
  // A key that stands alone is what the list of a company's texts is about.
  return text.includes('%') ? words.say(text) : text;
}

/** The words of a sheet, in the language of the form; days and times are those of `timeZone`. */
export function sheetWords({ database, settings }: Backend, tenantId: string, form?: EntityBase, timeZone?: string): Wording {
  const language = String(form?.['baseLanguage'] ?? 'en');
  const say = sayIn(database, tenantId, language);
  const [own, english] = [language, 'en'].map((code) => dictionaryOf(code, settings.clientDir));
  const key = (name: string): string => fillText(own?.[name.toUpperCase()] ?? english?.[name.toUpperCase()] ?? say(name));
  const currency = String(database.collection('tenants').get(tenantId)?.['currency']);
  const sign = String(database.collection('currencies').get(currency)?.['symbol'] ?? key('CURRENCY'));
  return {
    say,
    key,
    number: String,
    price: (value) => `${Math.round(value * 100) / 100} ${sign}`,
    date: (value, as) => {
      const onClock = (moment: Date): Date => (timeZone ? clockIn(timeZone, moment) : moment);
      if (as === 'day') return dayOf(value, onClock);
      // A time of day that somebody has answered is the same in every time zone.
      const clock = isClock(value) ? parseDate(value) : onClock(parseDate(value));
      const day = [clock.getFullYear(), twoDigits(clock.getMonth() + 1), twoDigits(clock.getDate())].join('-');
      const time = `${twoDigits(clock.getHours())}:${twoDigits(clock.getMinutes())}`;
      return as === 'time' ? time : time === '00:00' ? day : `${day} ${time}`;
    },
    list: listCell,
    nameOf: (collectionName, id) => {
      const record = findNamed(database, collectionName, id);
      const title = record?._tenantRef === tenantId ? titleOfRecord(record) : undefined;
      return typeof title === 'string' ? say(title) : undefined;
    },
  };
}
