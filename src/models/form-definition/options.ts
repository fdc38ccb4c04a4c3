/** The options of questions with a choice, and how to recognise renamed ones. */
import { optionText } from '@helpers/conditions/choices';
import { FormFieldType } from '@helpers/field-types';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import type { FormField } from '../form-field';

export { optionText };

/** The possible answers to a feedback. */
const FEEDBACK_LEVELS = [1, 2, 3];

export function optionsOf({ type, opValues, values }: Partial<FormField>): unknown[] {
  if (type === FormFieldType.feedback) return FEEDBACK_LEVELS;
  return opValues?.[0]?.length ? opValues[0] : (values ?? []);
}

/** What the author of a form reads of an option: its text, or the number of a picture without one. */
export function nameOfOption(option: unknown, options: readonly unknown[]): string {
  const text = optionText(option);
  const picture = options.findIndex((each) => (each as { image?: unknown } | null)?.image === text);
  return picture < 0 ? translateStoredText(text) : `${translateKey('IMAGE')} ${picture + 1}`;
}

/** From the text of an old option to the new option. Options that stayed the same are not included. */
export type RenamedOptions = ReadonlyMap<string, unknown>;

/**
 * Finds renamed options. An option that only moved is still there. A missing option was renamed to the new option in its place.
 * That is the one with the same number or, if the length of the list has changed, the one behind the same neighbour. If options
 * were deleted at the same time, `removed` must name them.
 */
export function renamedOptions(
  former: readonly unknown[],
  after: readonly unknown[],
  removed: readonly string[] = [],
): RenamedOptions {
  const before = former.filter((option) => !removed.includes(optionText(option)));
  const added = optionsWithout(before, after);
  return new Map(
    [...optionsWithout(after, before)].flatMap(([place, gone]) => {
      const now = added.get(place) ?? [];
      return now.length === gone.length ? gone.map((option, at) => [optionText(option), now[at]] as const) : [];
    }),
  );
}

/** The options that the other list lacks, by their place. */
function optionsWithout(others: readonly unknown[], options: readonly unknown[]): Map<unknown, unknown[]> {
  const known = new Set(others.map(optionText));
  const found = new Map<unknown, unknown[]>();
  let neighbour: string | undefined;
  options.forEach((option, index) => {
    const place = others.length === options.length ? index : neighbour;
    if (known.has(optionText(option))) neighbour = optionText(option);
    else if (found.has(place)) found.get(place)?.push(option);
    else found.set(place, [option]);
  });
  return found;
}
