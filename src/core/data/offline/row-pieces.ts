/**
 * Parts the rows of a list into pieces for the database. Synced rows lie many together, since many small pieces are slow to
 * write. What a person wrote has a piece of its own: it is rewritten often, and may hold large files.
 */
import type { Row } from './local-records';
import { isKept } from './unsent-work';

export interface RowPiece {
  number: number;
  rows: Row[];
  isKept: boolean;
}

const ROWS_IN_PIECE = 100;

/** The pieces to write and to remove so that the database holds `edited` instead of `rows`, and the new rows with their places. */
export function intoPieces(
  list: string,
  rows: readonly Row[],
  edited: readonly Row[],
): { next: Row[]; pieces: RowPiece[]; removed: number[] } {
  const known = new Set(rows);
  const staying = new Set(edited.filter((row) => known.has(row)));
  const broken = new Set(rows.filter((row) => !staying.has(row)).map(({ piece }) => piece as number));
  let lastOrder = rows.reduce((last, { order = 0 }) => Math.max(last, order), 0);
  let lastPiece = rows.reduce((last, { piece = 0 }) => Math.max(last, piece), 0);

  const pieces: RowPiece[] = [];
  let open: RowPiece | undefined;
  const next = edited.map((row) => {
    if (staying.has(row) && !broken.has(row.piece as number)) return row;
    const isOwn = isKept(list, row.entity, row.unsent);
    if (isOwn || !open || open.rows.length === ROWS_IN_PIECE) {
      const piece = { number: ++lastPiece, rows: [], isKept: isOwn };
      pieces.push(piece);
      if (!isOwn) open = piece;
    }
    const piece = isOwn ? (pieces.at(-1) as RowPiece) : (open as RowPiece);
    const placed = { ...row, order: row.order ?? ++lastOrder, piece: piece.number };
    piece.rows.push(placed);
    return placed;
  });
  return { next, pieces, removed: [...broken] };
}
