/**
 * Records as the flat rows of a table: sorted, as a tree, or under groups that open, each with its count and its figures.
 * Pure functions, so that every table groups and counts alike.
 */
import { isDateValue, parseDate } from '@design-system/foundation/helpers/dates';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import type { GridItem } from '../state/grid-types';
import { cellText } from './cell-texts';
import type { TableColumn } from './columns';

/** `countValues`: how many records have each value. */
export type Figure = 'sum' | 'avg' | 'min' | 'max' | 'countValues';
export interface TableSort {
  colId: string;
  sort: 'asc' | 'desc';
}

export interface TableState {
  sorts: TableSort[];
  /** Ids of columns, outermost first. */
  groups: string[];
  figures: Record<string, Figure | undefined>;
  /** Keys of the open groups and branches. */
  opened: ReadonlySet<string>;
  /** The children that have come, by the id of their parent. With it every record is a branch that may be opened. */
  branches?: ReadonlyMap<string, readonly GridItem[]> | null;
}

export interface RecordRow {
  id: string;
  level: number;
  record: GridItem;
  /** Of a tree: the ids from the root down to this record, and whether its children are shown. */
  path?: string[];
  isOpen?: boolean;
}
export interface GroupRow {
  id: string;
  level: number;
  title: string;
  records: GridItem[];
  isOpen: boolean;
  /** By column. */
  figures: Record<string, number | undefined>;
}
export type TableRow = RecordRow | GroupRow;
export const isGroup = (row: TableRow): row is GroupRow => 'records' in row;

export function flatRows(records: readonly GridItem[], columns: readonly TableColumn[], state: TableState): TableRow[] {
  const byId = new Map(columns.map((column) => [column.id, column]));
  const grouped = state.groups.flatMap((id) => byId.get(id) ?? []);
  if (state.branches) return branchRows(records, byId, state, []);
  return grouped.length ? groupRows(records, grouped, byId, state, 0, '') : sorted(records, byId, state.sorts).map(rowOf(0));
}

/** A record may lie in several branches, but never in itself. */
function branchRows(
  records: readonly GridItem[],
  byId: Map<string, TableColumn>,
  state: TableState,
  above: string[],
): RecordRow[] {
  return sorted(records, byId, state.sorts).flatMap((record): RecordRow[] => {
    const path = [...above, record._id];
    const children = above.includes(record._id) ? [] : state.branches?.get(record._id);
    const id = path.join('/');
    const isOpen = state.opened.has(id) && children?.length !== 0;
    const row = { id, level: above.length, record, path, ...(children?.length !== 0 && { isOpen }) };
    return isOpen && children ? [row, ...branchRows(children, byId, state, path)] : [row];
  });
}

const rowOf =
  (level: number) =>
  (record: GridItem, index: number): RecordRow => ({ id: record?._id ?? `${level}:${index}`, level, record });

function groupRows(
  records: readonly GridItem[],
  [column, ...others]: TableColumn[],
  byId: Map<string, TableColumn>,
  state: TableState,
  level: number,
  path: string,
): TableRow[] {
  const parts = new Map<string, GridItem[]>();
  for (const record of records) {
    for (const title of titlesOf(column, record)) {
      const part = parts.get(title);
      if (part) part.push(record);
      else parts.set(title, [record]);
    }
  }
  const groups = [...parts].map(([title, members]): GroupRow => {
    const id = `${path}/${column.id}:${title}`;
    const figures = Object.entries(state.figures).map(([name, figure]) => [name, figureOf(members, byId.get(name), figure)]);
    return { id, level, title, records: members, isOpen: state.opened.has(id), figures: Object.fromEntries(figures) };
  });
  return sortGroups(groups, column, state).flatMap((group) => {
    if (!group.isOpen) return group;
    const inner = others.length
      ? groupRows(group.records, others, byId, state, level + 1, group.id)
      : sorted(group.records, byId, state.sorts).map(rowOf(level + 1));
    return [group, ...inner];
  });
}

/** What has several tags stands under each of them. */
export function titlesOf(column: TableColumn, record: GridItem): string[] {
  const value = column.valueOf(record);
  return Array.isArray(value) && value.length ? value.map((entry) => cellText(column.field, entry)) : [column.textOf(record)];
}

/** By the figure of the column that is sorted, else by name. */
function sortGroups(groups: GroupRow[], column: TableColumn, { sorts, figures }: TableState): GroupRow[] {
  const [first] = sorts;
  const direction = first?.sort === 'desc' ? -1 : 1;
  const byFigure = first && first.colId !== column.id && figures[first.colId];
  return groups.sort((a, b) =>
    byFigure
      ? compareValues(a.figures[first.colId], b.figures[first.colId], direction)
      : compareValues(a.title, b.title, first?.colId === column.id ? direction : 1),
  );
}

export function figureOf(records: readonly GridItem[], column?: TableColumn, figure?: Figure): number | undefined {
  if (!column || !figure) return undefined;
  if (figure === 'countValues') return [...countValues(records, column).values()].reduce((sum, count) => sum + count, 0);
  const numbers = records.map((record) => column.valueOf(record)).filter((value): value is number => typeof value === 'number');
  if (!numbers.length) return undefined;
  const sum = (): number => numbers.reduce((total, value) => total + value, 0);
  if (figure === 'sum') return sum();
  if (figure === 'avg') return sum() / numbers.length;
  return numbers.reduce((best, value) => (figure === 'min' ? Math.min(best, value) : Math.max(best, value)));
}

/** How often each value occurs, by what it is called. */
export function countValues(records: readonly GridItem[], column: TableColumn): Map<string, number> {
  const counts = new Map<string, number>();
  for (const title of records.flatMap((record) => titlesOf(column, record))) {
    if (title) counts.set(title, (counts.get(title) ?? 0) + 1);
  }
  return new Map([...counts].sort(([a], [b]) => compareValues(a, b)));
}

/** What the columns of a pivot table are: the values of one column, in order. */
export function pivotValues(records: readonly GridItem[], column: TableColumn): string[] {
  return [...new Set(records.flatMap((record) => titlesOf(column, record)))].sort((a, b) => compareValues(a, b));
}

/** The figure of the records of a group that have this value, or their number. */
export function pivotFigure(
  records: readonly GridItem[],
  column: TableColumn,
  value: string,
  of?: TableColumn,
  figure?: Figure,
): number | undefined {
  const some = records.filter((record) => titlesOf(column, record).includes(value));
  return figure ? figureOf(some, of, figure) : some.length || undefined;
}

/** The keys are made once, not at each comparison. */
function sorted(records: readonly GridItem[], byId: Map<string, TableColumn>, sorts: readonly TableSort[]): GridItem[] {
  const keys = sorts.flatMap(({ colId, sort }) => {
    const column = byId.get(colId);
    return column ? { values: records.map((record) => keyOf(column, record)), direction: sort === 'desc' ? -1 : 1 } : [];
  });
  if (!keys.length) return [...records];
  const order = [...records.keys()].sort((a, b) => {
    for (const { values, direction } of keys) {
      const difference = compareValues(values[a], values[b], direction);
      if (difference) return difference;
    }
    return a - b;
  });
  return order.map((at) => records[at]);
}

function keyOf(column: TableColumn, record: GridItem): unknown {
  const value = column.valueOf(record);
  if (typeof value === 'number') return value;
  if (column.field.type?.startsWith('date') && isDateValue(value)) return parseDate(value as string).getTime();
  return column.textOf(record);
}

const texts = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** Numbers before texts, what is empty always last. */
export function compareValues(a: unknown, b: unknown, direction = 1): number {
  const [isEmptyA, isEmptyB] = [isEmptyValue(a), isEmptyValue(b)];
  if (isEmptyA || isEmptyB) return Number(isEmptyA) - Number(isEmptyB);
  if (typeof a === 'number' && typeof b === 'number') return (a - b) * direction;
  if (typeof a !== typeof b) return (typeof a === 'number' ? -1 : 1) * direction;
  return texts.compare(String(a), String(b)) * direction;
}
