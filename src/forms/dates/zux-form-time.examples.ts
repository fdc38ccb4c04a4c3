/*
 * Shows the time field with its confirm button, as it looks beside a calendar, and with a step of
 * 60 minutes. In the last example the value 16:05 appears as 16:00.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-time';

const card = 'max-width:20rem;padding:16px;border-radius:8px;background:var(--surface);box-shadow:var(--card-shadow)';

export default examples('zux-form-time', {
  'By itself': () => html`
    <zux-form-time style=${card} .value=${'2026-03-02T09:30'}></zux-form-time>
  `,
  'Beside a calendar': () => html`
    <zux-form-time style=${card} type="datetime" .value=${'2026-03-02T16:05'}></zux-form-time>
  `,
  'Whole hours': () => html`
    <zux-form-time style=${card} type="datetime" .step=${60} .value=${'2026-03-02T16:05'}></zux-form-time>
  `,
});
