/** Sorts rows and cuts out one page; rows that are not on the page are not sorted. */
import { invalid } from '../http/errors';
import type { Work } from '../work/turns';
import { reader } from './paths';

interface SortKey {
  read(row: unknown): unknown;
  direction: 1 | -1;
}

/** The most fields to sort by: for each of them a value of every row is kept. */
const MOST_CLAUSES = 20;

/** Nobody reads a list further than this. */
const READ = 1000;

/** Reads clauses such as "title ASC". Texts are sorted by the words that people read, which `say` tells. */
export function sortKeys(order: readonly unknown[], say?: (text: string) => string): SortKey[] {
  if (order.length > MOST_CLAUSES) throw invalid(`Rows are put in order by ${MOST_CLAUSES} fields at most`);
  return order.map((clause) => {
    const [, field, direction] = (typeof clause === 'string' && /^(\S+)(?:\s+(asc|desc))?$/i.exec(clause.trim())) || [];
    if (!field) throw invalid(`"${String(clause)}" is no order, such as "title ASC"`);
    const read: SortKey['read'] = reader(field);
    const readWords = (row: unknown): unknown => {
      const value = read(row);
      if (typeof value !== 'string') return value;
      const text = value.slice(0, READ);
      return say ? say(text) : text;
    };
    return { read: readWords, direction: direction?.toLowerCase() === 'desc' ? -1 : 1 };
  });
}

/** Up to this many rows it is faster to keep the best ones than to sort all. */
const MAX_KEPT = 2000;

/** How many rows are looked at in one step. */
const FEW = 16;

type Compare = (a: unknown, b: unknown) => number;

/** The rows of one page, or all of them. */
export function* inOrder<T>(rows: readonly T[], keys: SortKey[], compareValues: Compare, skip = 0, limit = Infinity): Work<T[]> {
  const end = skip + limit;
  if (!keys.length) return rows.slice(skip, end);
  const columns: ((a: number, b: number) => number)[] = [];
  for (const key of keys) {
    columns.push(yield* columnOf(rows, key, compareValues));
  }
  const compare = (a: number, b: number) => {
    for (const column of columns) {
      const difference = column(a, b);
      if (difference) return difference;
    }
    return a - b;
  };
  const isShort = end < rows.length && end <= MAX_KEPT;
  const sorted = isShort ? yield* firstOf(rows.length, end, compare) : yield* sortedBy(rows.length, compare);
  const page: T[] = [];
  for (let at = skip; at < Math.min(end, sorted.length); at++) if (page.push(rows[sorted[at]!] as T) % RUN === 0) yield;
  return page;
}

/** How many rows are sorted in one step. */
const RUN = 2048;

/** The numbers from 0 to `total` in their order. Short runs are sorted first, and then merged. */
function* sortedBy(total: number, compare: (a: number, b: number) => number): Work<Uint32Array> {
  let sorted = new Uint32Array(total);
  for (let at = 0; at < total; at++) sorted[at] = at;
  for (let from = 0; from < total; from += RUN) {
    sorted.subarray(from, from + RUN).sort(compare);
    yield;
  }
  let merged = new Uint32Array(total);
  for (let width = RUN; width < total; width *= 2) {
    for (let from = 0; from < total; from += 2 * width) {
      const [middle, end] = [Math.min(from + width, total), Math.min(from + 2 * width, total)];
      let [left, right] = [from, middle];
      for (let at = from; at < end; at++) {
        const isLeft = left < middle && (right >= end || compare(sorted[left]!, sorted[right]!) <= 0);
        merged[at] = sorted[isLeft ? left++ : right++]!;
        if (at % RUN === 0) yield;
      }
    }
    [sorted, merged] = [merged, sorted];
  }
  return sorted;
}

const isMissing = (value: unknown) => value === undefined || value === null;

/**
 * Compares two rows by their positions. Numbers and dates, the usual case, are compared directly. A row without a date is never the
 * earliest: it comes last in either direction.
 */
function* columnOf<T>(
  rows: readonly T[],
  { read, direction }: SortKey,
  compare: Compare,
): Work<(a: number, b: number) => number> {
  const [values, numbers]: [unknown[], Float64Array] = [[], new Float64Array(rows.length)];
  let [count, dates, missing] = [0, 0, 0];
  for (const row of rows) {
    const value = read(row);
    const [isDate, isNumber] = [value instanceof Date, typeof value === 'number'];
    if (isDate) dates++;
    else if (isNumber) count++;
    else if (isMissing(value)) missing++;
    numbers[values.length] = isDate || isNumber ? Number(value) * direction : Infinity;
    if (values.push(value) % FEW === 0) yield;
  }
  const isUniform = count === rows.length || (dates > 0 && dates + missing === rows.length);
  if (!isUniform) return (a, b) => compare(values[a], values[b]) * direction;
  // Two rows without a date differ by NaN: they count as equal.
  return (a, b) => (numbers[a] as number) - (numbers[b] as number) || 0;
}

function* firstOf(total: number, wanted: number, compare: (a: number, b: number) => number): Work<number[]> {
  const kept: number[] = [];
  for (let row = 0; row < total; row++) {
    if (row % FEW === 0) yield;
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
