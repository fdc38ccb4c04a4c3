/** Passes things from the application on to single inputs: uploads, results of recognition, loaded data, and values. */
import { setInputValue } from '@design-system/foundation/fields/form-input-helpers';
import { type StoredNotes, storedNotes } from '@helpers/stored-notes';
import type { FieldComponent } from '@design-system/foundation/fields/field-component';
import { FormFieldType } from '@helpers/field-types';
import { deepCopy, getAtPath } from '@helpers/objects';
import { type ReceivingInput, elementOf } from './field-elements';
import type { FormQuestion } from './form-options';
import type { ZuxFormDynamic } from './zux-form-dynamic';

/** The question before another one, with its answer. */
export interface PreviousFieldInfo {
  field?: FormQuestion;
  value?: unknown;
  extra?: object;
}

/** Calls a method of a field's input. Nothing happens when the field's page has not been drawn. */
export async function callInput(form: ZuxFormDynamic, field: FormQuestion, method: string, ...args: unknown[]): Promise<void> {
  const input = (await form.drawField(field)) as ReceivingInput | undefined;
  await input?.[method]?.(...args);
}

export async function giveFetchedData(
  form: ZuxFormDynamic,
  field: FormQuestion,
  data: object | null,
  options: object = {},
): Promise<void> {
  const input = (await form.drawField(field)) as ReceivingInput | undefined;
  if (input) await elementOf(field).receive?.(input, data ?? undefined, options, field);
}

/** Sets a value as if the user had entered it. */
export async function enterValue(form: ZuxFormDynamic, name: string, value: unknown, isAlternative: boolean): Promise<void> {
  const field = form.answers.find(name);
  const input = field && ((await form.drawField(field)) as (FieldComponent & ReceivingInput) | undefined);
  if (!input) return;
  if (input['updateValidation']) await input['updateValidation'](value);
  else await setInputValue(value, input, isAlternative);
}

export function findPreviousField(form: ZuxFormDynamic, name: string): PreviousFieldInfo {
  const pages = (form.slides ?? []).map(({ items }) => items[items.findLastIndex((field) => field.name === name) - 1]);
  const field = pages.findLast((before) => before !== undefined);
  if (!field) return {};
  const answer = getAtPath(form.currentData, field.name) as (StoredNotes & { extraData?: unknown }) | undefined;
  const info = { field: deepCopy(field), value: form.answers.valueOf(field) };
  const isPhoto = field.type === FormFieldType.photo || field.type === FormFieldType.multiphotos;
  if (!isPhoto) return info;
  const isSingle = field.type === FormFieldType.photo && !field.multiple;
  return {
    ...info,
    extra: isSingle ? storedNotes(answer) : { extraData: answer?.extraData },
  };
}
