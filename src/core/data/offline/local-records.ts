/**
 * The lists of the local copy. Each user has lists of their own, which nobody else's session reads. A list stays in memory
 * once it was read, and every change is stored before its promise resolves.
 */
import { Injectable, inject } from '@angular/core';
import { pluralCollectionName } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import { ListDatabase, type Piece } from '@core/platform/list-database';
import { LogService } from '@core/services/log.service';
import { SessionService } from '@core/session/session.service';
import { getModelByCollectionName } from '@models/registry/registered-models';
import { type FileNotes, holdsFile, notesOnFiles, restoreNotes } from './file-notes';
import { type RowPiece, intoPieces } from './row-pieces';
import { unsentWorkChanged$ } from './unsent-changes';
import type { Unsent } from './unsent-work';

/** A record with what is not yet sent of it. Rows are never changed, only replaced. */
export interface Row {
  entity: EntityBase;
  unsent?: Unsent;
  /** Its place in the list; a new row gets the last one. */
  order?: number;
  /** The piece of the list that holds it. */
  piece?: number;
}

interface LoadedList {
  revision: number;
  rows: readonly Row[];
  /** A list that was encrypted stays so, also when its user's session has ended meanwhile. */
  isSealed: boolean;
}

interface StoredRow {
  order: number;
  entity: EntityBase;
  unsent?: Unsent;
  fileNotes?: FileNotes;
}

/** A list that names the collections, and the datasets, of which the device has all records. */
export const WHOLE_LISTS = 'whole lists';

const SEALED = 'ZUVEXASEC__';

@Injectable({ providedIn: 'root' })
export class LocalRecords {
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);
  private readonly database = new ListDatabase('offline');
  private readonly loaded = new Map<string, LoadedList>();
  /** The last change of each list, which the next one waits for. */
  private readonly queues = new Map<string, Promise<unknown>>();
  /** How often the lists were emptied. */
  private clearings = 0;

  /** Whose lists are in use. */
  get owner(): string {
    return `${this.session.tenant?._id ?? ''}/${this.session.userId ?? ''}`;
  }

  /** For answers of the backend, which must not wait for a database that does not open. */
  isAtHand(): Promise<boolean> {
    return this.database.isAtHand();
  }

  /** The rows of a list as they stand now; none when the database does not answer, since whoever reads must go on. */
  async read(name: string, owner = this.owner): Promise<readonly Row[]> {
    try {
      return (await this.load(`${owner}/${listNameOf(name)}`)).rows;
    } catch (error) {
      this.log.error(`The local copy does not give "${name}".`, error);
      return [];
    }
  }

  /**
   * Puts what `edit` makes of the rows in their place and resolves with it. The changes of a list run one after another;
   * `edit` runs again when another tab was faster. Rows that it adds stand at the end.
   */
  change(name: string, edit: (rows: readonly Row[]) => readonly Row[], owner = this.owner): Promise<readonly Row[]> {
    const list = `${owner}/${listNameOf(name)}`;
    const change = (this.queues.get(list) ?? Promise.resolve()).then(() => this.write(list, edit));
    this.queues.set(
      list,
      change.catch(() => undefined),
    );
    return change;
  }

  /** For work of many steps: the answer throws once the session in which it began has ended. */
  sessionCheck(): () => void {
    const { owner, clearings } = this;
    return () => {
      if (this.owner !== owner || this.clearings !== clearings) throw new Error('The session has ended');
    };
  }

  /** The names of the owner's lists that hold unsent work. */
  async listsWithUnsentWork(owner = this.owner): Promise<string[]> {
    const lists = await this.database.keptLists();
    return lists.filter((list) => list.startsWith(`${owner}/`)).map((list) => list.slice(owner.length + 1));
  }

  /** Empties all lists of all users but for unsent work. */
  async clear(): Promise<void> {
    this.clearings++;
    await Promise.all(this.queues.values());
    await this.database.sweep();
    this.loaded.clear();
  }

  private async load(list: string): Promise<LoadedList> {
    const known = this.loaded.get(list);
    if (known && known.revision === (await this.database.revision(list))) return known;
    // The cipher comes along while there is a network.
    if (this.session.tenant?.encryptLocalDb) void loadCipher().catch(() => undefined);
    const { revision, pieces } = await this.database.read(list);
    const rows = await Promise.all(
      pieces.map(async ({ number, value }) =>
        (await unseal(value)).map(({ fileNotes = [], ...row }) => {
          restoreNotes(row.entity, fileNotes);
          return { ...row, piece: number };
        }),
      ),
    );
    const current = this.loaded.get(list);
    if (current && current.revision >= revision) return current;
    const isSealed = pieces.some(({ value }) => typeof value === 'string');
    const loaded = { revision, rows: rows.flat().sort((a, b) => a.order - b.order), isSealed };
    this.loaded.set(list, loaded);
    return loaded;
  }

  private async write(list: string, edit: (rows: readonly Row[]) => readonly Row[]): Promise<readonly Row[]> {
    for (;;) {
      const { revision, rows, isSealed: wasSealed } = await this.load(list);
      const edited = edit(rows);
      if (edited === rows) return rows;
      const { next, pieces, removed } = intoPieces(list.split('/')[2], rows, edited);
      const isSealed = wasSealed || !!this.session.tenant?.encryptLocalDb;
      const put = await Promise.all(pieces.map((piece) => toStored(list, piece, isSealed)));
      const isUsersWork = put.some(({ kept }) => kept);
      if (!(await this.database.write(list, revision, put, removed, isUsersWork))) continue;
      const known = new Set(rows.map(({ entity }) => entity));
      // A picked file may move or go. From now on the database's own copy of it is used.
      if (next.some(({ entity }) => !known.has(entity) && holdsFile(entity))) this.loaded.delete(list);
      else this.loaded.set(list, { revision: revision + 1, rows: next, isSealed });
      unsentWorkChanged$.next();
      return next;
    }
  }
}

/** Whichever name of a collection is given, it has one list. The records of all datasets lie in one. */
export const listNameOf = (name: string): string =>
  getModelByCollectionName(name)?.isCustom ? 'custommodelinstances' : pluralCollectionName(name);

async function toStored(list: string, { number, rows, isKept }: RowPiece, isSealed: boolean): Promise<Piece> {
  const value = rows.map(({ order, entity, unsent }) => ({
    order,
    entity,
    unsent,
    ...(isKept && { fileNotes: notesOnFiles(entity) }),
  }));
  return { list, number, ...(isKept && { kept: 1 }), value: isSealed ? await seal(value) : value };
}

const loadCipher = () => import('@core/platform/encrypted-value');

async function seal(value: unknown): Promise<string> {
  const { encryptValue } = await loadCipher();
  return SEALED + (await encryptValue(value));
}

async function unseal(value: unknown): Promise<StoredRow[]> {
  if (typeof value !== 'string') return value as StoredRow[];
  const { decryptValue } = await loadCipher();
  return (await decryptValue(value.slice(SEALED.length))) as StoredRow[];
}
