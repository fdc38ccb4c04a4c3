/**
 * The lists of the local copy. Each user has lists of their own, which nobody else's session reads. A list stays in memory
 * once it was read, and every change is stored before its promise resolves. When the device does not store a person's work,
 * that is kept until the page is closed.
 */
import { Injectable, inject } from '@angular/core';
import { pluralCollectionName } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import { ListDatabase, type Piece, type PieceKey } from '@core/platform/list-database';
import { tellOnlyInMemory } from '@core/platform/page-memory';
import { ConfigService } from '@core/services/config.service';
import { LogService } from '@core/services/log.service';
import { SessionService } from '@core/session/session.service';
import { getModelByCollectionName } from '@models/registry/registered-models';
import { type FileNotes, holdsFile, notesOnFiles, restoreNotes } from './file-notes';
import { leftWork } from './left-work';
import { type Changes, changesOf, withChanges } from './row-changes';
import { type RowPiece, intoPieces } from './row-pieces';
import { unsentWorkChanged$ } from './unsent-changes';
import { type Unsent, isKept } from './unsent-work';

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
  /** An encrypted list is stored encrypted again, even when its user's session has ended meanwhile. */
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
  private readonly config = inject(ConfigService);
  private readonly log = inject(LogService);
  private readonly database = new ListDatabase('offline');
  private readonly loaded = new Map<string, LoadedList>();
  /** The rows of each list that the device could not store. */
  private readonly held = new Map<string, Changes>();
  /** The last change of each list; the next change of that list waits for it. */
  private readonly queues = new Map<string, Promise<unknown>>();
  /** Grows each time the lists are emptied, so that work in progress notices it (`sessionCheck`). */
  private clearings = 0;

  /** Tenant and user whose lists are read and written. */
  get owner(): string {
    return `${this.session.tenant?._id ?? ''}/${this.config.ownerOfWork}`;
  }

  /** False when the database of the browser does not open, so that answers of the backend don't wait for it. */
  isAtHand(): Promise<boolean> {
    return this.database.isAtHand();
  }

  /** The rows of a list as they are now. No rows when the database fails, so that callers can go on without the copy. */
  async read(name: string, owner = this.owner): Promise<readonly Row[]> {
    const list = `${owner}/${listNameOf(name)}`;
    try {
      return withChanges((await this.load(list)).rows, this.held.get(list));
    } catch (error) {
      this.log.error(`The local copy does not give "${name}".`, error);
      return withChanges([], this.held.get(list));
    }
  }

  /**
   * Replaces the rows of a list by what `edit` makes of them, and resolves with those. Changes of one list run one after
   * another; `edit` runs again when another tab has written in between. Added rows come last.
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

  /** For work of many steps: the returned function throws once the session in which that work began has ended. */
  sessionCheck(): () => void {
    const { owner, clearings } = this;
    return () => {
      if (this.owner !== owner || this.clearings !== clearings) throw new Error('The session has ended');
    };
  }

  /** Everything that the device has for the user. */
  async readAll(): Promise<Row[]> {
    const { owner } = this;
    const lists = new Set([...(await this.database.lists()), ...this.held.keys()]);
    const own = [...lists].filter((list) => list.startsWith(`${owner}/`));
    return (await Promise.all(own.map((list) => this.read(list.slice(owner.length + 1), owner)))).flat();
  }

  /** The names of the owner's lists that hold unsent work. */
  async listsWithUnsentWork(owner = this.owner): Promise<string[]> {
    const lists = new Set([...(await this.database.keptLists()), ...this.held.keys()]);
    return [...lists].filter((list) => list.startsWith(`${owner}/`)).map((list) => list.slice(owner.length + 1));
  }

  /** Whether the device has not taken some work of the user, which would end with the page. */
  async holdsWork(): Promise<boolean> {
    const prefix = `${this.owner}/`;
    const held = [...this.held].filter(([list]) => list.startsWith(prefix));
    if (!held.length) return false;
    const stays = leftWork(await this.workOf(this.owner));
    return held.some(([list, changes]) => [...changes.values()].some((row) => row && stays(list.slice(prefix.length), row)));
  }

  /** Empties all lists of all users, except for unsent work. */
  async clear(): Promise<void> {
    this.clearings++;
    await Promise.all(this.queues.values());
    const owners = new Set([...(await this.database.keptLists()), ...this.held.keys()].map(ownerOf));
    const needless: PieceKey[] = [];
    const held = new Map<string, Changes>();
    for (const owner of owners) {
      const lists = await this.workOf(owner);
      const stays = leftWork(lists);
      for (const [name, rows] of lists) {
        const [list, gone] = [`${owner}/${name}`, rows.filter((row) => !stays(name, row))];
        const { revision = 0 } = this.loaded.get(list) ?? {};
        needless.push(...gone.flatMap(({ piece: number }) => (number ? { list, number, revision } : [])));
        const left = [...(this.held.get(list) ?? [])].filter(([, row]) => !row || stays(name, row));
        if (left.length) held.set(list, new Map(left));
      }
    }
    await this.database.sweep(needless);
    this.loaded.clear();
    this.held.clear();
    // Values that did not fit before may fit now. One row after another, as a film may still be too large.
    for (const [list, changes] of held) {
      for (const change of changes) {
        const write = this.write(list, (rows) => withChanges(rows, new Map([change])));
        await write.catch((error: unknown) => this.log.error('Some work is lost.', error));
      }
    }
  }

  /**
   * The lists that may hold work of a user. If one of them can't be read, the answer is empty, so that no work is deleted by
   * mistake.
   */
  private async workOf(owner: string): Promise<Map<string, readonly Row[]>> {
    const names = await this.listsWithUnsentWork(owner);
    const lists = names.map(async (name) => {
      const list = `${owner}/${name}`;
      return [name, withChanges((await this.load(list)).rows, this.held.get(list))] as const;
    });
    return new Map(
      await Promise.all(lists).catch((error: unknown) => {
        this.log.error('The work on this device cannot be read.', error);
        return [];
      }),
    );
  }

  private async load(list: string): Promise<LoadedList> {
    const known = this.loaded.get(list);
    if (known && known.revision === (await this.database.revision(list))) return known;
    // The code that decrypts is loaded early, while there is a network.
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
      const stored = await this.load(list);
      const held = this.held.get(list);
      const rows = withChanges(stored.rows, held);
      const edited = edit(rows);
      if (edited === rows) return rows;
      const next = await this.store(list, stored, edited).catch((error: unknown) => this.hold(list, stored, edited, error));
      if (!next) continue;
      unsentWorkChanged$.next();
      return next;
    }
  }

  /** Undefined when another tab has written the list meanwhile. */
  private async store(list: string, stored: LoadedList, edited: readonly Row[]): Promise<readonly Row[] | undefined> {
    const { revision, rows, isSealed: wasSealed } = stored;
    const { next, pieces, removed } = intoPieces(list.split('/')[2], rows, edited);
    const isSealed = wasSealed || !!this.session.tenant?.encryptLocalDb;
    const put = await Promise.all(pieces.map((piece) => toStored(list, piece, isSealed)));
    const isUsersWork = put.some(({ kept }) => kept);
    if (!(await this.database.write(list, revision, put, removed, isUsersWork))) return undefined;
    this.held.delete(list);
    const known = new Set(rows.map(({ entity }) => entity));
    // A file that the user picked may be moved or deleted on the device. Reading the list anew gives the copy that the
    // database holds.
    if (next.some(({ entity }) => !known.has(entity) && holdsFile(entity))) this.loaded.delete(list);
    else this.loaded.set(list, { revision: revision + 1, rows: next, isSealed });
    return next;
  }

  /**
   * Called when the device is full, or can't store files: the user's work then stays in memory, and he can go on. Copies of what
   * the backend has are not kept.
   */
  private async hold(
    list: string,
    stored: LoadedList,
    edited: readonly Row[],
    reason: unknown,
  ): Promise<readonly Row[] | undefined> {
    const changes = changesOf(stored.rows, edited);
    // A value that was refused before, such as a film, does not stop others from being stored.
    const former: Changes = this.held.get(list) ?? new Map();
    const refused = new Map([...changes].filter(([id, row]) => former.has(id) && former.get(id) === row));
    const news = new Map([...changes].filter(([id]) => !refused.has(id)));
    if (refused.size && news.size) {
      try {
        const next = await this.store(list, stored, withChanges(stored.rows, news));
        if (next) this.held.set(list, refused);
        return next && edited;
      } catch {
        // Nothing fits any more.
      }
    }
    const name = list.split('/')[2];
    const concerned = [
      ...news.values(),
      ...[...stored.rows, ...former.values()].filter((row) => row && news.has(row.entity._id)),
    ];
    const isWork = concerned.some((row) => row && isKept(name, row.entity, row.unsent));
    if (news.size && !isWork) throw reason;
    this.held.set(list, changes);
    if (news.size) {
      this.log.error(`The device does not take "${name}".`, reason);
      tellOnlyInMemory();
    }
    return edited;
  }
}

/**
 * The name of the list that holds a collection, whichever name of the collection is given. The records of all datasets share
 * one list.
 */
export const listNameOf = (name: string): string =>
  getModelByCollectionName(name)?.isCustom ? 'custommodelinstances' : pluralCollectionName(name);

/** Tenant and user, of "tenant/user/list". */
const ownerOf = (list: string): string => list.split('/').slice(0, 2).join('/');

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
