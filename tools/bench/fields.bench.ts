/** How fast a long form is drawn, and how soon it learns what is typed. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('fields');
  await compare('200 framed fields, against plain ones', timed('fields'), timed('plain'), { atMost: 15 });
  await compare('200 framed fields, of 500 ms', timed('fields'), () => 500, { atMost: 1 });
  await compare('From the key to the report, of 16 ms', timed('typing'), () => 16, { atMost: 1 });
  await close();
}
