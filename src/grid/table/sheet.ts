/** Turns a table into a spreadsheet with the texts of its cells; numbers and dates stay numbers and dates. Hidden columns are included. */
import type { Sheet } from '@core/services/spreadsheets';
import { isDateLikeField, isMediaField } from '@helpers/conditions/field-kinds';
import { dayOf, isDateValue, parseDate } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import type { GridItem } from '../state/grid-types';
import { translateKey } from '@helpers/texts';
import type { TableColumn } from './columns';
import { type TableState, flatRows, isGroup, totalRow } from './flat-rows';
import { textOfCell } from './row-cells';

type GroupState = Pick<TableState, 'groups' | 'figures'>;

export function sheetOf(all: readonly TableColumn[], records: readonly GridItem[]): Sheet {
  const columns = all.filter(({ field }) => field.forceExport || (!field.suppressExport && !isMediaField(field)));
  return {
    title: 'Data',
    // Several columns can have the same title, so they are told apart by their ids.
    columns: columns.map(({ id: name, title }) => ({ name, title })),
    data: records.map((record) => Object.fromEntries(columns.map((column) => [column.id, cellOf(column, record)]))),
  };
}

/** All groups of a table with their figures, one in each row. Closed groups are included. */
export function groupsSheetOf(all: readonly TableColumn[], records: readonly GridItem[], state: GroupState): Sheet {
  const grouped = state.groups.flatMap((id) => all.find((column) => column.id === id) ?? []);
  const figures = all.filter(({ id, ofGroup }) => ofGroup || state.figures[id]);
  const everything = { has: () => true };
  const path: string[] = [];
  const rows = flatRows(records, all, { ...state, sorts: [], opened: everything }).filter(isGroup);
  return {
    title: translateKey('AGGRIDGROUPBY'),
    columns: [...grouped, ...figures].map(({ id: name, title }) => ({ name, title })),
    data: [...rows, totalRow([...records], all, state)].map((row) => {
      path.splice(row.level, Infinity, row.title);
      const titles = grouped.map(({ id }, level) => [id, path[level]]);
      const told = figures.map((column) => {
        const { ofGroup, field } = column;
        // Numbers stay numbers, unless they need their unit to be understood.
        const isText = ofGroup
          ? field.columnDefinition?.cellRendererParams?.isPercentage
          : state.figures[column.id] === 'countValues';
        return [column.id, isText ? textOfCell(state, column, row) : row.figures[column.id]];
      });
      return Object.fromEntries([...titles, ...told]) as Record<string, unknown>;
    }),
  };
}

function cellOf(column: TableColumn, record: GridItem): unknown {
  const { field, isNumber } = column;
  const value = column.valueOf(record);
  // A special renderer writes numbers and dates in its own way, so its text is used.
  const isPlain = !field.columnDefinition?.cellRenderer;
  if (isNumber && isPlain && typeof value === 'number') return value;
  // Times are stored with a day that has no meaning, so they are written as text.
  if (isDateLikeField(field) && field.type !== FormFieldType.time && isPlain && isDateValue(value))
    return parseDate(field.type === FormFieldType.date ? dayOf(value) : value);
  return column.textOf(record);
}
