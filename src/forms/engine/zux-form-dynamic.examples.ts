/*
 * Example forms for `zux-form-dynamic`, built from two sets of pages. The visit is shown once to
 * be filled in and once readonly with answers, and the supplier shows a record. The visit stores
 * an object with a `value` for each answer, which needs the suffix `.value`, whereas the record
 * has plain values and no suffix.
 */
import { html } from 'lit';
import { FormFieldType as T } from '@helpers/field-types';
import { examples } from '@design-system/testing/examples';
import type { FormPage } from './form-options';
import './zux-form-dynamic';

/**
 * The form is put in a positioned box with a fixed height, so that its body has limits within
 * which it can scroll.
 */
const frame = (content: unknown, height = 560) => html`
  <div style="position:relative;height:${height}px;border-radius:8px;overflow:hidden;background:var(--surface)">${content}</div>
`;

/**
 * `missing` depends on `installed` and is asked after `Partly` or `No`. The type `hologram` needs
 * a cast because it is no known field type; it shows how a form draws a question that it does not
 * know.
 */
const visit: FormPage[] = [
  {
    title: 'The window',
    items: [
      {
        name: 'installed',
        type: T.selectbuttons,
        title: 'Is the window display installed?',
        values: ['Yes', 'Partly', 'No'],
        required: true,
      },
      {
        name: 'missing',
        type: T.textarea,
        title: 'What is still missing?',
        placeholder: 'What should head office know?',
        required: true,
        condition: [{ type: 'field', field: { name: 'installed' }, operator: 'in', values: ['Partly', 'No'] }],
      },
      { name: 'visitors', type: T.number, title: 'Visitors counted in the first hour', min: 0 },
      { name: 'contact', type: T.email, title: 'Who can we ask?', description: 'Their address at work.' },
    ],
  },
  {
    title: 'In the store',
    items: [
      { name: 'comment', type: T.textarea, title: 'Comment', allowComments: true },
      { name: 'future', type: 'hologram' as T, title: 'A question of tomorrow' },
    ],
  },
];
const supplier: FormPage[] = [
  {
    items: [
      { name: 'name', type: T.text, title: 'Name', required: true },
      { name: 'email', type: T.email, title: 'E-mail', required: true },
      { name: 'phone', type: T.tel, title: 'Phone' },
      { name: 'deliveries', type: T.textarea, title: 'Deliveries' },
    ],
  },
];
/**
 * A function, so that each drawing gets a new object: the form writes answers into the record it
 * is given. `Partly` meets the condition of `missing`, so that answer is visible too.
 */
const answers = () => ({ installed: { value: 'Partly' }, missing: { value: 'The price cards' }, visitors: { value: 128 } });

export default examples('zux-form-dynamic', {
  'The answers of a mission': () =>
    frame(html`
      <zux-form-dynamic
        formType="mission"
        suffix=".value"
        showSave
        .slides=${visit}
        .data=${{}}
        .showRecap=${false}
      ></zux-form-dynamic>
    `),
  'A record': () =>
    frame(
      html`
        <zux-form-dynamic .slides=${supplier} .data=${{ name: 'Miellerie du Vercors' }} .showRecap=${false}></zux-form-dynamic>
      `,
      320,
    ),
  'What was answered': () => html`
    <zux-form-dynamic
      forceReadonly
      suffix=".value"
      .scrollable=${false}
      .slides=${visit}
      .data=${answers()}
      .showRecap=${false}
    ></zux-form-dynamic>
  `,
});
