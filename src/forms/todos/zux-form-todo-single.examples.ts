/*
 * Shows the task element with the same three sample tasks, once to be worked on and once read
 * only. Sharing the array works because the element copies the tasks before it changes them.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-todo-single';

/**
 * The second task has no finished entry, so the element starts it as undecided.
 */
const tasks = [
  { text: { value: 'Paint the door' }, finished: { value: true }, hasphoto: { value: true } },
  {
    text: { value: 'Call the electrician' },
    description: { value: 'He knows the store.' },
    duedate: { value: '2030-01-01T18:00' },
  },
  { text: { value: 'Order lamps' }, finished: { value: false }, userComments: 'They are sold out.' },
];

export default examples('zux-form-todo-single', {
  'To be done': () => html`
    <zux-form-todo-single .values=${tasks}></zux-form-todo-single>
  `,
  'Read only': () => html`
    <zux-form-todo-single .values=${tasks} readonly></zux-form-todo-single>
  `,
});
