/** The one file of a multipart form. It waits on the disk until it is imported, because many of them would fill the memory. */
import { basename } from 'node:path';
import type { Call } from '../../backend';
import { invalid } from '../../http/errors';
import { FileStore } from '../../media/file-store';

const SHEET = { mostBytes: 50 * 1024 ** 2, tooLarge: 'SHEETTOOLARGE' };
/** Packages may hold films. */
export const PACKAGE = { mostBytes: 500 * 1024 ** 2, tooLarge: 'PACKAGETOOLARGE' };

/** Answers a function that lends the path of the file for some work, once, and then deletes the file. One that is too large is refused with the key of a text. */
export async function receiveFile(
  { request, caller, backend }: Call,
  { mostBytes, tooLarge } = SHEET,
): Promise<<Result>(work: (path: string) => Promise<Result>) => Promise<Result>> {
  if (!request.isMultipart()) throw invalid('A file is sent as a multipart form');
  const sent = await request.file({ limits: { fileSize: mostBytes } });
  if (!sent) throw invalid('There is no file in the form');
  const store = new FileStore(backend.settings.dataDir);
  const { path, folder } = await store.keepSent(caller, sent.file, '', true);
  const remove = () => store.delete(caller.tenantId, basename(folder));
  if (sent.file.truncated) {
    await remove();
    throw invalid(tooLarge);
  }
  return (work) => work(path).finally(remove);
}
