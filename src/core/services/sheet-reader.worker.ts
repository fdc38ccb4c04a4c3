/** Reads spreadsheets in a thread of its own, so that the page does not stand still. */
import { type SheetRow, readSheetRows } from '@contract/sheet-rows';

/** Some rows of a sheet, which follow those sent before. An answer without rows ends the file. */
export type SheetAnswer = { sheet: number; rows: SheetRow[] } | { problem?: string };

/** The number of rows that can be handed over without a noticeable delay in the page. */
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
