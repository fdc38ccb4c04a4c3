/**
 * A lesson is edited on a single page, and each question with the tables of its author. Questions that the author does not change are
 * stored as they were, so that opening and saving a lesson changes nothing.
 */
import { deepCopy, isDeepEqual } from '@helpers/objects';
import type { CreatorDraft } from '@forms/creator/creator-draft';
import type { FormDefinition, FormField, FormSlide } from '@models/form-definition/definition';
import { prepareLessonCreatorSlides } from '@models/form-definition/lesson-questions';
import { pageStorageForm } from '@models/form-definition/normal-form';

const NO_PAGE: FormSlide = { title: 'placeholder', items: [] };

/** Puts all questions on one page. Returns a function that must be called with the new draft: it tells the draft how to store them. */
export function openLesson(form: FormDefinition): (draft: CreatorDraft) => void {
  const pages = deepCopy(form.slides ?? []);
  const [page = NO_PAGE] = prepareLessonCreatorSlides(pages) as FormSlide[];
  form.slides = [{ ...page, _id: pages[0]?._id, items: [...page.items] }];
  return (draft) => {
    const known = new Map(pages.flatMap(({ items }) => items).map((field) => [field.name, field]));
    const opened = new Map(fieldsOf(draft.slides).map((field) => [field.name, field]));
    const asBefore = (field: FormField): FormField => {
      const before = known.get(field.name);
      return before && isDeepEqual(field, opened.get(field.name)) ? deepCopy(before) : field;
    };
    draft.asStored = (slides) => {
      const fields = slides.flatMap(({ items }) => items);
      const kept = fields.map(asBefore);
      const isSame = fields.length === known.size && isDeepEqual(kept, [...known.values()]);
      return isSame ? deepCopy(pages) : slides.slice(0, 1).map((slide) => ({ ...slide, items: kept }));
    };
  };
}

const fieldsOf = (slides: FormSlide[]): FormField[] => pageStorageForm(slides).flatMap(({ items }) => items);
