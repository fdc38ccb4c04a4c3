/**
 * A backend without the demo begins with the operator alone, who makes the first company. Until he has chosen a password, each start makes
 * a link for it: who reads what the backend prints runs the machine.
 */
import type { EntityBase } from '@contract/wire';
import { existsSync, statSync } from 'node:fs';
import { LocalAccounts } from '../accounts/accounts';
import { passwordLink } from '../accounts/mailed-links.module';
import type { Database } from '../backend';
import { LocalDatabase } from '../database/database';
import { OPERATOR, OPERATOR_USER, operatorCompany, sharedRecords } from '../features/tenants/operator-company';
import type { Settings } from '../settings';

const DAY = 24 * 60;
const BY = { operation: 'firstStart' };

/** Answers the link with which the operator chooses his password, while he has none. */
export async function beginCompany(accounts: LocalAccounts, { homeAddress }: Settings): Promise<string | undefined> {
  const { database } = accounts;
  const isNew = !database.collection('tenants').get(OPERATOR._id);
  const { aclPermission, ...others } = sharedRecords();
  // An update may bring new permissions. The rest is the operator's, who may have deleted some.
  await database.putTogether(missingIn(database, { aclPermission, ...(isNew && others) }), BY);
  if (isNew) await database.putTogether(operatorCompany({ username: 'operator', firstName: 'Operator', lastName: 'Zuvexa' }), BY);
  const operator = database.collection('user').get(OPERATOR_USER);
  const hasPassword = database.collection('credentials').get(operator?._id ?? '')?.['hash'] !== undefined;
  return operator && !hasPassword ? passwordLink(accounts, operator._id, homeAddress, 7 * DAY) : undefined;
}

/**
 * The operator may forget his password, and have no e-mail address or no mail server. Whoever can read the data gets a link for him: it works
 * once the backend runs.
 */
export async function renewOperatorLink({ dataDir, homeAddress }: Settings): Promise<string> {
  if (!existsSync(dataDir)) throw new Error(`There is no data in "${dataDir}": DATA_DIR names its folder`);
  // Files that root makes could not be opened by the service's own user.
  const { uid, gid } = statSync(dataDir);
  if (uid && process.getuid?.() === 0) {
    process.setgid?.(gid);
    process.setuid?.(uid);
  }
  const database = new LocalDatabase(dataDir, console.error);
  try {
    const operator = database.collection('user').get(OPERATOR_USER);
    if (!operator) throw new Error(`There is no operator in "${dataDir}": DATA_DIR names the folder of the data`);
    const link = await passwordLink(new LocalAccounts(database, dataDir), operator._id, homeAddress, DAY);
    return `  Start the server, and choose a new password for "${String(operator['username'])}" within a day:\n  ${link}`;
  } finally {
    await database.close();
  }
}

const missingIn = (database: Database, records: Record<string, EntityBase[]>): Record<string, EntityBase[]> =>
  Object.fromEntries(
    Object.entries(records).map(([name, list]) => [name, list.filter(({ _id }) => !database.collection(name).get(_id))]),
  );
