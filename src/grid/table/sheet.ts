/** A table as a spreadsheet: what its cells say, with numbers and dates as such. Columns that are hidden come along. */
import type { Sheet } from '@core/services/spreadsheets';
import { isDateLikeField, isMediaField } from '@design-system/foundation/helpers/conditions/field-kinds';
import { isDateValue } from '@design-system/foundation/helpers/dates';
import type { GridItem } from '../state/grid-types';
import type { TableColumn } from './columns';

export function sheetOf(all: readonly TableColumn[], records: readonly GridItem[]): Sheet {
  const columns = all.filter(({ field }) => field.forceExport || (!field.suppressExport && !isMediaField(field)));
  return {
    title: 'Data',
    // Several columns may have the same title.
    columns: columns.map(({ id: name, title }) => ({ name, title })),
    data: records.map((record) => Object.fromEntries(columns.map((column) => [column.id, cellOf(column, record)]))),
  };
}

function cellOf(column: TableColumn, record: GridItem): unknown {
  const { field, isNumber } = column;
  const value = column.valueOf(record);
  // A renderer has its own words for them.
  const isPlain = !field.columnDefinition?.cellRenderer;
  if (isNumber && isPlain && typeof value === 'number') return value;
  if (isDateLikeField(field) && isPlain && isDateValue(value)) return new Date(value as string);
  return column.textOf(record);
}
