/** Reads spreadsheets beside the page, which goes on moving meanwhile. */
import { type SheetRow, readSheetRows } from '@contract/sheet-rows';

/** A part of a sheet, which follows those before it. The last one ends the book. */
export type SheetAnswer = { sheet: number; rows: SheetRow[] } | { problem?: string };

/** So many are handed over without the page noticing. */
const ROWS = 500;

const scope = self;
const answer = (part: SheetAnswer): void => scope.postMessage(part);

scope.onmessage = ({ data }: MessageEvent<Uint8Array>): void => {
  readSheetRows(data).then(
    (sheets) => {
      sheets.forEach((rows, sheet) => {
        for (let at = 0; !at || at < rows.length; at += ROWS) answer({ sheet, rows: rows.slice(at, at + ROWS) });
      });
      answer({});
    },
    (error: Error) => answer({ problem: error.message }),
  );
};
