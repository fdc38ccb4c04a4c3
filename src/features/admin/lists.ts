/*
 * Gathers the entries of the admin console in one array: first the imported definitions, then four
 * entries for views of their own. The imported definitions load together with this module, while
 * the four views bring a function that fetches their component on demand. The array isn't sorted
 * by position: these four have 300, 110, 320 and 480 in this order.
 */
import type { AdminEntry } from '@shell/lists/admin-entry';
import { companies } from './collections/companies';
import { datasetsList } from './collections/datasets';
import { groups } from './collections/groups';
import {
  apiKeys,
  blockedAddresses,
  mailEvents,
  passwordChanges,
  permissionLists,
  permissions,
  problems,
} from './collections/logs';
import { packages } from './collections/packages';
import { roles } from './collections/roles';
import { stores } from './collections/stores';
import { courseCategories, formTemplates, messageTemplates } from './collections/templates';
import { users } from './collections/users';

export const adminLists: readonly AdminEntry[] = [
  ...[users, groups, roles, stores, datasetsList, courseCategories, formTemplates, messageTemplates, packages],
  ...[permissionLists, permissions, companies, apiKeys, problems, blockedAddresses, mailEvents, passwordChanges],
  {
    value: 'tenant',
    title: 'OWNCOMPANY',
    icon: 'settings',
    position: 300,
    hidesHeader: true,
    // The component's code is fetched only when load is called. A static import of it at the top
    // would put it into the bundle of this list.
    load: () => import('./tenant-view.component').then((m) => m.TenantViewComponent),
  },
  {
    value: 'geocoding',
    title: 'STORESFROMSHEET',
    icon: 'position',
    position: 110,
    hidesHeader: true,
    load: () => import('./geocoding-view.component').then((m) => m.GeocodingViewComponent),
  },
  {
    value: 'database',
    title: 'DATABASE',
    icon: 'database-search',
    position: 320,
    hidesHeader: true,
    load: () => import('./database-view.component').then((m) => m.DatabaseViewComponent),
  },
  {
    value: 'agendash',
    title: 'JOBS',
    icon: 'time',
    position: 480,
    hidesHeader: true,
    load: () => import('./jobs.component').then((m) => m.JobsComponent),
  },
];
