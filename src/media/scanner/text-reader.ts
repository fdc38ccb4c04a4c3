/** Reads a printed line, such as a date or a price. The reader is fetched with its first use and stays for the next one. */
import { assetUrl } from '@design-system/foundation/asset-url';
import type { Worker as Reader } from 'tesseract.js';

/** The height to which a line is enlarged, in pixels: smaller letters are confused. */
export const LINE_HEIGHT = 110;
/** A line without colours, its letters as dark as can be. */
export const LINE_FILTER = 'grayscale(1) contrast(1.6)';

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.,/- ';

let reader: Promise<Reader> | undefined;

/** Fetches the reader, so that the first line does not wait for it. */
export function prepareTextReader(): Promise<Reader> {
  return (reader ??= startReader().catch((error: unknown) => {
    // The next one may find a network.
    reader = undefined;
    throw error;
  }));
}

async function startReader(): Promise<Reader> {
  const {
    default: { OEM, PSM, createWorker },
  } = await import('tesseract.js');
  const folder = assetUrl('./assets/scanner');
  const worker = await createWorker('eng', OEM.LSTM_ONLY, {
    workerPath: `${folder}/worker.min.js`,
    corePath: folder,
    langPath: folder,
    workerBlobURL: false,
  });
  await worker.setParameters({
    tessedit_pageseg_mode: PSM.SINGLE_LINE,
    tessedit_char_whitelist: LETTERS,
    // It would tell the console of every line without letters.
    debug_file: '/dev/null',
  });
  return worker;
}

/** What stands on the picture of a line. */
export async function readLine(picture: ImageData): Promise<string> {
  const worker = await prepareTextReader();
  const canvas = Object.assign(document.createElement('canvas'), { width: picture.width, height: picture.height });
  canvas.getContext('2d')?.putImageData(picture, 0, 0);
  return (await worker.recognize(canvas)).data.text.trim();
}

/** The part of a text that has the wanted form. Readers see blanks where there are none. */
export function findInLine(text: string, form?: string | null): string | undefined {
  if (!form) return text || undefined;
  const pattern = new RegExp(form);
  return (pattern.exec(text) ?? pattern.exec(text.replace(/\s/g, '')))?.[0];
}
