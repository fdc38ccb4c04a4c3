/** Who may publish a campaign, and so decide about all of its missions. */
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller } from '../../backend';
import { forbidden, notFound } from '../../http/errors';
import { textsIn } from '../../query/values';

export const mayPublish = ({ isAdmin, roles, userId }: Caller, campaign: EntityBase): boolean =>
  isAdmin || roles.includes('clientadmin') || publishersOf(campaign).includes(userId);

/** The people and groups who may publish a campaign: its owner, else whoever created it, and those whom it names. */
export function publishersOf({ ownerRef, creatorRef, _acl, editorsRef, publishersRef }: EntityBase): string[] {
  return textsIn([ownerRef ?? creatorRef ?? _acl?.creator, editorsRef, publishersRef].flat());
}

/** The people who look after a campaign, else those who run the company. */
export function keepersOf({ accounts }: Backend, tenantId: string, campaign?: EntityBase): string[] {
  const { ownerRef, creatorRef, editorsRef, publishersRef }: Partial<EntityBase> = campaign ?? {};
  const keepers = accounts.usersOfGroups(tenantId, textsIn([ownerRef, creatorRef, editorsRef, publishersRef].flat()));
  return keepers.length ? keepers : accounts.usersOfGroups(tenantId, ['admin', 'clientadmin']);
}

/**
 * The campaigns with these ids, if the caller may publish them. Everybody makes forms, but missions bring stores work, and have a price.
 */
export function publishableCampaigns({ database }: Backend, caller: Caller, ids: readonly string[]): EntityBase[] {
  if (!caller.isAdmin && !hasPermission(caller.roles, 'canViewCampaigns')) throw forbidden('Others publish campaigns');
  return ids.map((id) => {
    const campaign = database.collection('missiondescriptions').get(id);
    if (campaign?._tenantRef !== caller.tenantId) throw notFound('There is no such campaign');
    if (!mayPublish(caller, campaign)) throw forbidden('Others publish this campaign');
    return campaign;
  });
}
