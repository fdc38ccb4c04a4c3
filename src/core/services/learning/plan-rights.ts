/** Who may do what with a plan and its lessons. */
import type { Plan } from '@models/plan.model';

export enum EntityRole {
  owner = 'owner',
  editor = 'editor',
  publisher = 'publisher',
  viewer = 'viewer',
}

type Shared = Pick<Plan, '_acl' | 'ownerRef' | 'editorsRef' | 'publishersRef' | 'viewersRef'>;

/** A role whose list the plan lacks refuses everybody, whichever others are asked for. */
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
