/** Mails go out in the name of the company: who may send them, and to how many people at once. */
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import { rolesOf } from '../accounts/memberships';
import type { Backend, Caller, Database } from '../backend';
import { setterOf } from '../database/setters';
import { forbidden, invalid } from '../http/errors';
import { isMailAddress } from './mail-address';

export const mayMail = ({ isAdmin, roles }: Caller): boolean => isAdmin || hasPermission(roles, 'canShareByEmail');

/**
 * Whether an address belongs to a colleague, or to a contact of the store. Addresses that people without the right to mail have entered do
 * not count: they could enter anybody's.
 */
export function isKnownAddress(database: Database, tenantId: string | undefined, email: string, locationRef?: unknown): boolean {
  const users = database.collection('user');
  const contacts = database.collection('contacts');
  const isVouchedFor = (collection: typeof users) => (record: EntityBase) => {
    const setter = users.get(setterOf(collection, record, ['email']) ?? '');
    return !setter || hasPermission(rolesOf(database, setter), 'canShareByEmail');
  };
  return (
    users.find({ email }, tenantId).some(isVouchedFor(users)) ||
    (Boolean(locationRef) && contacts.find({ email, locationRef }, tenantId).some(isVouchedFor(contacts)))
  );
}

/**
 * The addresses, each once, if the caller may mail to them. `toHimself`: everybody may have this mail, which holds no words of his, sent to
 * himself.
 */
export function checkedAddresses(
  { database }: Backend,
  caller: Caller,
  given: string | string[],
  most: number,
  { toHimself = false } = {},
): string[] {
  const to = [...new Set([given].flat().map((address) => (typeof address === 'string' ? address.trim() : address)))].filter(
    Boolean,
  );
  const own = toHimself ? database.collection('user').get(caller.userId)?.['email'] : undefined;
  if (caller.link || (!mayMail(caller) && to.some((address) => address !== own))) throw forbidden('Others write mails');
  if (to.length > most) throw invalid(`A mail goes to ${most} people at most`);
  const wrong = to.find((address) => !isMailAddress(address));
  if (wrong !== undefined || !to.length) throw invalid(`There is no address "${String(wrong ?? '').slice(0, 100)}"`);
  return to;
}
