/** Tells `UserRights` what roles allow. Whoever asks for permissions behind the login has it by `features.ts`. */
import { permissionsOf } from '@contract/permissions';
import { rightsTable } from './user-rights';

rightsTable.permissionsOf = permissionsOf;
