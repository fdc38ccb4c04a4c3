/**
 * Turns records into the rows of a table: sorted, as a tree, or in groups that can be opened, each with its number of
 * records and its figures. These are pure functions, so that all tables group and count in the same way.
 */
import { isDateValue, parseDate } from '@helpers/dates';
import { standardLanguageTag } from '@helpers/locales';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import type { GridItem } from '../state/grid-types';
import { answerWords } from '@design-system/foundation/fields/answer-words';
import type { TableColumn } from './columns';

/** "countValues" shows how many records have each value. */
export type Figure = 'sum' | 'avg' | 'min' | 'max' | 'countValues';
export interface TableSort {
  colId: string;
  sort: 'asc' | 'desc';
}

export interface TableState {
  sorts: TableSort[];
  /** The ids of the columns by which the records are grouped; the outermost group comes first. */
  groups: string[];
  figures: Record<string, Figure | undefined>;
  /** The keys of open groups and branches. */
  opened: Pick<ReadonlySet<string>, 'has'>;
  /** The loaded children, by the id of their parent. If this is set, every record is a branch that can be opened. */
  branches?: ReadonlyMap<string, readonly GridItem[]> | null;
}

export interface RecordRow {
  id: string;
  level: number;
  record: GridItem;
  /** The records of the same group, in their order. */
  siblings?: readonly GridItem[];
  /** For a tree: the ids from the root to this record, and whether its children are visible. */
  path?: string[];
  isOpen?: boolean;
}
export interface GroupRow {
  id: string;
  level: number;
  title: string;
  records: GridItem[];
  isOpen: boolean;
  /** The row with the totals, below all others. It contains all records. */
  isTotal?: boolean;
  /** The figures, by the id of their column. */
  figures: Record<string, number | undefined>;
}
export type TableRow = RecordRow | GroupRow;
export const isGroup = (row: TableRow): row is GroupRow => 'records' in row;

export function flatRows(records: readonly GridItem[], columns: readonly TableColumn[], state: TableState): TableRow[] {
  const byId = new Map(columns.map((column) => [column.id, column]));
  const grouped = state.groups.flatMap((id) => byId.get(id) ?? []);
  if (state.branches) return branchRows(records, byId, state, []);
  return grouped.length ? groupRows(records, grouped, byId, state, 0, '') : sorted(records, byId, state.sorts).map(plainRow);
}

const plainRows = new WeakMap<object, RecordRow>();

/** Returns the same row object for a record each time. So after sorting, the table draws only rows that come into view. */
function plainRow(record: GridItem, index: number): RecordRow {
  const known = plainRows.get(record);
  if (known) return known;
  const row = { id: record._id ?? `${index}`, level: 0, record };
  if (record._id) plainRows.set(record, row);
  return row;
}

/** A record can be in several branches, but not within itself. */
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
    return { id, level, title, records: members, isOpen: state.opened.has(id), figures: figuresOf(members, byId, state) };
  });
  return sortGroups(groups, column, byId, state).flatMap((group) => {
    if (!group.isOpen) return group;
    const inner = others.length
      ? groupRows(group.records, others, byId, state, level + 1, group.id)
      : sorted(group.records, byId, state.sorts).map((record, index, siblings) => {
          // A record with several tags is in several groups, so its row needs an id of its own in each.
          return { id: `${group.id}/${record._id ?? index}`, level: level + 1, record, siblings };
        });
    return [group, ...inner];
  });
}

/** The groups to which a record belongs: one for each of its tags. */
export function titlesOf(column: TableColumn, record: GridItem): string[] {
  const value = column.valueOf(record);
  return Array.isArray(value) && value.length ? value.map((entry) => answerWords(column.field, entry)) : [column.textOf(record)];
}

/** Sorts groups by the figure of the sorted column, or else by name. */
function sortGroups(
  groups: GroupRow[],
  column: TableColumn,
  byId: Map<string, TableColumn>,
  { sorts, figures }: TableState,
): GroupRow[] {
  const [first] = sorts;
  const direction = first?.sort === 'desc' ? -1 : 1;
  const byFigure = first && first.colId !== column.id && (figures[first.colId] || byId.get(first.colId)?.ofGroup);
  return groups.sort((a, b) =>
    byFigure
      ? compareValues(a.figures[first.colId], b.figures[first.colId], direction)
      : compareValues(a.title, b.title, first?.colId === column.id ? direction : 1),
  );
}

function figuresOf(
  records: readonly GridItem[],
  byId: Map<string, TableColumn>,
  { figures }: Pick<TableState, 'figures'>,
): GroupRow['figures'] {
  const chosen = Object.entries(figures).map(([id, figure]) => [id, figureOf(records, byId.get(id), figure)]);
  const own = [...byId.values()].flatMap(({ id, ofGroup }) => (ofGroup ? [[id, ofGroup(records)]] : []));
  return Object.fromEntries([...chosen, ...own]) as GroupRow['figures'];
}

/** The row with the figures of all records. */
export const totalRow = (records: GridItem[], columns: readonly TableColumn[], state: Pick<TableState, 'figures'>): GroupRow => ({
  // The library draws a row anew when its id is another one.
  id: `total ${records.length}`,
  level: 0,
  title: translateKey('TOTAL'),
  records,
  isOpen: false,
  isTotal: true,
  figures: figuresOf(records, new Map(columns.map((column) => [column.id, column])), state),
});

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

/** How often each value occurs, by the text of the value. */
export function countValues(records: readonly GridItem[], column: TableColumn): Map<string, number> {
  const counts = new Map<string, number>();
  for (const title of records.flatMap((record) => titlesOf(column, record))) {
    if (title) counts.set(title, (counts.get(title) ?? 0) + 1);
  }
  return new Map([...counts].sort(([a], [b]) => compareValues(a, b)));
}

/** The columns of a pivot table: all values of one column, sorted. */
export function pivotValues(records: readonly GridItem[], column: TableColumn): string[] {
  return [...new Set(records.flatMap((record) => titlesOf(column, record)))].sort((a, b) => compareValues(a, b));
}

/** For the records of a group with this value: their figure, or their number. */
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

function sorted(records: readonly GridItem[], byId: Map<string, TableColumn>, sorts: readonly TableSort[]): GridItem[] {
  const keys = sorts.flatMap(({ colId, sort }) => {
    const column = byId.get(colId);
    return column ? [placesOf(records, column, sort === 'desc' ? -1 : 1)] : [];
  });
  if (!keys.length) return [...records];
  const order = [...records.keys()].sort((a, b) => {
    for (const places of keys) {
      if (places[a] !== places[b]) return places[a] - places[b];
    }
    return a - b;
  });
  return order.map((at) => records[at]);
}

/**
 * For each record its place in the order of one column; equal values have the same place. As comparing texts is slow, it
 * is done only once for each value.
 */
function placesOf(records: readonly GridItem[], column: TableColumn, direction: number): number[] {
  const isDate = column.field.type?.startsWith('date');
  const keys = records.map((record) => {
    const value = column.valueOf(record);
    if (isDate && isDateValue(value)) return parseDate(value as string).getTime();
    return keyOf(typeof value === 'number' ? value : column.textOf(record));
  });
  const places = new Map<Key, number>();
  let place = 0;
  let before: Key = '';
  for (const key of [...new Set(keys)].sort((a, b) => compareKeys(a, b, direction))) {
    if (places.size && compareKeys(before, key)) place++;
    places.set(key, place);
    before = key;
  }
  return keys.map((key) => places.get(key) ?? 0);
}

/** The number or text by which a value is sorted. In texts, all numbers get the same length. */
type Key = number | string;
const keyOf = (value: number | string = ''): Key =>
  typeof value === 'number' ? value : value.replace(/\d+/g, (digits) => digits.padStart(12, '0'));

const collators = new Map<string, Intl.Collator>();

function collatorOf(language: string): Intl.Collator {
  const known = collators.get(language);
  if (known) return known;
  const collator = new Intl.Collator(standardLanguageTag(language), { sensitivity: 'base' });
  collators.set(language, collator);
  return collator;
}

/** Numbers come before texts, and empty values always last. */
function compareKeys(a: Key, b: Key, direction = 1): number {
  if (a === '' || b === '') return Number(a === '') - Number(b === '');
  if (typeof a === 'string' && typeof b === 'string') return collatorOf(currentLanguageCode()).compare(a, b) * direction;
  if (typeof a === 'number' && typeof b === 'number') return (a - b) * direction;
  return (typeof a === 'number' ? -1 : 1) * direction;
}

const compareValues = (a?: Key, b?: Key, direction?: number): number => compareKeys(keyOf(a), keyOf(b), direction);
