/*
 * Draws real calendars in a browser and checks them by the events they raise and by what stands in
 * their shadow root. Each test calls draw, which collects the events in order as short texts, then
 * taps, types, swipes or scrolls and compares the texts with what it expects. A calendar raises
 * dateChanged once at its start, so some tests drop the first entry or look only at the last ones.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { formatDate } from '@helpers/dates';
import { loadDateLocale } from '@helpers/locales';
import { disableAnimations } from '@helpers/timelines';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { swipe } from '@design-system/testing/swipe';
import type { ZuxIonSlides } from '../slides/zux-ion-slides';
import './zux-calendar';
import type { ZuxCalendar } from './zux-calendar';

/**
 * Only these events are collected. The calendar also raises displayModeChanged and todaySelected,
 * which go unnoticed here unless their names are added.
 */
const NAMES = ['dateChanged', 'dateRangeChanged', 'dayClicked', 'swipeHorizontal', 'extraMonthsLoaded'];
/**
 * Leaves out the year, so a test that moves between years has to look at the title as well.
 */
const short = (date: unknown): string => formatDate(date as Date, 'MM-DD');

/** Draws a calendar, and collects its events as short texts. */
async function draw(properties: Partial<ZuxCalendar>, layout: 'web' | 'mobile' = 'web') {
  const frame = await mount(
    html`
      <div style="width:21rem"></div>
    `,
    layout,
  );
  // The properties are set before the element enters the page, so its first drawing already uses
  // them.
  const calendar = Object.assign(document.createElement('zux-calendar'), properties) as ZuxCalendar;
  const events: string[] = [];
  // Listening starts before the calendar is appended, because the first dateChanged comes while it
  // starts.
  for (const name of NAMES) {
    frame.addEventListener(name, ({ detail }: CustomEventInit) => {
      const isRange = Array.isArray(detail);
      // A range becomes 09-10,09-16, or ends in a bare comma while its end is open. A detail
      // without a date, such as next, is kept as it is.
      events.push(`${name} ${isRange ? detail.map(({ date }) => short(date)) : short(detail.date ?? detail) || detail}`);
    });
  }
  frame.append(calendar);
  await settled(calendar);
  const all = (selector: string) => [...calendar.shadowRoot!.querySelectorAll<HTMLElement>(selector)];
  // Turns 2026-09-16 into 20260916, as in data-day. A day at the edge of a month may also be drawn
  // with the month beside it, so the copies marked diff-month are passed over.
  const day = (date: string) => all(`[data-day="${date.replaceAll('-', '')}"]:not(.diff-month)`)[0]!;
  return { calendar, events, all, day, title: () => all('header .title')[0]?.textContent?.trim() };
}

describe('calendar', () => {
  beforeAll(() => loadDateLocale('en'));
  beforeEach(() => disableAnimations(true));
  afterEach(() => {
    unmountAll();
    disableAnimations(false);
  });

  // A start day past maxDate moves back to it. Without a start day the calendar begins today,
  // which moves forward to a later minDate. Of a range, the first day counts.
  it.each([
    [{ activeDay: '2026-09-16' }, '09-16'],
    [{ activeDay: '2026-09-16', maxDate: '2026-08-20' }, '08-20'],
    [{ minDate: '2099-03-01' }, '03-01'],
    [{ activeDay: ['2026-02-03', '2026-02-08'], isRange: true }, '02-03'],
  ])('begins with %o on %s', async (properties, expected) => {
    const { events } = await draw({ size: 'extra-small', ...properties });
    expect(events).toEqual([`dateChanged ${expected}`]);
  });

  // The first tap only sets the beginning and raises no dateRangeChanged. In the fourth case 09-10
  // and 09-20 make a range, 09-14 inside it becomes the new end, and a second 09-14 meets that
  // end, so a new open range begins there. In the last case the third tap meets the beginning,
  // which leaves a range of that one day.
  it.each([
    ['09-10, 09-16', ['dateRangeChanged 09-10,09-16']],
    ['09-16, 09-10, 09-12', ['dateRangeChanged 09-10,', 'dateRangeChanged 09-10,09-12']],
    ['09-16, 09-16', ['dateRangeChanged 09-16,09-16']],
    ['09-10, 09-20, 09-14, 09-14', ['dateRangeChanged 09-10,09-20', 'dateRangeChanged 09-10,09-14', 'dateRangeChanged 09-14,']],
    [
      '09-10, 09-20, 09-30, 09-02',
      ['dateRangeChanged 09-10,09-20', 'dateRangeChanged 09-10,09-30', 'dateRangeChanged 09-02,09-30'],
    ],
    ['09-10, 09-20, 09-10', ['dateRangeChanged 09-10,09-20', 'dateRangeChanged 09-10,09-10']],
  ])('makes a range of the days %s', async (days, expected) => {
    const { calendar, events, day } = await draw({ isDatePicker: true, isRange: true, activeDay: '2026-09-01' });
    for (const date of days.split(', ')) {
      day(`2026-${date}`).click();
      await calendar.updateComplete;
    }
    expect(events.filter((event) => event.startsWith('dateRange'))).toEqual(expected);
  });

  it('makes a range across months, within its bounds', async () => {
    const bounds = { minDate: '2026-09-10', maxDate: '2026-10-05' };
    const { calendar, events, day, all } = await draw({ isDatePicker: true, isRange: true, activeDay: '2026-09-16', ...bounds });
    day('2026-09-20').click();
    all('.next-month')[0]!.click();
    await calendar.updateComplete;
    // The 6th lies past maxDate and is ignored, so the 5th ends the range.
    for (const date of ['2026-10-06', '2026-10-05']) day(date).click();
    expect(events.filter((event) => event.startsWith('dateRange'))).toEqual(['dateRangeChanged 09-20,10-05']);
    await calendar.updateComplete;
    // October is drawn from Monday 28 September, so the range that began on the 20th is seen from
    // the 28th on, also on days of the month before.
    expect(all('.in-range').map(({ textContent }) => textContent!.trim())).toEqual(['28', '29', '30', '1', '2', '3', '4', '5']);
  });

  it('refuses days outside of its bounds and closed ones, and steps no further than the bounds', async () => {
    // Bounds count as whole days: 09-10 can be chosen although its midnight lies before 12:00.
    // Weekday 0 is Sunday, which closes 09-13.
    const bounds = { minDate: '2026-09-10T12:00', maxDate: '2026-10-05T08:00', closingDays: [0] };
    const { calendar, events, day, all } = await draw({ size: 'extra-small', activeDay: '2026-09-16', ...bounds });
    for (const date of ['2026-09-09', '2026-09-13', '2026-09-10']) day(date).click();
    expect(events.slice(1)).toEqual(['dayClicked 09-10', 'dateChanged 09-10']);
    events.length = 0;
    await calendar.setActiveDay('2026-09-16');
    await calendar.updateComplete;
    all('.next-month')[0]!.click();
    await calendar.updateComplete;
    // A month after 09-16 would be 10-16, so the step ends at maxDate. The entry dropped here
    // comes from setActiveDay.
    expect(events.slice(1)).toEqual(['dateChanged 10-05', 'swipeHorizontal next']);
    expect(all('.next-month')[0]).toHaveProperty('disabled', true);
  });

  it('is walked through and chosen from with the keyboard', async () => {
    const { calendar, events, title } = await draw({ isDatePicker: true, activeDay: '2026-09-16' });
    await calendar.focusDay();
    // From the 16th, right leads to the 17th, down to the 24th and PageDown to 24 October. These
    // keys move only the focus; Enter then chooses.
    await userEvent.keyboard('{ArrowRight}{ArrowDown}{PageDown}');
    await vi.waitFor(() => expect(title()).toBe('Oct 2026'));
    expect(events.some((event) => event.startsWith('dayClicked'))).toBe(false);
    await userEvent.keyboard('{Enter}');
    expect(events.slice(-2)).toEqual(['dayClicked 10-24', 'dateChanged 10-24']);
  });

  it('goes to another year by its title, and stays within its bounds', async () => {
    const { all, day, events, title } = await draw({ isDatePicker: true, activeDay: '2026-09-16', maxDate: '2026-10-05' });
    for (const year of ['1990', '2026', '1992']) {
      await userEvent.selectOptions(all('select')[0]!, year);
      await vi.waitFor(() => expect(title()).toBe(`Sep ${year}`));
    }
    day('1992-09-20').click();
    expect(events.slice(-2)).toEqual(['dayClicked 09-20', 'dateChanged 09-20']);
    expect(all('option').at(-1)?.textContent).toBe('2026');
  });

  it('follows the finger from month to month', async () => {
    const { calendar, events, title } = await draw({ activeDay: '2026-09-16' }, 'mobile');
    const slides = calendar.shadowRoot!.querySelector<ZuxIonSlides>('zux-ion-slides')!;
    await slides.swiper;
    for (const month of ['Oct 2026', 'Nov 2026']) {
      await swipe(slides, [0.9, 0.5], [0.1, 0.5]);
      await vi.waitFor(() => expect(title()).toBe(month));
      // After a swipe the calendar redraws its slides and jumps back to the middle one. Without
      // this wait the next swipe could start from the last slide.
      await vi.waitFor(async () => expect(await slides.getActiveIndex()).toBe(1));
    }
    expect(events).toEqual([
      ...['dateChanged 09-16', 'dateChanged 10-16', 'swipeHorizontal next'],
      ...['dateChanged 11-16', 'swipeHorizontal next'],
    ]);
  });

  it('adds months to its list at both ends and leaves the visible ones in place', async () => {
    const { calendar, events, all } = await draw({ activeDay: '2026-09-16' });
    const list = all('.months')[0]!;
    const topOf = (month: string) => {
      const section = all('section').find(({ textContent }) => textContent?.includes(month));
      return Math.round(section!.getBoundingClientRect().top - list.getBoundingClientRect().top);
    };
    await vi.waitFor(() => expect(topOf('Sep 2026')).toBe(0));
    list.scrollTop = 0;
    await vi.waitFor(() => expect(all('section').length).toBe(6));
    await calendar.updateComplete;
    // August was at the top edge when the list reached its beginning, and must still be there now
    // that earlier months stand above it.
    expect([topOf('Aug 2026'), events.at(-1)?.split(' ')[0]]).toEqual([0, 'extraMonthsLoaded']);
    list.scrollTop = list.scrollHeight;
    await vi.waitFor(() => expect(all('section').length).toBe(9));
  });
});
