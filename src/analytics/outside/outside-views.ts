/** The views that an outside service has of the tenant's work, by the name in their address. */
import type { UserRights } from '@core/session/user-rights';

export interface OutsideView {
  id: string;
  /** At the service. */
  path: string;
  title: string;
  icon: string;
  isShown(rights: UserRights): boolean;
}

const isAnalystWith = (rights: UserRights, role: string): boolean => rights.hasRole('stat') && rights.hasRole(role);

export const OUTSIDE_VIEWS: readonly OutsideView[] = [
  {
    ...{ id: 'campaigns', path: 'Missionreport/missions', title: 'CAMPAIGNS', icon: 'campaign' },
    isShown: (rights) => rights.isAdmin() || isAnalystWith(rights, 'missionanalysis'),
  },
  {
    ...{ id: 'requests', path: 'Request/RequestDashboard', title: 'REQUESTS', icon: 'request' },
    isShown: (rights) => rights.getPermissions().canViewServiceTableau,
  },
  {
    ...{ id: 'todos', path: 'Tasksv2/ActionPlanDashboard', title: 'TODOPLURAL', icon: 'action-plan' },
    isShown: (rights) => rights.hasRole('stat') && rights.getPermissions().canViewActionPlans,
  },
  {
    ...{ id: 'tasks', path: 'Tasksv2/TaskDashboard', title: 'TASKS', icon: 'task' },
    isShown: (rights) => rights.isAdmin() || isAnalystWith(rights, 'taskassign'),
  },
  {
    ...{ id: 'polls', path: 'EEPolls/PollsAnalysis', title: 'POLLS', icon: 'poll' },
    isShown: (rights) => rights.hasRole('stat') && rights.getPermissions().canViewAllPolls,
  },
  // The menu of the news leads there.
  {
    ...{ id: 'engagement', path: 'employee_engagement/EmployeeEngagement', title: 'ENGAGE', icon: 'explore' },
    isShown: () => false,
  },
];
