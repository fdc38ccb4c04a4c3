/** Measures pictures, and finds their size within a box. */
import { resolveOfflineFileUrl } from './files';
import { convertLocalFileUrl, isCloudinaryUrl } from './media-hosts';
import { ImageUrlBuilder } from './media-url';

export interface ImageSize {
  width: number;
  height: number;
}

export interface FitOptions {
  src?: string;
  maxWidth: number;
  maxHeight?: number;
  /** The size of the picture, if it is known already. */
  imgSize?: ImageSize;
  onErr?: () => unknown;
}

/** Measures a small copy of the picture. When that does not load, it rejects with the result of `onErr`. */
export async function measureImage(src?: string, onErr?: () => unknown): Promise<ImageSize> {
  if (!src) return { width: 0, height: 0 };
  const image = new Image();
  const address = await resolveOfflineFileUrl(src);
  image.src = isCloudinaryUrl(address) ? new ImageUrlBuilder(address).quality('low').getUrl() : convertLocalFileUrl(address);
  await image.decode().catch((error: unknown) => {
    throw onErr ? onErr() : error;
  });
  return { width: image.naturalWidth, height: image.naturalHeight };
}

/** The size at which the whole picture fits into a box. */
export async function fitImageSize({ src, maxWidth, maxHeight = maxWidth, imgSize, onErr }: FitOptions): Promise<ImageSize> {
  const { width, height } = imgSize ?? (await measureImage(src, onErr));
  const factor = (width && Math.min(maxWidth / width, maxHeight / height)) || 1;
  return { width: Math.floor((width || maxWidth) * factor), height: Math.floor((height || maxHeight) * factor) };
}

export async function imageScaleFactor({ src, maxWidth, maxHeight = maxWidth, imgSize, onErr }: FitOptions): Promise<number> {
  const { width, height } = imgSize ?? (await measureImage(src, onErr));
  return Math.round(Math.min(maxWidth / width, maxHeight / height) * 100) / 100;
}

const KEPT = ['gif', 'jpg', 'png', 'svg'];

/** For backgrounds, which can't be videos: the media host gives a still for any file whose address ends in "jpg". Other addresses stay. */
export function forceJpgExtension(url: string): string {
  const address = convertLocalFileUrl(url);
  if (!isCloudinaryUrl(address)) return address;
  const extension = address.slice(address.lastIndexOf('.') + 1);
  return extension.length < 5 && !KEPT.includes(extension) ? `${address.slice(0, -extension.length)}jpg` : address;
}
