/*
 * Opens the form creator on a draft of 300 questions and adds text fields to it. The works `form`
 * and `answer` are borrowed from the page for filling in forms, so that one page can measure both
 * sides. `add` changes the draft that the last `open` has made, so `open` must run first.
 */
import { registerElements } from '@design-system/element-registry';
import { FormFieldType } from '@helpers/field-types';
import { CreatorDraft } from '@forms/creator/creator-draft';
import '@forms/creator/zux-form-creator';
import { fieldCategoryOrder, tolvarinFieldCatalogue } from '@models/shared/field-catalogue';
import type { FormDefinition } from '@models/form-definition/definition';
import { works as formWorks } from './forms.page';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const { text, number, selectbuttons, email } = FormFieldType;
/**
 * The order matters: the choice has to stand right before the number, because the conditions below
 * refer to the question before.
 */
const TYPES = [text, selectbuttons, number, email];
const FIELDS = 300;

registerElements({});
const root = document.querySelector<HTMLElement>('app-root')!;
let draft: CreatorDraft;

/**
 * Builds new objects at each call, so changes to one draft cannot reach the next. Question `q6` is
 * a number (6 % 4 is 2) and depends on the answer "Yes" to the choice `q5`. This gives 75
 * conditions.
 */
const form = (): FormDefinition => ({
  _id: 'form',
  title: 'Visit',
  type: 'mission',
  slides: [
    {
      title: 'Visit',
      items: Array.from({ length: FIELDS }, (_, index) => ({
        name: `q${index}`,
        title: `Question ${index}`,
        type: TYPES[index % 4],
        values: ['Yes', 'Partly', 'No'],
        // The question is shown only for some answers to the choice before it.
        ...(index % 4 === 2 && {
          condition: [
            {
              _id: `c${index}`,
              type: 'field',
              operator: 'in',
              values: ['Yes'],
              field: { name: `q${index - 1}`, type: selectbuttons },
            },
          ],
        }),
      })),
    },
  ],
});

export const works: Works = {
  form: formWorks['whole']!,
  answer: formWorks['change']!,
  async open() {
    draft = new CreatorDraft(form());
    const creator = Object.assign(document.createElement('zux-form-creator'), {
      draft,
      categories: fieldCategoryOrder,
      formFields: tolvarinFieldCatalogue,
    });
    root.className = '';
    root.replaceChildren(creator);
    await nextFrame();
    // The creator may need more than one frame, so the work ends only when the container stands in
    // its shadow root.
    while (!creator.shadowRoot?.querySelector('.sortable-container')) await nextFrame();
  },
  async add() {
    draft.addField(
      tolvarinFieldCatalogue.find(({ type }) => type === text)!,
      1,
    );
    await nextFrame();
  },
};
