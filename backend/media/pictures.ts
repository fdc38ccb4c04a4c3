/** Pictures in the size, crop and format that an address asks for. Each is made once and kept beside its original. */
import { createHash, randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import sharp, { type FitEnum, type ResizeOptions, type Sharp } from 'sharp';
import { Line } from '../line';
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

/** As large as the largest screens. */
const [LONGEST, MOST_PIXELS] = [4096, 4096 * 2048];
/** Whoever asks for a large picture waits for it longer than for small ones. */
const LARGE = 1_000_000;
const PATIENCE_SECONDS = 20;
/** How long a format may look for a shorter file: by default some take ten times as long. */
const EFFORT: Partial<Record<PictureFormat, number>> = { avif: 0, png: 5, webp: 2 };

const FITS = new Map<string, keyof FitEnum>([['pad', 'contain'], ['fit', 'inside'], ['limit', 'inside'], ['scale', 'fill']]); // prettier-ignore

const inWork = new Map<string, Promise<void>>();
const line = new Line(2);

/** The path of the finished picture. `who` has asked for it: an address, since pictures are shown to whoever knows theirs. */
export async function makePicture(folder: string, order: PictureOrder, who = ''): Promise<string> {
  const { target, isAnimated, layers } = order;
  const box = boxOf(order);
  const blur = order.blur && Math.round(Math.min(Math.max(order.blur / 25, 0.3), 100) * 10) / 10;
  const made = { ...box, blur, target, isAnimated, layers };
  const key = createHash('sha256').update(JSON.stringify(made)).digest('hex').slice(0, 20);
  const path = join(folder, `${key}.${target}`);
  if (existsSync(path)) return path;
  const isLarge = box.width * box.height > LARGE;
  const running =
    inWork.get(path) ??
    line
      .run(isLarge ? `${who} large` : who, () => write(path, order.source, { ...made, box }))
      .finally(() => inWork.delete(path));
  inWork.set(path, running);
  await running;
  return path;
}

interface Box extends ResizeOptions {
  width: number;
  height: number;
}

/** Where only one side is asked for, or none, the other has the room that is left. */
function boxOf({ width, height, crop }: Transformation): Box {
  const background = { r: 255, g: 255, b: 255, alpha: 0 };
  if (!width && !height) return { width: LONGEST, height: LONGEST, fit: 'inside', withoutEnlargement: true };
  const [wide, high] = [stepped(width), stepped(height)];
  if (!wide || !high) {
    const side = (wide ?? high)!;
    const room = Math.min(Math.floor(MOST_PIXELS / side), 4 * LONGEST);
    return { width: wide ?? room, height: high ?? room, fit: 'inside' };
  }
  const part = Math.min(1, Math.sqrt(MOST_PIXELS / (wide * high)));
  return {
    width: Math.round(wide * part),
    height: Math.round(high * part),
    fit: FITS.get(crop ?? 'scale') ?? 'cover',
    background,
  };
}

/** Sixteen sizes until the double one: nobody needs a picture for each pixel more. */
function stepped(size: number | undefined): number | undefined {
  if (!size) return undefined;
  const step = 2 ** Math.max(0, Math.floor(Math.log2(size)) - 4);
  return Math.min(Math.ceil(size / step) * step, LONGEST);
}

async function write(
  path: string,
  source: string | Buffer,
  order: Pick<PictureOrder, 'target' | 'isAnimated' | 'layers' | 'blur'> & { box: Box },
): Promise<void> {
  // Drawings are made of shapes: twice their own size keeps them sharp on every screen.
  let picture = sharp(source, { animated: order.isAnimated, density: 144 }).autoOrient();
  if (order.layers.length) picture = await overlaid(picture, order.layers);
  picture = picture.resize(order.isAnimated ? { ...order.box, withoutEnlargement: true } : order.box);
  if (order.blur) picture = picture.blur(order.blur);
  if (order.target === 'jpg') picture = picture.flatten({ background: '#fff' });
  const unfinished = `${path}.${randomUUID()}`;
  const format = order.target === 'jpg' ? 'jpeg' : order.target;
  const effort = EFFORT[order.target];
  await picture
    .toFormat(format, { quality: 82, ...(effort !== undefined && { effort }) })
    .timeout({ seconds: PATIENCE_SECONDS })
    .toFile(unfinished);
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
