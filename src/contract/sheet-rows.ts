import { textOfInert } from './inert-text';

/** The cells of a spreadsheet as texts, read alike by client and backend. Blank cells are missing. */
export type SheetRow = (string | undefined)[];

/** What people write for yes. */
export const YES = ['true', 'vrai', 'yes', 'oui', '1'];

/** The names of what is wrong with a file; each is the key of a text. */
export type SheetProblem = 'SHEETUNREADABLE' | 'SHEETPROTECTED';

interface Cell {
  t: string;
  v?: unknown;
  /** The format of a number. */
  z?: unknown;
  /** As the program shows it. */
  w?: string;
}

const ZIP = [0x50, 0x4b];
const COMPOUND = [0xd0, 0xcf];
const begins = (bytes: Uint8Array, signature: number[]): boolean => signature.every((byte, at) => bytes[at] === byte);

/** All sheets of a workbook, each as its rows; a plain file has one. Fails with a `SheetProblem`. */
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
    // Codes that were typed as numbers show their zeros by the format.
    if (/^0{2,}$/.test(format) && cell.w) return cell.w;
    if (!SSF.is_date(format)) return String(cell.v);
    // A time of day.
    if (Number(cell.v) < 1) return SSF.format('hh:mm', cell.v);
    const date = SSF.parse_date_code(Number(cell.v)) as { H: number; M: number } | null;
    if (!date) return String(cell.v);
    return SSF.format(date.H || date.M ? 'yyyy-mm-dd hh:mm' : 'yyyy-mm-dd', cell.v);
  };
  const isBook = begins(bytes, ZIP) || begins(bytes, COMPOUND);
  const plain = isBook ? undefined : plainText(bytes);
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

/** The heads say it best: in the cells below stand lists, too. */
function withSeparator(text: string): string {
  const heads = (/^(?:"[^"]*"|[^"\r\n])*/.exec(text)?.[0] ?? '').replace(/"[^"]*"/g, '');
  const counts = [...';,\t|'].map((mark): [string, number] => [mark, heads.split(mark).length]);
  const [separator, count] = counts.reduce((most, each) => (each[1] > most[1] ? each : most));
  return count === 1 || text.startsWith('sep=') ? text : `sep=${separator}\n${text}`;
}

/** Older programs write plain files in the letters of western Europe. */
function plainText(bytes: Uint8Array): string {
  if (bytes.includes(0)) throw new Error('SHEETUNREADABLE' satisfies SheetProblem);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}

/** Several texts in one cell: those with a comma in them stand in quotes. */
export const listCell = (texts: readonly string[]): string =>
  texts.map((text) => (/^"|,/.test(text) ? `"${text.replaceAll('"', '""')}"` : text)).join(', ');

export const isFilled = (row: SheetRow | undefined): boolean => !!row?.some((cell) => cell !== undefined && cell !== '');
