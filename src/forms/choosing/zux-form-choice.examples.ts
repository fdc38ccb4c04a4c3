/*
 * Shows the choice field in its different looks and states, with sample questions. An example
 * calls `ask` for each question, which puts a choice field into an input container, and hands the
 * result to `form`, which lays the questions out below a modal controller. The examples are
 * functions, so their templates are built when they are called. Pictures and store names are
 * generated here, so the page needs no image files and no data from elsewhere.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/fields/zux-form-input-container';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { FormFieldType } from '@helpers/field-types';
import './zux-form-choice';
import type { ZuxFormChoice } from './zux-form-choice';

/**
 * Builds the picture as a data address. Encoding is needed because the colours contain "#", which
 * would otherwise end the data and begin a fragment. The "#.png" at the end is such a fragment: it
 * makes the address end like that of an image file and leaves the SVG itself unchanged.
 */
const picture = (color: string): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="400"><rect width="100%" height="100%" fill="${color}"/><circle cx="200" cy="170" r="90" fill="#fff8"/><rect x="60" y="280" width="280" height="40" rx="8" fill="#fff8"/></svg>`,
  )}#.png`;
/**
 * The examples use an entry's `text` as the value of the field, but pass the whole entry in
 * `answer`. Changing a caption here therefore changes the value as well, since both are read from
 * this list.
 */
const PICTURES = [
  { text: 'Baskets at the front', image: picture('#7577ff') },
  { text: 'Baskets at the back', image: picture('#fcae49') },
  { text: 'No baskets, the table stays free', image: picture('#3aa76d') },
];
/**
 * `STORES` counts with a fixed 10, so this list has to keep ten names: with fewer, some stores
 * would be called "undefined".
 */
const CITIES = ['Aix-en-Provence', 'Albi', 'Annecy', 'Antibes', 'Bayonne', 'Bordeaux', 'Chambéry', 'Grenoble', 'Lyon', 'Nîmes'];
/**
 * The city changes with every entry and the number after every ten: index 0 is "Aix-en-Provence
 * 1", index 10 "Aix-en-Provence 2". "Lyon 42", the value in the example below, is index 418: 418 %
 * 10 = 8 is Lyon, and 41 + 1 = 42.
 */
const STORES = Array.from({ length: 1000 }, (_, index) => `${CITIES[index % 10]} ${Math.floor(index / 10) + 1}`);

/**
 * Splits one set of properties between two elements: the container gets the title, description,
 * `required` and `readonly`, the field nearly everything else, with `required` and `readonly`
 * going to both. Properties that are left out become false for the `?` attributes, and "radio" or
 * an empty list where a default is given; `value` and `sentence` stay undefined. A property that
 * is not listed here has no effect in an example, even though the type allows it.
 */
const ask = (title: string, props: Partial<ZuxFormChoice>, description?: string) => html`
  <zux-form-input-container
    showDescriptionAndTitle
    ?readonly=${props.readonly}
    .field=${{ title, description, required: props.required, type: props.multiple ? FormFieldType.selectmulti : undefined }}
  >
    <zux-form-choice
      .type=${props.type ?? 'radio'}
      .values=${props.values ?? []}
      .value=${props.value}
      ?multiple=${props.multiple}
      ?readonly=${props.readonly}
      ?disabled=${props.disabled}
      ?required=${props.required}
      ?invalid=${props.invalid}
      ?allowOther=${props.allowOther}
      .answer=${props.answer ?? []}
      .sentence=${props.sentence}
      .valuesColor=${props.valuesColor ?? []}
    ></zux-form-choice>
  </zux-form-input-container>
`;
/**
 * Takes one question or an array of them, as lit renders both. The modal controller is included
 * for fields that open a dialog.
 */
const form = (content: unknown) => html`
  <zux-ion-modal-controller></zux-ion-modal-controller>
  <div style="display:grid;gap:24px;max-width:792px">${content}</div>
`;

export default examples('zux-form-choice', {
  // Plain strings are their own value, whereas records are known by `_id`: "bad" chooses "Not
  // good", and the keys in `valuesColor` are ids, too. The last question has no value and is set
  // to `invalid` by hand, to show that state without a check.
  Buttons: () =>
    form([
      ask('Is the window display installed?', { type: 'buttons', values: ['Yes', 'No', 'Partly'], value: 'Yes', required: true }),
      ask('What is up already?', {
        type: 'buttons',
        multiple: true,
        values: ['Garland', 'Plinths', 'Price cards', 'Stickers', 'Lights'],
        value: ['Garland', 'Plinths'],
      }),
      ask('How does the aisle look?', {
        type: 'buttons',
        values: [
          { _id: 'good', title: 'Good', icon: 'like' },
          { _id: 'bad', title: 'Not good', icon: 'dislike' },
        ],
        value: 'bad',
        valuesColor: [
          { key: 'good', value: 'success' },
          { key: 'bad', value: 'danger' },
        ],
      }),
      ask('Is the till staffed?', { type: 'buttons', values: ['Yes', 'No'], required: true, invalid: true }),
    ]),
  'A list, of one and of several': () =>
    form([
      ask('Where does the poster hang?', {
        values: ['Left of the door', 'Right of the door', 'Behind the till, where only those who pay can see it'],
        value: 'Right of the door',
        allowOther: true,
      }),
      ask('Which baskets are empty?', { multiple: true, values: ['Apples', 'Pears', 'Plums'], value: ['Pears'] }),
    ]),
  'An answer of one’s own': () =>
    form(ask('Who opened the store?', { values: ['Margaux', 'Hugo'], allowOther: true, value: 'Somebody from Grenoble' })),
  'A thousand stores': () => form(ask('Which store lends you the ladder?', { values: STORES, value: 'Lyon 42' })),
  // These cards have neither an `_id` nor a `value`, so the title stands for the card, as in "Two
  // columns". The second question leaves the value out and shows cards of which none is chosen.
  Cards: () =>
    form([
      ask('How should the report look?', {
        type: 'card',
        values: [
          { title: 'Two columns', description: 'Short answers side by side', icon: 'grid-view' },
          { title: 'One column', description: 'Everything below one another', icon: 'list' },
        ],
        value: 'Two columns',
      }),
      ask('How was the day?', {
        type: 'card',
        values: [
          { title: 'Quiet', emoji: '🌤️' },
          { title: 'Busy', emoji: '🔥' },
          { title: 'Wild', emoji: '🌪️' },
        ],
      }),
    ]),
  Pictures: () => form(ask('Which table is built as planned?', { type: 'image', values: PICTURES, value: PICTURES[1].text })),
  'A conversation': () =>
    form(
      ask('', {
        type: 'chat',
        sentence: 'This honey is dearer than the one in the supermarket. Why?',
        values: ['It is better.', 'It comes from three villages near here. Would you like to taste it?', 'I do not know.'],
        value: 'It is better.',
      }),
    ),
  'To be read, and with what is correct': () =>
    form([
      ask('Is the window display installed?', { type: 'buttons', readonly: true, values: ['Yes', 'No'], value: 'Yes' }),
      ask('Which fruits are in season?', {
        readonly: true,
        multiple: true,
        values: ['Plums', 'Kiwis'],
        value: ['Plums', 'Kiwis'],
        answer: ['Plums'],
      }),
      ask('Which table is built as planned?', {
        readonly: true,
        type: 'image',
        values: PICTURES,
        value: PICTURES[1].text,
        answer: [PICTURES[1]],
      }),
    ]),
});
