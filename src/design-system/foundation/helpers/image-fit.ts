/** How large pictures are, and how large they become in a box. */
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
  /** The size, when it is known already. */
  imgSize?: ImageSize;
  onErr?: () => unknown;
}

/** Measures a small copy of the picture. Rejects, with what `onErr` returns, when it does not load. */
export async function measureImage(src?: string, onErr?: () => unknown): Promise<ImageSize> {
  if (!src) return { width: 0, height: 0 };
  const image = new Image();
  image.src = isCloudinaryUrl(src) ? new ImageUrlBuilder(src).quality('low').getUrl() : convertLocalFileUrl(src);
  await image.decode().catch((error: unknown) => {
    throw onErr ? onErr() : error;
  });
  return { width: image.naturalWidth, height: image.naturalHeight };
}

/** The size of a picture that has been made to fit into a box as a whole. */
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

/** For backgrounds: the media host gives a still picture for any file that ends in "jpg". Other addresses stay. */
export function forceJpgExtension(url: string): string {
  const address = convertLocalFileUrl(url);
  if (!isCloudinaryUrl(address)) return address;
  const extension = address.slice(address.lastIndexOf('.') + 1);
  return extension.length < 5 && !KEPT.includes(extension) ? `${address.slice(0, -extension.length)}jpg` : address;
}
