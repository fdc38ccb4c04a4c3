/** Maps and photos of a dashboard as parts of its printed pages. None of them has to be visible. */
import { loadElement } from '@design-system/element-registry';
import { escapeMarkup } from '@helpers/markup';
import { translateKey } from '@helpers/texts';
import type { PhotosConfig } from '@kpis/chart.service';
import type { MapConfig } from '@kpis/display/other-displays';
import type { ZuxMapComponent } from '@media/maps/zux-map';

export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** In milliseconds. When a map does not load in time, only its own place stays empty. */
const PATIENCE = 15_000;
const [ACROSS, GAP, LINE] = [4, 8, 24];
/** The pixels of a photo for each unit of the drawing. */
const SHARPNESS = 2;

export const within = <T>(work: Promise<T>, time = PATIENCE): Promise<T> =>
  Promise.race([
    work,
    new Promise<never>((_, reject) => setTimeout(() => reject(new Error(`Nothing came within ${time} ms`)), time)),
  ]);

export async function mapPicture({ markers, position }: MapConfig, { x, y, width, height }: Area): Promise<string> {
  await loadElement('zux-map');
  const map = document.createElement('zux-map') as ZuxMapComponent;
  const groupBy = markers.some(({ status }) => status) ? 'status' : undefined;
  Object.assign(map, { markers, position: position ?? markers[0], groupBy, useCluster: true, showControls: false });
  Object.assign(map.style, { position: 'fixed', insetInlineStart: '-10000px', width: `${width}px`, height: `${height}px` });
  map.setAttribute('aria-hidden', 'true');
  const loaded = new Promise((resolve) => map.addEventListener('mapLoaded', resolve, { once: true }));
  document.body.append(map);
  try {
    await within(loaded);
    return await within(map.getSVG(width, height, x, y));
  } finally {
    map.remove();
  }
}

export const write = (text: unknown, x: number, y: number, look = ''): string =>
  `<text x="${x}" y="${y}" font-family="Lato, sans-serif" font-size="14" ${look}>${escapeMarkup(String(text ?? ''))}</text>`;

/** As many photos as fit, the newest first. A line above them says when there are more. */
export async function photosPicture({ photos, photosCount }: PhotosConfig, { x: left, y: top, ...area }: Area): Promise<string> {
  const width = (area.width - GAP * (ACROSS - 1)) / ACROSS;
  const rows = Math.max(1, Math.round(area.height / width));
  const [fitting, all] = [ACROSS * rows, Math.max(photosCount, photos.length)];
  const line = all > fitting ? LINE : 0;
  const height = (area.height - line - GAP * (rows - 1)) / rows;
  const shown = photos.flatMap(({ value }) => (typeof value === 'string' ? value : [])).slice(0, fitting);
  const pictures = await Promise.allSettled(shown.map((address) => within(shrunk(address, width, height))));
  const drawn = pictures
    .flatMap((picture) => (picture.status === 'fulfilled' ? picture.value : []))
    .map((picture, at) => {
      const [x, y] = [left + (at % ACROSS) * (width + GAP), top + line + Math.floor(at / ACROSS) * (height + GAP)];
      return `<image x="${x}" y="${y}" width="${width}" height="${height}" href="${picture}"/>`;
    });
  if (line) drawn.unshift(write(translateKey('AMOUNTOF', { amount: drawn.length, all }), left, top + line - GAP));
  return drawn.join('');
}

/** A photo, cut to the size of its place. */
async function shrunk(address: string, width: number, height: number): Promise<string> {
  const answer = await fetch(address);
  const photo = await createImageBitmap(await answer.blob());
  const scale = Math.max(width / photo.width, height / photo.height);
  const canvas = Object.assign(document.createElement('canvas'), { width: width * SHARPNESS, height: height * SHARPNESS });
  const [wide, high] = [photo.width * scale * SHARPNESS, photo.height * scale * SHARPNESS];
  // Faster without the graphics card, since the picture is read right away.
  canvas
    .getContext('2d', { willReadFrequently: true })
    ?.drawImage(photo, (canvas.width - wide) / 2, (canvas.height - high) / 2, wide, high);
  photo.close();
  return canvas.toDataURL('image/jpeg', 0.8);
}
