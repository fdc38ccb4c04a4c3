/** Records as the rows of a spreadsheet, with the words that people read on the screen. */
import type { PrintColumn } from '@contract/export.procedures';
import type { EntityBase } from '@contract/wire';
import { inertText } from '@contract/inert-text';
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { titleOfRecord } from '@design-system/foundation/helpers/text';
import { mapTexts } from '@design-system/foundation/helpers/objects';
import type { Wording } from '@models/form-definition/answer-text';
import { invalid } from '../../http/errors';
import { Line } from '../../work/line';
import type { Say } from '../../outbox/dictionary';
import { inTurns, type Work } from '../../work/turns';
import { CLOCK, type SheetColumn, cellOf } from './cells';

/** Long sheets take hundreds of megabytes while they are made: one at a time for each person, and so many for all. */
export const sheetsInLine = new Line(2);

/** The writer of a sheet with more rows than this takes gigabytes: there is one for all, so that the server keeps its memory. */
const LONG = 50_000;
const longOnesInLine = new Line(1);

/** No spreadsheet has more rows, with that of the titles. */
const MOST_ROWS = 1_048_576;
/** How many rows go to the writer at once. */
const BIT = 500;
/** The most letters of a sheet. A short request can ask for one long text in hundreds of columns. */
const MOST_LETTERS = 200_000_000;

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
const DAY = 86_400_000;
/** Spreadsheets count days from 1900: so many of theirs lie before 1970. */
const EPOCH = 25_569;

type Row = (Cell | null)[];

export function spreadsheetOf(
  records: readonly EntityBase[],
  columns: readonly PrintColumn[],
  type: 'xlsx' | 'csv',
  timezone = 'UTC',
  say: Say = (text) => text,
): Promise<Buffer> {
  const isPlain = type === 'csv';
  const localTime = clockIn(timezone);
  const titles = columns.map(({ title }) => textCell(say(title), isPlain));
  return fileOf(type, titles, records, (record) =>
    columns.map((column) => {
      const { path, unset } = column;
      const value = valueAt(record, path);
      if (unset && isEmpty(value) && valueAt(record, unset.path) === unset.value) return textCell(unset.text, isPlain);
      return printedCell(mapTexts(value, say), column, localTime, isPlain);
    }),
  );
}

/** A sheet that an import takes back: `_id` comes first, and a column names the time zone of its days and times. */
export function importSheetOf(
  records: readonly EntityBase[],
  fields: readonly SheetColumn[],
  type: 'xlsx' | 'csv',
  words: Wording,
  timeZone?: string,
): Promise<Buffer> {
  const isPlain = type === 'csv';
  const columns = fields.filter(({ field }) => field !== '_id');
  const hasDates = records.some((record) => columns.some(({ field }) => record[field] instanceof Date));
  const zone = timeZone && hasDates ? [timeZone] : [];
  const titles = ['_id', ...columns.map(({ name }) => name), ...zone.map(() => CLOCK)].map((name) => textCell(name, isPlain));
  return fileOf(type, titles, records, (record) => [
    textCell(record._id, isPlain),
    ...columns.map((column) => {
      const value = cellOf(record, column, words);
      if (value === undefined) return null;
      return typeof value === 'number' && !isPlain ? ({ t: 'n', v: value } satisfies Cell) : textCell(String(value), isPlain);
    }),
    ...zone.map((name) => textCell(name, isPlain)),
  ]);
}

async function fileOf(
  type: 'xlsx' | 'csv',
  titles: Row,
  records: readonly EntityBase[],
  rowOf: (record: EntityBase) => Row,
): Promise<Buffer> {
  if (type === 'xlsx' && records.length >= MOST_ROWS) throw invalid('QUERYISTOOBIG');
  const make = () => write(type, titles, records, rowOf);
  return records.length > LONG ? longOnesInLine.run('all', make) : make();
}

/** Makes the file. Others are answered while the rows are made, and while the file is written. */
async function write(...[type, titles, records, rowOf]: Parameters<typeof fileOf>): Promise<Buffer> {
  const worker = new Worker(new URL('./sheet-writer.worker.mjs', import.meta.url));
  function* send(): Work<void> {
    let [bit, letters] = [[titles], 0];
    for (const record of records) {
      const row = rowOf(record);
      for (const cell of row) if (cell?.t === 's') letters += String(cell.v).length;
      if (letters > MOST_LETTERS) throw invalid('QUERYISTOOBIG');
      bit.push(row);
      if (bit.length === BIT) {
        worker.postMessage({ bit });
        bit = [];
      }
      yield;
    }
    worker.postMessage({ bit, type });
  }
  try {
    const [[file]] = (await Promise.all([once(worker, 'message'), inTurns(send())])) as [[Uint8Array], void];
    return Buffer.from(file);
  } finally {
    await worker.terminate();
  }
}

const textCell = (text: string, isPlain: boolean): Cell => ({ t: 's', v: isPlain ? inertText(text) : text });

/** The cell of a value by its own kind: one column may hold several. */
function printedCell(value: unknown, { type, texts }: PrintColumn, localTime: Clock, isPlain: boolean): Cell | null {
  // The screen may show a text for an empty value: then the sheet has it, too.
  if (isEmpty(value)) return texts?.[''] ? textCell(texts[''], isPlain) : null;
  const format = type && FORMATS[type];
  const time = format ? new Date(value as string).getTime() : NaN;
  if (format && !Number.isNaN(time)) return { t: 'n', v: localTime(time) / DAY + EPOCH, z: format };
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

type Clock = (time: number) => number;

/** The moment as a clock in that time zone shows it: spreadsheets know no time zones. */
function clockIn(timeZone: string): Clock {
  const clock = new Intl.DateTimeFormat('en-GB', {
    timeZone,
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    hourCycle: 'h23',
  });
  return (time) => {
    const parts = clock.formatToParts(time);
    const of = (type: string) => Number(parts.find((part) => part.type === type)?.value);
    return Date.UTC(of('year'), of('month') - 1, of('day'), of('hour'), of('minute'));
  };
}
