/** The rows of a list that are here already. Every change makes a new list, so that elements see it. */
import { isDeepEqual } from '@design-system/foundation/helpers/objects';
import { finalIdOf } from '@core/data/offline/unsent-work';
import type { Row } from './grid-inputs';

export interface InsertOptions {
  atEnd?: boolean;
  /** Also a row that is there already goes to the top. */
  atTop?: boolean;
  /** Adds nothing. */
  updateOnly?: boolean;
  /** Rows without ids. */
  byIdentity?: boolean;
}

export class LoadedRows {
  rows: Row[] = [];
  /** How many there are in all; undefined until that is known. */
  total?: number;
  /** Records that came or went here: a count that was on its way meanwhile may know of them or not. */
  changes = 0;
  /** By their ids what was removed since the first page. A page that was read before does not bring it back. */
  readonly removed = new Set<unknown>();
  /** The ids of what was written elsewhere in the client, as long as nobody has told this list of it. */
  readonly missed = new Set<unknown>();
  /** Answers are records of the collection like all others. */
  countsAnswers = false;

  /** The first page takes the place of everything, a further one follows; rows that are there already come up to date. */
  place(page: readonly Row[], isFurther = false): void {
    if (!isFurther) this.removed.clear();
    const rows = isFurther ? [...this.rows] : [];
    const places = new Map(rows.map((row, index) => [keyOf(row), index]));
    for (const row of page) {
      const key = keyOf(row);
      if (this.removed.has(key)) continue;
      const place = key === undefined ? undefined : places.get(key);
      if (place === undefined) places.set(key, rows.push(row) - 1);
      else rows[place] = row;
    }
    this.rows = rows;
  }

  clear(): void {
    this.place([]);
    this.total = undefined;
  }

  find(id: string): Row {
    return this.rows.find((row) => row?._id === id);
  }

  /** Replaces the row, or adds it: at the top unless told otherwise. Answers whether it is new. */
  insert(row: Row, { atEnd, atTop, updateOnly, byIdentity }: InsertOptions = {}): boolean {
    const copy = { ...row };
    this.missed.delete(row._id);
    if (!updateOnly) this.removed.delete(keyOf(row));
    const place = this.rows.findIndex((other) => (byIdentity ? other === row : keyOf(other) === keyOf(row)));
    const isNew = place < 0;
    if (isNew && updateOnly) return false;
    if (!isNew && !atEnd && !atTop) {
      this.rows = this.rows.with(place, copy);
      return false;
    }
    const others = isNew ? this.rows : this.rows.toSpliced(place, 1);
    this.rows = atEnd ? [...others, copy] : [copy, ...others];
    if (isNew) this.addToTotal(1);
    return isNew;
  }

  /** `afterChildren`: behind the answers that follow the anchor. Without the anchor the row comes last and counts. */
  insertAfter(row: Row, anchorId: string, afterChildren = false): void {
    const anchor = this.rows.findIndex((other) => idOf(other) === anchorId);
    if (anchor < 0) {
      this.rows = [...this.rows, { ...row }];
      this.addToTotal(1);
      return;
    }
    let place = anchor + 1;
    while (afterChildren && this.rows[place]?.parentRef) place++;
    this.rows = this.rows.toSpliced(place, 0, { ...row });
    if (this.countsAnswers) this.addToTotal(1);
  }

  rearrange(rows: Row[]): void {
    const change = rows.length - this.rows.length;
    for (const row of rows) this.removed.delete(keyOf(row));
    this.rows = rows;
    if (change) this.addToTotal(change);
  }

  /** Answers whether the row was there. Its answers leave with it, but as a rule only the row itself counts. */
  remove(row: Row, withChildren = false): boolean {
    const id = idOf(row);
    this.missed.delete(id);
    const left = this.rows.filter((other) => {
      if (id === undefined) return !isDeepEqual(other, row);
      return idOf(other) !== id && !(withChildren && other.parentRef === id);
    });
    const wasThere = id === undefined ? left.length < this.rows.length : this.rows.some((other) => idOf(other) === id);
    const gone = this.rows.length - left.length;
    const staying = new Set(left);
    for (const other of this.rows) if (!staying.has(other)) this.removed.add(keyOf(other) ?? other);
    this.rows = left;
    if (wasThere) this.addToTotal(this.countsAnswers ? -gone : -1);
    return wasThere;
  }

  /** A list that nobody has counted yet stays uncounted. */
  private addToTotal(count: number): void {
    this.changes++;
    if (this.total !== undefined) this.total = Math.max(0, this.total + count);
  }
}

/** Rows that a pipeline has grouped may be known by a list, such as that of their tags. */
function idOf(row: Row): string | undefined {
  const id = row?._id ?? undefined;
  return Array.isArray(id) ? JSON.stringify(id) : id;
}

/** A record that was taken over without a network has another id until it is sent, and stands in its place. */
const keyOf = (row: Row): string | undefined => {
  const id = idOf(row);
  return typeof id === 'string' ? finalIdOf(id) : id;
};
