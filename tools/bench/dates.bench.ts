/** On a simple phone: how soon another month is shown, and how often a running timer is drawn. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('dates', true);
  await compare('A month changes, of 16 ms', timed('month'), () => 16, { atMost: 1 });
  await compare('A timer is drawn in 3 seconds, of 3 times', timed('timer'), () => 3, { atMost: 1, rounds: 3 });
  await close();
}
