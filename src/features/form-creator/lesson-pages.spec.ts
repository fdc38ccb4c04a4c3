/*
 * Takes a lesson through `openLesson`, a `CreatorDraft` and `storageForm`, and compares the result
 * with the stored form.
 */
import { deepCopy } from '@helpers/objects';
import { questionSamples } from '@design-system/testing/question-samples';
import { CreatorDraft } from '@forms/creator/creator-draft';
import type { FormDefinition } from '@models/form-definition/definition';
import { storageForm } from './definition-store';
import { editorOf, followSettings } from './field-settings';
import { openLesson } from './lesson-pages';

/**
 * Each sample gets its own page and a unique name, such as `p1` with `f1`, because `openLesson`
 * finds the stored questions by name.
 */
const stored: FormDefinition = {
  type: 'lesson',
  slides: questionSamples.map(({ field }, at) => ({ _id: `p${at}`, title: '', items: [{ ...deepCopy(field), name: `f${at}` }] })),
};
/**
 * The form is prepared before the draft is made, in the same order as on the page.
 */
const opened = (): CreatorDraft => {
  const form = deepCopy(stored);
  const follow = openLesson(form);
  const draft = new CreatorDraft(form);
  follow(draft);
  return draft;
};

it('A lesson that was opened, also each of its questions, is stored as it was', () => {
  const draft = opened();
  expect(draft.slides).toHaveLength(1);
  expect(draft.page?.items).toHaveLength(questionSamples.length);
  expect(storageForm(draft).slides).toEqual(stored.slides);
});

it('Of a changed lesson only the changed question differs', () => {
  const draft = opened();
  const field = draft.page!.items[1];
  const editor = editorOf(field);
  field.title = 'Another question?';
  // With true the field keeps its name `f1` despite the new title.
  followSettings(draft, editor, true);
  const { slides = [] } = storageForm(draft);
  const fields = slides.flatMap(({ items }) => items);
  const before = stored.slides!.flatMap(({ items }) => items);
  expect(fields[1]).toMatchObject({ title: 'Another question?', type: before[1].type });
  expect(fields.filter((_, at) => at !== 1)).toEqual(before.filter((_, at) => at !== 1));
});
