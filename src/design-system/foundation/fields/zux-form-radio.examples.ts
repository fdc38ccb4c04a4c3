/*
 * Shows the radio field as a row of plain texts, as a column with labels of its own, and disabled,
 * readonly and invalid. In the column, the slots "0" to "2" match the positions of the options.
 * The second label holds a number input, so the import of that element is needed besides the one
 * of the radio field.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-input';
import './zux-form-radio';

export default examples('zux-form-radio', {
  'In a row': () => html`
    <zux-form-radio .options=${['All of these', 'One of these', 'None of these']} .value=${'One of these'}></zux-form-radio>
  `,
  'With labels of its own': () => html`
    <zux-form-radio flow="column" .options=${['never', 'count', 'date']} .value=${'count'}>
      <span slot="0">Never ends</span>
      <span slot="1" style="display:flex;align-items:center;gap:8px">
        Ends after
        <zux-form-input
          type="number"
          size="medium"
          .hasIconPrefix=${false}
          .value=${5}
          style="width:80px"
          aria-label="Times"
        ></zux-form-input>
        times
      </span>
      <span slot="2">Ends on a date</span>
    </zux-form-radio>
  `,
  'Disabled, readonly and wrong': () => html`
    <zux-form-radio disabled .options=${['Yes', 'No']} .value=${'Yes'}></zux-form-radio>
    <zux-form-radio readonly .options=${['Yes', 'No']} .value=${'Yes'}></zux-form-radio>
    <zux-form-radio required invalid .options=${['Yes', 'No']}></zux-form-radio>
  `,
});
