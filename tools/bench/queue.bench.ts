/** How much work serving a customer in a long queue is for the backend. */
import type { Visit } from '@contract/waitlist';
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import type { Compare } from './compare';

const ROUND = 10;

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  const stores = { long: 500, short: 5 };
  // The ids join store and place, such as long0 to long499 and short0 to short4, and the first in
  // line has waited longest.
  await backend.fill({
    locations: Object.keys(stores).map((_id) => ({ _id, _tenantRef: 'garden', activateWaitlist: true, _acl: acl(['all']) })),
    waitlistZuvexaVisits: Object.entries(stores).flatMap(([store, count]) =>
      Array.from({ length: count }, (_, place) => ({
        _id: `${store}${place}`,
        _tenantRef: 'garden',
        locationRef: store,
        queueRef: store,
        state: 'WAITING',
        waitlistTime: new Date(Date.now() - 1000 * (count - place)),
        partySize: 2,
        _acl: acl(['all']),
      })),
    ),
  });
  const move = async (visitRef: string, state: Visit['state']): Promise<void> => {
    await backend.call('admin', 'POST', '/waitlist/updateWaitlistVisitState', { visitRef, state });
  };
  /** Milliseconds of processor time, in which other programs on the machine do not count. */
  const serve = (store: string) => async (): Promise<number> => {
    const start = process.cpuUsage();
    // Rounds 0 to 4 call the first five visits to be served, and rounds 5 to 9 put the same five
    // back: round 7 returns long2 to WAITING. So each measurement leaves the states as it found
    // them. The short queue needs its five visits for this.
    for (let round = 0; round < ROUND; round++) await move(`${store}${round % 5}`, round % 10 < 5 ? 'SERVING' : 'WAITING');
    const { user, system } = process.cpuUsage(start);
    // cpuUsage counts in microseconds: 4,500 for user and 500 for system make 5 ms.
    return (user + system) / 1000;
  };
  // One uncounted pass for each store keeps the cost of first calls out of the comparison.
  for (const store of Object.keys(stores)) await serve(store)();
  await compare('Serving a customer while 500 wait, against 5', serve('long'), serve('short'), { atMost: 2, rounds: 31 });
  await backend.stop();
}
