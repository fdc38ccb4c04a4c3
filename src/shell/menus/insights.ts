/** Decides who sees results, and on which page. */
import type { UserRights } from '@core/session/user-rights';

export function canViewInsights(rights: UserRights): boolean {
  const p = rights.getPermissions();
  const isAnalyst = rights.hasRole('stat');
  return (
    p.canViewDashboard ||
    p.canViewServiceTableau ||
    rights.isAdmin() ||
    rights.hasRole('quelm_admin') ||
    (isAnalyst && (p.canViewActionPlans || p.canViewAllPolls || p.canViewSalesAI)) ||
    (isAnalyst && rights.hasRoles(['missionanalysis', 'taskassign']))
  );
}

export const hasInsights = (rights: UserRights): boolean => isStoreUser(rights) || canViewInsights(rights);

/** People who work in a store see the figures of that store. */
export const getInsights = (rights: UserRights): 'mystore' | 'managerinsights' =>
  isStoreUser(rights) ? 'mystore' : 'managerinsights';

const isStoreUser = (rights: UserRights): boolean => rights.isStore() || rights.isStoreManager();
