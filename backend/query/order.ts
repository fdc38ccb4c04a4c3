/** Puts rows in order and cuts out one page, without sorting what is not on it. */
import { invalid } from '../errors';
import { reader } from './paths';
import { compareForOrder } from './values';

interface SortKey {
  read: (row: never) => unknown;
  direction: 1 | -1;
}

/** Each clause keeps a value of every row. */
const MOST_CLAUSES = 20;

/** Clauses such as "title ASC". */
export function sortKeys(order: readonly unknown[]): SortKey[] {
  if (order.length > MOST_CLAUSES) throw invalid(`Rows are put in order by ${MOST_CLAUSES} fields at most`);
  return order.map((clause) => {
    const [, field, direction] = (typeof clause === 'string' && /^(\S+)(?:\s+(asc|desc))?$/i.exec(clause.trim())) || [];
    if (!field) throw invalid(`"${String(clause)}" is no order, such as "title ASC"`);
    return { read: reader(field), direction: direction?.toLowerCase() === 'desc' ? -1 : 1 };
  });
}

/** Up to here it is quicker to keep the best rows than to sort all. */
const MAX_KEPT = 2000;

export function pageInOrder<T>(rows: readonly T[], keys: SortKey[], skip = 0, limit = Infinity): T[] {
  const end = skip + limit;
  if (!keys.length) return rows.slice(skip, end);
  const columns = keys.map((key) => columnOf(rows, key));
  const compare = (a: number, b: number) => {
    for (const column of columns) {
      const difference = column(a, b);
      if (difference) return difference;
    }
    return a - b;
  };
  const sorted = end < rows.length && end <= MAX_KEPT ? firstOf(rows.length, end, compare) : [...rows.keys()].sort(compare);
  return sorted.slice(skip, end).map((at) => rows[at] as T);
}

/** Compares two rows by their position. Numbers and dates, the usual case, need no look at their kind each time. */
function columnOf<T>(rows: readonly T[], { read, direction }: SortKey): (a: number, b: number) => number {
  const values = rows.map((row) => read(row as never));
  const first = values[0];
  const isUniform =
    first instanceof Date ? (value: unknown) => value instanceof Date : (value: unknown) => typeof value === 'number';
  if (!values.every(isUniform)) return (a, b) => compareForOrder(values[a], values[b]) * direction;
  const numbers = Float64Array.from(values as number[], Number);
  return (a, b) => ((numbers[a] as number) - (numbers[b] as number)) * direction;
}

function firstOf(total: number, wanted: number, compare: (a: number, b: number) => number): number[] {
  const kept: number[] = [];
  for (let row = 0; row < total; row++) {
    if (kept.length === wanted && (wanted === 0 || compare(row, kept[wanted - 1] as number) >= 0)) continue;
    let from = 0;
    let to = kept.length;
    while (from < to) {
      const middle = (from + to) >> 1;
      if (compare(row, kept[middle] as number) < 0) to = middle;
      else from = middle + 1;
    }
    kept.splice(from, 0, row);
    if (kept.length > wanted) kept.pop();
  }
  return kept;
}
