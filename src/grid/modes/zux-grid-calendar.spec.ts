/*
 * Mounts the real calendar in a browser and checks dragging and the change of day. Entries are
 * found by the class names of the calendar library inside the shadow root, and results are read
 * from the events that the element sends. As it draws its entries some time after mounting, the
 * tests wait or poll instead of looking once.
 */
import { userEvent } from 'vitest/browser';
import { html } from 'lit';
import { notifyUi } from '@helpers/ui-state';
import { mount, unmountAll } from '@design-system/testing/mount';
import './zux-grid-calendar';

describe('a calendar', () => {
  afterEach(unmountAll);

  it.each([true, false])('lets its entries be dragged only where they may be changed: %s', async (editable) => {
    const events = [{ _id: 'visit', title: 'Visit', date: new Date().toISOString() }];
    const calendar = await mount(html`
      <zux-grid-calendar style="height:600px" dateField="date" .events=${events} ?editable=${editable}></zux-grid-calendar>
    `);
    const entry = await vi.waitUntil(() => calendar.shadowRoot?.querySelector('.ec-event'), { timeout: 5000 });
    expect(entry?.classList.contains('ec-draggable')).toBe(editable);
  });

  // A day in the month view has no hours to drop on, so the time has to come from the entry
  // itself. 23:59 would show a loss of either hours or minutes.
  it('keeps the time of what is moved to another day', async () => {
    let moved: Date | undefined;
    const onMove = ({ detail }: CustomEvent<{ start: Date }>) => (moved = detail.start);
    const calendar = await mount(html`
      <zux-grid-calendar
        style="display:block;height:600px"
        dateField="due"
        calendarDefaultView="month"
        editable
        .events=${[{ _id: 'audit', title: 'Audit', due: new Date(new Date().setHours(23, 59)) }]}
        @itemMoved=${onMove}
      ></zux-grid-calendar>
    `);
    const find = (selector: string) => calendar.shadowRoot?.querySelector(selector);
    const entry = await vi.waitUntil(() => find('.ec-event'), { timeout: 5000 });
    await userEvent.dragAndDrop(entry, find('.ec-day:not(.ec-today)')!);
    // `moved` is undefined until the event arrives, and polling goes on until then.
    await expect.poll(() => moved && [moved.getHours(), moved.getMinutes()]).toEqual([23, 59]);
  });

  // The last value of each row is the day of the month expected the next morning.
  it.each([
    ['moves on with whoever looks at today', undefined, 3],
    ['stays at a day of the past', '.ec-prev', 1],
  ])('that is left open over night %s', async (_, button, day) => {
    // Fakes only `Date`; real timers are still needed for polling. Months count from 0, so this is
    // 2 March at 18:00.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 2, 18) });
    onTestFinished(() => void vi.useRealTimers());
    let shown: Date | undefined;
    const onDates = ({ detail }: CustomEvent<{ start: Date }>) => (shown = detail.start);
    const calendar = await mount(html`
      <zux-grid-calendar style="height:600px" calendarDefaultView="day" @dateChanged=${onDates}></zux-grid-calendar>
    `);
    await expect.poll(() => shown?.getDate()).toBe(2);
    // Must come before the clock moves on, as it takes the calendar from 2 to 1 March, a day that
    // it should then keep.
    if (button) calendar.shadowRoot?.querySelector<HTMLElement>(`button${button}`)?.click();
    vi.setSystemTime(new Date(2026, 2, 3, 9));
    // Changing the clock alone sends no event, so this makes the calendar look at the date again.
    notifyUi('texts');
    await expect.poll(() => shown?.getDate()).toBe(day);
  });
});
