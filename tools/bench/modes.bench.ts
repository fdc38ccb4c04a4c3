/** Many records in the different views of a list. Boards are measured in `boards.bench.ts`. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('modes', true);
  await tab.setViewportSize({ width: 1440, height: 900 });
  const atMost = { atMost: 3, rounds: 5 };
  await compare('A month of 1,000 entries, against 100', timed('month', 1000), timed('month', 100), atMost);
  await compare('A week of 1,000 entries, against 100', timed('week', 1000), timed('week', 100), atMost);
  await compare('A map of 1,000 pins, against 100', timed('map', 1000), timed('map', 100), atMost);
  await close();
}
