/*
 * Shows the repeated field in four forms: a list that can be reordered by dragging, rows of two
 * linked columns, a list of times that is still empty, and linked rows that can only be read.
 */
import { html } from 'lit';
import { FormFieldType } from '@helpers/field-types';
import { examples } from '@design-system/testing/examples';
import './zux-form-multi-input';

/**
 * Used by the editable and the readonly rows. Both columns are linked, so a poster and its place
 * stay together in a row.
 */
const linked = [
  { label: 'Poster', required: true, linkedRow: true },
  { label: 'Place', linkedRow: true },
];

export default examples('zux-form-multi-input', {
  'One field again and again, and rows of two': () => html`
    <div style="display:grid;gap:24px;max-width:560px">
      <zux-form-multi-input
        isSimpleArray
        allowDragAndDrop
        .columns=${[{ label: '' }]}
        .value=${['Apples', 'Pears', 'Plums']}
      ></zux-form-multi-input>
      <zux-form-multi-input
        .columns=${linked}
        .value=${[
          ['Spring', 'Window'],
          ['Coffee', 'Till'],
        ]}
      ></zux-form-multi-input>
      <zux-form-multi-input
        isSimpleArray
        .columns=${[{ label: 'Times', inputComponentTag: 'zux-form-date-time', inputComponentProps: { type: FormFieldType.time } }]}
      ></zux-form-multi-input>
      <zux-form-multi-input readonly .columns=${linked} .value=${[['Spring', 'Window']]}></zux-form-multi-input>
    </div>
  `,
});
