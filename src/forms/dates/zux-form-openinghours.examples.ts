/*
 * Shows the opening hours field to edit and to read, and then the field for free times, all with
 * the same week; the last one also gets five moments of tomorrow.
 */
import { html } from 'lit';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { examples } from '@design-system/testing/examples';
import type { OpeningHours } from './opening-hours';
import './zux-form-openinghours';
import './zux-form-timeslots';

const period = (from: string, to: string) => ({ from, to });
const morning = [period('09:00', '12:30'), period('14:00', '19:00')];
/**
 * Wednesday is left out, so the field also meets a day without an entry, beside closed days, five
 * short periods and an end at 24:00.
 */
const hours: OpeningHours = {
  mon: { isOpen: false, periods: [] },
  tue: { isOpen: true, periods: morning },
  thu: { isOpen: true, periods: morning },
  fri: { isOpen: true, periods: ['06', '09', '12', '15', '18'].map((hour) => period(`${hour}:00`, `${hour}:30`)) },
  sat: { isOpen: true, periods: [period('18:00', '24:00')] },
  sun: { isOpen: false, periods: [] },
};
const day = new Date(Date.now() + 24 * 60 * 60 * 1000);
/**
 * Half hours are fractions: 10.5 gives hour 10 and 0.5 * 60 = 30 minutes. `setHours` changes its
 * date, so each slot starts from a copy of `day`.
 */
const slots = [10, 10.5, 11, 14, 14.5].map((hour) => new Date(new Date(day).setHours(Math.floor(hour), (hour % 1) * 60, 0, 0)));

export default examples('zux-form-openinghours', {
  'A week': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <zux-form-openinghours style="max-width:560px" .value=${hours}></zux-form-openinghours>
  `,
  'To read': () => html`
    <zux-form-openinghours style="max-width:560px" readonly .value=${hours}></zux-form-openinghours>
  `,
  'A free time': () => html`
    <zux-form-timeslots
      style="max-width:360px"
      .waitlistOptions=${{ openingHours: hours, firstAvailableSlot: slots[0], slots }}
    ></zux-form-timeslots>
  `,
});
