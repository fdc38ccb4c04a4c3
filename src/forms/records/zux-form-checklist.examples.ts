/*
 * Shows the checklist twice with the same answer, once to edit and once to read.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-checklist';
import type { ChecklistValue } from './zux-form-checklist';

/**
 * Covers the three marks and an action without one. The repeated action is in both lists with the
 * same text, which is what links them.
 */
const value: ChecklistValue = {
  currentTasks: ['Move the scales', 'Ask for a second till'],
  previousTasks: [
    { text: 'Paint the door', status: 'validated' },
    { text: 'Repair the poster frame', status: 'rejected' },
    { text: 'Ask for a second till', status: 'repeated' },
    { text: 'Count the baskets' },
  ],
};

export default examples('zux-form-checklist', {
  'What was agreed, and what comes next': () => html`
    <div style="display:grid;gap:24px;max-width:560px">
      <zux-form-checklist .value=${value}></zux-form-checklist>
      <zux-form-checklist readonly .value=${value}></zux-form-checklist>
    </div>
  `,
});
