/*
 * Shows the period field empty, with the last three months, with a run of days and read-only, one
 * below the other.
 */
import { html } from 'lit';
import { addToDate } from '@helpers/dates';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { examples } from '@design-system/testing/examples';
import './zux-form-daterange';

const last = { mode: 'dynamic', timescale: 'month', amount: 3, notsliding: true } as const;
/**
 * Both days are worked out when the module loads, so the period ends today; counting both ends, it
 * spans ten days.
 */
const days = { mode: 'calendar', startDate: addToDate(new Date(), 'day', -9), endDate: new Date() } as const;

export default examples('zux-form-daterange', {
  'The last three months, or from one day to another': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <div style="display:grid;gap:16px;max-width:400px">
      <zux-form-daterange></zux-form-daterange>
      <zux-form-daterange .value=${last}></zux-form-daterange>
      <zux-form-daterange .value=${days}></zux-form-daterange>
      <zux-form-daterange readonly .value=${last}></zux-form-daterange>
    </div>
  `,
});
