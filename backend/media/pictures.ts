/** Pictures in the size, crop and format that an address asks for. Each is kept as long as there is room for it. */
import type { FitEnum, ResizeOptions } from 'sharp';
import { OwnProcesses, TookTooLong } from '../work/own-processes';
import type { MadeFiles } from './made-files';
import type { Transformation } from './transformation';

export type PictureFormat = 'jpg' | 'png' | 'webp' | 'avif' | 'gif';

export interface PictureOrder extends Transformation {
  /** The path of a file, or the text of an SVG. */
  source: string | Buffer;
  target: PictureFormat;
  isAnimated: boolean;
  /** Files, or the text of SVGs, that are laid over the whole picture. */
  layers: (string | Buffer)[];
}

/** The largest picture that is made: as large as the largest screens. */
const [LONGEST, MOST_PIXELS] = [4096, 4096 * 2048];
/** Larger pictures, in pixels, wait in a line of their own, so that small ones need not wait for them. */
const LARGE = 1_000_000;
const PATIENCE_MS = 20_000;
const FITS = new Map<string, keyof FitEnum>([['pad', 'contain'], ['fit', 'inside'], ['limit', 'inside'], ['scale', 'fill']]); // prettier-ignore

const inWork = new Map<string, Promise<void>>();
const program = new URL('./picture-maker.process.mjs', import.meta.url);
const makers = new OwnProcesses(program, 2);
/** Measures uploads in another process than the one that draws: whoever uploads a photo does not wait for those who look at some. */
const measurer = new OwnProcesses(program, 1);

/**
 * Makes the picture and answers its path. `who` has asked for it, by IP address, since pictures are shown to whoever knows their address.
 */
export async function makePicture(files: MadeFiles, order: PictureOrder, who = '', patience = PATIENCE_MS): Promise<string> {
  const { source, target, isAnimated, layers } = order;
  const box = boxOf(order);
  const blur = order.blur && Math.round(Math.min(Math.max(order.blur / 25, 0.3), 100) * 10) / 10;
  const parts = [source, ...layers];
  const path = files.pathFor([parts.map(String), box, blur, isAnimated], target);
  if (await files.has(path)) return path;
  if (parts.some((part) => endless.has(part))) throw new TookTooLong();
  const isLarge = box.width * box.height > LARGE;
  const work = { path, source, box, target, isAnimated, layers, blur };
  const draw = () => makers.run<void>(isLarge ? `${who} large` : who, work, patience);
  const running = inWork.get(path) ?? files.make(path, draw).finally(() => inWork.delete(path));
  inWork.set(path, running);
  try {
    await running;
  } catch (error) {
    // What was laid over the picture is blamed first: nobody hides the picture of a colleague by laying something over it.
    const laidOver = layers.filter((layer) => typeof layer === 'string');
    if (error instanceof TookTooLong) (laidOver.length ? laidOver : [source]).forEach(setAside);
    throw error;
  }
  return path;
}

/** Files whose pictures took too long. Other sizes of them are not tried: colleagues behind one address wait for each other. */
const endless = new Set<string | Buffer>();
const SET_ASIDE_MS = 10 * 60_000;

function setAside(part: string | Buffer): void {
  endless.add(part);
  setTimeout(() => endless.delete(part), SET_ASIDE_MS).unref();
}

interface Box extends ResizeOptions {
  width: number;
  height: number;
}

/** The box for a picture. A side that nobody has asked for may be as long as there is room. */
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

/** Rounds a size up: there are sixteen steps between a size and its double, since nobody needs a picture for each further pixel. */
function stepped(size: number | undefined): number | undefined {
  if (!size) return undefined;
  const step = 2 ** Math.max(0, Math.floor(Math.log2(size)) - 4);
  return Math.min(Math.ceil(size / step) * step, LONGEST);
}

/** Width and height of a picture as people see it. `who` has sent it. */
export const measurePicture = (path: string | Buffer, who = ''): Promise<{ width: number; height: number }> =>
  measurer.run(who, { measured: path }, PATIENCE_MS / 2);
