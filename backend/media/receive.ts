/** An upload: one file of a multipart form goes to disk as it arrives, whatever its part is named. */
import type { UploadAnswer } from '@contract/wire';
import type { Call } from '../backend';
import { invalid } from '../http/errors';
import { currentUsage } from '../work/usage';
import { fileAddress } from './addresses';
import type { FileStore, Sender } from './file-store';
import { measure } from './measure';
import { standInFor } from './stand-ins';

export const MAX_UPLOAD_BYTES = 1024 ** 3;

export async function receive(store: FileStore, { request, reply, caller }: Call, fileSize: number): Promise<UploadAnswer> {
  if (!request.isMultipart()) throw invalid('A file is sent as a multipart form');
  let answer: UploadAnswer | undefined;
  try {
    for await (const part of request.parts({ limits: { fileSize } })) {
      // The other parts (tags, size …) are for the outside service.
      if (part.type !== 'file') continue;
      const name = (part.filename as string | undefined) ?? '';
      if (/[\\/]|^\.+$/.test(name)) throw invalid('The name of a file has no path');
      // If the sender has left, the JPEG of his photo is only made when somebody looks at it.
      answer = await currentUsage().run(
        () => keepUpload(store, caller, part.file, name),
        () => reply.raw.destroyed,
      );
    }
  } catch (error) {
    throw isOfForm(error) ? invalid('The form is damaged, or ends too early') : error;
  }
  if (!answer) throw invalid('There is no file in the form');
  return answer;
}

/** Whether only the form is damaged: errors of the disk have a code, and refusals a class of their own. */
const isOfForm = (error: unknown): boolean => error instanceof Error && error.constructor === Error && !('code' in error);

export async function keepUpload(
  store: FileStore,
  caller: Sender,
  content: AsyncIterable<Buffer>,
  name: string,
): Promise<UploadAnswer> {
  const file = await standInFor(await store.keepSent(caller, content, name));
  return { url: fileAddress(caller.tenantId, file.name), cloudinary: await measure(file) };
}
