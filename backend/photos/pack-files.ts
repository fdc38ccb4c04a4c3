/** Writes files into one archive. Photos are compressed already, so they go in as they are. */
import { createWriteStream } from 'node:fs';
import type { PassThrough } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { ZipFile } from 'yazl';

export interface PackedFile {
  /** Within the archive, with its folders. */
  name: string;
  path: string;
}

export async function packFiles(files: AsyncIterable<PackedFile> | Iterable<PackedFile>, target: string): Promise<void> {
  const archive = new ZipFile();
  const output = archive.outputStream as PassThrough;
  const writing = pipeline(output, createWriteStream(target));
  // One file that cannot be read ends it all.
  archive.on('error', (error: Error) => output.destroy(error));
  try {
    for await (const { name, path } of files) archive.addFile(path, name, { compress: false });
    archive.end();
  } catch (error) {
    output.destroy(error as Error);
  }
  await writing;
}
