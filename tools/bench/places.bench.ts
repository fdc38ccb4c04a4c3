/** What lies around the questions for places must not be felt. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('places');
  await compare('400 stores of a sheet are placed, against asking alone', timed('place'), timed('ask'), {
    atMost: 1.3,
    rounds: 5,
  });
  await close();
}
