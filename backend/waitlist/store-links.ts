/** Gives stores whose queue runs already the short link that hangs in their window, such as those of the demo. */
import { QUEUE_SWITCHES } from '@contract/waitlist';
import { randomBytes } from 'node:crypto';
import { NOBODY } from '../accounts/accounts';
import type { Backend } from '../backend';
import { ownAddress } from '../media/addresses';

const TEN_YEARS = 3650 * 24 * 60 * 60;

export async function linkRunningQueues({ database, accounts }: Backend): Promise<void> {
  const stores = database.collection('locations');
  const isMissing = stores.all().filter((store) => !store['waitlistUrl'] && QUEUE_SWITCHES.some((name) => store[name] === true));
  for (const store of isMissing) {
    const tenantId = String(store._tenantRef);
    const caller = { ...NOBODY, tenantId, tenantName: String(database.collection('tenants').get(tenantId)?.['name'] ?? '') };
    const token = await accounts.linkToken(caller, { collectionName: 'locations', id: store._id }, TEN_YEARS);
    const slashtag = randomBytes(5).toString('base64url');
    const query = new URLSearchParams({ mode: 'waitlist', token, id: store._id, tenantRef: tenantId, external: 'true' });
    const destination = ownAddress(`#/missionviewer?${query.toString()}`);
    await database.collection('shortlinks').put([{ slashtag, destination, _tenantRef: tenantId }]);
    const now = stores.get(store._id);
    if (now) await stores.put([{ ...now, waitlistUrl: ownAddress(`s/${slashtag}`) }], { operation: 'queue', isSilent: true });
  }
}
