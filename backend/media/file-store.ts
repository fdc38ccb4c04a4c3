/**
 * Files on disk: each has a folder of its own. Those that arrived within 18 hours lie together in a folder of the tenant's, since no folder
 * takes the photos of years. The names are made here, so none leads anywhere else.
 */
import { fileTypeFromFile } from 'file-type';
import { randomUUID } from 'node:crypto';
import { constants, createWriteStream, existsSync } from 'node:fs';
import { copyFile, mkdir, open, readdir, rename, rm, rmdir, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Caller } from '../backend';
import { newId } from '../database/ids';
import { inRoom, inRoomAsItArrives } from '../work/disk-room';
import { contentTypeOf } from './file-types';
import { madeFilesIn, type MadeFiles } from './made-files';
import { forgetPlace } from './place-notes';

export interface StoredFile {
  /** The last part of the file's address. */
  name: string;
  ending: string;
  path: string;
  /** The folder with the file, and with the picture that stands for it. */
  folder: string;
}

export type Sender = Pick<Caller, 'tenantId' | 'userId' | 'link'>;

const DEMO_FILES = join(import.meta.dirname, '../seed/files');
const SAFE = /^[\w-]{1,80}$/;
/** Text files with one of these endings keep it: their content does not tell which kind of text they hold. */
const TEXT_ENDINGS = ['csv', 'vtt', 'srt', 'json', 'obj'];

/** Such files have this before their id. */
const FOR_A_DAY = 'day-';
const DAY_MS = 24 * 60 * 60 * 1000;
export const isForDay = (id: string): boolean => id.startsWith(FOR_A_DAY);
/** The first digits of an id say when the file arrived. No id has the sign before them. */
const ARRIVED = /^([\da-f]{4})[\da-f]{20}$/;
const TOGETHER = '+';
/** Lies beside a file that no longer opens. */
const CLOSED = 'closed';
const isOver = async (folder: string, id: string): Promise<boolean> => {
  const made = isForDay(id) && (await stat(folder).catch(() => undefined));
  return made ? Date.now() - made.mtimeMs > DAY_MS : false;
};

/** Pictures in other sizes, and stills, which once lay beside their files. */
const MADE = /^([\da-f]{20}\.|still-)/;

export class FileStore {
  /** What is made from the files. */
  readonly made: MadeFiles;
  private readonly root: string;

  constructor(private readonly dataDir: string) {
    this.root = join(dataDir, 'files');
    this.made = madeFilesIn(dataDir);
  }

  /** Stores a list or a print that somebody downloads at once. It ends after a day: it may say much, and opens for whoever has its address. */
  async keepForDay(caller: Sender, content: readonly Uint8Array[], givenName: string): Promise<StoredFile> {
    const keep = () => this.keep(caller.tenantId, Readable.from(content), givenName, FOR_A_DAY);
    const length = content.reduce((sum, part) => sum + part.length, 0);
    // A short request can ask for a long list.
    return inRoom({ dataDir: this.dataDir }, caller, length, keep);
  }

  /** Stores a file whose length is not known before its end. With `isForDay` it is deleted after a day. */
  keepSent(caller: Sender, content: AsyncIterable<Buffer>, givenName: string, isForDay = false): Promise<StoredFile> {
    const arriving = inRoomAsItArrives({ dataDir: this.dataDir }, caller, content);
    return this.keep(caller.tenantId, Readable.from(arriving), givenName, isForDay ? FOR_A_DAY : '');
  }

  /** Stores what arrives, under an ending that its content calls for. */
  async keep(tenantId: string, content: Readable, givenName: string, kind = ''): Promise<StoredFile> {
    const arriving = join(this.root, `arriving-${randomUUID()}`);
    await mkdir(this.root, { recursive: true });
    try {
      await pipeline(content, createWriteStream(arriving));
      const ending = await endingOf(arriving, givenName);
      await forgetPlace(arriving, ending);
      const id = kind + newId();
      const folder = await this.folderOf(tenantId, id);
      const path = join(folder, `original.${ending}`);
      await rename(arriving, path);
      return { name: `${id}.${ending}`, ending, path, folder };
    } finally {
      await rm(arriving, { force: true });
    }
  }

  /**
   * Finds a file by its id alone: the ending in an address may be that of another format. Where a JPEG stands for a file that browsers
   * can't draw, the file itself is found by its own ending.
   */
  async find(tenantId: string, id: string, wanted = 'jpg'): Promise<StoredFile | undefined> {
    if (!SAFE.test(tenantId) || !SAFE.test(id)) return undefined;
    const folder = this.placeOf(tenantId, id);
    if (await isOver(folder, id)) return undefined;
    const originals = await originalsIn(folder);
    const wished = [`original.${wanted}`, 'original.jpg'].find((name) => originals.includes(name));
    const original = wished ?? originals[0] ?? (await this.takeDemoFile(tenantId, id));
    if (!original) return undefined;
    const ending = original.slice('original.'.length);
    return { name: `${id}.${ending}`, ending, path: join(folder, original), folder };
  }

  /** Copies a demo file into the tenant's folder when it is first asked for: the demo records of all tenants name the same files. */
  private async takeDemoFile(tenantId: string, id: string): Promise<string | undefined> {
    const name = id.startsWith('demo-') && (await readdir(DEMO_FILES)).find((file) => file.startsWith(`${id}.`));
    if (!name) return undefined;
    const original = `original.${name.slice(id.length + 1)}`;
    const folder = await this.folderOf(tenantId, id);
    const arriving = join(folder, `arriving-${randomUUID()}`);
    await copyFile(join(DEMO_FILES, name), arriving);
    // The file appears in one go, so that whoever asks at the same moment finds all of it or nothing.
    await rename(arriving, join(folder, original));
    return original;
  }

  /** Gives a tenant all files of another, under the same names; `progress` is told how much is done, from 0 to 1. */
  async copyAll(fromTenantId: string, toTenantId: string, progress: (part: number) => void): Promise<void> {
    const own = join(this.root, fromTenantId);
    const names = await readdir(own).catch(() => []);
    for (const [at, name] of names.entries()) {
      const ids = name.startsWith(TOGETHER) ? await readdir(join(own, name)) : [name];
      for (const id of ids) {
        const folder = this.placeOf(fromTenantId, id);
        for (const file of await originalsIn(folder))
          await copyFile(join(folder, file), join(await this.folderOf(toTenantId, id), file), constants.COPYFILE_FICLONE);
      }
      progress((at + 1) / names.length);
    }
  }

  /** Keeps a file, but opens it no longer, or opens it again. */
  async close(tenantId: string, id: string, isClosed = true): Promise<void> {
    const mark = join(this.placeOf(tenantId, id), CLOSED);
    // Where there is no file, there is nothing to close.
    if (isClosed) await writeFile(mark, '').catch(() => undefined);
    else await rm(mark, { force: true });
  }

  async delete(tenantId: string, id: string): Promise<void> {
    if (SAFE.test(tenantId) && SAFE.test(id)) await rm(this.placeOf(tenantId, id), { recursive: true, force: true });
  }

  /** Deletes the files that were kept for a day. */
  async deleteOver(): Promise<void> {
    for (const tenantId of await readdir(this.root).catch(() => [])) {
      for (const id of (await readdir(join(this.root, tenantId)).catch(() => [])).filter(isForDay)) {
        const folder = join(this.root, tenantId, id);
        if (await isOver(folder, id)) await rm(folder, { recursive: true, force: true });
      }
    }
  }

  /** Deletes what was made from the files before it had a folder of its own. That is done once. */
  async deleteMade(): Promise<void> {
    const done = join(this.root, 'only-originals');
    if (existsSync(done)) return;
    for (const tenantId of await readdir(this.root).catch(() => [])) {
      for (const id of await readdir(join(this.root, tenantId)).catch(() => [])) {
        const folder = join(this.root, tenantId, id);
        const made = (await readdir(folder)).filter((name) => MADE.test(name));
        for (const name of made) await rm(join(folder, name), { force: true });
        // Drawings had folders with nothing else, or with nothing at all.
        if (id.startsWith('drawn-')) await rmdir(folder).catch(() => undefined);
      }
    }
    await mkdir(this.root, { recursive: true });
    await writeFile(done, '');
  }

  async deleteAll(tenantId: string): Promise<void> {
    if (SAFE.test(tenantId)) await rm(join(this.root, tenantId), { recursive: true, force: true });
  }

  async folderOf(tenantId: string, id: string): Promise<string> {
    const folder = this.placeOf(tenantId, id);
    await mkdir(folder, { recursive: true });
    return folder;
  }

  /** The folder of a file. Files of former versions lie in the tenant's folder itself. */
  private placeOf(tenantId: string, id: string): string {
    const [, arrived] = ARRIVED.exec(id) ?? [];
    const former = join(this.root, tenantId, id);
    return arrived === undefined || existsSync(former) ? former : join(this.root, tenantId, TOGETHER + arrived, id);
  }
}

async function originalsIn(folder: string): Promise<string[]> {
  const names: string[] = await readdir(folder).catch(() => []);
  return names.includes(CLOSED) ? [] : names.filter((name) => name.startsWith('original.'));
}

async function endingOf(path: string, givenName: string): Promise<string> {
  const found = await fileTypeFromFile(path);
  // A recorded sound and a film have the same form, which their names alone tell apart.
  if (found?.ext === 'mp4' && /\.m4a$/i.test(givenName)) return 'm4a';
  if (found && found.ext !== 'xml') return contentTypeOf(found.ext) === contentTypeOf('') ? 'bin' : found.ext;
  const file = await open(path);
  const { buffer, bytesRead } = await file.read(Buffer.alloc(4096), 0, 4096, 0);
  await file.close();
  const start = buffer.subarray(0, bytesRead);
  if (start.includes(0)) return givenName.toLowerCase().endsWith('.glb') ? 'glb' : 'bin';
  if (/<svg[\s>]/i.test(start.toString())) return 'svg';
  const given = givenName.split('.').pop()?.toLowerCase() ?? '';
  return TEXT_ENDINGS.includes(given) ? given : 'txt';
}
