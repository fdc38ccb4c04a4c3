/** Records as the rows of a spreadsheet, with the words that people read on the screen. */
import type { PrintColumn } from '@contract/export.procedures';
import type { EntityBase } from '@contract/wire';
import { inertText } from '@contract/inert-text';
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { titleOfRecord } from '@helpers/text';
import { mapTexts } from '@helpers/objects';
import { shiftIn } from '@helpers/time-zones';
import type { Wording } from '@models/form-definition/answer-text';
import { invalid } from '../../http/errors';
import { FairQueue } from '../../work/fair-queue';
import type { Say } from '../../outbox/dictionary';
import { refuseWhenFull } from '../../work/heap';
import { eachOf, inTurns } from '../../work/turns';
import { CLOCK, type SheetColumn, cellOf } from './cells';

/** Long sheets take minutes: one at a time for each person, and so many for all. */
export const sheetQueue = new FairQueue(2);

/** How many rows go to the writer at once. */
const BIT = 500;
/** No spreadsheet has more rows, with that of the titles. */
const MOST_ROWS = 1_048_576;
/** The most letters of a sheet. A short request can ask for one long text in hundreds of columns. */
const MOST_LETTERS = 200_000_000;

/** Before a longer text is copied, there has to be room for it. */
const LONG_TEXT = 10_000;

const isEmpty = (value: unknown) => value === undefined || value === null || value === '';
const valueAt = (record: unknown, path: string) =>
  path.split('.').reduce<unknown>((value, step) => (value as Record<string, unknown> | null | undefined)?.[step], record);

interface Cell {
  t: 's' | 'n';
  v: string | number;
  /** The format in which a program shows the number. */
  z?: string;
}

const FORMATS: Partial<Record<NonNullable<PrintColumn['type']>, string>> = { date: 'yyyy-mm-dd', datetime: 'yyyy-mm-dd hh:mm' };
const [MINUTE, DAY] = [60_000, 86_400_000];
/** Spreadsheets count days from 1900: so many of theirs lie before 1970. */
const EPOCH = 25_569;

type Row = (Cell | null)[];
/** The records come some at a time: those of a year don't fit into the memory. */
type Parts = Iterable<readonly EntityBase[]> | AsyncIterable<readonly EntityBase[]>;

export function spreadsheetOf(
  parts: Parts,
  columns: readonly PrintColumn[],
  type: 'xlsx' | 'csv',
  timezone = 'UTC',
  say: Say = (text) => text,
): Promise<Uint8Array[]> {
  const isPlain = type === 'csv';
  const titles = columns.map(({ title }) => textCell(say(title), isPlain));
  return fileOf(type, titles, parts, (record) =>
    columns.map((column) => {
      const { path, unset } = column;
      const value = valueAt(record, path);
      if (unset && isEmpty(value) && valueAt(record, unset.path) === unset.value) return textCell(unset.text, isPlain);
      return printedCell(mapTexts(value, say), column, timezone, isPlain);
    }),
  );
}

/** A sheet that an import takes back: `_id` comes first, and a column names the time zone of its days and times, if it has any. */
export function importSheetOf(
  parts: Parts,
  fields: readonly SheetColumn[],
  type: 'xlsx' | 'csv',
  words: Wording,
  timeZone?: string,
): Promise<Uint8Array[]> {
  const isPlain = type === 'csv';
  const columns = fields.filter(({ field }) => field !== '_id');
  const zone = timeZone ? [timeZone] : [];
  const titles = ['_id', ...columns.map(({ name }) => name), ...zone.map(() => CLOCK)].map((name) => textCell(name, isPlain));
  return fileOf(type, titles, parts, (record) => [
    textCell(record._id, isPlain),
    ...columns.map((column) => {
      const value = cellOf(record, column, words);
      if (value === undefined) return null;
      return typeof value === 'number' && !isPlain ? ({ t: 'n', v: value } satisfies Cell) : textCell(String(value), isPlain);
    }),
    ...zone.map((name) => textCell(name, isPlain)),
  ]);
}

/** Makes the file. Others are answered while the rows are made, and while the file is written. */
async function fileOf(
  type: 'xlsx' | 'csv',
  titles: Row,
  parts: Parts,
  rowOf: (record: EntityBase) => Row,
): Promise<Uint8Array[]> {
  const worker = new Worker(new URL('./sheet-writer.worker.mjs', import.meta.url), {
    workerData: { type, formats: Object.values(FORMATS) },
  });
  const written: Uint8Array[] = [];
  const write = async (rows?: Row[]): Promise<void> => {
    worker.postMessage(rows);
    const [some] = (await once(worker, 'message')) as [Uint8Array[]];
    written.push(...some);
  };
  let [letters, count] = [0, 1];
  const rowFor = (record: EntityBase): Row => {
    const row = rowOf(record);
    for (const cell of row) if (cell?.t === 's') letters += String(cell.v).length;
    if (letters > MOST_LETTERS || (type === 'xlsx' && ++count > MOST_ROWS)) throw invalid('QUERYISTOOBIG');
    return row;
  };
  try {
    let writing = write([titles]);
    for await (const records of parts) {
      for (let at = 0; at < records.length; at += BIT) {
        const rows = await inTurns(eachOf(records.slice(at, at + BIT), rowFor));
        await writing;
        writing = write(rows);
      }
    }
    await writing;
    await write();
    return written;
  } finally {
    await worker.terminate();
  }
}

function textCell(text: string, isPlain: boolean): Cell {
  if (text.length > LONG_TEXT) refuseWhenFull();
  return { t: 's', v: isPlain ? inertText(text) : text };
}

/** The cell of a value by its own kind: one column may hold several. */
function printedCell(value: unknown, { type, texts }: PrintColumn, timezone: string, isPlain: boolean): Cell | null {
  // The screen may show a text for an empty value: then the sheet has it, too.
  if (isEmpty(value)) return texts?.[''] ? textCell(texts[''], isPlain) : null;
  const format = type && FORMATS[type];
  const time = format ? new Date(value as string).getTime() : NaN;
  if (format && !Number.isNaN(time)) {
    // Spreadsheets know no time zones: the moment stands there as a clock in this one shows it.
    const shown = Math.floor((time + shiftIn(timezone, time)) / MINUTE) * MINUTE;
    return { t: 'n', v: shown / DAY + EPOCH, z: format };
  }
  if (typeof value === 'number' && !texts) return { t: 'n', v: value };
  return textCell(textOf(value, texts), isPlain);
}

function textOf(value: unknown, texts: PrintColumn['texts'] = {}): string {
  if (Array.isArray(value))
    return value
      .map((entry) => textOf(entry, texts))
      .filter(Boolean)
      .join(', ');
  if (typeof value !== 'object' || value === null) return texts[String(value)] ?? String(value ?? '');
  const record = value as Record<string, unknown>;
  return texts[String(record['_id'])] ?? textOf(titleOfRecord(record), texts);
}
