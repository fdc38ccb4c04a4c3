/*
 * Shows the frame around real inputs: while a form is filled in, with comments and actions,
 * readonly, and at the login. Each example hands the frame a `field` object as a property, since
 * an attribute could carry only a string, and places the input inside it as slotted content.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@forms/inputs/zux-form-text-area';
import '../../widgets/zux-tooltip';
import { FormFieldType } from '@helpers/field-types';
import './zux-form-input';
import './zux-form-input-container';

/**
 * One column with 24px between the questions, at most 792px wide.
 */
const form = (content: unknown) => html`
  <div style="display:grid;gap:24px;max-width:792px">${content}</div>
`;

/**
 * `min` and `max` are given to both the field and the input, because the frame doesn't hand them
 * on to what is slotted. `invalid` is different: the frame copies it to its fields, so in the
 * third question the input brings only its message. In the example with comments, `name` is what
 * the event `taskClicked` carries.
 */
export default examples('zux-form-input-container', {
  'A form': () =>
    form(html`
      <zux-form-input-container
        .field=${{
          title: 'E-mail of the store',
          description: 'Head office writes to this address when the display is late.',
          required: true,
        }}
        showDescriptionAndTitle
      >
        <zux-form-input type="email" .hasIconPrefix=${false} .value=${'lyon@marigold.example'}></zux-form-input>
      </zux-form-input-container>
      <zux-form-input-container
        .field=${{ type: FormFieldType.number, title: 'Visitors counted in the first hour', min: 0, max: 500 }}
      >
        <zux-form-input type="number" min="0" max="500" .hasIconPrefix=${false} .value=${128}></zux-form-input>
      </zux-form-input-container>
      <zux-form-input-container invalid .field=${{ title: 'Comment', help: 'Head office reads it every evening.' }}>
        <zux-form-input
          invalidMessage="A comment is needed when the display is late."
          placeholder="What should head office know?"
        ></zux-form-input>
      </zux-form-input-container>
    `),
  'With comments, actions and the last change': () =>
    form(html`
      <zux-form-input-container
        showComments
        comments="The second poster is missing."
        .time=${'2026-03-02T09:30'}
        .field=${{
          name: 'poster',
          title: 'Where does the poster hang?',
          allowComments: true,
          allowTask: true,
          helpBeneath: 'Left and right are seen from the street.',
        }}
      >
        <zux-form-input .value=${'Left of the door'}></zux-form-input>
      </zux-form-input-container>
    `),
  // `readonly` is set on the frame and on the input, as the frame doesn't pass it on. The comment
  // appears without `showComments`, since a readonly frame shows any comment that has text.
  Readonly: () =>
    form(html`
      <zux-form-input-container
        readonly
        comments="The second poster is missing."
        .time=${'2026-03-02T09:30'}
        .field=${{ title: 'Where does the poster hang?', description: 'Seen from the street.' }}
      >
        <zux-form-input readonly .value=${'Left of the door'}></zux-form-input>
      </zux-form-input-container>
    `),
  'At the login': () =>
    form(html`
      <zux-form-input-container class="login-screen" .field=${{ title: 'EMAIL' }}>
        <zux-form-input type="email" .hasIconPrefix=${false} .value=${'lyon@marigold.example'}></zux-form-input>
      </zux-form-input-container>
      <zux-form-input-container class="login-screen" .field=${{ title: 'Password', type: FormFieldType.password }}>
        <zux-form-input type="password" .hasIconPrefix=${false} .value=${'in-the-open'}></zux-form-input>
      </zux-form-input-container>
    `),
});
