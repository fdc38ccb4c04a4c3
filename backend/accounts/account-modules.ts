/** All that the backend offers about accounts. */
import type { BackendModule } from '../backend';
import type { LocalDatabase } from '../database/database';
import { accountProcedures } from './account.procedures';
import type { LocalAccounts } from './accounts';
import { administrationProcedures } from './administration.procedures';
import { companyListsModule } from './company-lists';
import { invitationsModule } from './invitations.module';
import { mailedLinksModule } from './mailed-links.module';
import { signInModule } from './sign-in.module';
import { singleSignOnModule } from './single-sign-on.module';
import { tenantLookModule } from './tenant-look.module';

/**
 * Four factories close over the same `accounts`, while two modules are used as they stand. The
 * last entry merges two procedure tables into one object; a name present in both would be answered
 * by `administrationProcedures`, which is spread later. `database` is handed to that table alone.
 */
export const accountModules = (accounts: LocalAccounts, database: LocalDatabase): BackendModule[] => [
  signInModule(accounts),
  singleSignOnModule(accounts),
  mailedLinksModule(accounts),
  invitationsModule(accounts),
  tenantLookModule,
  companyListsModule,
  { name: 'accounts', procedures: { ...accountProcedures(accounts), ...administrationProcedures(accounts, database) } },
];
