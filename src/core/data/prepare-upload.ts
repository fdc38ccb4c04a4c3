import { nativeBridge } from '@core/platform/native-bridge';
import { fileNameOfUrl, mimeTypeFromExtension } from '@helpers/file-types';
import { base64ToBlob, resolveLocalFile } from '@helpers/files';
import { generateUniqueId } from '@helpers/ids';

/** Makes a file of a local value: a file, a data address, or the address of a file on the device or in the page. */
export async function prepareUpload(value: unknown): Promise<Blob> {
  if (value instanceof Blob) return value;
  if (typeof value !== 'string') throw new Error('upload read error');
  try {
    if (value.startsWith('data:')) return named(base64ToBlob(value));
    if (value.startsWith('blob:')) return named(await (await fetch(value)).blob());
    const content = await nativeBridge().files.read(await resolveLocalFile(value));
    return named(content, fileNameOfUrl(value));
  } catch (cause) {
    throw new Error('upload read error', { cause });
  }
}

/** Gives the content a name with an extension, by which hosts tell the kind of a file. */
function named(content: Blob, fileName?: string): File {
  const name = fileName ?? `${generateUniqueId()}.${content.type.split(/[/+;]/)[1] || 'bin'}`;
  return new File([content], name, { type: content.type || mimeTypeFromExtension(name) });
}
