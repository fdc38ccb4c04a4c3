/*
 * Shows the table field with rows to edit, without rows, and read-only. The read-only table gets
 * no model, so its columns are named after the keys of the first row.
 */
import { html } from 'lit';
import { FormFieldType } from '@helpers/field-types';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { examples } from '@design-system/testing/examples';
import './zux-form-table';

/**
 * The keys match the field names of the model below; `_id` begins with an underscore and therefore
 * never becomes a column.
 */
const rows = [
  { _id: 'till', title: 'Till 1', serial: 'K-20418', bought: '2024-05-02' },
  { _id: 'scales', title: 'Scales', serial: 'W-00731', bought: '2025-01-12' },
];
const model = {
  formFields: [
    { name: 'title', title: 'Device', type: FormFieldType.text, required: true },
    { name: 'serial', title: 'Serial number', type: FormFieldType.text },
    { name: 'bought', title: 'Bought on', type: FormFieldType.date },
  ],
};

export default examples('zux-form-table', {
  'Rows to change, none yet, and to read': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <div style="display:grid;gap:24px;max-width:640px">
      <zux-form-table .model=${model} .value=${rows}></zux-form-table>
      <zux-form-table .model=${model}></zux-form-table>
      <zux-form-table readonly .value=${rows}></zux-form-table>
    </div>
  `,
});
