import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { CreatorDraft } from '@forms/creator/creator-draft';
import type { FormDefinition, FormField } from '@models/form-definition/definition';
import { FieldCategory } from '@models/shared/field-catalogue';
import { editorOf, followSettings } from './field-settings';

const T = FormFieldType;
const PICTURE = 'https://media.example/shelf.jpg';

function edit(field: Partial<FormField>, changes: Partial<FormField>): FormField {
  const items = [{ name: 'field', title: 'Field', category: FieldCategory.select, ...field }];
  const draft = new CreatorDraft({ slides: [{ items }] } as unknown as FormDefinition);
  const [edited] = draft.slides[0].items;
  const editor = editorOf(edited);
  Object.assign(edited, changes);
  followSettings(draft, editor, true);
  return edited;
}

it('shows the pictures that an author has chosen, also as choices', () => {
  expect(edit({ type: T.image }, { imagesCarousel: [PICTURE] }).image).toEqual({ _downloadURL: PICTURE });
  const known = { text: 'Full', image: PICTURE };
  const cells = [[{ text: 'Full', file: PICTURE }, { text: 'Empty', file: PICTURE }, { text: '' }]];
  const choice = edit({ type: T.selectimage, values: [known] as never }, { complexSelectImageValues: cells });
  expect(choice.values).toEqual([known, { text: 'Empty', image: PICTURE }]);
});

it('gives a field of another type its icon, and one answer or several', () => {
  const field = { type: T.select, icon: 'single-choice', values: ['Yes'], multiple: false };
  expect(edit(field, { type: T.selectbuttonsmulti })).toMatchObject({ icon: 'buttons-single-choice', multiple: true });
});
