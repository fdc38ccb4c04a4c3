/** The tabs of a profile, who sees them, and the titles of their figures. */
import type { Permissions } from '@contract/permissions';
import type { WorkTab } from '@core/services/learning/user-kpis.service';

export type ProfileTab = 'account' | WorkTab;

interface TabPlan {
  value: ProfileTab;
  icon: string;
  /** The key of the title. */
  title: string;
  isShown: (permissions: Permissions) => boolean;
}

/**
 * The order here is the order of the tabs. The first one is shown to everybody, so the list is
 * never empty and index 0 is 'account'.
 */
const PLANS: TabPlan[] = [
  { value: 'account', icon: 'profile', title: 'GENERAL', isShown: () => true },
  { value: 'engage', icon: 'explore', title: 'ENGAGE', isShown: ({ canViewFeed }) => canViewFeed },
  { value: 'operate', icon: 'product-briefcase', title: 'OPERATE', isShown: ({ hasTolvarin }) => hasTolvarin },
  { value: 'learn', icon: 'diploma', title: 'LEARN', isShown: ({ canViewMicrolearning }) => canViewMicrolearning },
];

/**
 * Positions depend on the permissions: without 'operate' the tab 'learn' is at index 2 instead of
 * 3. Look up a tab in this result, not in PLANS.
 */
export const profileTabsOf = (permissions: Permissions): TabPlan[] => PLANS.filter(({ isShown }) => isShown(permissions));

export const COUNTERS: Record<WorkTab, { title: string; emptyState: string }> = {
  engage: { title: 'ZUVEXAFEED', emptyState: 'feed' },
  operate: { title: 'MISSIONS', emptyState: 'missions' },
  learn: { title: 'COURSES', emptyState: 'courses' },
};
