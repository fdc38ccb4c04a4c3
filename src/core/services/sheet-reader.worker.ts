/** Reads spreadsheets beside the page, which goes on moving meanwhile. */
import { type SheetRow, readSheetRows } from '@contract/sheet-rows';

export type SheetAnswer = { sheets: SheetRow[][] } | { problem: string };

const scope = self as unknown as Pick<Worker, 'postMessage' | 'onmessage'>;

scope.onmessage = ({ data }: MessageEvent<Uint8Array>): void => {
  readSheetRows(data).then(
    (sheets) => scope.postMessage({ sheets } satisfies SheetAnswer),
    (error: Error) => scope.postMessage({ problem: error.message } satisfies SheetAnswer),
  );
};
