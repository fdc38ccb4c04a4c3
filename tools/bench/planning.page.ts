/*
 * Runs in the bench page and answers named works. Two of them draw a week of opening hours, open
 * or closed, and resolve after the next frame; the third scrolls a long list of people and answers
 * its longest frame. All share one root element and replace its whole content, so they have to run
 * one after another.
 */
import '@forms/dates/zux-form-openinghours';
import type { OpeningHours } from '@forms/dates/opening-hours';
import '@forms/picking/zux-form-permissions';
import { html, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';

async function drawWeek(isOpen: boolean): Promise<void> {
  // The padding adds the zero that hours below ten lack: 9 becomes 09:00 to 10:00.
  const periods = isOpen
    ? [6, 9, 12, 15, 18].map((hour) => ({ from: `${hour}:00`.padStart(5, '0'), to: `${hour + 1}:00`.padStart(5, '0') }))
    : [];
  const days = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'];
  const value = Object.fromEntries(days.map((day) => [day, { isOpen, periods }])) as OpeningHours;
  const page = document.createElement('main');
  // Lit keeps its state on the container it renders into, so a new main element makes each work
  // build its elements anew instead of updating the earlier ones.
  root.replaceChildren(page);
  render(
    html`
      <zux-form-openinghours .value=${value}></zux-form-openinghours>
    `,
    page,
  );
  await nextFrame();
}

const people = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ _id: `u${index}`, firstName: 'Maya', lastName: `Rowe ${index}` }));

export const works: Works = {
  open: () => drawWeek(true),
  closed: () => drawWeek(false),
  /** Scrolls through 5,000 people for two seconds. Answers the longest frame in milliseconds. */
  async people() {
    const page = document.createElement('main');
    page.style.cssText = 'height:600px';
    root.replaceChildren(page);
    render(
      html`
        <zux-form-permissions .owner=${people(1)[0]} .viewers=${people(5000)}></zux-form-permissions>
      `,
      page,
    );
    await new Promise((resolve) => setTimeout(resolve, 1000));
    const list = page.querySelector('zux-form-permissions')?.shadowRoot?.querySelector('zux-ion-scroll');
    const scroller = findScroller(list);
    let longest = 0;
    let last = performance.now();
    const end = last + 2000;
    while (last < end) {
      scroller.scrollTop += 60;
      await new Promise(requestAnimationFrame);
      const now = performance.now();
      longest = Math.max(longest, now - last);
      last = now;
    }
    // Reaching 3,000 pixels takes 50 steps of 60, as scrollTop stops growing at the end of a list.
    if (scroller.scrollTop < 3000) throw new Error('The list does not scroll');
    return longest;
  },
};

function findScroller(element: Element | null | undefined): Element {
  const elements = [element, ...(element?.shadowRoot?.querySelectorAll('*') ?? [])];
  // The margin of 1,000 pixels passes over elements that overflow only a little. A missing list
  // leaves nothing to find, and so ends in the error below.
  const found = elements.find((each) => each && each.scrollHeight > each.clientHeight + 1000);
  if (!found) throw new Error('There is no list to scroll');
  return found;
}
