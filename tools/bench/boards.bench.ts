/** How quickly a board is drawn, and whether a dragged card follows the mouse. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('boards', true);
  await timed('list', 10)();
  await compare('A board of 300 cards, against the cards in a list', timed('board'), timed('list'), { atMost: 2 });
  await compare('A board of 1,000 cards, against one of 100', timed('board', 1000), timed('board', 100), { atMost: 3 });
  await close();
  await measureDrag(compare);
}

/** Measured without slowing the processor down: the browser draws 60 frames a second at most. */
async function measureDrag(compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('boards');
  await tab.setViewportSize({ width: 1440, height: 900 });
  await timed('board')();
  // The card goes to and fro between two columns.
  const drag = async (): Promise<number> => {
    await tab.mouse.move(100, 100);
    await tab.mouse.down();
    const frame = timed('frame')();
    for (let step = 0; step < 60; step++) await tab.mouse.move(100 + Math.abs((step % 30) - 15) * 20, 100 + step);
    const milliseconds = await frame;
    await tab.mouse.up();
    return milliseconds;
  };
  await compare('A frame while a card is dragged, of 20 ms', drag, () => 20, { atMost: 1, rounds: 3 });
  await close();
}
