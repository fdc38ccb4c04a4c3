/** Finding the places of a spreadsheet's stores: the client's own work should hardly add to the time of the map service. */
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
