/** The rows of the history by the time of writing: who asks what was written last in a collection reads no more than that. */
import type { Database, RootDatabase } from 'lmdb';
import type { HistoryRow } from '../backend';
import { recordIdOfRow } from './history';

/** The ids of rows begin with the time of writing. */
type Key = [collection: string, rowId: string];

const LAST = '\uffff';
const PART = 64;
/** Its name is that of no collection. */
const COMPLETE: Key = ['', 'complete'];

export class Versions {
  /** The company of each row. */
  private readonly table: Database<string, Key>;

  constructor(
    root: RootDatabase,
    private readonly rowOf: (collection: string, id: string, rowId: string) => HistoryRow | undefined,
  ) {
    this.table = root.openDB({ name: 'versions' });
  }

  /** Whether it lists the rows from before it began, too. */
  get isComplete(): boolean {
    return this.table.doesExist(COMPLETE);
  }

  set isComplete(isComplete: boolean) {
    void (isComplete ? this.table.put(COMPLETE, '') : this.table.remove(COMPLETE));
  }

  add(collection: string, { _id, _tenantRef }: HistoryRow): void {
    void this.table.put([collection, _id], String(_tenantRef));
  }

  remove(collection: string, { _id }: HistoryRow): void {
    void this.table.remove([collection, _id]);
  }

  /** The latest rows first, part by part. A part is empty where others have written much: whoever reads may rest after each. */
  *latest(collection: string, tenantId?: string): Generator<HistoryRow[], undefined> {
    for (let start: Key | undefined = [collection, LAST]; start;) {
      const range = { start, end: [collection, ''] as Key, reverse: true, exclusiveStart: true, limit: PART };
      const part: { key: Key; value: string }[] = [...this.table.getRange(range)];
      const own = part.filter(({ value }) => tenantId === undefined || value === tenantId);
      yield own.flatMap(({ key: [, rowId] }) => this.rowOf(collection, recordIdOfRow(rowId), rowId) ?? []);
      start = part.at(-1)?.key;
    }
    return undefined;
  }
}
