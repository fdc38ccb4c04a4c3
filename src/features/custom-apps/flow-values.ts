/** The value that one step passes on to the next, and how a record of one dataset becomes one of another. */
import { entityDisplayTitle } from '@core/data/entity-display-title';
import { type CustomModel, customModelTitle } from '@design-system/cards/entries/custom-model-entry';
import { wordsOf } from '@helpers/conditions/session-placeholders';
import { escapeMarkup } from '@helpers/escape-markup';
import { asWritten } from '@helpers/texts';
import { besideOf } from '@forms/engine/photo-answers';
import type { FormField } from '@models';
import { answerFor } from '@models/form-definition/same-answers';

/** A row of a dataset, or the answers of a form. */
export type FlowRecord = Record<string, unknown>;

/** The fields of a record, and the dataset to which they belong. */
export interface ValueSource {
  fields: FormField[];
  dataset?: string;
  /** Which fields the rows of the dataset show, and where. */
  appearance?: CustomModel['appearance'];
}

export interface FlowValue {
  /** A text, or a record: one that was selected, read or saved, or the answers of a form. */
  input?: unknown;
  source?: ValueSource;
  /** The form with the answers: it opens again if they cannot be saved. */
  form?: { step: string; answers: FlowRecord };
  /** The row with which the form was opened: only values that differ from it are sent. */
  before?: FlowRecord;
  /** The id of the row that is saved: it stays the same however often the answers are sent. */
  rowId?: string;
}

const PLACEHOLDER = '{inputValue}';

export const isRecord = (value: unknown): value is FlowRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const isEmpty = (value: unknown): boolean => value === undefined || value === null || value === '';

/** The value as the user knows it: of a record the title. */
export function textOf({ input, source }: FlowValue): string {
  if (!isRecord(input)) return isEmpty(input) ? '' : String(input as string);
  const title = source && customModelTitle(input, { formFields: source.fields, appearance: source.appearance });
  return title || entityDisplayTitle(input, 'records');
}

/** Puts the value into the text of a dialog. Dialogs draw markup, so what was scanned or typed is escaped. */
export const withInput = (text: string | undefined, value: FlowValue): string =>
  (text ?? '').replace(PLACEHOLDER, () => `<span dir="auto">${escapeMarkup(textOf(value))}</span>`);

/** Puts the value into the conditions. Without a value they ask for the placeholder itself, which finds nothing. */
export function askedFor<Filter extends { values?: unknown }>(
  segments: readonly (readonly Filter[] | null | undefined)[],
  { input }: FlowValue,
): Filter[][] {
  const value = isRecord(input) ? input['_id'] : input;
  const inText = JSON.stringify(String(isEmpty(value) ? PLACEHOLDER : value)).slice(1, -1);
  const withValue = ({ values }: Filter): unknown => JSON.parse(JSON.stringify(values).replace(PLACEHOLDER, () => inText));
  return segments.map((segment) =>
    (segment ?? []).map((filter) => (filter.values === undefined ? { ...filter } : { ...filter, values: withValue(filter) })),
  );
}

/** The same question in another form or dataset: the one with the same name, otherwise with the same title and type. */
export const counterpartOf = ({ name, title = '', type }: FormField, fields: readonly FormField[]): FormField | undefined =>
  fields.find((field) => field.name === name) ??
  fields.find((field) => title && asWritten(field.title ?? '') === asWritten(title) && field.type === type);

/** A record with other fields: each field gets the value of the field that matches it, and what was drawn on its photos. */
export function convertEntityToNewModel(
  source: readonly FormField[],
  target: readonly FormField[],
  record: FlowRecord,
): FlowRecord {
  const kept = target.flatMap((field): [string, unknown][] => {
    const former = counterpartOf(field, source);
    if (!former) return [];
    const value = answerFor(field, record[former.name], wordsOf());
    return [
      [field.name, value],
      [besideOf(field), record[besideOf(former)]],
    ];
  });
  return Object.fromEntries(kept.filter(([, value]) => value !== undefined));
}
