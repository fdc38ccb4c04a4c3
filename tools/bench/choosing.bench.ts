/** How fast long lists of options open on a simple phone. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('choosing', true);
  await compare('1,000 options, against 20', timed('many'), timed('few'), { atMost: 2 });
  await close();
}
