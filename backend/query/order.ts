/** Puts rows in order and cuts out one page, without sorting what is not on it. */
import { invalid } from '../errors';
import { reader } from './paths';
import { compareForOrder } from './values';

interface SortKey {
  read: (row: never) => unknown;
  direction: 1 | -1;
}

/** Clauses such as "title ASC". */
export function sortKeys(order: readonly unknown[]): SortKey[] {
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
  const values = keys.map(({ read }) => rows.map((row) => read(row as never)));
  const compare = (a: number, b: number) => {
    for (let at = 0; at < keys.length; at++) {
      const column = values[at] as unknown[];
      const difference = compareForOrder(column[a], column[b]);
      if (difference) return difference * (keys[at] as SortKey).direction;
    }
    return a - b;
  };
  const sorted = end < rows.length && end <= MAX_KEPT ? firstOf(rows.length, end, compare) : [...rows.keys()].sort(compare);
  return sorted.slice(skip, end).map((at) => rows[at] as T);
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
