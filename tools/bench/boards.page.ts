/*
 * Times how long content takes to appear on an emptied page, and how evenly frames follow each
 * other. The board and the list show the same cards and go through the same `draw`, so their times
 * can be compared. `frame` draws nothing itself: it watches whatever stands on the page, so that
 * has to be drawn first.
 */
import '@design-system/cards/small/zux-card-kanban';
import '@design-system/cards/zux-entity';
import '@design-system/foundation/components/zux-app';
import '@grid/modes/zux-kanban';
import { html, nothing, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const columns = Array.from({ length: 8 }, (_, at) => ({ _id: `c${at}`, title: `Column ${at}` }));
const cards = Array.from({ length: 1000 }, (_, at) => ({
  _id: `card${at}`,
  kanbanColumnId: `c${at % 8}`,
  mission: { _id: `m${at}`, title: `Order oak leaves ${at}`, uniqueKeySuffix: at },
  user: { _id: 'u', firstName: 'Samira', lastName: 'Belkacem' },
}));
const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';
const app = root.appendChild(document.createElement('zux-app'));
const page = app.appendChild(document.createElement('main'));

/** Milliseconds until the content is drawn on an empty page. */
async function draw(content: unknown): Promise<number> {
  // Emptied first, because lit would otherwise keep the elements of the last drawing and merely
  // update them.
  render(nothing, page);
  await nextFrame();
  const start = performance.now();
  render(content, page);
  await nextFrame();
  return performance.now() - start;
}

export const works: Works = {
  board: (count = 300) =>
    draw(html`
      <zux-kanban entityType="missiondatas" .columns=${columns} .items=${cards.slice(0, count)}></zux-kanban>
    `),
  /** The median time between two frames, of the next 40 frames. */
  async frame() {
    const times: number[] = [];
    while (times.length < 41) times.push(await new Promise<number>(requestAnimationFrame));
    // `at` counts from 0 in the shortened list, so `times[at]` is the frame before: 41 times give
    // 40 gaps.
    const between = times.slice(1).map((time, at) => time - times[at]);
    return between.sort((a, b) => a - b)[20];
  },
  list: (count = 300) =>
    draw(
      cards.slice(0, count).map(
        (card) => html`
          <zux-entity displayType="card-kanban" entityType="missiondatas" .item=${card}></zux-entity>
        `,
      ),
    ),
};
