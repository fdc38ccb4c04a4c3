/** Who may change users: their names, their roles, and how many there are. */
import type { Database } from '../backend';
import { forbidden, invalid } from '../http/errors';
import type { Batch, Entry, Guard } from '../records/entry';
import { checkPassword } from './password-rules';
import { rolesOf } from './memberships';
import { loginMethods } from './single-sign-on';

/** Only administrators and the users themselves change these: whoever does can have a new password sent to himself. */
export const SIGN_IN_NAMES = ['username', 'email'];

export const userGuard: Guard = { kept: [guardUser], returned: [refuseTakenName], together: checkAccounts };
export const tenantGuard: Guard = { kept: [keepWayIn, showOwnLook] };

function keepWayIn({ database, record, before }: Entry): void {
  const isClosed = record['ssoOnly'] === true && before && before['ssoOnly'] !== true;
  if (isClosed && !loginMethods(database, before._id).length) throw invalid('SIGNONISOFF');
}

/** A new company shows its logo and colours once it has some. */
function showOwnLook({ record, before }: Entry): void {
  if (!before) record['customizeUI'] ??= true;
}

function guardUser({ database, caller, record, before }: Entry): void {
  // Clients name the company that they show, which is another one for an operator.
  if (before?._id === caller.userId) record._tenantRef = before._tenantRef;
  if (!caller.isAdmin) {
    for (const field of before?._id === caller.userId ? [] : SIGN_IN_NAMES) record[field] = before?.[field];
  } else if (!caller.roles.includes('admin') && rolesOf(database, record).includes('admin')) {
    throw forbidden('Only administrators make administrators');
  }
  record['username'] ??= record['email'];
  if (!nameOf(record, 'username')) throw invalid('USERNAMEREQUIRED');
  const isRenamed = SIGN_IN_NAMES.some((field) => nameOf(record, field) !== nameOf(before, field));
  if (isRenamed) refuseTakenName({ database, record: { ...record, _id: before?._id } });
}

/** Also for users who come back: somebody else may have taken the name meanwhile. */
function refuseTakenName({ database, record }: Pick<Entry, 'database' | 'record'>): void {
  if (!isNameTaken(database, record)) return;
  throw invalid(isNameTaken(database, { ...record, email: '' }) ? 'USERNAMEEXISTS' : 'EMAILISUSERNAME');
}

/** Checks accounts that are stored together. */
export function checkAccounts({ database, records, added }: Batch): void {
  for (const { password } of records) if (typeof password === 'string') checkPassword(password);
  if (new Set(records.map((user) => nameOf(user, 'username'))).size < records.length) throw invalid('USERNAMEEXISTS');
  const [first] = added;
  if (first) checkPlaces(database, String(first._tenantRef), added.length);
}

export const nameOf = (user: Record<string, unknown> | undefined, field: string): string =>
  String(user?.[field] ?? '')
    .trim()
    .toLowerCase();

/** The operator says how many people a company may have. Those who have left leave their place to others. */
export function checkPlaces(database: Database, tenantId: string, more: number): void {
  const limit = Number(database.collection('tenants').get(tenantId)?.['userLimit']);
  if (more && limit && database.collection('user').all(tenantId).length + more > limit) throw invalid('USERLIMITREACHED');
}

/** Whether somebody else signs in under one of the user's names. An address may be shared, a user name may not. */
export function isNameTaken(database: Database, user: Record<string, unknown>): boolean {
  const [username, email] = [nameOf(user, 'username'), nameOf(user, 'email')];
  return database
    .collection('user')
    .all()
    .some((other) => {
      const otherName = nameOf(other, 'username');
      const isSame = otherName === username || nameOf(other, 'email') === username || (email !== '' && otherName === email);
      return isSame && other._id !== user['_id'];
    });
}
