/** Opens PDFs. Their files are read beside the page, by a worker that stays for the next one. */
import { type PDFDocumentProxy, PDFWorker, getDocument } from 'pdfjs-dist';
import { assetUrl } from '@design-system/foundation/asset-url';

export type { PDFDocumentProxy, PDFPageProxy, RenderTask } from 'pdfjs-dist';

interface Reader {
  worker: PDFWorker;
  broken: Promise<never>;
}

let reader: Reader | undefined;

function startReader(): Reader {
  const port = new Worker(new URL('./pdf.worker', import.meta.url), { type: 'module' });
  const broken = new Promise<never>((_, reject) => {
    port.addEventListener('error', () => {
      // The next file may find a network.
      reader = undefined;
      reject(new Error('The reader of PDFs cannot start.'));
    });
  });
  broken.catch(() => undefined);
  return { worker: PDFWorker.create({ port: port }), broken };
}

/** Without a network it can only begin when it is there already. */
export const prepareReader = (): unknown => (reader ??= startReader());

/** Whoever opens a file ends it with `loadingTask.destroy()`. */
export async function openPdf(source: string | Blob): Promise<PDFDocumentProxy> {
  const isRemote = typeof source === 'string' && /^https?:/.test(source);
  const content = isRemote ? { url: source } : { data: await readBytes(source) };
  const { worker, broken } = (reader ??= startReader());
  const loading = getDocument({
    ...content,
    worker,
    // Only the pages that are looked at are fetched. A part is so large that most files come in one.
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
