/**
 * A backend without the demo begins with the operator alone, who makes the first company. Until he has chosen a password, each start makes
 * a link for it: who reads what the backend prints runs the machine.
 */
import type { EntityBase } from '@contract/wire';
import type { LocalAccounts } from './accounts/accounts';
import { passwordLink } from './accounts/mailed-links.module';
import type { Database } from './backend';
import { OPERATOR, OPERATOR_USER, operatorCompany, sharedRecords } from './seed/operator/company';
import type { Settings } from './settings';

const DAY = 24 * 60;
const BY = { operation: 'firstStart' };

/** Answers the link with which the operator chooses his password, while he has none. */
export async function beginCompany(accounts: LocalAccounts, { homeAddress }: Settings): Promise<string | undefined> {
  const { database } = accounts;
  // An update may bring new permissions.
  await database.putTogether(missingIn(database, sharedRecords()), BY);
  if (!database.collection('tenants').get(OPERATOR._id))
    await database.putTogether(operatorCompany({ username: 'operator', firstName: 'Operator', lastName: 'Zuvexa' }), BY);
  const operator = database.collection('user').get(OPERATOR_USER);
  const hasPassword = database.collection('credentials').get(operator?._id ?? '')?.['hash'] !== undefined;
  return operator && !hasPassword ? passwordLink(accounts, operator._id, homeAddress, 7 * DAY) : undefined;
}

const missingIn = (database: Database, records: Record<string, EntityBase[]>): Record<string, EntityBase[]> =>
  Object.fromEntries(
    Object.entries(records).map(([name, list]) => [name, list.filter(({ _id }) => !database.collection(name).get(_id))]),
  );
