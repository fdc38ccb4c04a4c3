/** Where a field stands in a form or a course. */
import { isDeepEqual } from '@design-system/foundation/helpers/objects';
import type { FormField } from '../form-field';
import type { FormDefinition, FormSlide } from './definition';

/** -1 where nothing was found. */
export interface FieldPosition {
  slideIndex: number;
  itemIndex: number;
}

export interface PlanFieldPosition extends FieldPosition {
  sectionIndex: number;
  sectionItemIndex: number;
}

/** A course with its lessons, as its editor holds it. */
export interface CourseOutline {
  sections?: { title?: string; items?: FormDefinition[] }[];
}

/**
 * The field with a name or a custom name; without a name the last one of a page that holds `value`, in the member that is
 * called `propertyName` or among its options.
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

export function findPlanFieldPosition(
  { sections = [] }: CourseOutline,
  name?: string | null,
  value?: unknown,
  propertyName?: keyof FormField,
): PlanFieldPosition {
  for (const [sectionIndex, { items = [] }] of sections.entries()) {
    const positions = items.map(({ slides }) => findFieldPosition(slides, name, value, propertyName));
    const sectionItemIndex = positions.findLastIndex(({ itemIndex }) => itemIndex !== -1);
    if (sectionItemIndex !== -1) return { sectionIndex, sectionItemIndex, ...positions[sectionItemIndex] };
  }
  return { sectionIndex: sections.length, sectionItemIndex: -1, slideIndex: -1, itemIndex: -1 };
}
