/*
 * Checks the fields for a range of days, a schedule and a delay through what they report. `draw`
 * puts one field on the page and records its `inputChanged` events, and the cases then change the
 * inner fields by position or by an event of their own. Expected moments are worked out from local
 * times, so that the results don't depend on the time zone of the machine.
 */
import { html } from 'lit';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import type { DateRangeValue } from '@helpers/date-filters';
import type { RecurrenceValue } from '@helpers/recurrence';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { ZuxFormAutocomplete } from '../picking/zux-form-autocomplete';
import { isScheduleValid } from './recurrence-choices';
import type { ZuxFormDateTime } from './zux-form-date-time';
import './zux-form-daterange';
import type { ZuxFormDaterange } from './zux-form-daterange';
import './zux-form-recurrence';
import './zux-form-recurrence-delay';
import type { ZuxFormRecurrenceDelay } from './zux-form-recurrence-delay';
import './zux-form-recurrence-preview';
import type { ZuxFormRecurrencePreview } from './zux-form-recurrence-preview';
import type { ZuxFormRecurrence } from './zux-form-recurrence';

afterEach(unmountAll);

/**
 * The properties are set and the listener is attached before the field joins the page, so a report
 * made while it loads is recorded too. `pick` looks up the pickers anew on each call, because a
 * choice can change which ones are drawn, and waits until the field has settled before the next
 * step.
 */
async function draw<Field extends HTMLElement & { updateComplete: Promise<unknown> }>(tag: string, props: object = {}) {
  const box = await mount(html`
    <div></div>
  `);
  const field = Object.assign(document.createElement(tag), props) as Field;
  const reported = vi.fn();
  box.addEventListener('inputChanged', (event) => reported((event as CustomEvent).detail));
  box.append(field);
  await settled(field);
  const pickers = () => Array.from(field.shadowRoot!.querySelectorAll<ZuxFormAutocomplete>('zux-form-autocomplete'));
  const pick = async (index: number, value: unknown) => {
    await pickers()[index]!.selectValue(value);
    await settled(field);
  };
  return { field, reported, pickers, pick };
}

describe('A range of days', () => {
  it('reaches back from now, or until the end of its last day, and leaves the given record alone', async () => {
    // The record is frozen, so a field that wrote to it instead of copying it would throw.
    const value: DateRangeValue = Object.freeze({ mode: 'dynamic', timescale: 'week', amount: 2 });
    const { field, reported, pick } = await draw<ZuxFormDaterange>('zux-form-daterange', { value });
    await pick(1, 'year');
    expect(reported).toHaveBeenLastCalledWith({ mode: 'dynamic', timescale: 'year', amount: 2 });
    await pick(0, 'calendar');
    // The mode has changed but no days are chosen yet, so the range is incomplete.
    expect(field.validity).toBe(false);
    const days = field.shadowRoot!.querySelector<ZuxFormDateTime>('zux-form-date-time')!;
    const [first, last] = ['2026-03-02T00:00', '2026-03-05T00:00'].map((day) => new Date(day).toISOString());
    // This event bubbles but is not composed, so it stays inside the field's shadow root. What
    // `reported` gets is therefore the field's own answer.
    days.dispatchEvent(new CustomEvent('inputChanged', { detail: [first, last], bubbles: true }));
    await vi.waitFor(() => expect(field.validity).toBe(true));
    // The first day is reported as it was given, but the last one moves from its beginning to its
    // last millisecond, so that the whole day belongs to the range.
    const endDate = new Date('2026-03-05T23:59:59.999').toISOString();
    expect(reported).toHaveBeenLastCalledWith(expect.objectContaining({ mode: 'calendar', startDate: first, endDate }));
  });

  it('answers with the range in view where one is needed', async () => {
    const { field, reported } = await draw<ZuxFormDaterange>('zux-form-daterange', { required: true });
    await vi.waitFor(() => expect(field.validity).toBe(true));
    // The range in view already counts as valid, but it is reported only when the input is
    // finished.
    expect(reported).not.toHaveBeenCalled();
    await field.finishInput();
    expect(reported).toHaveBeenCalledWith({ mode: 'dynamic', timescale: 'month', amount: 1 });
  });
});

describe('A schedule', () => {
  it('stores hours as numbers, and days in the order of the week', async () => {
    const { reported, pick } = await draw<ZuxFormRecurrence>('zux-form-recurrence');
    await pick(0, 'ZUVEXAWEEK');
    // Sorted as text, these hours would be 0, 12, 9, and Friday would come before Monday. The
    // expected order is that of the numbers and of the week.
    await pick(1, [12, 0, 9]);
    await pick(2, ['FRIDAY', 'MONDAY']);
    const options = {
      frequency: 'ZUVEXAWEEK',
      interval: 1,
      byhour: [0, 9, 12],
      weekOptions: { byweekday: ['MONDAY', 'FRIDAY'] },
    };
    expect(reported).toHaveBeenLastCalledWith(expect.objectContaining({ options }));
  });

  it('keeps the clock by which it was made', async () => {
    const value = { options: { frequency: 'ZUVEXADAY', interval: 1, byhour: [9] }, timeZone: 'Asia/Tokyo' };
    const { reported, pick } = await draw<ZuxFormRecurrence>('zux-form-recurrence', { value });
    await pick(1, [10]);
    expect(reported).toHaveBeenLastCalledWith(expect.objectContaining({ timeZone: 'Asia/Tokyo' }));
  });

  it('comes on the weekday that is chosen, though nobody has chosen between days and weekdays', async () => {
    const { field, pick } = await draw<ZuxFormRecurrence>('zux-form-recurrence');
    await pick(0, 'MONTH');
    await pick(4, 'ZUVEXALAST');
    // Both picks use index 4, on a list that is read anew each time. The mode is never picked, yet
    // `WEEKDAY` is expected in the result.
    await pick(4, 'FRIDAY');
    const monthOptions = { mode: 'WEEKDAY', byweekday: { week: 'ZUVEXALAST', weekday: 'FRIDAY' } };
    expect(field.value).toMatchObject({ options: { monthOptions } });
  });

  const start = { date: '2026-03-02T09:00' };
  // An end by count needs at least 1. An end by date may be the very moment of the start, but not
  // a minute before it. `DYNAMIC` needs nothing more, though a start is required even then.
  it.each<[RecurrenceValue['schedule'], boolean]>([
    [{ start }, false],
    [{ start, end: { mode: 'DYNAMIC' } }, true],
    [{ start, end: { mode: 'FIXEDBYCOUNT', count: 0 } }, false],
    [{ start, end: { mode: 'FIXEDBYDATE', date: start.date } }, true],
    [{ start, end: { mode: 'FIXEDBYDATE', date: '2026-03-02T08:59' } }, false],
    [{ end: { mode: 'DYNAMIC' } }, false],
  ])('%j is complete: %s', (schedule, isComplete) => expect(isScheduleValid(schedule)).toBe(isComplete));

  it('shows the same moments by the clock of another place', async () => {
    // Only `Date` is faked, so real timers go on working while the field is drawn. At 10:30 the
    // run at 23:00 is still ahead on the same day.
    vi.useFakeTimers({ now: new Date('2026-07-15T10:30:00'), toFake: ['Date'] });
    const options = { frequency: 'ZUVEXADAY', interval: 1, byhour: [23] };
    const { field, pick } = await draw<ZuxFormRecurrencePreview>('zux-form-recurrence-preview', { value: { options }, max: 2 });
    await pick(0, 'Asia/Tokyo');
    const hours = Array.from(field.shadowRoot!.querySelectorAll('td:last-child'), (cell) => cell.textContent);
    const moment = new Date('2026-07-15T23:00:00');
    // The hour in Tokyo depends on the zone of the machine: on one that runs in UTC, 23:00 becomes
    // 08:00.
    const there = moment.toLocaleTimeString('en-GB', { timeZone: 'Asia/Tokyo', hour: '2-digit', minute: '2-digit' });
    expect(hours).toEqual(['23:00', '23:00', there, there]);
    vi.useRealTimers();
  });
});

describe('A delay', () => {
  it('counts in days where they are whole, but not while it is typed', async () => {
    const { field, reported, pickers, pick } = await draw<ZuxFormRecurrenceDelay>('zux-form-recurrence-delay', { value: 36 });
    const unit = () => pickers()[0]!.value;
    // 36 hours are a day and a half, so they can't be shown in whole days.
    expect(unit()).toBe('HOURS');
    const type = async (detail: number) => {
      field
        .shadowRoot!.querySelector('zux-form-input')!
        .dispatchEvent(new CustomEvent('inputChanged', { detail, bubbles: true }));
      await settled(field);
    };
    await type(48);
    // 48 hours are two whole days, but the unit stays as it is, so that it doesn't change under
    // the user's hands.
    expect([reported.mock.lastCall, unit()]).toEqual([[48], 'HOURS']);
    await pick(0, 'DAYS');
    // Another unit keeps the number that is shown: 48 now means days, and 48 * 24 = 1152 hours are
    // reported.
    expect(reported).toHaveBeenLastCalledWith(1152);
    // A value set from outside chooses the unit again, and 72 hours are three whole days.
    field.value = 72;
    await settled(field);
    expect(unit()).toBe('DAYS');
  });
});
