/** Finds the place of a field in a form. */
import { isDeepEqual } from '@helpers/objects';
import type { FormField } from '../form-field';
import type { FormSlide } from './definition';

/** Both numbers are -1 when nothing was found. */
export interface FieldPosition {
  slideIndex: number;
  itemIndex: number;
}

/**
 * The place of the field with this name or custom name. Without a name, the last field on a page that has `value` in the
 * property `propertyName`, or among its options.
 */
export function findFieldPosition(
  slides: readonly FormSlide[] | null | undefined,
  name?: string | null,
  value?: unknown,
  propertyName?: keyof FormField,
  customName?: string | null,
): FieldPosition {
  const isNamed = (field: FormField) => field.name === name || (!!customName && field.customName === customName);
  const holdsValue = (field: FormField) =>
    (!!propertyName && isDeepEqual(field[propertyName], value)) || !!(field.values as unknown[] | null)?.includes(value);
  const pages = slides ?? [];
  for (const [slideIndex, { items }] of pages.entries()) {
    const itemIndex = name || customName ? (items ?? []).findIndex(isNamed) : lastIndex(items, value, holdsValue);
    if (itemIndex !== -1) return { slideIndex, itemIndex };
  }
  return { slideIndex: pages.length - 1, itemIndex: -1 };
}

const lastIndex = (items: FormField[] | undefined, value: unknown, matches: (field: FormField) => boolean): number =>
  value === undefined ? -1 : (items ?? []).findLastIndex(matches);
