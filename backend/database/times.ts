/** The dates by which the latest records are looked for. */
import type { EntityBase } from '@contract/wire';
import { instantOf } from '../query/values';

export const DATES = ['_lmt', '_ect', 'finishedDate', 'duedate', 'date', 'reporting_date', 'treatedDate', 'validatedDate'];
export const isTimed = (field: string): boolean => DATES.includes(field);

/** The last of a record's dates: none of them is later. */
export const timeOf = (record: EntityBase): number => Math.max(0, ...DATES.map((field) => instantOf(record[field]) ?? 0));
