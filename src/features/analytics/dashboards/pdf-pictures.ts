/** Maps and photos of a dashboard as parts of its printed pages. None of them has to be visible. */
import { loadElement } from '@design-system/element-registry';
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
const [ACROSS, GAP] = [4, 8];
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

/** As many photos as fit, the newest first. */
export async function photosPicture({ photos }: PhotosConfig, area: Area): Promise<string> {
  const width = (area.width - GAP * (ACROSS - 1)) / ACROSS;
  const rows = Math.max(1, Math.round(area.height / width));
  const height = (area.height - GAP * (rows - 1)) / rows;
  const shown = photos.flatMap(({ value }) => (typeof value === 'string' ? value : [])).slice(0, ACROSS * rows);
  const pictures = await Promise.allSettled(shown.map((address) => within(shrunk(address, width, height))));
  return pictures
    .flatMap((picture) => (picture.status === 'fulfilled' ? picture.value : []))
    .map((picture, at) => {
      const [x, y] = [area.x + (at % ACROSS) * (width + GAP), area.y + Math.floor(at / ACROSS) * (height + GAP)];
      return `<image x="${x}" y="${y}" width="${width}" height="${height}" href="${picture}"/>`;
    })
    .join('');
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
