/** How the members of a form are written into cells, and read from them. */
import { type SheetRow, YES, listCell } from '@contract/sheet-rows';

export type Cell = SheetRow[number];

export const isTrue = (cell: Cell): boolean => !!cell && ['zuvexatrue', ...YES].includes(cell.trim().toLowerCase());

/** Matches an entry of a list, up to the next comma. Entries that contain a comma are in quotes. */
const ENTRY = /\s?"((?:[^"]|"")*)"(?=,|$)|([^,]*)/y;

export function listOf(cell: Cell): string[] {
  const text = (cell ?? '').replace(/^\[+|\]+$/g, '');
  const entries: string[] = [];
  for (let at = 0; text && at <= text.length; at = ENTRY.lastIndex + 1) {
    ENTRY.lastIndex = at;
    const [, quoted, plain = ''] = ENTRY.exec(text) ?? [];
    entries.push(quoted?.replaceAll('""', '"') ?? plain.replace(/^ /, ''));
  }
  return entries;
}

/** The text that a spreadsheet program returns for a value. */
export function cellOf(value: unknown): Cell {
  const text = Array.isArray(value) ? listCell(value.map(String)) : String(value ?? '');
  if (!text.trim()) return undefined;
  return typeof value === 'boolean' ? text.toUpperCase() : text;
}

/** The content of a cell, as a number if it is one. */
export const plainOf = (cell: Cell): string | number | undefined =>
  cell?.trim() && String(Number(cell)) === cell.trim() ? Number(cell) : cell;

export const removeEmptyRows = (rows: readonly SheetRow[]): SheetRow[] => rows.filter((row) => row.some((cell) => cell?.trim()));
