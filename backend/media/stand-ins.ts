/** JPEGs that stand for pictures which most browsers can't draw, such as the photos of iPhones. */
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import { OwnProcesses } from '../own-processes';
import type { StoredFile } from './file-store';
import type { Conversion } from './picture-converter.process';

const CONVERTED = ['heic', 'tif'];
/** A large photo takes a gigabyte of memory, so there is one at a time. */
const converters = new OwnProcesses(new URL('./picture-converter.process.ts', import.meta.url), 1, {
  execArgv: ['--import', 'tsx'],
  // Of a damaged photo the decoder leaves out parts, which would show what lay in its memory.
  isForOne: true,
});
const PATIENCE_MS = 60_000;

/** The picture that stands for a new file from now on; the file itself where it needs none, or can't be read. `who` has sent it. */
export async function standInFor(file: StoredFile, who = ''): Promise<StoredFile> {
  if (!CONVERTED.includes(file.ending)) return file;
  const conversion: Conversion = { source: file.path, target: join(file.folder, 'arriving.jpg') };
  const path = join(file.folder, 'original.jpg');
  try {
    await converters.run<void>(who, conversion, PATIENCE_MS);
    await rename(conversion.target, path);
  } catch {
    return file;
  }
  return { ...file, name: file.name.replace(/\w+$/, 'jpg'), ending: 'jpg', path };
}
