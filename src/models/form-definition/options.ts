/** The options of questions with a choice, and how to recognise renamed ones. */
import { optionText } from '@design-system/foundation/helpers/conditions/choices';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '../form-field';

export { optionText };

/** The possible answers to a feedback. */
const FEEDBACK_LEVELS = [1, 2, 3];

export function optionsOf({ type, opValues, values }: Partial<FormField>): unknown[] {
  if (type === FormFieldType.feedback) return FEEDBACK_LEVELS;
  return opValues?.[0]?.length ? opValues[0] : (values ?? []);
}

/** From the text of an old option to the new option. Options that stayed the same are not included. */
export type RenamedOptions = ReadonlyMap<string, unknown>;

/**
 * Finds renamed options. An option that only moved is still there. One that is gone was renamed to the new option in its
 * place, unless the lists have different lengths: then it was deleted.
 */
export function renamedOptions(before: readonly unknown[], after: readonly unknown[]): RenamedOptions {
  const renamed = new Map<string, unknown>();
  if (before.length !== after.length) return renamed;
  const old = new Set(before.map(optionText));
  const current = new Set(after.map(optionText));
  before.forEach((option, index) => {
    const isGone = !current.has(optionText(option));
    if (isGone && !old.has(optionText(after[index]))) renamed.set(optionText(option), after[index]);
  });
  return renamed;
}
