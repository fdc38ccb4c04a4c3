/** Who may publish a campaign, and so decide about all of its missions. */
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller } from '../backend';
import { forbidden, notFound } from '../errors';

const RESPONSIBLE = ['ownerRef', 'creatorRef', 'editorsRef', 'publishersRef'];

export function mayPublish({ isAdmin, roles, userId }: Caller, campaign: EntityBase): boolean {
  if (isAdmin || roles.includes('clientadmin')) return true;
  const names = (field: string): boolean => ([] as unknown[]).concat(campaign[field]).includes(userId);
  // Whoever gave a campaign away has no more to do with it.
  return RESPONSIBLE.filter((field) => field !== 'creatorRef' || !campaign['ownerRef']).some(names);
}

export function publishableCampaigns({ database }: Backend, caller: Caller, ids: readonly string[]): EntityBase[] {
  return ids.map((id) => {
    const campaign = database.collection('missiondescriptions').get(id);
    if (campaign?._tenantRef !== caller.tenantId) throw notFound('There is no such campaign');
    if (!mayPublish(caller, campaign)) throw forbidden('Others publish this campaign');
    return campaign;
  });
}
