/*
 * Puts one element at a time into a shared root and watches it at work. Both works return a
 * number, which `compare` takes as the figure instead of the running time, so setting up the
 * element through `draw` does not count.
 */
import '@design-system/widgets/calendar/zux-calendar';
import type { ZuxCalendar } from '@design-system/widgets/calendar/zux-calendar';
import '@design-system/widgets/info/zux-date';
import type { ZuxDate } from '@design-system/widgets/info/zux-date';
import { addToDate } from '@helpers/dates';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';

/**
 * Sets the properties before the element enters the document, so that it does not have to be drawn
 * a second time for them.
 */
async function draw<Element extends HTMLElement>(tag: string, properties: Partial<Element>): Promise<Element> {
  const element = Object.assign(document.createElement(tag), properties) as Element;
  root.replaceChildren(element);
  await nextFrame();
  return element;
}

export const works: Works = {
  /** The median of the milliseconds from the tap on the arrow until the next month is laid out. */
  async month() {
    const markers = Array.from({ length: 200 }, (_, day) => addToDate(new Date(), 'day', day));
    const calendar = await draw<ZuxCalendar>('zux-calendar', { isDatePicker: true, markers });
    // Looked up for each click, in case the calendar has replaced the button while drawing.
    const next = (): HTMLElement => calendar.shadowRoot?.querySelector('.next-month') as HTMLElement;
    const MONTHS = 20;
    const spent: number[] = [];
    for (let month = 0; month < MONTHS; month++) {
      const start = performance.now();
      next().click();
      await calendar.updateComplete;
      // Reading the size forces the layout now. Without it the time would end when the elements
      // have changed but are not yet laid out.
      calendar.getBoundingClientRect();
      spent.push(performance.now() - start);
      // Outside the measured time, this lets the browser show the month before the next click.
      await nextFrame();
    }
    // Of 20 sorted times this is the one at index 10, the upper of the two in the middle.
    return spent.sort((a, b) => a - b)[MONTHS / 2];
  },
  /** How often a running timer is drawn in three seconds. */
  async timer() {
    const timer = await draw<ZuxDate>('zux-date', { timerMode: true });
    let drawn = 0;
    // The callback runs once for a batch of changes, so a drawing that touches several nodes
    // counts once.
    const observer = new MutationObserver(() => drawn++);
    observer.observe(timer.shadowRoot as ShadowRoot, { subtree: true, childList: true, characterData: true });
    await new Promise((resolve) => setTimeout(resolve, 3000));
    observer.disconnect();
    return drawn;
  },
};
