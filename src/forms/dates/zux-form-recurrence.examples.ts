/*
 * Shows the recurrence field, its preview and the delay field with ready values, one example for
 * each situation. The two recurrence values are built once when the module loads and share one
 * start date, two days after loading. The first example also puts a modal controller on the page,
 * ahead of the fields.
 */
import { html } from 'lit';
import { addToDate } from '@helpers/dates';
import type { RecurrenceValue } from '@helpers/recurrence';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { examples } from '@design-system/testing/examples';
import './zux-form-recurrence';
import './zux-form-recurrence-delay';
import './zux-form-recurrence-preview';

/**
 * The start is counted from the present day, so it still lies ahead whenever the examples are
 * opened.
 */
const schedule = { start: { date: addToDate(new Date(), 'day', 2) }, end: { mode: 'DYNAMIC' } };
/**
 * Keeps the shared start but replaces the whole end, so this schedule stops by count where the
 * shared one has the mode DYNAMIC.
 */
const weekly: RecurrenceValue = {
  options: { frequency: 'ZUVEXAWEEK', interval: 2, byhour: [9, 14], weekOptions: { byweekday: ['MONDAY', 'FRIDAY'] } },
  schedule: { ...schedule, end: { mode: 'FIXEDBYCOUNT', count: 8 } },
};
/**
 * The month options name a position and a weekday instead of a day number, so the date differs
 * from month to month.
 */
const lastFriday: RecurrenceValue = {
  options: {
    frequency: 'MONTH',
    interval: 1,
    byhour: [9],
    monthOptions: { mode: 'WEEKDAY', byweekday: { week: 'ZUVEXALAST', weekday: 'FRIDAY' } },
  },
  schedule,
};

export default examples('zux-form-recurrence', {
  'A new schedule, and one for two weeks': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <div style="display:grid;gap:16px;max-width:640px">
      <zux-form-recurrence></zux-form-recurrence>
      <zux-form-recurrence .value=${weekly}></zux-form-recurrence>
    </div>
  `,
  'The last Friday of each month, and its dates': () => html`
    <div style="display:grid;gap:16px;max-width:640px">
      <zux-form-recurrence .value=${lastFriday}></zux-form-recurrence>
      <zux-form-recurrence-preview style="height:640px" .value=${lastFriday}></zux-form-recurrence-preview>
    </div>
  `,
  'A delay': () => html`
    <div style="display:grid;gap:16px;max-width:320px">
      <zux-form-recurrence-delay .value=${48}></zux-form-recurrence-delay>
      <zux-form-recurrence-delay readonly .value=${36}></zux-form-recurrence-delay>
    </div>
  `,
});
