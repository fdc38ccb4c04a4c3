import type { Call } from '../../backend';
import { invalid } from '../../http/errors';

const MOST_BYTES = 50 * 1024 ** 2;

/** The one file of a multipart form, whole. */
export async function readFile({ request }: Call): Promise<Uint8Array> {
  if (!request.isMultipart()) throw invalid('A file is sent as a multipart form');
  const file = await request.file({ limits: { fileSize: MOST_BYTES } });
  if (!file) throw invalid('There is no file in the form');
  return new Uint8Array(await file.toBuffer());
}
