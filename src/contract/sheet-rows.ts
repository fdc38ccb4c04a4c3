import { textOfInert } from './inert-text';
import { textOfBytes } from './text-of-bytes';

/** One row of a spreadsheet, its cells as texts. Client and backend read sheets with the same code. Blank cells are undefined. */
export type SheetRow = (string | undefined)[];

/** What people write into a cell for "yes". */
export const YES = ['true', 'vrai', 'yes', 'oui', '1'];

/** Why a file cannot be read, as keys of texts. */
export type SheetProblem = 'SHEETUNREADABLE' | 'SHEETPROTECTED' | 'SHEETGARBLED';

interface Cell {
  t: string;
  v?: unknown;
  /** The format in which the spreadsheet program shows the number. */
  z?: unknown;
  /** The cell's value as the spreadsheet program shows it. */
  w?: string;
}

const ZIP = [0x50, 0x4b];
const COMPOUND = [0xd0, 0xcf];
const begins = (bytes: Uint8Array, signature: number[]): boolean => signature.every((byte, at) => bytes[at] === byte);
/** Whether the file is a workbook, and no plain text. */
export const isBook = (bytes: Uint8Array): boolean => begins(bytes, ZIP) || begins(bytes, COMPOUND);

/** Reads all sheets of a workbook, each as its rows; a plain text file has one sheet. Fails with a `SheetProblem`. */
export async function readSheetRows(bytes: Uint8Array): Promise<SheetRow[][]> {
  const { read, SSF } = await import('@e965/xlsx');
  const textOf = (cell?: Cell): string | undefined => {
    if (!cell || cell.v === undefined || cell.v === null || cell.t === 'e') return undefined;
    if (cell.t === 'b') return cell.v ? 'TRUE' : 'FALSE';
    if (cell.t !== 'n') {
      const text = String(cell.v);
      return text.trim() ? (plain === undefined ? text : textOfInert(text)) : undefined;
    }
    const format = String(cell.z ?? '');
    // A code such as "00123" that was typed as a number has its leading zeros only in the cell's format.
    if (/^0{2,}$/.test(format) && cell.w) return cell.w;
    if (!SSF.is_date(format)) return String(cell.v);
    // Less than a day: the cell holds a time.
    if (Number(cell.v) < 1) return SSF.format('hh:mm', cell.v);
    const date = SSF.parse_date_code(Number(cell.v)) as { H: number; M: number } | null;
    if (!date) return String(cell.v);
    return SSF.format(date.H || date.M ? 'yyyy-mm-dd hh:mm' : 'yyyy-mm-dd', cell.v);
  };
  const plain = isBook(bytes) ? undefined : textIn(bytes);
  try {
    const book =
      plain === undefined
        ? read(bytes, { type: 'array', dense: true, cellNF: true })
        : read(withSeparator(plain), { type: 'string', dense: true, raw: true });
    return book.SheetNames.map((name) => {
      const rows = (book.Sheets[name]['!data'] ?? []) as (Cell | undefined)[][];
      return Array.from(rows, (row) => Array.from(row ?? [], textOf));
    });
  } catch (error) {
    const problem: SheetProblem = /password|encrypt/i.test(String(error)) ? 'SHEETPROTECTED' : 'SHEETUNREADABLE';
    throw new Error(problem, { cause: error });
  }
}

/**
 * The separator that a plain text file uses; nothing where it has one column. Only the first line is counted, as cells further
 * down may contain lists with commas.
 */
function separatorOf(text: string): string | undefined {
  if (text.startsWith('sep=')) return text[4];
  const heads = (/^(?:"[^"]*"|[^"\r\n])*/.exec(text)?.[0] ?? '').replace(/"[^"]*"/g, '');
  const counts = [...';,\t|'].map((mark): [string, number] => [mark, heads.split(mark).length]);
  const [separator, count] = counts.reduce((most, each) => (each[1] > most[1] ? each : most));
  return count === 1 ? undefined : separator;
}

function withSeparator(text: string): string {
  const separator = separatorOf(text);
  return separator === undefined || text.startsWith('sep=') ? text : `sep=${separator}\n${text}`;
}

/** Whether commas part the cells of this file: then a comma within a number parts its thousands. */
export function hasCommas(bytes: Uint8Array): boolean {
  const start = bytes.subarray(0, 100_000);
  return !isBook(start) && separatorOf(new TextDecoder('latin1').decode(start)) === ',';
}

/** How Polish and Greek texts look when an older program has written them, in letters of its own: "G³ówna". */
const GARBLED = /\p{L}[¹³¿]\p{L}|[À-ÿ]{4}/u;

function textIn(bytes: Uint8Array): string {
  if (bytes.includes(0)) throw new Error('SHEETUNREADABLE' satisfies SheetProblem);
  return textOfBytes(bytes, (text) => {
    if (GARBLED.test(text)) throw new Error('SHEETGARBLED' satisfies SheetProblem);
  });
}

/** Writes several texts into one cell, separated by commas; texts that contain a comma stand in quotes. */
export const listCell = (texts: readonly string[]): string =>
  texts.map((text) => (/^"|,/.test(text) ? `"${text.replaceAll('"', '""')}"` : text)).join(', ');

export const isFilled = (row: SheetRow | undefined): boolean => !!row?.some((cell) => cell !== undefined && cell !== '');
