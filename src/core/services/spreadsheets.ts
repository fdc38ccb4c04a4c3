import { saveBlob } from '@helpers/files';
import { inertText } from '@contract/inert-text';
import { type SheetRow, listCell } from '@contract/sheet-rows';
import type { SheetAnswer } from './sheet-reader.worker';

export type { SheetRow };

export interface Sheet {
  title: string;
  /** The heading of the column is `title`, or else `name`. */
  columns: { name: string; title?: string }[];
  /** Values by the names of the columns. Lists become one text, and dates given as texts stay texts. */
  data: Record<string, unknown>[];
}

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/** All sheets, each as its rows; the first one holds the heads. Fails with a `SheetProblem`. */
export async function readSheets(file: Blob): Promise<SheetRow[][]> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const worker = new Worker(new URL('./sheet-reader.worker', import.meta.url), { type: 'module' });
  try {
    return await new Promise<SheetRow[][]>((resolve, reject) => {
      const sheets: SheetRow[][] = [];
      worker.onmessage = ({ data }: MessageEvent<SheetAnswer>) => {
        if ('rows' in data) (sheets[data.sheet] ??= []).push(...data.rows);
        else if (data.problem) reject(new Error(data.problem));
        else resolve(sheets);
      };
      worker.onerror = () => reject(new Error('SHEETUNREADABLE'));
      worker.postMessage(bytes, [bytes.buffer]);
    });
  } finally {
    worker.terminate();
  }
}

/** Saves the sheets in a file. CSV gets only the first sheet, with texts and numbers and no formats. */
export async function writeSheets(sheets: readonly Sheet[], name: string, type: 'xlsx' | 'csv' = 'xlsx'): Promise<void> {
  const { utils, write } = await import('@e965/xlsx');
  const isPlain = type === 'csv';
  const book = utils.book_new();
  for (const { title, columns, data } of sheets) {
    const heads = columns.map(({ name, title: head = name }) => cellOf(head, isPlain));
    const rows = data.map((row) => columns.map((column) => cellOf(row[column.name], isPlain)));
    utils.book_append_sheet(book, utils.aoa_to_sheet([heads, ...rows]), title.slice(0, 31));
  }
  const content = isPlain
    ? [`\uFEFF${utils.sheet_to_csv(book.Sheets[book.SheetNames[0]], { FS: ';' })}`]
    : [write(book, { type: 'array', bookType: 'xlsx', compression: true }) as ArrayBuffer];
  await saveBlob(new Blob(content, { type: isPlain ? 'text/csv' : XLSX }), `${name}.${type}`);
}

function cellOf(value: unknown, isPlain: boolean): string | number | boolean | DateCell | null {
  if (value === null || value === undefined) return null;
  if (value instanceof Date) return dateCell(value);
  if (typeof value === 'number' || typeof value === 'boolean') return value;
  const text = Array.isArray(value) ? listCell(value.map(String)) : String(value);
  return isPlain ? inertText(text) : text;
}

interface DateCell {
  t: 'n';
  v: number;
  /** The format in which the date is shown. */
  z: string;
}

const DAY = 86_400_000;
/** Days from the first day of spreadsheets to 1 January 1970. */
const EPOCH = 25_569;

/** Spreadsheets know no time zones, so the cell gets the local time. */
function dateCell(date: Date): DateCell {
  const v = (date.getTime() - date.getTimezoneOffset() * 60_000) / DAY + EPOCH;
  return { t: 'n', v, z: Number.isInteger(v) ? 'yyyy-mm-dd' : 'yyyy-mm-dd hh:mm' };
}

/** The named members of records, as a plain file with one row for each. */
export function toCsv(names: readonly string[], rows: readonly Record<string, unknown>[]): string {
  const cell = (value: unknown): string => `"${String(cellOf(value, true) ?? '').replaceAll('"', '""')}"`;
  return [names.map(cell), ...rows.map((row) => names.map((name) => cell(row[name])))].map((cells) => cells.join(',')).join('\n');
}
