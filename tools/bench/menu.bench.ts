/** How long the side menu takes to update after each navigation. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('menu');
  await compare('A menu of 40 entries rebuilt, of 16 ms', timed('menu'), () => 16, { atMost: 1 });
  await close();
}
