/** The options of choices, and which of them was renamed to which. */
import { optionText } from '@design-system/foundation/helpers/conditions/choices';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '../form-field';

export { optionText };

/** What a feedback can be answered with. */
const FEEDBACK_LEVELS = [1, 2, 3];

export function optionsOf({ type, opValues, values }: Partial<FormField>): unknown[] {
  if (type === FormFieldType.feedback) return FEEDBACK_LEVELS;
  return opValues?.[0]?.length ? opValues[0] : (values ?? []);
}

/** New options by the texts of the old ones; those that stayed are not in it. */
export type RenamedOptions = ReadonlyMap<string, unknown>;

/**
 * What became of each option that is gone. An option may move and stays itself; one that is gone was renamed to the new one
 * in its place, unless the lists differ in length: then it was deleted.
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
