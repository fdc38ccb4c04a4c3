/** Reads barcodes and QR codes from pictures. The code for it loads with its first use, and stays. */
import { assetUrl } from '@design-system/foundation/asset-url';
import type { ReadAnswer, ReadRequest } from './code-reader.worker';
import type { FoundCode } from './read-picture';

let worker: Worker | undefined;
let asked = 0;

export function readCodes(picture: ImageData, most = 1): Promise<FoundCode[]> {
  const reader = (worker ??= new Worker(new URL('./code-reader.worker', import.meta.url), { type: 'module' }));
  const id = ++asked;
  return new Promise((resolve, reject) => {
    const end = new AbortController();
    const fail = (error?: string): void => {
      end.abort();
      reject(new Error(error));
    };
    const onMessage = ({ data }: MessageEvent<ReadAnswer>): void => {
      if (data.id !== id) return;
      if (!data.codes) return fail(data.error);
      end.abort();
      resolve(data.codes);
    };
    reader.addEventListener('message', onMessage, { signal: end.signal });
    reader.addEventListener(
      'error',
      () => {
        // The code could not be loaded: the next picture tries again.
        worker = undefined;
        fail('The reader of codes cannot start.');
      },
      { signal: end.signal },
    );
    const request: ReadRequest = { id, picture, most, reader: assetUrl('./assets/scanner/zxing_reader.wasm') };
    reader.postMessage(request, [picture.data.buffer]);
  });
}
