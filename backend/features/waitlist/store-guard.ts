/** Which settings of its queue a store may have, and which of them somebody may change who leads only this store. */
import { hasPermission } from '@contract/permissions';
import { QUEUE_CHOICES, QUEUE_SWITCHES } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import type { Database } from '../../backend';
import { ownAddress } from '../../media/addresses';
import type { Entry } from '../../records/entry';

export function guardStore({ database, caller, record, before }: Entry): void {
  const link = before && linkToQueue(database, record['waitlistUrl'], before);
  if (link) record['waitlistUrl'] = link;
  if (before && !caller.isAdmin && !hasPermission(caller.roles, 'canKeepStores')) {
    const allowed: readonly string[] = [...QUEUE_CHOICES, ...(link ? ['waitlistUrl'] : [])];
    for (const name of Object.keys({ ...before, ...record })) if (!allowed.includes(name)) record[name] = before[name];
  }
  // Without a queue there is no link to one.
  if (!QUEUE_SWITCHES.some((name) => record[name])) record['waitlistUrl'] = undefined;
}

/** The link, if it is one that was made for the queue of this store, on this host: customers trust it. */
function linkToQueue(database: Database, address: unknown, store: EntityBase): string | undefined {
  const slashtag = /^https?:\/\/[^/]+\/s\/([\w-]+)$/.exec(String(address).slice(0, 500))?.[1];
  const [link] = slashtag ? database.collection('shortlinks').find({ slashtag }, store._tenantRef) : [];
  const query = new URLSearchParams(String(link?.['destination']).split('?')[1]);
  return query.get('mode') === 'waitlist' && query.get('id') === store._id ? ownAddress(`s/${slashtag}`) : undefined;
}
