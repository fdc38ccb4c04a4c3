/**
 * Gives stores that have a queue, but no link to it yet, the short link for their window; those of the demo are such. Copied companies once
 * had the links of the original, where their customers joined its queue: they get their own.
 */
import { QUEUE_SWITCHES } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import { randomBytes } from 'node:crypto';
import { publicAddress } from '../../accounts/public-address';
import type { Backend } from '../../backend';
import { EVERY_COMPANY } from '../../database/companies';
import { forEach } from '../../work/clocks';
import { ownAddress } from '../../media/addresses';

export async function linkRunningQueues(backend: Backend): Promise<void> {
  const { database } = backend;
  const [stores, shortLinks] = [database.collection('locations'), database.collection('shortlinks')];
  const hasOwn = ({ waitlistUrl, _tenantRef }: EntityBase): boolean => {
    const slashtag = /\/s\/([\w-]+)$/.exec(String(waitlistUrl ?? '').slice(0, 500))?.[1];
    const [link] = slashtag ? shortLinks.find({ slashtag }, EVERY_COMPANY) : [];
    return Boolean(waitlistUrl) && (link?._tenantRef ?? _tenantRef) === _tenantRef;
  };
  const isMissing = stores.all().filter((store) => !hasOwn(store) && QUEUE_SWITCHES.some((name) => store[name] === true));
  await forEach(backend, isMissing, async (store) => {
    const tenantId = String(store._tenantRef);
    const destination = await publicAddress(backend, tenantId, 'waitlist', { collectionName: 'locations', id: store._id });
    const slashtag = randomBytes(5).toString('base64url');
    await shortLinks.put([{ slashtag, destination, _tenantRef: tenantId }]);
    const now = stores.get(store._id);
    if (now) await stores.put([{ ...now, waitlistUrl: ownAddress(`s/${slashtag}`) }], { operation: 'queue', isSilent: true });
  });
}
