/** A table of 10,000 records on a slow processor. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { tab, timed, close } = await openPage('tables', true);
  await tab.setViewportSize({ width: 1440, height: 900 });
  // `draw` comes first, as it creates the table that `sort` and `group` then change in the same
  // tab.
  await compare('First rows of a table of 10,000, of 1 s', timed('draw'), () => 1000, { atMost: 1 });
  await compare('10,000 rows of a table sorted by text, of 0.5 s', timed('sort'), () => 500, { atMost: 1 });
  // The limit is relative: grouping may take up to twice as long as sorting, however fast the
  // machine is.
  await compare('10,000 rows under two levels of groups, against sorting them', timed('group'), timed('sort'), { atMost: 2 });
  await close();
}
