/** JPEGs that stand for pictures which most browsers can't draw, such as the photos of iPhones. */
import { randomUUID } from 'node:crypto';
import { rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { OwnProcesses, TookTooLong } from '../work/own-processes';
import type { StoredFile } from './file-store';
import type { Conversion } from './picture-converter.process';

const CONVERTED = ['heic', 'tif'];
/** A large photo takes a gigabyte of memory, so there are no more at a time. */
const converters = new OwnProcesses(new URL('./picture-converter.process.ts', import.meta.url), 2, {
  execArgv: ['--import', 'tsx'],
  // Of a damaged photo the decoder leaves out parts, which would show what lay in its memory.
  isForOne: true,
});
const PATIENCE_MS = 30_000;
/** What can't be read, or took too long, is not tried again for a while. */
const SET_ASIDE_MS = 10 * 60_000;

type Outcome = 'made' | 'unreadable' | 'slow' | 'later';
const inWork = new Map<string, Promise<Outcome>>();

/**
 * The picture that stands for a new file from now on; the file itself where it needs none, or can't be read. A busy server or a full disk
 * says nothing about the photo: it gets the name of its JPEG all the same, which is made when somebody looks at it.
 */
export async function standInFor(file: StoredFile): Promise<StoredFile> {
  if (!CONVERTED.includes(file.ending)) return file;
  const outcome = await (inWork.get(file.path) ?? follow(file));
  if (outcome === 'unreadable') return file;
  const name = file.name.replace(/\b\w+$/, 'jpg');
  return outcome === 'made' ? { ...file, name, ending: 'jpg', path: pathOf(file) } : { ...file, name };
}

const pathOf = ({ folder }: StoredFile): string => join(folder, 'original.jpg');

function follow(file: StoredFile): Promise<Outcome> {
  const work = make(file);
  inWork.set(file.path, work);
  void work.then((outcome) => {
    if (outcome === 'made' || outcome === 'later') inWork.delete(file.path);
    else setTimeout(() => inWork.delete(file.path), SET_ASIDE_MS).unref();
  });
  return work;
}

async function make(file: StoredFile): Promise<Outcome> {
  const conversion: Conversion = { source: file.path, target: join(file.folder, `arriving-${randomUUID()}`) };
  try {
    if (!(await converters.run<boolean>(conversion, PATIENCE_MS))) return 'unreadable';
    await rename(conversion.target, pathOf(file));
    return 'made';
  } catch (error) {
    await rm(conversion.target, { force: true });
    return error instanceof TookTooLong ? 'slow' : 'later';
  }
}
