/** The rows of a list that were read so far. Every change makes a new array, so that elements notice it. */
import { isDeepEqual } from '@helpers/objects';
import { finalIdOf } from '@core/data/offline/unsent-work';
import type { Row } from './grid-inputs';

export interface InsertOptions {
  atEnd?: boolean;
  /** Also moves a row that is already in the list to the top. */
  atTop?: boolean;
  /** Replaces a row, but adds none. */
  updateOnly?: boolean;
  /** Compares rows by identity, as they have no ids. */
  byIdentity?: boolean;
}

export class LoadedRows {
  rows: Row[] = [];
  /** The number of all records; undefined until it is known. */
  total?: number;
  /** How often records were added or removed here. A count that was requested before may include these changes or not. */
  changes = 0;
  /** How often a row was removed or changed here. Each may have left its place, and moved the following ones up. */
  moves = 0;
  /** Ids of rows removed since the first page was read. A page that was requested earlier does not add them again. */
  readonly removed = new Set<unknown>();
  /** Rows that somebody has just added here. In a long list their place may be further down than the rows that were read. */
  readonly added = new Set<unknown>();
  /** Whether replies, which follow their row, count in the total. */
  countsAnswers = false;

  /** Takes in a page. The first page replaces all rows, further ones are added; rows that are there already are replaced. */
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

  /**
   * Takes in all pages anew. `more` are rows that were added here and belong further down: they stay behind the nearest row
   * above them that is still there.
   */
  renew(page: readonly Row[], more: readonly Row[] = []): void {
    const before = this.rows.map(keyOf);
    this.place(page);
    const rows = [...this.rows];
    for (const row of more) {
      const above = before.slice(0, before.indexOf(keyOf(row))).reverse();
      const places = above.map((key) => rows.findIndex((other) => keyOf(other) === key));
      rows.splice((places.find((place) => place >= 0) ?? -1) + 1, 0, row);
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

  /** Replaces a row or adds it, by default at the top. Answers whether it is new. */
  insert(row: Row, { atEnd, atTop, updateOnly, byIdentity }: InsertOptions = {}): boolean {
    const copy = { ...row };
    if (!updateOnly) this.removed.delete(keyOf(row));
    const place = this.rows.findIndex((other) => (byIdentity ? other === row : keyOf(other) === keyOf(row)));
    const isNew = place < 0;
    if (isNew && updateOnly) return false;
    if (!isNew) this.moves++;
    if (!isNew && !atEnd && !atTop) {
      this.rows = this.rows.with(place, copy);
      return false;
    }
    const others = isNew ? this.rows : this.rows.toSpliced(place, 1);
    this.rows = atEnd ? [...others, copy] : [copy, ...others];
    if (isNew) this.addToTotal(1);
    if (isNew) this.added.add(keyOf(row));
    return isNew;
  }

  /**
   * Inserts a row after another one; with `afterChildren` after that row's replies. When the other row is missing, the new
   * one comes last.
   */
  insertAfter(row: Row, anchorId: string, afterChildren = false): void {
    this.added.add(keyOf(row));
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

  /**
   * Removes a row; with `withChildren` also its replies. Answers whether it was there. Only the row itself counts in the
   * total, unless `countsAnswers` is set.
   */
  remove(row: Row, withChildren = false): boolean {
    const id = idOf(row);
    const left = this.rows.filter((other) => {
      if (id === undefined) return !isDeepEqual(other, row);
      return idOf(other) !== id && !(withChildren && other.parentRef === id);
    });
    const wasThere = id === undefined ? left.length < this.rows.length : this.rows.some((other) => idOf(other) === id);
    const gone = this.rows.length - left.length;
    const staying = new Set(left);
    for (const other of this.rows) if (!staying.has(other)) this.removed.add(keyOf(other) ?? other);
    this.moves += gone;
    this.rows = left;
    if (wasThere) this.addToTotal(this.countsAnswers ? -gone : -1);
    return wasThere;
  }

  /** Changes the total, unless it is not known yet. */
  private addToTotal(count: number): void {
    this.changes++;
    if (this.total !== undefined) this.total = Math.max(0, this.total + count);
  }
}

/** The id of a row. Rows that a pipeline has grouped may have a list as their id, such as their tags. */
function idOf(row: Row): string | undefined {
  const id = row?._id ?? undefined;
  return Array.isArray(id) ? JSON.stringify(id) : id;
}

/** A record taken over offline has another id until it is sent. Both ids name the same row. */
export const keyOf = (row: Row): string | undefined => {
  const id = idOf(row);
  return typeof id === 'string' ? finalIdOf(id) : id;
};
