import { saveBlob } from '@design-system/foundation/helpers/files';
import { inertText } from '@contract/inert-text';

export type SheetRow = (string | number | boolean | null | undefined)[];

export interface Sheet {
  title: string;
  columns: { name: string }[];
  /** By the names of the columns. Lists are joined, dates stay texts. */
  data: Record<string, unknown>[];
}

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/** All sheets, each as its rows; the first one holds the heads. */
export async function readSheets(file: Blob): Promise<SheetRow[][]> {
  const { read, utils } = await import('@e965/xlsx');
  const bytes = new Uint8Array(await file.arrayBuffer());
  const isPlain = file.type === 'text/csv' || /\.csv$/i.test((file as File).name ?? '');
  // Plain files name no letters of their own.
  const book = isPlain ? read(new TextDecoder().decode(bytes), { type: 'string' }) : read(bytes, { type: 'array' });
  return book.SheetNames.map((name) => utils.sheet_to_json<SheetRow>(book.Sheets[name], { header: 1, raw: true }));
}

/** Saves them under `name`: as CSV with the first sheet only, which other programs read as texts and numbers alone. */
export async function writeSheets(sheets: readonly Sheet[], name: string, type: 'xlsx' | 'csv' = 'xlsx'): Promise<void> {
  const { utils, write } = await import('@e965/xlsx');
  const isPlain = type === 'csv';
  const book = utils.book_new();
  for (const { title, columns, data } of sheets) {
    const heads = columns.map((column) => cellOf(column.name, isPlain));
    const rows = data.map((row) => columns.map((column) => cellOf(row[column.name], isPlain)));
    utils.book_append_sheet(book, utils.aoa_to_sheet([heads, ...rows]), title.slice(0, 31));
  }
  const content = isPlain
    ? [`\uFEFF${utils.sheet_to_csv(book.Sheets[book.SheetNames[0]], { FS: ';' })}`]
    : [write(book, { type: 'array', bookType: 'xlsx', compression: true }) as ArrayBuffer];
  await saveBlob(new Blob(content, { type: isPlain ? 'text/csv' : XLSX }), `${name}.${type}`);
}

function cellOf(value: unknown, isPlain: boolean): string | number | boolean | null {
  if (value === null || value === undefined) return null;
  if (typeof value === 'number' || typeof value === 'boolean') return value;
  const text = Array.isArray(value) ? value.map(quoted).join(', ') : String(value);
  return isPlain ? inertText(text) : text;
}

/** An entry with a comma in it is one entry. */
const quoted = (entry: unknown): string => (String(entry).includes(',') ? `"${entry}"` : String(entry));
