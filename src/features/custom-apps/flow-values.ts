/** What goes from step to step, and what a record of one kind is as one of another kind. */
import { entityDisplayTitle } from '@core/data/entity-display-title';
import { type CustomModel, customModelTitle } from '@design-system/cards/entries/custom-model-entry';
import { escapeMarkup } from '@design-system/foundation/helpers/escape-markup';
import type { FormField } from '@models';

/** A row, or the answers of a form. */
export type FlowRecord = Record<string, unknown>;

/** What the fields of a record are, and the dataset that has them. */
export interface ValueSource {
  fields: FormField[];
  dataset?: string;
  /** Which of them stand where in its rows. */
  appearance?: CustomModel['appearance'];
}

export interface FlowValue {
  /** A text, or a record: one that was selected, read or saved, or the answers of a form. */
  input?: unknown;
  source?: ValueSource;
  /** The form from which the answers come: it opens again when they cannot be saved. */
  form?: { step: string; answers: FlowRecord };
  /** The row with which the form began: what is the same still is not sent. */
  before?: FlowRecord;
  /** The row that the answers become, however often they are sent. */
  rowId?: string;
}

const PLACEHOLDER = '{inputValue}';

export const isRecord = (value: unknown): value is FlowRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const isEmpty = (value: unknown): boolean => value === undefined || value === null || value === '';

/** As people know it: a record by its title. */
export function textOf({ input, source }: FlowValue): string {
  if (!isRecord(input)) return isEmpty(input) ? '' : String(input as string);
  const title = source && customModelTitle(input, { formFields: source.fields, appearance: source.appearance });
  return title || entityDisplayTitle(input, 'records');
}

/** Alerts draw markup, and what was scanned or typed is none. */
export const withInput = (text: string | undefined, value: FlowValue): string =>
  (text ?? '').replace(PLACEHOLDER, () => `<span dir="auto">${escapeMarkup(textOf(value))}</span>`);

/** Conditions that ask for the value; without one they ask for the placeholder itself. */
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

/** The same question: by its name, else by its title and type. */
export const counterpartOf = ({ name, title, type }: FormField, fields: readonly FormField[]): FormField | undefined =>
  fields.find((field) => field.name === name) ?? fields.find((field) => title && field.title === title && field.type === type);

/** Each field keeps what its counterpart holds. */
export function convertEntityToNewModel(
  source: readonly FormField[],
  target: readonly FormField[],
  record: FlowRecord,
): FlowRecord {
  const kept = target.map((field) => [field.name, record[counterpartOf(field, source)?.name ?? '']]);
  return Object.fromEntries(kept.filter(([, value]) => value !== undefined)) as FlowRecord;
}
