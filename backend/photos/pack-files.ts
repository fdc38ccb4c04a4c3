/** Writes files into one archive. Photos are compressed already, so they go in as they are, one after the other. */
import { Zip, ZipPassThrough } from 'fflate';
import { once } from 'node:events';
import { createWriteStream } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { finished } from 'node:stream/promises';

export interface PackedFile {
  /** Within the archive, with its folders. */
  name: string;
  path: string;
}

const NOTHING = new Uint8Array(0);

export async function packFiles(files: AsyncIterable<PackedFile> | Iterable<PackedFile>, target: string): Promise<void> {
  const archive = createWriteStream(target);
  const written = finished(archive);
  // Who waits for room hears of a failure, too.
  written.catch(() => undefined);
  const zip = new Zip((error, piece, isLast) => {
    if (error) archive.destroy(error);
    else if (isLast) archive.end(piece);
    else archive.write(piece);
  });
  try {
    for await (const { name, path } of files) {
      const content = await readFile(path);
      const entry = new ZipPassThrough(name);
      zip.add(entry);
      entry.push(content);
      entry.push(NOTHING, true);
      if (archive.writableNeedDrain) await once(archive, 'drain');
    }
    zip.end();
  } catch (error) {
    archive.destroy();
    throw error;
  }
  await written;
}
