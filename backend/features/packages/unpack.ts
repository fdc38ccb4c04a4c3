/** Unpacks a package into a folder of its own. A refused package leaves nothing behind, and the error holds the key of a text. */
import { createWriteStream } from 'node:fs';
import { mkdir, readFile, rm } from 'node:fs/promises';
import { dirname, join, sep } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { type Entry, openPromise, type ZipFile } from 'yauzl';
import { Refusal } from '../../http/errors';
import { OwnProcesses, TookTooLong } from '../../work/own-processes';
import type { Manifest } from './manifest';

const MANIFEST = 'imsmanifest.xml';
const LARGEST_MANIFEST = 1024 ** 2;
/** In bytes, when unpacked. */
const LARGEST_PACKAGE = 500 * 1024 ** 2;
const MOST_FILES = 10_000;
const PATIENCE_MS = 10_000;

const readers = new OwnProcesses(new URL('./manifest-reader.process.ts', import.meta.url), 2, { execArgv: ['--import', 'tsx'] });

export class PackageRefused extends Error {}

/** `inRoom` is called with the bytes that the files need, and fails if the disk has too few. */
export async function unpack(
  path: string,
  folder: string,
  inRoom: (size: number, write: () => Promise<void>) => Promise<void>,
): Promise<Manifest> {
  let archive: ZipFile | undefined;
  try {
    archive = await openPromise(path, { autoClose: false });
    // All names and sizes are looked at before anything is written.
    const entries = await entriesOf(archive);
    const manifest = entries.find(({ fileName }) => fileName === MANIFEST);
    if (!manifest) throw new PackageRefused('PACKAGEWITHOUTMANIFEST');
    const size = entries.reduce((sum, { uncompressedSize }) => sum + uncompressedSize, 0);
    if (size > LARGEST_PACKAGE || manifest.uncompressedSize > LARGEST_MANIFEST) throw new PackageRefused('PACKAGETOOLARGE');
    await inRoom(size, async () => {
      for (const entry of entries) await write(archive!, entry, folder);
    });
    const read = await readers.run<Manifest>({ text: await readFile(join(folder, MANIFEST), 'utf8') }, PATIENCE_MS);
    if (!read.items.length) throw new PackageRefused('PACKAGEWITHOUTPAGES');
    return read;
  } catch (error) {
    await rm(folder, { recursive: true, force: true });
    if (error instanceof Refusal && !(error instanceof TookTooLong)) throw new PackageRefused('PACKAGEWITHOUTROOM');
    throw error instanceof PackageRefused ? error : new PackageRefused('PACKAGEDAMAGED', { cause: error });
  } finally {
    archive?.close();
  }
}

async function entriesOf(archive: ZipFile): Promise<Entry[]> {
  if (archive.entryCount > MOST_FILES) throw new PackageRefused('PACKAGETOOLARGE');
  const entries: Entry[] = [];
  try {
    for await (const entry of archive.eachEntry()) if (!entry.fileName.endsWith('/')) entries.push(entry);
  } catch (error) {
    // The library refuses names that lead out of the folder.
    const isOutside = /relative path|absolute path|invalid characters/.test((error as Error).message);
    throw isOutside ? new PackageRefused('PACKAGEOUTSIDE') : error;
  }
  return entries;
}

/** Writes a file of the archive. One that holds more than it says makes the stream fail. */
async function write(archive: ZipFile, entry: Entry, folder: string): Promise<void> {
  const path = join(folder, entry.fileName);
  if (!path.startsWith(folder + sep)) throw new PackageRefused('PACKAGEOUTSIDE');
  await mkdir(dirname(path), { recursive: true });
  await pipeline(await archive.openReadStreamPromise(entry), createWriteStream(path));
}
