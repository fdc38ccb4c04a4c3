/**
 * The files of what people have deleted for good. Such a file may stand elsewhere, too: in a copied mission, in a forwarded message. Once
 * nothing names it any more, it no longer opens, and it is deleted with the last backup in which something does. Whatever names it again,
 * such as a record of a backup, opens it again. What is attached to a post or an event has a record of its own, which they name: that
 * record alone keeps no file. It goes into the archive when the file closes, and is deleted with it.
 */
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../../backend';
import type { LocalDatabase } from '../../database/database';
import { FileStore } from '../../media/file-store';
import { instantOf } from '../../query/values';
import { archiveName } from '../../database/names';
import { rightsOf } from '../../rights/collection-rights';
import { KEPT } from '../tenants/backups';
import { inTurns, type Work } from '../../work/turns';

const DELETED = 'deletedFiles';
const [FILES, FILES_ARCHIVE] = ['files', archiveName('files')] as const;
/** These only tell of other records, and of what was sent. */
const TELLING = ['activity', DELETED, 'leavingMails', 'notifications', 'outbox', 'usagePeople'];
/** The ids of uploads. Demo files are shared by all companies, and lists that were exported end by themselves: these begin with a word. */
const IDS = /[\da-f]{24}/g;
const ID = /^[\da-f]{24}$/;
/** Signs as addresses within other addresses have them, such as "%2f". */
const ENCODED = /%([\da-f]{2})/gi;
const DAY_MS = 24 * 60 * 60 * 1000;
/** What is being written while the files are looked for may be missed, and is looked at again. */
const WRITING_MS = 60_000;

interface DeletedFile extends EntityBase {
  _tenantRef: string;
  fileId: string;
  /** Missing while nobody has looked yet whether something else names the file. */
  closedAt?: Date;
  /** The records by which it was attached. */
  attachedBy?: string[];
}

const noteId = (tenantId: unknown, fileId: string): string => `${String(tenantId)}/${fileId}`;
const isAttachment = (record: EntityBase): boolean => rightsOf(FILES).isNamed?.(record) === true;

/** Files are looked for one at a time: thousands may be deleted at once, and whoever opens a file would wait for them all. */
let last: Promise<unknown> = Promise.resolve();

/** Remembers the files that this has named. Ids without a file don't count: anybody can write thousands of them. */
export async function noteFilesOf({ database, settings }: Backend, tenantId: string, deleted: unknown): Promise<void> {
  const store = new FileStore(settings.dataDir);
  const ids = new Set<string>();
  const listen = (text: string): void => {
    if (text.includes(`/cloudinary/${tenantId}/upload/`)) for (const id of text.match(IDS) ?? []) ids.add(id);
  };
  hear(deleted, (text) => {
    listen(text);
    const file = ID.test(text) ? database.collection(FILES).get(text) : undefined;
    if (file?._tenantRef === tenantId && isAttachment(file)) hear(file, listen);
  });
  const notes: DeletedFile[] = [];
  const look = async (): Promise<void> => {
    for (const fileId of ids)
      if (await store.find(tenantId, fileId)) notes.push({ _id: noteId(tenantId, fileId), _tenantRef: tenantId, fileId });
  };
  const looked = last.then(look);
  last = looked.catch(() => undefined);
  await looked;
  if (notes.length) await database.collection(DELETED).put(notes);
}

export class DeletedFiles {
  /** Until then it is known that nothing names a closed file. */
  private lookedAt?: number;

  constructor(
    private readonly database: LocalDatabase,
    private readonly store: FileStore,
  ) {}

  async look(now = Date.now()): Promise<void> {
    const notes = this.database.collection(DELETED);
    const files = notes.all() as DeletedFile[];
    if (!files.length) return;
    const closedAt = (file: DeletedFile): number => instantOf(file.closedAt) ?? Infinity;
    const isDue = (file: DeletedFile): boolean => now - closedAt(file) > KEPT;
    // Nothing has named a file before it arrived.
    const sinceOf = (file: DeletedFile): number =>
      !file.closedAt || isDue(file) ? bornAt(file.fileId) - DAY_MS : (this.lookedAt ?? closedAt(file)) - WRITING_MS;
    const since = files.reduce((earliest, file) => Math.min(earliest, sinceOf(file)), now);
    const attached = await inTurns(this.attachmentsSince(files, since));
    const named = await inTurns(this.namedSince(new Set([...files.map(({ fileId }) => fileId), ...attached.keys()]), since));
    this.lookedAt = now;
    for (const file of files) {
      const { _id, _tenantRef: tenantId, fileId } = file;
      const attachedBy = [...attached].flatMap(([id, files]) => (files.has(_id) ? id : []));
      if ([fileId, ...attachedBy].some((id) => named.has(id))) {
        await this.store.close(tenantId, fileId, false);
        await this.database.move(attachedBy, FILES_ARCHIVE, FILES, { operation: 'unarchive' });
      } else if (isDue(file)) {
        await this.store.delete(tenantId, fileId);
        for (const name of [FILES, FILES_ARCHIVE]) await this.database.collection(name).delete(attachedBy);
      } else if (!file.closedAt) {
        await this.store.close(tenantId, fileId);
        await this.database.move(attachedBy, FILES, FILES_ARCHIVE, { operation: 'archive' });
        await notes.put([{ ...file, closedAt: new Date(now), attachedBy }]);
        continue;
      } else continue;
      // Something else that named it may have been deleted meanwhile: then there is a new note, for the next look.
      if (notes.get(_id) === file) await notes.delete([_id]);
    }
  }

  /** The records by which the files are attached, each with the notes of its files: those that are known, and those that were written since then. */
  private *attachmentsSince(files: readonly DeletedFile[], time: number): Work<ReadonlyMap<string, ReadonlySet<string>>> {
    const ids = new Set(files.map(({ fileId }) => fileId));
    const attached = new Map<string, Set<string>>();
    const take = (record: EntityBase | undefined): void => {
      if (!record || !isAttachment(record)) return;
      hear(record, (text) => {
        for (const id of text.match(IDS) ?? [])
          if (ids.has(id)) attached.set(record._id, (attached.get(record._id) ?? new Set()).add(noteId(record._tenantRef, id)));
      });
    };
    const [records, archive] = [FILES, FILES_ARCHIVE].map((name) => this.database.collection(name));
    for (const id of files.flatMap(({ attachedBy = [] }) => attachedBy)) take(records!.get(id) ?? archive!.get(id));
    for (const found of records!.search({ where: writtenSince(time) })) {
      take(found?.[0]);
      yield;
    }
    return attached;
  }

  /** Those of the files, and of the records by which they are attached, that something names which was written or said since then. */
  private *namedSince(ids: ReadonlySet<string>, time: number): Work<ReadonlySet<string>> {
    const named = new Set<string>();
    const find = (text: string): void => {
      for (const id of text.match(IDS) ?? []) if (ids.has(id)) named.add(id);
    };
    const listen = (text: string): void => {
      if (text.length < 24) return;
      find(text);
      if (text.includes('%')) find(text.replace(ENCODED, (_, code: string) => String.fromCharCode(parseInt(code, 16))));
    };
    for (const name of this.database.collectionNames()) {
      if (TELLING.includes(name)) continue;
      for (const found of this.database.collection(name).search({ where: writtenSince(time) })) {
        const isNews = found && (instantOf(found[0]._lmt) ?? Infinity) >= time;
        if (isNews && !([FILES, FILES_ARCHIVE].includes(name) && isAttachment(found[0]))) hear(found[0], listen);
        yield;
      }
    }
    for (const messages of this.database.messages.since(time)) {
      hear(messages, listen);
      yield;
    }
    return named;
  }
}

const writtenSince = (time: number) => ({ _lmt: { gte: new Date(time) } });

/** Ids begin with the second in which they were made. */
const bornAt = (id: string): number => parseInt(id.slice(0, 8), 16) * 1000;

/** Hears all texts within a value. */
function hear(value: unknown, listen: (text: string) => void): void {
  if (typeof value === 'string') listen(value);
  else if (typeof value === 'object' && value !== null) for (const member of Object.values(value)) hear(member, listen);
}
