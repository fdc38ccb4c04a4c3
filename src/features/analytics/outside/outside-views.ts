/** The views of an outside service with charts of the tenant's work, by the name in their address. */
import { OUTSIDE_VIEW_PATHS } from '@contract/outside-views';
import type { UserRights } from '@core/session/user-rights';

export interface OutsideView {
  id: string;
  /** The path of the view at the service. */
  path: string;
  title: string;
  icon: string;
  isShown(rights: UserRights): boolean;
}

const isAnalystWith = (rights: UserRights, role: string): boolean => rights.hasRole('stat') && rights.hasRole(role);

export const OUTSIDE_VIEWS: readonly OutsideView[] = [
  {
    id: 'campaigns',
    path: OUTSIDE_VIEW_PATHS.campaigns,
    title: 'CAMPAIGNS',
    icon: 'campaign',
    isShown: (rights) => rights.isAdmin() || isAnalystWith(rights, 'missionanalysis'),
  },
  {
    id: 'requests',
    path: OUTSIDE_VIEW_PATHS.requests,
    title: 'REQUESTS',
    icon: 'request',
    isShown: (rights) => rights.getPermissions().canViewServiceTableau,
  },
  {
    id: 'todos',
    path: OUTSIDE_VIEW_PATHS.todos,
    title: 'TODOPLURAL',
    icon: 'action-plan',
    isShown: (rights) => rights.hasRole('stat') && rights.getPermissions().canViewActionPlans,
  },
  {
    id: 'tasks',
    path: OUTSIDE_VIEW_PATHS.tasks,
    title: 'TASKS',
    icon: 'task',
    isShown: (rights) => rights.isAdmin() || isAnalystWith(rights, 'taskassign'),
  },
  {
    id: 'polls',
    path: OUTSIDE_VIEW_PATHS.polls,
    title: 'POLLS',
    icon: 'poll',
    isShown: (rights) => rights.hasRole('stat') && rights.getPermissions().canViewAllPolls,
  },
  // The menu of the news leads to this view.
  {
    id: 'engagement',
    path: OUTSIDE_VIEW_PATHS.engagement,
    title: 'ENGAGE',
    icon: 'explore',
    isShown: () => false,
  },
];

/** The address of a view that is limited to some people. The company and the device are added when the address is signed. */
export function getTableauRawUrl(path: string, tags: readonly string[] = [], groups: readonly string[] = []): string {
  const listOf = (name: string, values: readonly string[]): string[] =>
    values.length ? [`${name}=${values.map(encodeURIComponent).join(',')}`] : [];
  const parameters = [...listOf('tag', tags), ...listOf('group_id', groups)];
  return [path, ...(parameters.length ? [parameters.join('&')] : [])].join('?');
}
