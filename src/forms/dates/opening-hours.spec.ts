/*
 * Checks the helpers for opening hours as plain functions, then the fields built on them as a user
 * meets them. The last case follows a whole edit: a click opens a dialog outside the field, the
 * chosen time comes back as a new value, and a second change has to build on the first.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { ZuxFormAutocomplete } from '../picking/zux-form-autocomplete';
import { type DayHours, closedWeekdays, endsOf, nextPeriod, shownTime, stateOf, timeOf, withStart } from './opening-hours';
import './zux-form-openinghours';
import type { ZuxFormOpeningHours } from './zux-form-openinghours';
import './zux-form-timeslots';

const period = (from: string, to: string) => ({ from, to });

describe('Opening hours', () => {
  afterEach(unmountAll);

  // Once a day has data, only `isOpen: true` makes it open. A period from 00:00 to 24:00 is
  // filtered out before counting, so it gives the same state as an empty list.
  it.each<[DayHours | undefined, string]>([
    [undefined, 'ALLDAY'],
    [{ isOpen: true, periods: [period('00:00', '24:00')] }, 'ALLDAY'],
    [{ isOpen: true, periods: [] }, 'ALLDAY'],
    [{ isOpen: true, periods: [period('22:00', '24:00')] }, 'OPENED'],
    [{ isOpen: false, periods: [period('09:00', '12:00')] }, 'CLOSED'],
  ])('%j is %s', (day, state) => expect(stateOf(day)).toBe(state));

  it('keep half an hour at least, and end with the day', () => {
    const morning = period('09:00', '12:00');
    // A start at 690 (11:30) keeps the end at 12:00. At 720 the start has reached the end, so the
    // end moves to 750, and 1410 gives 1440, written as 24:00.
    expect([690, 720, 1410].map((start) => withStart(morning, start))).toEqual([
      period('11:30', '12:00'),
      period('12:00', '12:30'),
      period('23:30', '24:00'),
    ]);
    const ends = endsOf(morning).map(timeOf);
    expect([ends[0], ends.at(-1)]).toEqual(['09:30', '24:00']);
    expect([0, 720, 1440].map((minutes) => shownTime(minutes, false))).toEqual(['12:00 am', '12:00 pm', '12:00 am']);
    // After 12:00 comes 720 + 60 = 780, or 13:00. After 23:00 the start would be 1440, with no
    // half hour left.
    expect([morning, period('22:00', '23:00')].map((last) => nextPeriod([last]))).toEqual([period('13:00', '14:00'), undefined]);
  });

  it('offer free times by the clock of the store to which the customer comes', async () => {
    // Tokyo is nine hours ahead of UTC, so this slot is at 05:00 on the next morning there.
    const slots = ['2030-01-01T20:00:00Z'];
    const waitlistOptions = { timeZone: 'Asia/Tokyo', use24HourTime: true, firstAvailableSlot: slots[0], slots };
    const field = await mount(html`
      <zux-form-timeslots .waitlistOptions=${waitlistOptions}></zux-form-timeslots>
    `);
    expect(field.shadowRoot!.querySelector('.slots')!.textContent!.trim()).toBe('05:00');
  });

  it('take no bookings on a day of which nothing is known', () => {
    // Sunday is 0, so the open Monday is the missing 1. Without any hours at all, the list is
    // empty instead.
    expect(closedWeekdays({ mon: { isOpen: true }, wed: { isOpen: false } })).toEqual([0, 2, 3, 4, 5, 6]);
    expect(closedWeekdays(undefined)).toEqual([]);
  });

  it('are changed day by day', async () => {
    const box = await mount(html`
      <div>
        <zux-ion-modal-controller></zux-ion-modal-controller>
        <zux-form-openinghours></zux-form-openinghours>
      </div>
    `);
    const field = box.querySelector<ZuxFormOpeningHours>('zux-form-openinghours')!;
    // Writing to a frozen object throws in a module, so an edit has to copy the week and the day,
    // and `note` has to survive the copy.
    field.value = Object.freeze({ tue: Object.freeze({ isOpen: true, periods: [period('09:00', '12:00')], note: 'x' }) });
    await settled(field);
    await userEvent.click(field.shadowRoot!.querySelector('button.time')!);
    const dialog = await vi.waitUntil(() => document.querySelector('zux-form-autocomplete-dialog.hydrated'));
    const option = Array.from(dialog.shadowRoot!.querySelectorAll<HTMLElement>('[role=option]')).find(({ textContent }) =>
      /^0?8:30( am)?$/.test(textContent!.trim()),
    );
    await userEvent.click(option!);
    const tuesday = { isOpen: true, periods: [period('08:30', '12:00')], note: 'x' };
    await vi.waitFor(() => expect(field.value).toEqual({ tue: tuesday }));
    const [monday] = field.shadowRoot!.querySelectorAll<ZuxFormAutocomplete>('zux-form-autocomplete');
    await monday?.selectValue('CLOSED');
    expect(field.value).toEqual({ tue: tuesday, mon: { isOpen: false, periods: [] } });
  });
});
