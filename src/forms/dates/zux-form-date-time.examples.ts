/*
 * Shows the date field in its variants, grouped by kind of value, by limits and by state. Each
 * group is a function that draws its fields in a shared grid, with dates counted from the present.
 */
import { html } from 'lit';
import { addToDate } from '@helpers/dates';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { examples } from '@design-system/testing/examples';
import './zux-form-date-time';

/**
 * Negative numbers reach into the past: the range from -3 to 12 spans today, as do the bounds from
 * -2 to 20.
 */
const inDays = (days: number) => addToDate(new Date(), 'day', days);
const row = (content: unknown) => html`
  <div style="display:grid;grid-template-columns:repeat(auto-fit,minmax(16rem,1fr));gap:16px;align-items:start">${content}</div>
`;

/**
 * The first group also holds the modal controller. In the second, 48 hours make an empty field's
 * picker open two days ahead.
 */
export default examples('zux-form-date-time', {
  'A date, with its time, a time, a range': () =>
    row(html`
      <zux-ion-modal-controller hidden></zux-ion-modal-controller>
      <zux-form-date-time placeholder="Date"></zux-form-date-time>
      <zux-form-date-time type="datetime-local" .value=${inDays(2)}></zux-form-date-time>
      <zux-form-date-time type="time" .step=${15} .value=${'2026-03-02T09:30'}></zux-form-date-time>
      <zux-form-date-time isRange .value=${[inDays(-3), inDays(12)]}></zux-form-date-time>
    `),
  'Within bounds, or planned from now on': () =>
    row(html`
      <zux-form-date-time .minDate=${inDays(-2)} .maxDate=${inDays(20)} placeholder="Date"></zux-form-date-time>
      <zux-form-date-time isSchedule .selectedMinHours=${48} placeholder="Date"></zux-form-date-time>
    `),
  'Missing, disabled and readonly': () =>
    row(html`
      <zux-form-date-time required invalid placeholder="Date"></zux-form-date-time>
      <zux-form-date-time disabled .value=${inDays(1)}></zux-form-date-time>
      <zux-form-date-time readonly type="datetime-local" .value=${inDays(1)}></zux-form-date-time>
    `),
});
