/** How quickly a board stands. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('boards', true);
  await timed('list', 10)();
  await compare('A board of 300 cards, against the cards in a list', timed('board'), timed('list'), { atMost: 2 });
  await compare('A board of 1,000 cards, against one of 100', timed('board', 1000), timed('board', 100), { atMost: 3 });
  await close();
}
