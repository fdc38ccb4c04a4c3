/** Filters in the headers of columns, for tables that contain all of their records. */
import { dayOf, formatDate } from '@helpers/dates';
import { FormFieldType as T } from '@helpers/field-types';
import { plainText } from '@helpers/plain-text';
import type { FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';
import type { TableColumn } from './columns';

/**
 * Narrows the records of a table to those that pass the filters set in its column headers. For
 * each filtered column passingFilters has testOf build a test, and a record must pass all of them.
 * The content of the filter decides between comparing days, numbers or texts. Days and numbers
 * share compares, while texts are normalised by plain on both sides.
 */
export interface ColumnFilter {
  type?: 'contains' | 'startsWith' | 'endsWith' | 'equals' | 'lessThan' | 'greaterThan' | null;
  filter?: string | number | null;
  /** A date, in the form "2026-03-05 00:00:00". */
  dateFrom?: string | null;
}

const TEXT = { component: 'agTextColumnFilter', options: ['contains', 'equals', 'startsWith', 'endsWith'] };
const NUMBER = { component: 'agNumberColumnFilter', options: ['equals', 'lessThan', 'greaterThan'] };
const DATE = { component: 'agDateColumnFilter', options: ['equals', 'lessThan', 'greaterThan'] };
const BOXES: Partial<Record<string, typeof TEXT>> = {
  [T.text]: TEXT,
  [T.textarea]: TEXT,
  [T.autocomplete]: TEXT,
  [T.select]: TEXT,
  [T.email]: TEXT,
  [T.number]: NUMBER,
  [T.date]: DATE,
  [T.datetime]: DATE,
};

/** The filter for the header of a column; undefined for types without one. */
export const getColumnFilter = ({ type }: FormField): typeof TEXT | undefined => BOXES[type ?? ''];

export function passingFilters(
  records: readonly GridItem[],
  columns: readonly TableColumn[],
  filters: Record<string, ColumnFilter>,
): readonly GridItem[] {
  // A filter whose id belongs to none of the columns has no effect.
  const tests = columns.flatMap((column) => (filters[column.id] ? testOf(column, filters[column.id]) : []));
  // Without tests the caller gets the same array back, not a copy.
  return tests.length ? records.filter((record) => tests.every((test) => test(record))) : records;
}

function testOf(column: TableColumn, { type, filter, dateFrom }: ColumnFilter): (record: GridItem) => boolean {
  if (dateFrom) {
    // Days are compared as texts in the form YYYY-MM-DD, whose alphabetical order is that of the
    // calendar. A datetime loses its time here, so 2026-03-05 14:30 counts as 2026-03-05.
    const readDay = column.field.type === T.date ? dayOf : (value: unknown) => formatDate(value as string, 'YYYY-MM-DD');
    return (record) => {
      const day = readDay(column.valueOf(record));
      // Without the check for an empty day, records without a date would pass every "lessThan", as
      // an empty text sorts before all others.
      return day !== '' && compares(type, day, dayOf(dateFrom));
    };
  }
  // Testing the type rather than the truth of the filter lets 0 work as a filter.
  if (typeof filter === 'number') {
    return (record) => {
      const value = column.valueOf(record);
      return typeof value === 'number' && compares(type, value, filter);
    };
  }
  const wanted = plain(String(filter ?? ''));
  return (record) => {
    // Texts are matched against what the cell shows, not against the stored value.
    const text = plain(column.textOf(record));
    if (type === 'equals') return text === wanted;
    if (type === 'startsWith') return text.startsWith(wanted);
    // "contains" is also the fallback for a missing type.
    return type === 'endsWith' ? text.endsWith(wanted) : text.includes(wanted);
  };
}

/**
 * Types other than the two comparisons, including null, count as "equals".
 */
const compares = <Value extends number | string>(type: ColumnFilter['type'], value: Value, wanted: Value): boolean =>
  type === 'lessThan' ? value < wanted : type === 'greaterThan' ? value > wanted : value === wanted;

const plain = (text: string): string => plainText(text.trim());
