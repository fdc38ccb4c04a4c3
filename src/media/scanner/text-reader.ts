/** Reads a printed line, such as a date or a price. The code for it loads with its first use, and stays. */
import { assetUrl } from '@design-system/foundation/asset-url';
import { once } from '@helpers/async';
import type { Worker as Reader } from 'tesseract.js';

/** The height to which a line is enlarged, in pixels. Smaller letters are confused with each other. */
export const LINE_HEIGHT = 110;
/** Removes the colours of the line, and makes its letters as dark as possible. */
export const LINE_FILTER = 'grayscale(1) contrast(1.6)';

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.,/- ';

let hasFailed = false;

/** Called ahead, so that the first line need not wait. */
export const prepareTextReader = once(async (): Promise<Reader> => {
  const {
    default: { OEM, PSM, createWorker },
  } = await import('tesseract.js');
  const folder = assetUrl('./assets/scanner');
  // The library cannot end a worker whose files did not load. So the next one only starts once the largest file is there.
  if (hasFailed) await (await fetch(`${folder}/eng.traineddata.gz`)).blob();
  hasFailed = true;
  const worker = await new Promise<Reader>((resolve, reject) => {
    const options = {
      workerPath: `${folder}/worker.min.js`,
      corePath: folder,
      langPath: folder,
      workerBlobURL: false,
      // The library itself waits for ever when the file of the language does not load.
      errorHandler: reject,
    };
    createWorker('eng', OEM.LSTM_ONLY, options).then(resolve, reject);
  });
  await worker.setParameters({
    tessedit_pageseg_mode: PSM.SINGLE_LINE,
    tessedit_char_whitelist: LETTERS,
    // Otherwise the library would log every line without letters.
    debug_file: '/dev/null',
  });
  return worker;
});

/** Reads the text in the picture of a line. */
export async function readLine(picture: ImageData): Promise<string> {
  const worker = await prepareTextReader();
  const canvas = Object.assign(document.createElement('canvas'), { width: picture.width, height: picture.height });
  canvas.getContext('2d')?.putImageData(picture, 0, 0);
  return (await worker.recognize(canvas)).data.text.trim();
}

/** The part of a text that matches the pattern `form`. Spaces are ignored, as readers see some that are not there. */
export function findInLine(text: string, form?: string | null): string | undefined {
  if (!form) return text || undefined;
  const pattern = new RegExp(form);
  return (pattern.exec(text) ?? pattern.exec(text.replace(/\s/g, '')))?.[0];
}
