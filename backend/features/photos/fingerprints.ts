/** Gives photos of the same picture the same fingerprint, even when the picture was uploaded twice. */
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { Backend } from '../../backend';
import type { FileStore } from '../../media/file-store';
import { originalOf } from '../../media/originals';

export function followPhotos({ database }: Backend, store: FileStore): void {
  const photos = database.collection('photos');
  const mark = async (id: string): Promise<void> => {
    const photo = photos.get(id);
    const value = photo?.['value'];
    const original = await originalOf(store, photo?._tenantRef ?? '', value);
    if (!original) return;
    const fingerprint = createHash('sha256').update(await readFile(original.path)).digest('hex').slice(0, 32); // prettier-ignore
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
