/** The rows of the history by the time of writing: who asks what was written last in a collection reads no more than that. */
import type { Database, RootDatabase } from 'lmdb';
import type { HistoryRow } from '../backend';
import { refuseLongRead } from '../work/heap';
import type { Batch } from './write-queue';
import { recordIdOfRow } from './history';
import { LAST } from './keys';

/** The ids of rows begin with the time of writing. */
type Key = [collection: string, rowId: string];

const PART = 64;
/** In bytes: others are answered after so much. */
const LONG = 1024 ** 2;
/** Stands there once the rows from before the list began are in it, too. Its name is that of no collection. */
const COMPLETE: Key = ['', 'complete'];

export class Versions {
  /** The company of each row. */
  private readonly table: Database<string, Key>;

  constructor(
    root: RootDatabase,
    private readonly rowOf: (collection: string, id: string, rowId: string) => HistoryRow | undefined,
    private readonly lastSize: () => number,
  ) {
    this.table = root.openDB({ name: 'versions' });
  }

  get isComplete(): boolean {
    return this.table.doesExist(COMPLETE);
  }

  complete(batch: Batch): void {
    batch.put(this.table, COMPLETE, '');
  }

  /** At the start: all rows are to be listed once more. */
  beginAnew(): void {
    this.table.removeSync(COMPLETE);
  }

  add(batch: Batch, collection: string, { _id, _tenantRef }: HistoryRow): void {
    batch.put(this.table, [collection, _id], String(_tenantRef));
  }

  remove(batch: Batch, collection: string, rowId: string): void {
    batch.remove(this.table, [collection, rowId]);
  }

  latestRowOf(collection: string): string {
    const [key] = this.table.getKeys({ start: [collection, LAST], end: [collection, ''], reverse: true, limit: 1 });
    return key?.[1] ?? '';
  }

  /** The latest rows first, part by part. A part is empty where others have written much: whoever reads may rest after each. */
  *latest(collection: string, tenantId?: string): Generator<HistoryRow[], undefined> {
    const haveRead = refuseLongRead();
    for (let start: Key | undefined = [collection, LAST]; start;) {
      const range = { start, end: [collection, ''] as Key, reverse: true, exclusiveStart: true, limit: PART };
      const part: { key: Key; value: string }[] = [...this.table.getRange(range)];
      const own = part.filter(({ value }) => tenantId === undefined || value === tenantId);
      let [rows, bytes]: [HistoryRow[], number] = [[], 0];
      for (const { key } of own) {
        const row = this.rowOf(collection, recordIdOfRow(key[1]), key[1]);
        if (row) rows.push(row);
        haveRead(this.lastSize());
        // Long ones come in shorter parts.
        if ((bytes += this.lastSize()) < LONG) continue;
        yield rows;
        [rows, bytes] = [[], 0];
      }
      yield rows;
      start = part.at(-1)?.key;
    }
    return undefined;
  }
}
