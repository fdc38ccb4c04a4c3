/*
 * Shows the task field in three states: empty and editable, filled and editable, and read-only.
 * Fields that are not fixed emit fetchCustomData once loaded, and the div around them answers by
 * handing over the form pages, without which the dialog for a task does not open.
 */
import { html } from 'lit';
import { FormFieldType } from '@helpers/field-types';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { examples } from '@design-system/testing/examples';
import './zux-form-task';
import type { TaskRecord, ZuxFormTask } from './zux-form-task';

/**
 * One open task with a person and a date, and one done task with a text only, so that rows with
 * missing entries are shown too.
 */
const tasks: TaskRecord[] = [
  {
    text: { value: 'Call the electrician about the sign above the door' },
    user: { value: { _id: 'ida', firstName: 'Ida', lastName: 'Brun' } },
    duedate: { value: '2026-03-05T12:00' },
  },
  { text: { value: 'Order twenty labels' }, finished: { value: true } },
];
const slides = [
  { title: 'Task', items: [{ name: 'text', title: 'What is to be done?', type: FormFieldType.text, required: true }] },
];
const serve = (event: Event) => void (event.target as ZuxFormTask).setSlides(slides);

export default examples('zux-form-task', {
  'Tasks of a question, to change and to read': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <div style="display:grid;gap:24px;max-width:560px" @fetchCustomData=${serve}>
      <zux-form-task type="task"></zux-form-task>
      <zux-form-task type="task" .value=${tasks}></zux-form-task>
      <zux-form-task readonly .value=${tasks}></zux-form-task>
    </div>
  `,
});
