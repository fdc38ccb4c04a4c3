/** Who may do what with a plan and its lessons. */
import type { Plan } from '@models/plan.model';

export enum EntityRole {
  owner = 'owner',
  editor = 'editor',
  publisher = 'publisher',
  viewer = 'viewer',
}

type Shared = Pick<Plan, '_acl' | 'ownerRef' | 'editorsRef' | 'publishersRef' | 'viewersRef'>;

/**
 * Whether somebody may do something with a plan that needs one of the `roles`. When the plan has no list for one of them,
 * nobody has the right, whatever the other roles say.
 */
export function hasPlanPermission(plan: Shared, roles: readonly EntityRole[], userId: string | null, isAdmin = false): boolean {
  const creator = plan._acl?.creator;
  if (isAdmin || (userId && [creator, plan.ownerRef].includes(userId))) return true;
  if (!roles.length || !userId) return false;
  const lists = {
    [EntityRole.owner]: creator ? [creator] : undefined,
    [EntityRole.editor]: plan.editorsRef,
    [EntityRole.publisher]: plan.publishersRef,
    [EntityRole.viewer]: plan.viewersRef,
  };
  const asked = roles.map((role) => lists[role]);
  return asked.every((list) => list) && asked.some((list) => list?.includes(userId));
}
