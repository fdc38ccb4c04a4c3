/*
 * Prepares a phone-like page with 10,000 made-up records and offers the works that are timed on
 * it. The records, the app around the page and the place to draw in are shared, so a work finds
 * what the one before has left. `afresh` clears that place where a new list or new cards are to be
 * measured, while the other works draw over what is there. Two works answer a figure of their own:
 * the longest frame, and the number of requests for more records.
 */
import '@design-system/cards/zux-entity';
import { loadAllIcons } from '@design-system/foundation/components/icon-paths';
import '@design-system/foundation/components/zux-app';
import '@design-system/foundation/components/zux-ion-scroll';
import '@grid/zux-grid';
import type { ZuxGridComponent } from '@grid/zux-grid';
import { html, nothing, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const KINDS = ['Summer window display', 'Price labels, aisle 4', 'Weekly cold-chain check'];

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
const app = root.appendChild(document.createElement('zux-app'));
Object.assign(app, { getSession: () => ({ userId: 'me' }) });
const page = app.appendChild(document.createElement('main'));
page.style.cssText = 'display:block;height:100vh';
void loadAllIcons();

/**
 * 7919 shares no factor with 10,000, so each number from 0 to 9999 occurs in one title, well
 * mixed: record 1 has 7919 and record 2 has 5838.
 */
let missions = Array.from({ length: 10_000 }, (_, index) => ({
  _id: `m${index}`,
  title: `${KINDS[index % 3]} ${(index * 7919) % 10_000}`,
  status: ['booked', 'scheduled', 'finished'][index % 3],
  finishedDate: '2026-03-05T08:00:00Z',
  location: { title: 'Lyon Part-Dieu', address: '69003 Lyon' },
  description: { processIcon: 'image', color: '#7577ff' },
}));

/**
 * Drawing the same template into the same place keeps the list that stands there and only hands it
 * new values. A new list comes about only after the place was cleared or held something else.
 */
async function draw(items = missions, multiple = false): Promise<ZuxGridComponent> {
  render(
    html`
      <zux-grid
        entityType="missions"
        scrollable
        infiniteScrollDisabled
        .multiple=${multiple}
        .items=${items}
        .total=${items.length}
      ></zux-grid>
    `,
    page,
  );
  await nextFrame();
  return page.firstElementChild as ZuxGridComponent;
}

/** Milliseconds that the work takes on a page that was cleared before. */
async function afresh(work: () => unknown): Promise<number> {
  // Takes the old elements away before the clock starts, so that neither their removal nor their
  // reuse affects the figure.
  render(nothing, page);
  await nextFrame();
  const start = performance.now();
  await work();
  return performance.now() - start;
}

export const works: Works = {
  first: () =>
    afresh(async () => {
      const list = await draw();
      // The list draws rows only after it has measured how many fit.
      while (!list.renderRoot.querySelector('.row')) await nextFrame();
      await nextFrame();
    }),
  bare: () =>
    afresh(async () => {
      render(
        missions.slice(0, 30).map(
          (item) => html`
            <zux-entity displayType="card-list" entityType="missions" .item=${item}></zux-entity>
          `,
        ),
        page,
      );
      await nextFrame();
    }),
  async sort() {
    // The new order needs a new array: Lit compares by identity and would pass over one that was
    // reversed in place.
    missions = missions.toReversed();
    await draw();
  },
  /** The longest frame while the list scrolls down in 40 steps. */
  async longestFrame() {
    const list = await draw();
    const area = list.renderRoot.querySelector('zux-ion-scroll') as HTMLElement;
    // The list may still be scrolled down from an earlier run, so it returns to the top and gets
    // ten frames to settle.
    area.scrollTop = 0;
    for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
    let longest = 0;
    let last = performance.now();
    for (let step = 0; step < 40; step++) {
      area.scrollTop += 120;
      await new Promise(requestAnimationFrame);
      const now = performance.now();
      longest = Math.max(longest, now - last);
      last = now;
    }
    return longest;
  },
  /** How many pages of records the list asks for while somebody chooses all rows and takes two out again. */
  async chosen() {
    const list = await draw(missions.slice(0, 20), true);
    // `draw` has set the total to the 20 records given. Raising it afterwards makes the list
    // believe that 9,980 more exist which it has not loaded.
    list.total = 10_000;
    let asked = 0;
    list.addEventListener('fetchData', () => asked++);
    list.choosing.selectAll(true);
    for (const item of missions.slice(0, 2)) list.onItemSelect(item, true);
    await list.updateComplete;
    // Choosing 10,000 and taking two out must leave 9998. Otherwise a count of no requests would
    // say nothing, as the choice itself had failed.
    if (list.choosing.count !== 9998) throw new Error(`${list.choosing.count} are chosen`);
    return asked;
  },
};
