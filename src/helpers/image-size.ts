/** The sizes of pictures. */
import { convertLocalFileUrl } from './media-hosts';

/** Resolves when the picture has loaded, with zeros when it can't be loaded. */
export async function getImageSize(address: string): Promise<{ width: number; height: number }> {
  const image = new Image();
  image.src = convertLocalFileUrl(address);
  await image.decode().catch(() => undefined);
  return { width: image.naturalWidth, height: image.naturalHeight };
}

/** The one of `ratios` that is nearest to width divided by height. */
export function closestAspectRatio(width: number, height: number, ratios: readonly number[]): number {
  const distance = (ratio: number): number => Math.abs(ratio - width / height);
  return ratios.reduce((best, ratio) => (distance(ratio) < distance(best) ? ratio : best));
}
