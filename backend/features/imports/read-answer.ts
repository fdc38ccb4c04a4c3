/** Reads a changed cell as an answer, by the kind of its question. */
import type { EntityBase } from '@contract/wire';
import { optionText } from '@helpers/conditions/choices';
import { isDateValue } from '@helpers/dates';
import { FormFieldType as T } from '@helpers/field-types';
import type { Wording } from '@models/form-definition/answer-text';
import { optionsOf } from '@models/form-definition/options';
import type { FormField } from '@models/form-definition/definition';
import { BadCell, listOf, valueOf, type Writing } from './import-columns';

const READ_AS: Partial<Record<string, string>> = {
  ...Object.fromEntries([T.text, T.textarea, T.email, T.inttel, T.tel, T.url, T.barcode, T.color].map((type) => [type, 'text'])),
  ...Object.fromEntries([T.number, T.numberpicker, T.starrating, T.feedback].map((type) => [type, 'number'])),
  ...Object.fromEntries([T.toggle, T.checkbox].map((type) => [type, 'toggle'])),
  ...Object.fromEntries([T.date, T.datetime].map((type) => [type, 'date'])),
};
const ONE_OF: (string | undefined)[] = [T.select, T.selectbuttons, T.selectimage, T.radio];
const SOME_OF: (string | undefined)[] = [T.selectmulti, T.selectbuttonsmulti, T.ranking];

export interface Cell extends Writing {
  /** The title of the column. */
  column: string;
  question: FormField;
  /** The answer before the change. */
  before: unknown;
  words: Wording;
  /** Finds a record by its name. */
  find(collectionName: string, name: string): EntityBase | undefined;
}

const RECORDS: Partial<Record<string, string>> = { [T.user]: 'user', [T.location]: 'locations' };
/** The fields that an answer keeps of a record that was chosen. */
const CHOSEN = ['_id', 'title', 'name', 'firstName', 'lastName', 'username', 'email', 'address', '_geoloc'];

const plain = (text: string): string => text.trim().toLowerCase();

/** The answer in a cell; null for an empty cell. */
export function readAnswer(text: string, cell: Cell): unknown {
  const { column, question, before, words, find } = cell;
  const { type, required, repeatable } = question;
  if (repeatable && text) {
    // "4,5" is one number.
    const entries = READ_AS[type ?? ''] === 'number' ? text.split(/[,;]\s+/) : listOf(text);
    return entries.map((entry) => readAnswer(entry, { ...cell, question: { ...question, repeatable: false } }));
  }
  const refuse = (key: string): never => {
    throw new BadCell(key, column, text);
  };
  const kind = READ_AS[type ?? ''];
  const records = RECORDS[type ?? ''];
  const isRead = kind || records || [T.time, T.address, ...ONE_OF, ...SOME_OF].includes(type);
  // Where several records were chosen, their names don't tell which ones were meant.
  if (!isRead || (records && Array.isArray(before))) return refuse('IMPORTNOTCHANGEABLE');
  if (!text) return required ? refuse('IMPORTMISSING') : null;
  if (kind === 'toggle' && [words.key('ZUVEXAYES'), words.key('ZUVEXANO')].map(plain).includes(plain(text)))
    return plain(text) === plain(words.key('ZUVEXAYES'));
  if (kind) return valueOf(text, { name: column, type: kind }, cell);
  if (type === T.time) return timeOf(text, before, words) ?? refuse('IMPORTTIME');
  if (type === T.address) return { title: text, address: text };
  if (records) {
    const record = find(records, text) ?? refuse('IMPORTNOTTHERE');
    return Object.fromEntries(CHOSEN.flatMap((name) => (record[name] === undefined ? [] : [[name, record[name]]])));
  }
  const options = optionsOf(question).map((option) => ({
    stored: optionText(option),
    texts: [optionText(option), titleOf(option)],
  }));
  const valueOfOption = (entry: string): string => {
    const option = options.find(({ texts }) => texts.some((each) => plain(words.say(each)) === plain(entry)));
    return option ? option.stored : options.length && !question.allowOther ? refuse('IMPORTUNKNOWN') : entry;
  };
  return ONE_OF.includes(type) ? valueOfOption(text) : listOf(text).map(valueOfOption);
}

const titleOf = (option: unknown): string =>
  String((typeof option === 'object' && (option as { title?: unknown } | null)?.title) || optionText(option));

/** A time of day, on the day of the answer before. It has no zone, as the form writes it: eleven o'clock is eleven everywhere. */
function timeOf(text: string, before: unknown, words: Wording): string | undefined {
  const [, hours, minutes] = /^(\d{1,2})[:h](\d\d)$/.exec(text.trim()) ?? [];
  if (!hours || Number(hours) > 23 || Number(minutes) > 59) return undefined;
  const day = words.date(isDateValue(before) ? before : new Date(), 'day');
  return `${day}T${hours.padStart(2, '0')}:${minutes}`;
}
