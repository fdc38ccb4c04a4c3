/*
 * Sets up the form creator with sample data, so that it can be looked at and tried out by itself.
 * Each example builds a form definition, wraps it in a CreatorDraft and hands that to one shared
 * template. One form is filled with pages, questions and conditions, while the other has just a
 * title and a type.
 */
import { html } from 'lit';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { FormFieldType } from '@helpers/field-types';
import { examples } from '@design-system/testing/examples';
import type { FormDefinition } from '@models/form-definition/definition';
import { fieldCategoryOrder, tolvarinFieldCatalogue } from '@models/shared/field-catalogue';
import { CreatorDraft } from './creator-draft';
import './zux-form-creator';

const T = FormFieldType;
/**
 * Builds a condition on the question with the given name, which lists the answers "Partly" and
 * "No" but not "Yes". The form uses it both for questions and for a whole page.
 */
const partly = (name: string) => ({
  _id: 'partly',
  type: 'field',
  operator: 'in',
  values: ['Partly', 'No'],
  field: { name, title: 'Is the window display installed?', type: T.selectbuttons },
});

/**
 * A function rather than a constant, so every call gives new objects and no two drafts share one
 * definition.
 */
const form = (): FormDefinition => ({
  title: 'Summer window display',
  type: 'mission',
  slides: [
    {
      title: 'The window',
      items: [
        {
          name: 'installed',
          title: 'Is the window display installed?',
          type: T.selectbuttons,
          values: ['Yes', 'Partly', 'No'],
          required: true,
        },
        {
          name: 'missing',
          title: 'What is missing?',
          type: T.select,
          values: ['Posters', 'Lights'],
          condition: [partly('installed')],
        },
        { name: 'photos', title: 'Photos of the window', type: T.multiphotos, required: true },
        { name: 'visitors', title: 'Visitors counted in the first hour', type: T.number },
        { name: 'comment', title: 'Comment', type: T.text },
      ],
    },
    {
      title: 'In the store',
      condition: [partly('installed')],
      items: [
        { name: 'shelf', title: 'The shelf behind the till', type: T.photo },
        { name: 'stars', title: 'How does it look?', type: T.starrating },
        { name: 'why', title: 'Why is it missing?', type: T.text, condition: [partly('installed')] },
      ],
    },
    { title: 'Your team', items: [{ name: 'who', title: 'Who did it?', type: T.user }] },
  ],
});

/**
 * The modal controller is placed beside the creator, and the wrapper gives it a fixed height to
 * fill.
 */
const creator = (draft: CreatorDraft) => html`
  <zux-ion-modal-controller></zux-ion-modal-controller>
  <div style="height:54rem">
    <zux-form-creator
      .draft=${draft}
      .categories=${fieldCategoryOrder}
      .formFields=${tolvarinFieldCatalogue}
      canSave
    ></zux-form-creator>
  </div>
`;

/**
 * The second form has no slides at all, which shows how the creator starts from nothing.
 */
export default examples('zux-form-creator', {
  'A form with conditions': () => creator(new CreatorDraft(form())),
  'A new form': () => creator(new CreatorDraft({ title: 'New', type: 'mission' })),
});
