/*
 * Draws up to 1,000 invented records as a month, a week or a map and answers how long the first
 * one takes to appear. Each entry of `works` passes its element to `draw`, together with a
 * selector that matches a drawn record; `draw` empties the shared `page` before starting the
 * clock.
 */
import '@design-system/foundation/components/zux-app';
import '@grid/modes/zux-grid-calendar';
import '@grid/modes/zux-grid-map';
import { html, nothing, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const today = new Date().setHours(8, 0, 0, 0);
/**
 * Spreads the days from 14 before today to 13 after it, in nine different hours from eight on.
 * Record 1 gets 37 % 28 - 14, five days ago, at nine.
 */
const records = Array.from({ length: 1000 }, (_, at) => ({
  _id: `m${at}`,
  title: `Price labels, aisle ${at}`,
  _geoloc: [2 + (at % 100) / 50, 45 + (at % 77) / 30],
  day: new Date(today + (((at * 37) % 28) - 14) * 86_400_000 + (at % 9) * 3_600_000).toISOString(),
}));

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';
const page = root.appendChild(document.createElement('zux-app')).appendChild(document.createElement('main'));

/** Milliseconds until the first record is drawn on an empty page. */
async function draw(content: unknown, record: string): Promise<number> {
  render(nothing, page);
  await nextFrame();
  const start = performance.now();
  render(content, page);
  // The element fills its shadow root some time after `render` returns, so each frame looks again.
  while (!page.firstElementChild?.shadowRoot?.querySelector(record)) await nextFrame();
  await nextFrame();
  return performance.now() - start;
}

const calendar = (count: number, view: string): Promise<number> =>
  draw(
    html`
      <zux-grid-calendar .events=${records.slice(0, count)} dateField="day" calendarDefaultView=${view}></zux-grid-calendar>
    `,
    '.ec-event',
  );
const card = ({ title }: { title: string }) => html`
  <p>${title}</p>
`;

export const works: Works = {
  month: (count = 100) => calendar(count, 'month'),
  week: (count = 100) => calendar(count, 'week'),
  map: (count = 100) =>
    draw(
      html`
        <zux-grid-map .items=${records.slice(0, count)} .renderCard=${card}></zux-grid-map>
      `,
      '.place.chosen p',
    ),
};
