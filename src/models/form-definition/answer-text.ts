/**
 * Writes an answer in words, depending on the type of its field: for cells of tables, sheets and lists. This file decides
 * what is written; `Wording` decides how dates and prices are written there, and what records are called.
 */
import { NOT_APPLICABLE } from '@helpers/conditions/field-value';
import { isDateValue } from '@helpers/dates';
import { FormFieldType as T } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';
import { titleOfRecord } from '@helpers/text';
import { words as wordsOf } from '@helpers/words';
import type { FormField } from '../form-field';

export interface Wording {
  /** Translates a text that people have written. */
  say(text: string): string;
  /**
   * The application's own text for a text key, in upper or lower case. A name that is no key is taken as a text that
   * people have written.
   */
  key(name: string): string;
  /** A "day" was chosen without a time, and is the same in all time zones. */
  date(value: Date | string | number, as: 'day' | 'time' | 'moment'): string;
  number(value: number): string;
  price(value: number): string;
  /** Joins several answers to one question. */
  list(texts: readonly string[]): string;
  /** The name of a record of which an answer has only the id; undefined where the name is not known. */
  nameOf(collectionName: string, id: string): string | undefined;
}

export type Worded = Pick<FormField, 'values' | 'translate' | 'collectionName' | 'categories' | 'columns'> & {
  type?: string | null;
  language?: string | null;
};
type TextOf = (value: unknown, words: Wording, field: Worded) => string;
type AnyRecord = Record<string, unknown>;

export function answerText(field: Worded, value: unknown, words: Wording): string {
  if (isEmptyValue(value)) return '';
  if (value === NOT_APPLICABLE) return words.key('NONAPPLICABLE');
  if (field.language === 'html' && typeof value === 'string') return wordsOf(words.say(value)).trim();
  return (KINDS[field.type ?? ''] ?? plain)(value, words, field);
}

const isRecord = (value: unknown): value is AnyRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);
const asRecord = (value: unknown): AnyRecord => (isRecord(value) ? value : {});
const entriesOf = (value: unknown): unknown[] =>
  Array.isArray(value) ? (value as unknown[]) : isEmptyValue(value) ? [] : [value];
const joined = (texts: readonly string[], by: string): string => texts.filter(Boolean).join(by);

const said = (text: string, words: Wording, { translate }: Worded): string => (translate ? words.key(text) : words.say(text));

const plain: TextOf = (value, words, field) => {
  if (isEmptyValue(value)) return '';
  if (Array.isArray(value)) return words.list(value.map((entry) => plain(entry, words, field)).filter(Boolean));
  if (typeof value === 'boolean') return words.key(value ? 'ZUVEXAYES' : 'ZUVEXANO');
  if (typeof value === 'number') return words.number(value);
  if (value instanceof Date) return words.date(value, 'moment');
  const choice = field.values?.find((known) => isRecord(known) && [known['_id'], known['value']].includes(value));
  if (isRecord(choice)) return nameOf(choice, words, field);
  if (isRecord(value)) return nameOf(value, words, field);
  const text = String(value);
  return (field.collectionName && words.nameOf(field.collectionName, text)) || said(text, words, field);
};

/** The name of a record. Without one, all values of the record are written. */
const nameOf = (record: AnyRecord, words: Wording, field: Worded = {}): string => {
  const title = titleOfRecord(record);
  return isEmptyValue(title) || typeof title === 'object' ? rowText(record, words) : said(String(title), words, field);
};

const NO_WORDS = /^_|Refs?$/;
/** Where rows have the place and the drawings of a photo. */
const isOfPhoto = (name: string, cell: unknown): boolean => name.endsWith('Notes') && isRecord(cell);
/** A date in the form in which it is sent. */
const INSTANT = /^\d{4}-\d\d-\d\dT.*Z$/;
const cellText = (cell: unknown, words: Wording): string =>
  (INSTANT.test(String(cell)) ? date('moment') : plain)(cell, words, {});
/** In lists where the place of each word is the answer, an empty place is written as "–". */
const placesText = (cells: readonly unknown[], words: Wording): string => {
  const texts = cells.map((cell) => cellText(cell, words));
  return texts.some(Boolean) ? texts.map((text) => text || '–').join(', ') : '';
};
const rowText = (row: unknown, words: Wording): string => {
  if (!isRecord(row)) return placesText(entriesOf(row), words);
  const cells = Object.entries(row).flatMap(([name, cell]) => (NO_WORDS.test(name) || isOfPhoto(name, cell) ? [] : [cell]));
  return joined(
    cells.map((cell) => cellText(cell, words)),
    ', ',
  );
};
const named = (name: string | undefined, text: string): string => (name && text ? `${name}: ${text}` : text);

const rowsBy =
  (textOf: (row: unknown, at: number, words: Wording, field: Worded) => string): TextOf =>
  (value, words, field) => {
    const entries = entriesOf(value);
    if (entries.every((entry) => typeof entry !== 'object')) return plain(value, words, field);
    return joined(
      entries.map((row, at) => textOf(row, at, words, field)),
      '; ',
    );
  };
const rows = rowsBy((row, _, words) => rowText(row, words));
/** Each entry is a group, written with the words that were put into it. */
const groups = rowsBy((group, at, words, { categories }) => named(words.say(categories?.[at] ?? ''), rowText(group, words)));
/**
 * The labels of columns may be text keys of the application only in records. As plain texts they come from authors, whose
 * "Place" is no text key.
 */
const labelOf = (column: unknown, words: Wording): string =>
  isRecord(column) ? words.key(String(column['label'])) : words.say(String(column ?? ''));
const inputs = rowsBy((row, _, words, { columns = [] }) =>
  columns.length > 1 && Array.isArray(row)
    ? joined(
        row.map((cell, at) => named(labelOf(columns[at], words), cellText(cell, words))),
        ', ',
      )
    : rowText(row, words),
);
const gaps: TextOf = (value, words) => placesText(entriesOf(value), words);

const date =
  (as: 'day' | 'time' | 'moment'): TextOf =>
  (value, words, field) => {
    if (Array.isArray(value)) return words.list(value.map((entry) => date(as)(entry, words, field)));
    return isDateValue(value) ? words.date(value, as) : plain(value, words, field);
  };

/** Both ends of a range. */
const between: TextOf = (value, words, field) => {
  const { startDate, endDate } = asRecord(value);
  const ends = isRecord(value) ? [startDate, endDate] : entriesOf(value);
  const textOf = field.type === T.daterange ? date('day') : plain;
  return joined(
    ends.map((end) => (isEmptyValue(end) ? '' : textOf(end, words, field))),
    ' - ',
  );
};

type Figure = [id: string, figure: number];
/** Fields of a basket that contain sums instead of products. */
const SUMS = ['total', 'price'];
const figuresOf = (products: AnyRecord): Figure[] =>
  Object.entries(products).flatMap(([id, figure]) => (typeof figure === 'number' && figure > 0 && !SUMS.includes(id) ? [[id, figure]] : [])); // prettier-ignore

/** Names the products, and counts those whose names are not known. */
function productsText(
  found: readonly Figure[],
  words: Wording,
  say: (name: string, figure: number) => string,
  countOf: (some: readonly Figure[]) => number,
): string {
  const unnamed = found.filter(([id]) => !words.nameOf('products', id));
  const texts = found.flatMap(([id, figure]) => {
    const name = words.nameOf('products', id);
    return name ? say(name, figure) : [];
  });
  if (texts.length && !unnamed.length) return texts.join(', ');
  const count = countOf(unnamed);
  return [...texts, `${words.number(count)} ${words.key(count > 1 ? 'PRODUCTS' : 'PRODUCT')}`].join(', ');
}

const basket: TextOf = (value, words, field) => {
  if (Array.isArray(value)) return joined(value.map((entry) => basket(entry, words, field)), ', '); // prettier-ignore
  if (!isRecord(value)) return plain(value, words, field);
  if (typeof value['title'] === 'string') return words.say(value['title']);
  const found = figuresOf(value);
  const countOf = (some: readonly Figure[]): number => some.reduce((sum, [, each]) => sum + each, 0);
  const text = productsText(found, words, (name, each) => `${words.number(each)} ${name}`, countOf);
  const { price } = value;
  return typeof price === 'number' && price ? `${text} - ${words.price(price)}` : text;
};

const prices: TextOf = (value, words) => {
  const found = figuresOf(asRecord(value));
  return productsText(
    found,
    words,
    (name, price) => `${name} ${words.price(price)}`,
    ({ length }) => length,
  );
};

const sales: TextOf = (value, words) =>
  joined(
    entriesOf(value).map((line) => {
      const { count, product, productRef } = asRecord(line);
      const name = isRecord(product) ? nameOf(product, words) : words.nameOf('products', String(productRef));
      return joined([typeof count === 'number' ? words.number(count) : '', name ?? ''], ' ');
    }),
    ', ',
  );

const batch: TextOf = (value, words) => {
  const { product, date: until } = asRecord(value);
  return joined([isRecord(product) ? nameOf(product, words) : '', isDateValue(until) ? words.date(until, 'day') : ''], ', ');
};

/** Writes the values of a task, which are stored like answers. */
const taskText = (task: unknown, words: Wording): string => {
  const answerOf = (part: unknown): string => plain(isRecord(part) && 'value' in part ? part['value'] : part, words, {});
  if (!isRecord(task)) return answerOf(task);
  const user = answerOf(task['user']);
  return answerOf(task['text'] ?? task['title']) + (user && ` (${user})`);
};
const tasksText = (tasks: unknown, words: Wording): string =>
  joined(
    entriesOf(tasks).map((task) => taskText(task, words)),
    ', ',
  );

const todo: TextOf = (value, words) => {
  const { title, values } = asRecord(value);
  return joined([plain(title, words, {}), tasksText(values, words)], ': ');
};

const REVIEWS: Partial<Record<string, string>> = { validated: 'TASKDONE', rejected: 'TASKNOTDONE', repeated: 'TASKAGAIN' };
/** What has become of the tasks from the last visit, and the tasks for the next one. */
const checklist: TextOf = (value, words) => {
  const { currentTasks, previousTasks } = asRecord(value);
  const reviewed = entriesOf(previousTasks).map((task) => {
    const review = REVIEWS[String(asRecord(task)['status'])];
    return taskText(task, words) + (review ? ` (${words.key(review)})` : '');
  });
  return joined([joined(reviewed, ', '), named(words.key('NEXTACTIONS'), tasksText(currentTasks, words))], '; ');
};

const courses: TextOf = (value, words, field) => {
  const { plans, users } = asRecord(value);
  return joined([plain(plans, words, field), plain(users, words, field)], ': ');
};

/** A signature is a drawing and has no text. */
const signature: TextOf = (value, words, field) =>
  typeof value === 'string' && value.startsWith('data:') ? words.key('SIGNATURE') : plain(value, words, field);

const KINDS: Partial<Record<string, TextOf>> = {
  [T.date]: date('day'),
  [T.timeslots]: date('moment'),
  [T.datetime]: date('moment'),
  [T.time]: date('time'),
  [T.daterange]: between,
  [T.range]: between,
  [T.catalog]: basket,
  [T.shopping]: basket,
  [T.pricecheck]: prices,
  [T.productssales]: sales,
  [T.productbatch]: batch,
  [T.task]: (value, words) => tasksText(value, words),
  [T.todo]: todo,
  [T.checklist]: checklist,
  [T.planassign]: courses,
  [T.signature]: signature,
  [T.table]: rows,
  [T.multiinput]: inputs,
  [T.connect]: rows,
  [T.categorizewords]: groups,
  [T.swipecards]: groups,
  [T.missingword]: gaps,
  [T.imagetagging]: gaps,
};
