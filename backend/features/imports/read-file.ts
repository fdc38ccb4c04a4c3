/** The one file of a multipart form. It lies on the disk until its turn has come: many of them would fill the memory. */
import { readFile as read } from 'node:fs/promises';
import { basename } from 'node:path';
import type { Call } from '../../backend';
import { invalid } from '../../http/errors';
import { FileStore } from '../../media/file-store';

const MOST_BYTES = 50 * 1024 ** 2;

/** Answers a function that reads the file, once. */
export async function receiveFile({ request, caller, backend }: Call): Promise<() => Promise<Uint8Array>> {
  if (!request.isMultipart()) throw invalid('A file is sent as a multipart form');
  const sent = await request.file({ limits: { fileSize: MOST_BYTES } });
  if (!sent) throw invalid('There is no file in the form');
  const store = new FileStore(backend.settings.dataDir);
  const { path, folder } = await store.keepSent(caller, sent.file, '', true);
  return async () => {
    const bytes = new Uint8Array(await read(path));
    await store.delete(caller.tenantId, basename(folder));
    return bytes;
  };
}
