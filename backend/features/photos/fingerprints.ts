/** Gives photos of the same picture the same fingerprint, even when the picture was uploaded twice. */
import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { Backend } from '../../backend';
import type { FileStore } from '../../media/file-store';
import { originalOf } from '../../media/originals';
import { Recent } from '../../work/recent';
import { rest } from '../../work/turns';

/** Bytes. A larger file is no photo, whatever it is called. */
const LARGEST = 64 * 1024 ** 2;

/** It is read in parts, and others are answered in between. */
async function fingerprintOf(path: string): Promise<string | undefined> {
  if ((await stat(path)).size > LARGEST) return undefined;
  const hash = createHash('sha256');
  for await (const part of createReadStream(path)) {
    hash.update(part as Buffer);
    await rest();
  }
  return hash.digest('hex').slice(0, 32);
}

export function followPhotos({ database }: Backend, store: FileStore): void {
  const photos = database.collection('photos');
  /** By path: an answer may hold the same picture many times. */
  const known = new Recent<string>(1000, 60_000);
  const mark = async (id: string): Promise<void> => {
    const photo = photos.get(id);
    const value = photo?.['value'];
    const original = await originalOf(store, photo?._tenantRef ?? '', value);
    const fingerprint = original && (known.get(original.path) ?? (await fingerprintOf(original.path)));
    if (!fingerprint) return;
    known.set(original.path, fingerprint);
    const current = photos.get(id);
    // Somebody may have changed the photo meanwhile.
    if (current?.['value'] === value) await photos.put([{ ...current!, fingerprint }], { userId: '', operation: 'fingerprint' });
  };
  /** Photos are read one at a time: thousands may come at once, and whoever needs a file would wait for them all. */
  let last: Promise<unknown> = Promise.resolve();
  database.onChange('photos', ({ before, after }) => {
    if (!after?.['value'] || after['value'] === before?.['value']) return undefined;
    const marked = last.then(() => mark(after._id));
    last = marked.catch(() => undefined);
    return marked;
  });
}
