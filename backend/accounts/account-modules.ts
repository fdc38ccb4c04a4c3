/** All that the backend offers about accounts. */
import type { BackendModule, ProcedureTable } from '../backend';
import type { LocalAccounts } from './accounts';
import { signInModule } from './sign-in.module';

export const accountModules = (accounts: LocalAccounts): BackendModule[] => [signInModule(accounts)];

export const accountProcedures = (_accounts: LocalAccounts): ProcedureTable => ({});
