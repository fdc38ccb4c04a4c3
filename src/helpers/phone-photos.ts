/**
 * Photos as iPhones keep them (HEIC), and scans (TIFF). Most browsers can't draw them, so the client makes JPEGs of those
 * that it shows before they are sent. The backend converts those that it still gets, and answers the address of the JPEG.
 */
import { getFileExtension, replaceFileExtension } from './file-types';
import { isCloudinaryUrl } from './media-hosts';
import type { DecodeAnswer, DecodeRequest } from './photo-decoder.worker';
import { translateKey } from './texts';

/** How such files begin. Their names and types can be wrong: photos are renamed, and Windows knows no type for HEIC. */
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

/** Says which of the chosen pictures can't be read. */
export const damageText = (names: readonly string[]): string =>
  translateKey('PICTUREDAMAGED', { smart_count: names.length, names: names.join(', ') });

/** The photo as every browser draws it. Where that fails for another reason than damage, it stays as it is, and becomes a picture when it is sent. */
export async function asDrawable(file: File): Promise<File> {
  const start = await file.slice(0, 12).text();
  const kind = BEGINNINGS.heic.test(start) ? 'heic' : BEGINNINGS.tiff.test(start) && 'tiff';
  if (!kind || (await isDrawn(file))) return file;
  const { jpeg, error } = await decodeInTurn({ file, kind, library: new URL(LIBRARY, document.baseURI).href });
  if (error !== undefined) return retyped(file, `image/${kind}`);
  if (!jpeg) throw damage();
  return new File([jpeg], replaceFileExtension(file.name, 'jpg'), { type: 'image/jpeg', lastModified: file.lastModified });
}

/** The same for all that were chosen. Damaged ones are left out, and their names told. */
export async function allDrawable(chosen: readonly File[], onDamaged: (names: string[]) => unknown): Promise<File[]> {
  const damaged: string[] = [];
  const drawable = chosen.map((file) =>
    asDrawable(file).catch((error: unknown) => {
      if (!isDamage(error)) throw error;
      damaged.push(file.name);
      return [];
    }),
  );
  const files = (await Promise.all(drawable)).flat();
  if (damaged.length) onDamaged(damaged);
  return files;
}

const LIBRARY = 'assets/photos/libheif-bundle.mjs';
const PATIENCE = 60_000;
let last: Promise<unknown> = Promise.resolve();

/** One after the other, as a photo takes much memory, which goes back with its worker. */
function decodeInTurn(request: DecodeRequest): Promise<DecodeAnswer> {
  const answer = last.then(() => decode(request));
  last = answer;
  return answer;
}

const decode = (request: DecodeRequest): Promise<DecodeAnswer> =>
  new Promise((resolve) => {
    const worker = new Worker(new URL('./photo-decoder.worker', import.meta.url), { type: 'module' });
    const end = (answer: DecodeAnswer): void => {
      clearTimeout(clock);
      worker.terminate();
      resolve(answer);
    };
    const clock = setTimeout(() => end({ error: 'This takes too long' }), PATIENCE);
    worker.addEventListener('message', ({ data }: MessageEvent<DecodeAnswer>) => end(data));
    worker.addEventListener('error', ({ message }) => end({ error: message || 'The decoder cannot start' }));
    worker.postMessage(request);
  });

/** Whether this browser can draw the picture. */
export async function isDrawn(file: File): Promise<boolean> {
  const picture = await createImageBitmap(file).catch(() => undefined);
  picture?.close();
  return Boolean(picture);
}
