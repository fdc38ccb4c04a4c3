/*
 * Tests the time field and the date field in a real browser, from the keyboard and by clicks down
 * to the reported values. Most of the date field's tests open its panel in a modal, press days and
 * buttons by their text, wait until the modal is gone and compare the inputChanged events
 * collected on the way. Others put a fake picker into the native bridge or only read the text
 * shown. Opening and closing take time, so the helpers poll for the state they need before the
 * next step.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { nativeBridge } from '@core/platform/native-bridge';
import type { DatePickerOptions } from '@core/platform/native-plugins';
import { addToDate, formatDate } from '@helpers/dates';
import { disableAnimations } from '@helpers/timelines';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { ZuxDatePanel } from './zux-date-panel';
import './zux-form-date-time';
import type { ZuxFormDateTime } from './zux-form-date-time';
import './zux-form-time';
import type { ZuxFormTime } from './zux-form-time';

/**
 * Midnight of the current day in local time; setHours() returns milliseconds, hence the outer
 * Date.
 */
const today = new Date(new Date().setHours(0, 0, 0, 0));
const panel = () => document.querySelector<ZuxDatePanel>('zux-date-panel');
const isClosed = () => vi.waitFor(() => expect(document.querySelector('zux-ion-modal')).toBe(null));

/** The open panel, once it has the focus. */
async function opened(): Promise<ZuxDatePanel> {
  // Keys pressed before the focus has moved into the panel would go to the field behind it.
  await vi.waitFor(() => expect(panel()?.shadowRoot?.activeElement).toBeTruthy());
  return panel()!;
}

/** Clicks a day or a button of the panel by its text or label. Translations are not loaded here, so a label is its key. */
async function press(name: string): Promise<void> {
  const { shadowRoot } = await opened();
  // querySelectorAll() does not look into nested shadow roots, so the calendar and the time field
  // are searched on their own.
  const parts = [...shadowRoot!.querySelectorAll('zux-calendar, zux-form-time')].map((part) => part.shadowRoot!);
  // Days of the neighbouring months are skipped, because the same number can appear twice in one
  // calendar page.
  const found = [shadowRoot!, ...parts].flatMap((root) => [
    ...root.querySelectorAll<HTMLElement>('.day:not(.diff-month), button, zux-button'),
  ]);
  // The name must match in full, so '2' does not find '20'. If nothing matches, the click throws
  // and the test fails.
  found.find((element) => [element.ariaLabel, element.textContent?.trim()].includes(name))!.click();
}

/** Prepares a page in which the panels can open. */
async function startPage(): Promise<void> {
  disableAnimations(true);
  await mount(html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
  `);
}

describe('fields', () => {
  beforeEach(startPage);

  // The value is the latest time allowed, so one step up must not go beyond it.
  const latest = '2020-03-02T09:30';
  holdsFieldContract('zux-form-time', {
    value: latest,
    props: { maxDate: latest },
    enter: () => userEvent.keyboard('{ArrowUp}'),
  });

  holdsFieldContract('zux-form-date-time', {
    value: today.toISOString(),
    // The first Enter opens the panel and the second confirms it. A readonly or disabled field
    // opens none, so waiting for it would run into the timeout.
    async enter(field) {
      await userEvent.keyboard('{Enter}');
      if (field.readonly || field.disabled) return;
      await opened();
      await userEvent.keyboard('{Enter}');
      await isClosed();
    },
  });
});

describe('time', () => {
  afterEach(() => {
    unmountAll();
    vi.restoreAllMocks();
  });

  // Sets the properties on a mounted field, lets it settle, runs the action and returns the value
  // the field holds afterwards.
  const step = async (properties: Partial<ZuxFormTime>, act: (field: ZuxFormTime) => unknown) => {
    const field = await mount<ZuxFormTime>(html`
      <zux-form-time type="datetime"></zux-form-time>
    `);
    Object.assign(field, properties);
    await settled(field);
    await act(field);
    return field.value;
  };
  const value = '2026-03-02T09:32';

  // From 09:32, one step up expects 09:35, and 15 minutes down expects 09:15, both counted from
  // 09:30. At 11:58 the minutes become 55 and do not spill into the next hour. Results outside the
  // limits land on the limit, even if that is on another day, as in the last row.
  it.each<[Partial<ZuxFormTime>, 'incrementValue' | 'decrementValue', 'h' | 'min' | 'ampm', string]>([
    [{ value }, 'incrementValue', 'min', '2026-03-02T09:35'],
    [{ value, step: 15 }, 'decrementValue', 'min', '2026-03-02T09:15'],
    [{ value: '2026-03-02T23:10' }, 'incrementValue', 'h', '2026-03-03T00:10'],
    [{ value, maxDate: '2026-03-02T10:07' }, 'incrementValue', 'h', '2026-03-02T10:07'],
    [{ value, minDate: '2026-03-02T09:00' }, 'decrementValue', 'h', '2026-03-02T09:00'],
    [{ value }, 'incrementValue', 'ampm', '2026-03-02T21:30'],
    [{ value: '2026-03-02T12:30' }, 'decrementValue', 'ampm', '2026-03-02T00:30'],
    [{ value: '2026-03-02T11:58' }, 'incrementValue', 'ampm', '2026-03-02T23:55'],
    [{ value: '2026-03-02T23:58' }, 'decrementValue', 'ampm', '2026-03-02T11:55'],
    [{ value: '2026-03-02T08:10', minDate: '2026-03-05T08:00' }, 'incrementValue', 'h', '2026-03-05T08:00'],
  ])('from %o by %s in %s to %s', async (properties, method, unit, expected) => {
    vi.spyOn(navigator, 'language', 'get').mockReturnValue('en-US');
    expect(await step(properties, (field) => field[method](properties.value!, unit))).toBe(expected);
  });

  // 00:30 and 12:30 read alike on such a clock, and 15:30 reads as 3:30, so a mix-up of the halves
  // of the day would show here.
  it.each(['00:30', '12:30', '15:30'])('takes %s on a clock of 12 hours for today', async (time) => {
    vi.spyOn(navigator, 'language', 'get').mockReturnValue('en-US');
    const taken = await step({ type: 'time', value: `2026-03-02T${time}` }, (field) => field.setCurrentTime());
    expect(taken).toBe(`${formatDate(new Date(), 'YYYY-MM-DD')}T${time}`);
  });
});

describe('date field', () => {
  beforeEach(startPage);
  afterEach(() => {
    unmountAll();
    disableAnimations(false);
    // A picker left behind would make later tests ask the device instead of opening the panel.
    delete nativeBridge().datePicker;
  });

  const draw = async (properties: Partial<ZuxFormDateTime>) => {
    const field = await mount<ZuxFormDateTime>(html`
      <zux-form-date-time></zux-form-date-time>
    `);
    // Listening starts before the properties are set, so an event fired by merely setting them
    // would be caught as well.
    const reported: unknown[] = [];
    field.addEventListener('inputChanged', (event) => reported.push((event as CustomEvent).detail));
    Object.assign(field, properties);
    await settled(field);
    return { field, reported, open: () => field.inputContainer!.click() };
  };
  // A date with a time but no zone is read as local time, so the expected values hold in every
  // time zone. Without the time part it would be read as UTC.
  const local = (date: string) => new Date(date).toISOString();

  it('keeps the time when the day changes, and the day when the time passes midnight', async () => {
    const { reported, open } = await draw({ type: 'datetime-local', value: '2026-03-02T23:30' });
    open();
    await press('14');
    await press('HOURS: MORE');
    await press('ZUVEXADONE');
    await isClosed();
    // One hour after 23:30 is 00:30, still on the 14th. “Done” adds no third report.
    await vi.waitFor(() => expect(reported).toEqual([local('2026-03-14T23:30'), local('2026-03-14T00:30')]));
  });

  it('takes the day and the time that it proposes by “Done” alone', async () => {
    // The limit lies far in the future, so the proposal has to be the limit and not the present
    // moment.
    const { reported, open } = await draw({ type: 'datetime-local', minDate: '2040-03-02T09:30' });
    open();
    const calendar = (await opened()).shadowRoot!.querySelector('zux-calendar')!;
    expect(calendar.shadowRoot!.querySelector('[aria-selected="true"]')?.textContent?.trim()).toBe('2');
    await press('ZUVEXADONE');
    await isClosed();
    await vi.waitFor(() => expect(reported).toEqual([local('2040-03-02T09:30')]));
  });

  it('reports the first day of a range alone, and is satisfied by both', async () => {
    const { field, reported, open } = await draw({ isRange: true, required: true, minDate: '2026-03-01', maxDate: '2026-03-31' });
    open();
    await press('14');
    // With one day chosen, a single date is reported and the required field is still invalid. The
    // second day turns the report into a pair of plain dates.
    await vi.waitFor(() => expect([reported, field.validity]).toEqual([[local('2026-03-14T00:00')], false]));
    await press('20');
    await vi.waitFor(() => expect([reported[1], field.validity]).toEqual([['2026-03-14', '2026-03-20'], true]));
    await press('ZUVEXADONE');
    await isClosed();
  });

  it.each(['45%', '55%'])('shows the whole panel where there is too little room beside the field, at %s', async (top) => {
    const { field, open } = await draw({ type: 'datetime-local' });
    Object.assign(field.style, { position: 'fixed', top });
    open();
    const { scrollHeight, clientHeight } = await opened();
    const { top: start, bottom: end } = panel()!.getBoundingClientRect();
    // The panel lies within the window from top to bottom, and nothing of it has to be scrolled.
    expect([start >= 0, end <= innerHeight, scrollHeight - clientHeight]).toEqual([true, true, 0]);
    await press('ZUVEXADONE');
    await isClosed();
  });

  it('stores nothing while one only looks at other months', async () => {
    const { reported, open } = await draw({ selectedMinHours: 48 });
    open();
    await press('NEXT');
    await userEvent.keyboard('{Escape}');
    await isClosed();
    expect(reported).toEqual([]);
  });

  it('asks the device where it has a picker, once, and keeps the value when that gives up', async () => {
    const answers = [undefined, new Date('2026-03-05T00:00')];
    const asked: DatePickerOptions[] = [];
    // push() returns the new length, so the first question gets answers[0], which is undefined
    // like a closed picker, and the second gets the date.
    nativeBridge().datePicker = { pick: (options) => Promise.resolve(answers[asked.push(options) - 1]) };
    const { field, reported, open } = await draw({ value: '2026-03-02', maxDate: '2026-03-20' });
    open();
    // The second click comes while the first question is still open, and must not ask again.
    open();
    await vi.waitFor(() => expect(asked.length).toBe(1));
    // Lets the pending promises finish, so that the value is checked after the answer and the
    // picker can be asked again.
    await new Promise((resolve) => setTimeout(resolve));
    expect([asked[0]?.mode, asked[0]?.maxDate, field.value]).toEqual(['date', new Date('2026-03-20T00:00'), '2026-03-02']);
    open();
    await vi.waitFor(() => expect(reported).toEqual([local('2026-03-05T00:00')]));
  });

  // The language is en-US, yet the day is expected first and the hours run to 24. A value that is
  // no date shows nothing.
  it.each([
    [{ type: 'date', value: addToDate('2026-03-02', 'h', 0).toISOString() }, '02/03/2026'],
    [{ type: 'datetime-local', value: '2026-03-02T14:05' }, '02/03/2026 14:05'],
    [{ type: 'datetime-local', value: '2026-03-02T14:05', format: 'D MMM' }, '2 Mar'],
    [{ isRange: true, value: ['2026-03-02', '2026-03-05'] }, '02/03/2026 - 05/03/2026'],
    [{ value: 'soon' }, ''],
  ] as [Partial<ZuxFormDateTime>, string][])('shows %o as %s', async (properties, expected) => {
    vi.spyOn(navigator, 'language', 'get').mockReturnValue('en-US');
    const { field } = await draw({ ...properties, readonly: true });
    expect(field.shadowRoot!.textContent?.trim()).toBe(expected);
  });
});
