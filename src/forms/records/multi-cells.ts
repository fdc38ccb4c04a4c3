/** The cells of a multi-input field, in rows and columns: how they are stored, added, removed and checked. */
import { generateUniqueId } from '@helpers/ids';
import { isEmptyValue } from '@helpers/objects';
import type { FormField, InputColumn } from '@models/form-field';

export interface MultiInputColumn extends InputColumn {
  inputComponentProps?: Partial<FormField> & Record<string, unknown>;
  /** The cells of a row belong together, so they are added and removed together. */
  linkedRow?: boolean;
  maxRows?: number;
  hideButton?: boolean;
  hideDeleteButton?: boolean;
}

export interface Cell {
  text?: unknown;
  selection?: unknown;
  file?: unknown;
}
export type CellPart = keyof Cell;

/** A row of cells. Columns with fewer cells than others have none in the last rows. */
export interface CellRow {
  key: string;
  cells: (Cell | undefined)[];
}

export interface Layout {
  columns: readonly MultiInputColumn[];
  /** There is only one column, and the answer is a list of its values. */
  isSimpleArray: boolean;
  /** The answer is stored column by column instead of row by row. */
  reverseValueDimensions: boolean;
}

export const isLinked = ({ columns }: Layout): boolean => columns.some(({ linkedRow }) => linkedRow);

const isCell = (value: unknown): value is Cell =>
  Object.prototype.toString.call(value) === '[object Object]' &&
  ['text', 'selection', 'file'].some((part) => Object.hasOwn(value as object, part));

/** The number 0 and an empty box are values as well. */
const holdsPart = (value: unknown): boolean => !isEmptyValue(value);
export const holdsValue = (cell: Cell | undefined): boolean =>
  Boolean(cell) && [cell?.text, cell?.selection, cell?.file].some(holdsPart);

const newRow = (cells: CellRow['cells']): CellRow => ({ key: generateUniqueId(), cells });
const emptyCell = (): Cell => ({ text: '', selection: null, file: null });

function transpose(lists: readonly unknown[][]): unknown[][] {
  const length = Math.max(0, ...lists.map((list) => list.length));
  return Array.from({ length }, (_, index) => lists.map((list) => list[index]));
}

/** Whether whole cells are stored, with their selections and files, and not only their texts. */
export const storesObjects = (value: unknown): boolean => [value].flat(2).some(isCell);

export function rowsOf(value: unknown, layout: Layout): CellRow[] {
  const { columns, isSimpleArray, reverseValueDimensions } = layout;
  const list = Array.isArray(value) ? (value as unknown[]) : isEmptyValue(value) ? [] : [value];
  const lists = isSimpleArray ? list.map((entry) => [entry]) : list.map((entry) => [entry].flat());
  const stored = reverseValueDimensions && !isSimpleArray ? transpose(lists) : lists;
  const filled = (column: number): number => stored.findLastIndex((row) => !isEmptyValue(row[column])) + 1;
  const lengths = columns.map(({ rows = 1 }, column) => Math.max(rows, 1, isLinked(layout) ? stored.length : filled(column)));
  return Array.from({ length: Math.max(1, ...lengths) }, (_, row) =>
    newRow(
      columns.map((_column, column) => {
        if (row >= (lengths[column] ?? 1) && !isLinked(layout)) return undefined;
        const entry = stored[row]?.[column];
        return isCell(entry) ? entry : { text: entry ?? '' };
      }),
    ),
  );
}

/** The answer as it is stored, without the empty rows at the end. */
export function valueOf(rows: readonly CellRow[], layout: Layout, isWhole: boolean): unknown[] {
  const { columns, isSimpleArray, reverseValueDimensions } = layout;
  const end = rows.findLastIndex(({ cells }) => cells.some(holdsValue)) + 1;
  const stored = rows.slice(0, end).map(({ cells }) => columns.map((_, column) => storedCell(cells[column], isWhole)));
  if (isSimpleArray) return stored.map(([entry]) => entry);
  return reverseValueDimensions ? transpose(stored) : stored;
}

const storedCell = (cell: Cell | undefined, isWhole: boolean): unknown =>
  isWhole ? { ...emptyCell(), ...cell } : (cell?.text ?? '');

export function withChange(rows: readonly CellRow[], row: number, column: number, part: CellPart, value: unknown): CellRow[] {
  const { key, cells } = rows[row] as CellRow;
  return rows.with(row, { key, cells: cells.with(column, { ...cells[column], [part]: value }) });
}

const maxRowsOf = (layout: Layout, column: number): number => {
  const limits = (isLinked(layout) ? layout.columns : [layout.columns[column]]).map((each) => each?.maxRows ?? 0);
  return Math.max(...limits) || Infinity;
};

const lengthOf = (rows: readonly CellRow[], column: number): number => rows.findLastIndex(({ cells }) => cells[column]) + 1;

/** Whether another cell can be added below this one. That is only offered at the last cell of a column, or of all linked rows. */
export function offersAdding(rows: readonly CellRow[], layout: Layout, row: number, column: number): boolean {
  if (isLinked(layout) && column < layout.columns.length - 1) return false;
  const isLast = row === lengthOf(rows, column) - 1;
  return isLast && !layout.columns[column]?.hideButton && row + 2 <= maxRowsOf(layout, column);
}

export function withCellBelow(rows: readonly CellRow[], layout: Layout, row: number, column: number): CellRow[] {
  if (row + 2 > maxRowsOf(layout, column)) return [...rows];
  if (isLinked(layout)) return rows.toSpliced(row + 1, 0, newRow(layout.columns.map(emptyCell)));
  const next = rows[row + 1] ?? newRow(layout.columns.map(() => undefined));
  return rows.toSpliced(row + 1, 1, { ...next, cells: next.cells.with(column, emptyCell()) });
}

/** Removes a cell. In a linked list the whole row is removed, otherwise the cells below move up. One empty row always remains. */
export function withoutCell(rows: readonly CellRow[], layout: Layout, row: number, column: number): CellRow[] {
  if (isLinked(layout) || layout.columns.length === 1) {
    const left = rows.toSpliced(row, 1);
    return left.length ? left : rowsOf([], layout);
  }
  const cells = rows.map((each) => each.cells[column]).toSpliced(row, 1);
  const moved = rows.map(({ key, cells: own }, index) => ({ key, cells: own.with(column, cells[index]) }));
  const left = moved.filter((each, index) => !index || each.cells.some(Boolean));
  return left[0]?.cells[column]
    ? left
    : left.with(0, { ...(left[0] as CellRow), cells: (left[0] as CellRow).cells.with(column, emptyCell()) });
}

/** A picture with a text needs both where the column is required. */
const isFilled = (cell: Cell | undefined, { hasImage, hasText }: MultiInputColumn): boolean =>
  hasImage && hasText ? holdsPart(cell?.file) && holdsPart(cell?.text) : holdsValue(cell);

/** Whether all required columns are filled in. There may be empty cells at the end of a column, but not between filled ones. */
export function areComplete(rows: readonly CellRow[], layout: Layout): boolean {
  const lastFilled = rows.findLastIndex(({ cells }) => cells.some(holdsValue));
  return layout.columns.every((definition, column) => {
    const { required, rows: least = 0 } = definition;
    if (!required) return true;
    if (rows.filter(({ cells }) => isFilled(cells[column], definition)).length < least) return false;
    const end = isLinked(layout)
      ? lastFilled
      : Math.max(
          rows.findLastIndex(({ cells }) => holdsValue(cells[column])),
          lastFilled < 0 ? -1 : 0,
        );
    return rows.slice(0, end + 1).every(({ cells }) => isFilled(cells[column], definition));
  });
}
