/** The dates by which the latest records are looked for. */
import type { EntityBase } from '@contract/wire';
import { instantOf } from '../query/values';

const DATES = ['_lmt', '_ect', 'finishedDate', 'duedate', 'date', 'reporting_date', 'treatedDate', 'validatedDate'];
/** Here the latest are not those that were written last: the past is imported, and events are planned long before. */
const DATES_OF: Partial<Record<string, readonly string[]>> = {
  calendarEvents: ['startDate', 'endDate'],
  salesdata: ['reporting_date'],
};

export const datesOf = (base: string): readonly string[] => DATES_OF[base] ?? DATES;

/** The last of a record's dates: none of them is later. */
export const timeOf = (record: EntityBase, dates: readonly string[] = DATES): number =>
  Math.max(0, ...dates.map((field) => instantOf(record[field]) ?? 0));
