/** Gives stores whose queue runs already the short link that hangs in their window, such as those of the demo. */
import { QUEUE_SWITCHES } from '@contract/waitlist';
import { randomBytes } from 'node:crypto';
import { publicAddress } from '../accounts/public-address';
import type { Backend } from '../backend';
import { forEach } from '../clocks';
import { ownAddress } from '../media/addresses';

export async function linkRunningQueues(backend: Backend): Promise<void> {
  const { database } = backend;
  const stores = database.collection('locations');
  // A store that has its link keeps it, so another call makes no second one.
  const isMissing = stores.all().filter((store) => !store['waitlistUrl'] && QUEUE_SWITCHES.some((name) => store[name] === true));
  await forEach(backend, isMissing, async (store) => {
    const tenantId = String(store._tenantRef);
    const destination = await publicAddress(backend, tenantId, 'waitlist', { collectionName: 'locations', id: store._id });
    // Five random bytes become seven characters that can stand in an address as they are.
    const slashtag = randomBytes(5).toString('base64url');
    // Stored before the store names it, so that the address leads somewhere as soon as it is
    // shown.
    await database.collection('shortlinks').put([{ slashtag, destination, _tenantRef: tenantId }]);
    // Read again: the store may have been changed or deleted during the waits above, and writing
    // back `store` would undo that.
    const now = stores.get(store._id);
    if (now) await stores.put([{ ...now, waitlistUrl: ownAddress(`s/${slashtag}`) }], { operation: 'queue', isSilent: true });
  });
}
