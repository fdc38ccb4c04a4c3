/** Rows of records: how long they take to stand, and what a change costs. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('cards', true);
  await compare('200 rows, against plain markup', timed('rows'), timed('plain'), { atMost: 15 });
  await compare('A screen of 20 rows, of 50 ms', timed('rows', 20), () => 50, { atMost: 1 });
  await close();
}
