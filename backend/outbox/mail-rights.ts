/** Mails go out in the name of the company: who may send them, and to how many people at once. */
import { hasPermission } from '@contract/permissions';
import type { Backend, Caller } from '../backend';
import { forbidden, invalid } from '../errors';
import { isMailAddress } from './mail-address';

export const mayMail = ({ isAdmin, roles }: Caller): boolean => isAdmin || hasPermission(roles, 'canShareByEmail');

/** Each address once. Everybody may have something sent to himself. */
export function checkedAddresses({ database }: Backend, caller: Caller, given: string | string[], most: number): string[] {
  const to = [...new Set([given].flat().map((address) => (typeof address === 'string' ? address.trim() : address)))].filter(
    Boolean,
  );
  const own = database.collection('user').get(caller.userId)?.['email'];
  if (caller.link || (!mayMail(caller) && to.some((address) => address !== own))) throw forbidden('Others write mails');
  if (to.length > most) throw invalid(`A mail goes to ${most} people at most`);
  const wrong = to.find((address) => !isMailAddress(address));
  if (wrong !== undefined || !to.length) throw invalid(`There is no address "${String(wrong ?? '').slice(0, 100)}"`);
  return to;
}
