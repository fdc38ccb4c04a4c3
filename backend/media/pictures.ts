/** Pictures in the size, crop and format that an address asks for. They are kept for the next time, as `made-files.ts` says. */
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
/** Larger pictures, in pixels, and those that take longer, wait in a line of their own, so that others need not wait for them. */
const [LARGE, QUICK_MS] = [500_000, 1_000];
const PATIENCE_MS = 10_000;
const FITS = new Map<string, keyof FitEnum>([['pad', 'contain'], ['fit', 'inside'], ['limit', 'inside'], ['scale', 'fill']]); // prettier-ignore

const program = new URL('./picture-maker.process.mjs', import.meta.url);
const quickMakers = new OwnProcesses(program, 3);
const makers = new OwnProcesses(program, 2);
/** Measure uploads in other processes than those that draw: whoever uploads a photo does not wait for those who look at some. */
const measurers = new OwnProcesses(program, 2);

/** Makes the picture and answers its path. */
export async function makePicture(made: MadeFiles, order: PictureOrder, patience = PATIENCE_MS): Promise<string> {
  const { source, target, isAnimated, layers, width, height } = order;
  const box = boxOf(order);
  const blur = order.blur && Math.round(Math.min(Math.max(order.blur / 25, 0.3), 100) * 10) / 10;
  const path = made.pathFor([[source, ...layers].map(String), box, blur, isAnimated], target);
  if (await made.has(path)) return path;
  const work = { path, source, box, target, isAnimated, layers, blur };
  const files = [source, ...layers].filter((part) => typeof part === 'string');
  // If it fails, the layer over the picture is taken for the cause first. Otherwise a bad layer could hide a colleague's picture.
  const blamed = files.length > 1 ? files.slice(1) : files;
  const draw = async (by: OwnProcesses, longest: number, known: Set<string>): Promise<boolean> => {
    try {
      return await by.run<boolean>(work, longest, () => files.some((file) => known.has(file)));
    } catch (error) {
      if (error instanceof TookTooLong) for (const file of blamed) setAside(file, known);
      throw error;
    }
  };
  // Several people may ask for the same picture. Each waits in the queue, and finds it there if somebody else was first.
  await made.make(path, async () => {
    try {
      if ((width ?? height ?? LONGEST) * (height ?? width ?? LONGEST) <= LARGE) return await draw(quickMakers, QUICK_MS, slow);
    } catch (error) {
      if (!(error instanceof TookTooLong)) throw error;
    }
    return draw(makers, patience, endless);
  });
  return path;
}

/** Files whose pictures took longer than a moment, and those that took too long. That is not tried again for a while, in whatever size. */
const [slow, endless] = [new Set<string>(), new Set<string>()];
const SET_ASIDE_MS = 10 * 60_000;

function setAside(file: string, known: Set<string>): void {
  known.add(file);
  setTimeout(() => known.delete(file), SET_ASIDE_MS).unref();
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

/** Width and height of a picture as people see it. */
export const measurePicture = (path: string | Buffer): Promise<{ width: number; height: number }> =>
  measurers.run({ measured: path }, PATIENCE_MS);
