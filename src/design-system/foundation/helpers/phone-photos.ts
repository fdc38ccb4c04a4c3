/**
 * Photos as iPhones keep them (HEIC), and scans (TIFF). Most browsers can't draw them, so the backend makes a JPEG of each that arrives,
 * and answers the address of that.
 */
import { getFileExtension, replaceFileExtension } from './file-types';
import { fetchImageAsBlob } from './files';
import { isAppOffline, sendHostRequest } from './host-bridge';
import { isCloudinaryUrl } from './media-hosts';
import { securedDocumentUrl } from './secured-media';

/** How such files begin. Their names and types are no proof: photos are renamed, and Windows knows no type for HEIC. */
const BEGINNINGS = { heic: /^.{4}ftyp(hei|hev|mif1|msf1)/s, tiff: /^(II\*\0|MM\0\*)/ };

/** Whether most browsers can't draw the picture, by its type or name. */
export const isPhonePhoto = (item: string | File): boolean => /^(hei[cf]|tiff?)$/i.test(getFileExtension(item));

/** Whether the backend could make no JPEG of what was sent, by the address that it has answered. */
export const isUnreadable = (address: string): boolean => /^https?:/.test(address) && isPhonePhoto(address);

/** As browsers report a damaged picture. */
export const damage = (): Error => new DOMException('The picture is damaged', 'InvalidStateError');
export const isDamage = (error: unknown): boolean => error instanceof DOMException && error.name === 'InvalidStateError';

/** Gives a photo the type that Windows doesn't know. */
export const withType = (file: File): File => (!file.type && /\.hei[cf]$/i.test(file.name) ? retyped(file, 'image/heic') : file);

const retyped = (file: File, type: string): File => new File([file], file.name, { type, lastModified: file.lastModified });

/** The address of a file as it was sent. Pages show a JPEG in place of such pictures; a scan may have further pages. */
export function sentAddress(url: string, fileName: string): string {
  if (!isPhonePhoto(fileName) || !isCloudinaryUrl(url)) return url;
  return replaceFileExtension(url, /\.tiff?$/i.test(fileName) ? 'tif' : 'heic');
}

/** The photo as every browser draws it. Without a network it stays as it is, and becomes a picture when it is sent. */
export async function asDrawable(file: File): Promise<File> {
  const start = await file.slice(0, 12).text();
  const kind = BEGINNINGS.heic.test(start) ? 'heic' : BEGINNINGS.tiff.test(start) && 'tiff';
  if (!kind || (await isDrawn(file))) return file;
  const photo = retyped(file, `image/${kind}`);
  if (isAppOffline()) return photo;
  try {
    const sent = await sendHostRequest<{ url: string }>({ type: 'upload', params: photo });
    if (!sent) return photo;
    if (isUnreadable(sent.url)) throw damage();
    const jpeg = await fetchImageAsBlob(securedDocumentUrl(sent.url, { forceCookieUrlParam: true }));
    return new File([jpeg], replaceFileExtension(file.name, 'jpg'), { type: 'image/jpeg', lastModified: file.lastModified });
  } catch (error) {
    if (isDamage(error)) throw error;
    return photo;
  }
}

/** Whether this browser can draw the picture. */
export async function isDrawn(file: File): Promise<boolean> {
  const picture = await createImageBitmap(file).catch(() => undefined);
  picture?.close();
  return Boolean(picture);
}
