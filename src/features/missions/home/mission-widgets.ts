/** The home page's widgets with missions. Store managers have fewer of them, but with more in each. */
import { type HomeWidgetDefinition, isOnline } from '@shell/utils/feature';

/**
 * Spread into the entries below, so a change here affects every widget that uses it.
 */
const everywhere = { web: true, mobile: true };
const onPhone = { web: false, mobile: true };

/**
 * Shared by three entries that show the same component; their `inputs` alone decide what it lists
 * and whether requests can be created.
 */
const loadRequests = () => import('./requests-grid.component').then((m) => m.RequestsGridComponent);

/**
 * Where store managers and others get different widgets for the same place, two entries share a
 * position and have opposite `storeManager` values, as at 10 and at 50. Entries without
 * `storeManager` make no such distinction.
 */
export const missionWidgets: HomeWidgetDefinition[] = [
  {
    name: 'MYMISSIONS',
    icon: 'mission',
    position: 10,
    ...everywhere,
    storeManager: true,
    locked: true,
    // A dynamic import, like the other loaders here, so the component's code is fetched only once
    // the loader is called. A static import of it would undo that.
    load: () => import('./todos-grid.component').then((m) => m.TodosGridComponent),
  },
  {
    name: 'MISSIONPLURAL',
    icon: 'mission',
    position: 10,
    ...onPhone,
    storeManager: false,
    locked: true,
    load: () => import('./missions-grid.component').then((m) => m.MissionsGridComponent),
  },
  {
    name: 'TODOPLURAL',
    icon: 'todo',
    position: 20,
    ...onPhone,
    storeManager: false,
    permissions: ['canViewActionPlans'],
    load: () => import('./actionplans-grid.component').then((m) => m.ActionPlansGridComponent),
  },
  {
    name: 'TOVALIDATE',
    icon: 'check',
    position: 40,
    ...onPhone,
    permissions: ['canValidate'],
    isPossible: isOnline,
    load: () => import('./missions-validate-grid.component').then((m) => m.MissionsValidateGridComponent),
  },
  {
    name: 'TOVALIDATEVISIT',
    icon: 'visit',
    position: 45,
    ...onPhone,
    permissions: ['canValidateVisit'],
    isPossible: isOnline,
    load: () => import('./visits-validate-grid.component').then((m) => m.VisitsValidateGridComponent),
    tab: {
      title: 'TOVALIDATEVISIT',
      value: 'visits',
      position: 30,
      // The tab has its own check, read from the permissions at the time of the call, and does not
      // rely on the widget's `permissions` list.
      isShown: (rights) => rights.getPermissions().canValidateVisit,
    },
  },
  {
    name: 'SERVICES',
    icon: 'request',
    position: 50,
    ...everywhere,
    storeManager: true,
    permissions: ['canReceiveService', 'canCreateService'],
    load: loadRequests,
    // Creating follows the user's permission, since this one widget also stands for the raised
    // requests that others see in a separate one.
    inputs: ({ canCreateService }) => ({ mode: 'storeManagerMode', canCreate: canCreateService }),
  },
  {
    name: 'REQUESTRECEIVEDS',
    icon: 'request',
    position: 50,
    ...onPhone,
    storeManager: false,
    permissions: ['canReceiveService'],
    load: loadRequests,
    // Creation is off even for users who hold `canCreateService`; the entry for raised requests
    // offers it instead.
    inputs: () => ({ mode: 'managerMode', includeRaised: false, canCreate: false }),
  },
  {
    name: 'REQUESTRAISEDS',
    icon: 'request',
    position: 52,
    ...onPhone,
    storeManager: false,
    permissions: ['canCreateService'],
    load: loadRequests,
    // Differs from the entry for received requests only in these inputs, its permission, its name
    // and its position, which puts it directly after that one.
    inputs: ({ canCreateService }) => ({ mode: 'managerMode', includeRaised: true, canCreate: canCreateService }),
  },
  {
    name: 'STARTREQUEST',
    icon: 'form',
    position: 55,
    ...onPhone,
    permissions: ['canCreateService'],
    isActive: false,
    load: () => import('./services-grid.component').then((m) => m.ServicesGridComponent),
  },
  {
    name: 'POLLS',
    icon: 'poll',
    position: 60,
    ...everywhere,
    permissions: ['canViewPoll'],
    load: () => import('./polls-grid.component').then((m) => m.PollsGridComponent),
    tab: { title: 'POLLS', value: 'polls', position: 10, isShown: (rights) => rights.getPermissions().canViewPoll },
  },
];
