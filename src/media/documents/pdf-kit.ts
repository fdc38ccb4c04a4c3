/**
 * Opens PDFs. A worker reads the files, so that the page is not blocked; it stays for the next file. The library's "legacy"
 * build is for all browsers but the newest.
 */
import { type PDFDocumentProxy, PDFWorker, getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { assetUrl } from '@design-system/foundation/asset-url';

export type { PDFDocumentProxy, PDFPageProxy, RenderTask } from 'pdfjs-dist/legacy/build/pdf.mjs';

interface Reader {
  worker: PDFWorker;
  broken: Promise<never>;
}

let reader: Reader | undefined;

function startReader(): Reader {
  const port = new Worker(new URL('./pdf.worker', import.meta.url), { type: 'module' });
  const broken = new Promise<never>((_, reject) => {
    port.addEventListener('error', () => {
      // The worker's code could not be loaded: the next file tries again.
      reader = undefined;
      reject(new Error('The reader of PDFs cannot start.'));
    });
  });
  broken.catch(() => undefined);
  return { worker: PDFWorker.create({ port: port }), broken };
}

/** Starts the worker ahead, as its code can't be loaded without a network. */
export const prepareReader = (): unknown => (reader ??= startReader());

/** Callers must release the file with `loadingTask.destroy()`. */
export async function openPdf(source: string | Blob): Promise<PDFDocumentProxy> {
  const isRemote = typeof source === 'string' && /^https?:/.test(source);
  const content = isRemote ? { url: source } : { data: await readBytes(source) };
  const { worker, broken } = (reader ??= startReader());
  const loading = getDocument({
    ...content,
    worker,
    // Downloads only the pages that people look at. The parts are so large that most files consist of one.
    disableAutoFetch: true,
    disableStream: true,
    rangeChunkSize: 2 ** 18,
    wasmUrl: assetUrl('./assets/pdf/'),
    standardFontDataUrl: assetUrl('./assets/pdf/'),
    verbosity: 0,
  });
  return Promise.race([loading.promise, broken]);
}

async function readBytes(source: string | Blob): Promise<ArrayBuffer> {
  return typeof source === 'string' ? (await fetch(source)).arrayBuffer() : source.arrayBuffer();
}
