/**
 * Small copies of pictures on the device. A decoded photo takes fifty megabytes of memory, so copies are made one after the
 * other, and only those of visible photos are kept.
 */
import { toJpeg } from '@core/platform/jpeg';
import { nativeBridge } from '@core/platform/native-bridge';
import { isNativeShell } from '@helpers/device';
import { base64ToBlob } from '@helpers/files';
import { convertLocalFileUrl } from '@helpers/media-hosts';
import type { CaptureItem } from './photo-answer';

let lastCopy: Promise<unknown> = Promise.resolve();

/** Whether the picture is on the device or in the page, and not on a server. */
export const isLocal = (item: CaptureItem): boolean => typeof item !== 'string' || /^(data|blob|file):/.test(item);

export class Thumbnails {
  /** Copies by their pictures. An empty address means that the copy is being made, or can't be made. */
  private readonly copies = new Map<CaptureItem, string>();

  constructor(
    private readonly onReady: () => void,
    private readonly width = 320,
    /** For layers over a photo, which must stay transparent. */
    private readonly areLayers = false,
  ) {}

  /** The address of the copy; empty until there is one. */
  of(item: CaptureItem): string {
    const copy = this.copies.get(item);
    if (copy === undefined) {
      this.copies.set(item, '');
      lastCopy = lastCopy.then(() => this.make(item)).catch(() => this.show(item, pageAddress(item)));
    }
    return copy ?? '';
  }

  /** Uses an existing small copy. */
  adopt(item: CaptureItem, copy: string): void {
    if (!this.copies.has(item)) this.copies.set(item, copy);
  }

  /** Removes all other copies. */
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
    // The picture may have been removed meanwhile.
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

/** The address of the photo, video or sound itself. Photos are shown from there when they can have no copy, such as drawings. */
export function pageAddress(item: CaptureItem): string {
  if (typeof item === 'string') return convertLocalFileUrl(item);
  const address = files.get(item) ?? URL.createObjectURL(item);
  files.set(item, address);
  return address;
}

/** Reads the photo, wherever it is stored. */
export async function contentOf(item: CaptureItem): Promise<Blob> {
  if (typeof item !== 'string') return item;
  if (item.startsWith('data:')) return base64ToBlob(item);
  // Just after a start, the page may not be able to load files of the device yet.
  if (isNativeShell() && item.startsWith('file:')) return nativeBridge().files.read(item);
  return (await fetch(item)).blob();
}
