/** Removes fields from a form that the page around it fills in itself. */
import { deepCopy } from '@helpers/objects';
import type { FormSlide } from './definition';

type Pages = readonly FormSlide[] | null | undefined;

export const hideOwnerAndTextFields = (pages: Pages): FormSlide[] =>
  hideFields(pages, ['ownerDisplayName', 'text', 'title', 'user']);

export const hideTodoTaskFormFields = (pages: Pages): FormSlide[] =>
  hideFields(pages, ['allowLibrary', 'finished', 'hasphoto', 'isphotorequired', 'text']);

/**
 * The fields stay in their pages and only get the mark `forceHidden`, so positions don't shift.
 * The marks go on a deep copy, which leaves the caller's pages unchanged. Null or undefined pages
 * give an empty list.
 */
function hideFields(pages: Pages, names: readonly string[]): FormSlide[] {
  const copy = deepCopy([...(pages ?? [])]);
  for (const field of copy.flatMap(({ items }) => items ?? [])) {
    if (names.includes(field.name)) field.forceHidden = true;
  }
  return copy;
}
