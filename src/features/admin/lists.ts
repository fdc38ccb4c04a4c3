import type { AdminEntry } from '@shell/grid/admin-entry';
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
import { roles } from './collections/roles';
import { stores } from './collections/stores';
import { courseCategories, formTemplates, messageTemplates } from './collections/templates';
import { users } from './collections/users';

export const adminLists: readonly AdminEntry[] = [
  ...[users, groups, roles, stores, datasetsList, courseCategories, formTemplates, messageTemplates],
  ...[permissionLists, permissions, companies, apiKeys, problems, blockedAddresses, mailEvents, passwordChanges],
  {
    ...{ value: 'agendash', title: 'JOBS', icon: 'time', position: 280 },
    load: () => import('./jobs.component').then((m) => m.JobsComponent),
  },
];
