/**
 * Small copies of the pictures that lie on the device. A decoded photo takes fifty megabytes, so they are made one after
 * the other, and only those are kept that are shown.
 */
import { toJpeg } from '@core/platform/jpeg';
import { nativeBridge } from '@core/platform/native-bridge';
import { isNativeShell } from '@design-system/foundation/helpers/device';
import { base64ToBlob } from '@design-system/foundation/helpers/files';
import { convertLocalFileUrl } from '@design-system/foundation/helpers/media-hosts';
import type { CaptureItem } from './photo-answer';

let lastCopy: Promise<unknown> = Promise.resolve();

/** On the device or in the page, not on a server. */
export const isLocal = (item: CaptureItem): boolean => typeof item !== 'string' || /^(data|blob|file):/.test(item);

export class Thumbnails {
  /** An empty address stands for a copy that is on the way, or cannot be made. */
  private readonly copies = new Map<CaptureItem, string>();

  constructor(
    private readonly onReady: () => void,
    private readonly width = 320,
    /** What lies over a photo lets it shine through. */
    private readonly areLayers = false,
  ) {}

  /** The address of the copy, once there is one. */
  of(item: CaptureItem): string {
    const copy = this.copies.get(item);
    if (copy === undefined) {
      this.copies.set(item, '');
      lastCopy = lastCopy.then(() => this.make(item)).catch(() => this.show(item, pageAddress(item)));
    }
    return copy ?? '';
  }

  /** Takes a small copy that is there already. */
  adopt(item: CaptureItem, copy: string): void {
    if (!this.copies.has(item)) this.copies.set(item, copy);
  }

  /** Lets go of all others. */
  keep(items: readonly CaptureItem[]): void {
    for (const [item, address] of this.copies) {
      if (items.includes(item)) continue;
      if (address !== pageAddress(item)) URL.revokeObjectURL(address);
      this.copies.delete(item);
    }
  }

  private async make(item: CaptureItem): Promise<void> {
    if (!this.copies.has(item)) return;
    const picture = await createImageBitmap(await contentOf(item), { resizeWidth: this.width, resizeQuality: 'medium' });
    const copy = URL.createObjectURL(await (this.areLayers ? toPng(picture) : toJpeg(picture, { quality: 75 })));
    picture.close();
    // Removed meanwhile.
    if (this.copies.has(item)) this.show(item, copy);
    else URL.revokeObjectURL(copy);
  }

  private show(item: CaptureItem, address: string): void {
    this.copies.set(item, address);
    this.onReady();
  }
}

function toPng(picture: ImageBitmap): Promise<Blob> {
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext('2d')?.drawImage(picture, 0, 0);
  return canvas.convertToBlob();
}

const files = new WeakMap<File, string>();

/** Where the page finds the photo, video or sound itself. Photos are shown so when there can be no copy, as of drawings. */
export function pageAddress(item: CaptureItem): string {
  if (typeof item === 'string') return convertLocalFileUrl(item);
  const address = files.get(item) ?? URL.createObjectURL(item);
  files.set(item, address);
  return address;
}

/** Wherever a photo is kept. */
export async function contentOf(item: CaptureItem): Promise<Blob> {
  if (typeof item !== 'string') return item;
  if (item.startsWith('data:')) return base64ToBlob(item);
  // After a start the page may not have the device's files at hand yet.
  if (isNativeShell() && item.startsWith('file:')) return nativeBridge().files.read(item);
  return (await fetch(item)).blob();
}
