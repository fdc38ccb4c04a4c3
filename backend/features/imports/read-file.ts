/** The one file of a multipart form. It waits on the disk until it is imported, because many of them would fill the memory. */
import { readFile as read } from 'node:fs/promises';
import { basename } from 'node:path';
import type { Call } from '../../backend';
import { invalid } from '../../http/errors';
import { FileStore } from '../../media/file-store';

const SHEET = { mostBytes: 50 * 1024 ** 2, tooLarge: 'SHEETTOOLARGE' };
/** Packages may hold films. */
export const PACKAGE = { mostBytes: 500 * 1024 ** 2, tooLarge: 'PACKAGETOOLARGE' };

/** Answers a function that reads the file, once. A file that is too large is refused with the key of a text. */
export async function receiveFile(
  { request, caller, backend }: Call,
  { mostBytes, tooLarge } = SHEET,
): Promise<() => Promise<Uint8Array>> {
  if (!request.isMultipart()) throw invalid('A file is sent as a multipart form');
  const sent = await request.file({ limits: { fileSize: mostBytes } });
  if (!sent) throw invalid('There is no file in the form');
  const store = new FileStore(backend.settings.dataDir);
  const { path, folder } = await store.keepSent(caller, sent.file, '', true);
  if (sent.file.truncated) {
    await store.delete(caller.tenantId, basename(folder));
    throw invalid(tooLarge);
  }
  return async () => {
    const bytes = new Uint8Array(await read(path));
    await store.delete(caller.tenantId, basename(folder));
    return bytes;
  };
}
