/**
 * What was made of files and can be made again: pictures in other sizes, and stills of videos. Anybody may ask for them, so they have a folder
 * of their own, whose size is limited. Those that nobody has used for the longest time are deleted first.
 */
import { createHash } from 'node:crypto';
import { mkdir, readdir, rm, stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { roomLeft } from '../work/disk-room';

const MEGABYTE = 1024 ** 2;
/** The most bytes of such files, and how many bytes they may take even when the disk is full: otherwise nobody would see a picture any more. */
const BYTES = { most: 4096 * MEGABYTE, least: 256 * MEGABYTE };
/** A tiny file counts as this much: it takes a block of the disk, and a place among the files that the disk can hold. */
const SMALLEST = 16 * 1024;
/** When less than this is left for photos, files that were made are deleted. */
const SPARE = 4096 * MEGABYTE;
const MINUTE = 60_000;
const MONTH = 30 * 24 * 60 * MINUTE;

export class MadeFiles {
  private readonly folder: string;
  /** Bytes that were added since the folder was looked through. That happens with the first file, since nothing is known before. */
  private added = Infinity;
  private cleaning?: Promise<number>;

  constructor(
    private readonly dataDir: string,
    private readonly bytes = BYTES,
  ) {
    this.folder = join(dataDir, 'made');
  }

  /** The path of the file that is made from `source` in a certain way. The same source and way always have the same path. */
  pathFor(source: unknown, ending: string): string {
    const key = createHash('sha256').update(JSON.stringify(source)).digest('hex').slice(0, 32);
    return join(this.folder, `${key}.${ending}`);
  }

  /** Whether there is such a file. Whoever asks uses it. */
  async has(path: string): Promise<boolean> {
    const known = await stat(path).catch(() => undefined);
    if (known && Date.now() - known.atimeMs > MINUTE) await utimes(path, new Date(), known.mtime).catch(() => undefined);
    return known !== undefined;
  }

  /** Makes a file, and deletes others if they take too much. `work` answers false if the file was there already. */
  async make(path: string, work: () => Promise<unknown>): Promise<void> {
    await mkdir(this.folder, { recursive: true });
    if ((await work()) === false) return;
    this.added += Math.max((await stat(path).catch(() => ({ size: 0 }))).size, SMALLEST);
    if (this.added < this.bytes.least / 4) return;
    // The request for a picture also waits for this. Otherwise pictures could be made faster than old ones are deleted.
    await this.tidy();
  }

  /** Deletes the files beyond the limit, and answers the bytes of those that stay. */
  tidy(): Promise<number> {
    return (this.cleaning ??= this.clean().finally(() => (this.cleaning = undefined)));
  }

  private async clean(): Promise<number> {
    this.added = 0;
    const files: { path: string; size: number; usedAt: number }[] = [];
    for (const name of await readdir(this.folder).catch(() => [])) {
      const path = join(this.folder, name);
      const { size, atimeMs: usedAt } = await stat(path).catch(() => ({ size: 0, atimeMs: 0 }));
      files.push({ path, size: Math.max(size, SMALLEST), usedAt });
    }
    const used = files.reduce((sum, { size }) => sum + size, 0);
    let room = Math.max(this.bytes.least, Math.min(this.bytes.most, used + (await roomLeft(this.dataDir)) - SPARE));
    let kept = 0;
    for (const { path, size, usedAt } of files.sort((one, other) => other.usedAt - one.usedAt)) {
      room -= size;
      if (room < 0 || Date.now() - usedAt > MONTH) await rm(path, { force: true });
      else kept += size;
    }
    return kept;
  }
}

const known = new Map<string, MadeFiles>();

export function madeFilesIn(dataDir: string): MadeFiles {
  const files = known.get(dataDir) ?? new MadeFiles(dataDir);
  known.set(dataDir, files);
  return files;
}
