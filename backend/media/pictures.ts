/** Pictures in the size, crop and format that an address asks for. Each is made once and kept beside its original. */
import { createHash, randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import sharp, { type FitEnum, type Sharp } from 'sharp';
import type { Transformation } from './transformation';

export type PictureFormat = 'jpg' | 'png' | 'webp' | 'avif' | 'gif';

export interface PictureOrder extends Transformation {
  /** A file, or the text of an SVG. */
  source: string | Buffer;
  target: PictureFormat;
  isAnimated: boolean;
  /** Files, or the text of SVGs, that are laid over the whole picture. */
  layers: (string | Buffer)[];
}

const FITS = new Map<string, keyof FitEnum>([['pad', 'contain'], ['fit', 'inside'], ['limit', 'inside'], ['scale', 'fill']]); // prettier-ignore

const inWork = new Map<string, Promise<void>>();

/** The path of the finished picture. */
export async function makePicture(folder: string, order: PictureOrder): Promise<string> {
  const { source, ...wishes } = order;
  const key = createHash('sha256').update(JSON.stringify(wishes)).digest('hex').slice(0, 20);
  const path = join(folder, `${key}.${order.target}`);
  if (existsSync(path)) return path;
  const running = inWork.get(path) ?? write(path, source, order).finally(() => inWork.delete(path));
  inWork.set(path, running);
  await running;
  return path;
}

async function write(path: string, source: string | Buffer, order: PictureOrder): Promise<void> {
  // Drawings are made of shapes: twice their own size keeps them sharp on every screen.
  let picture = sharp(source, { animated: order.isAnimated, density: 144 }).autoOrient();
  if (order.layers.length) picture = await overlaid(picture, order.layers);
  const { width, height } = order;
  const fit = width && height ? (FITS.get(order.crop ?? 'scale') ?? 'cover') : 'cover';
  if (width ?? height) {
    picture = picture.resize({ width, height, fit, background: { r: 255, g: 255, b: 255, alpha: 0 } });
  }
  if (order.blur) picture = picture.blur(Math.min(Math.max(order.blur / 25, 0.3), 100));
  if (order.target === 'jpg') picture = picture.flatten({ background: '#fff' });
  const unfinished = `${path}.${randomUUID()}`;
  await picture.toFormat(order.target === 'jpg' ? 'jpeg' : order.target, { quality: 82 }).toFile(unfinished);
  await rename(unfinished, path);
}

/** Drawings cover the whole picture, so they go on before it is cropped. */
async function overlaid(picture: Sharp, layers: PictureOrder['layers']): Promise<Sharp> {
  const { data, info } = await picture.png().toBuffer({ resolveWithObject: true });
  const inputs = await Promise.all(
    layers.map((layer) => sharp(layer, { density: 144 }).resize(info.width, info.height, { fit: 'fill' }).png().toBuffer()),
  );
  const whole = sharp(data).composite(inputs.map((input) => ({ input })));
  return sharp(await whole.png().toBuffer());
}
