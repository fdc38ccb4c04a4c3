/** Finds the barcodes and QR codes on a picture. */
import { once } from '@helpers/async';
import { type ReadResult, type ReaderOptions, prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';

export interface Point {
  x: number;
  y: number;
}
export interface FoundCode {
  text: string;
  /** The corners, in pixels of the picture. */
  corners: Point[];
}

const OPTIONS: ReaderOptions = {
  formats: ['EAN8', 'EAN13', 'UPCA', 'UPCE', 'Code128', 'Code39', 'Code93', 'ITF', 'QRCode'],
};

/** The greatest number of codes that are searched for at once. */
const MOST = 10;
/** Shorter interleaved codes are taken for misread ones. */
const SHORTEST = 6;

const prepare = once((reader: string) => prepareZXingModule({ overrides: { locateFile: () => reader }, fireImmediately: true }));

/**
 * `reader` is the address of the library's WebAssembly file. For a single code, only the middle of the picture is
 * searched, which is faster.
 */
export async function readPicture(picture: ImageData, most: number, reader: string): Promise<FoundCode[]> {
  await prepare(reader);
  const found = await readBarcodes(picture, { ...OPTIONS, tryHarder: most > 1, maxNumberOfSymbols: MOST });
  return found
    .filter((code) => !isMisread(code, found))
    .slice(0, most)
    .map(({ position: at, ...code }) => ({
      text: printedText(code),
      corners: [at.topLeft, at.topRight, at.bottomRight, at.bottomLeft],
    }));
}

const isMisread = (code: ReadResult, found: readonly ReadResult[]): boolean =>
  isPart(code, found) || found.some((other) => linesOf(other) > linesOf(code) && liesOn(code, other));

/** Interleaved codes have no clear end: a line across the code that leaves it early reads a shorter one. */
const isPart = ({ format, text }: ReadResult, found: readonly ReadResult[]): boolean =>
  format.startsWith('ITF') && (text.length < SHORTEST || found.some((other) => other.text !== text && other.text.includes(text)));

/** The number of lines that have read the code: a few slanted lines can read a wrong one. */
const linesOf = ({ format, lineCount }: ReadResult): number => (format === 'QRCode' ? Infinity : lineCount);

function liesOn({ position: { topLeft, bottomRight } }: ReadResult, { position }: ReadResult): boolean {
  const corners = Object.values(position) as Point[];
  return (['x', 'y'] as const).every((axis) => {
    const middle = (topLeft[axis] + bottomRight[axis]) / 2;
    const sides = corners.map((corner) => corner[axis]);
    return Math.min(...sides) <= middle && middle <= Math.max(...sides);
  });
}

/** The code as it is printed below the bars, and as products store it. The library gives both American kinds in a longer form. */
function printedText({ format, text, extra }: Pick<ReadResult, 'format' | 'text' | 'extra'>): string {
  if (format === 'UPCE') return (JSON.parse(extra || '{}') as { UPCE?: string }).UPCE ?? text;
  return /^(EAN13|UPCA)$/.test(format) && text.length === 13 && text.startsWith('0') ? text.slice(1) : text;
}
