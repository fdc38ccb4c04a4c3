/** Translating the texts of a long form. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('texts');
  await compare('The longest task while 300 texts are translated, of 50 ms', timed('translate'), () => 50, {
    atMost: 1,
    rounds: 9,
  });
  // Reads the peak that the translations above have left in the page, so it must follow them, and
  // one round is enough.
  await compare('Requests at a time, of 8', timed('mostAtOnce'), () => 8, { atMost: 1, rounds: 1 });
  await close();
}
