/** Gives `UserRights` the table of permissions. `features.ts` loads this file, so pages after the login have the table. */
import { permissionsOf } from '@contract/permissions';
import { rightsTable } from './user-rights';

rightsTable.permissionsOf = permissionsOf;
