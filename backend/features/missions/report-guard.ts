/** Who gets the reports of a store or a to-do, and where they go. */
import type { EntityInput } from '../../backend';
import { invalid } from '../../http/errors';
import { isMailAddress } from '../../outbox/mail-address';
import { isKnownAddress, mayMail } from '../../outbox/mail-rights';
import { isObject } from '../../query/paths';
import { areEqual } from '../../query/values';
import type { Entry } from '../../records/entry';
import { saysWhoGetsReports } from '../../rights/rights';

/** The most addresses for one report. */
export const MOST_ADDRESSES = 50;

/** Only those who lead work in the store change which contacts get its reports, and where these go. For others that stays as it was. */
export function guardContact({ database, caller, record, before }: Entry): void {
  if ([before ?? record, record].every((contact) => saysWhoGetsReports(database, caller, contact))) return;
  const said = before?.['sendFinishedEmail'] ? ['sendFinishedEmail', 'email', 'locationRef'] : ['sendFinishedEmail'];
  for (const name of said) record[name] = before?.[name];
}

/**
 * Only those who may share by mail send the report of a to-do to strangers. Others leave the strangers in it, and add people known here.
 */
export function guardAddresses({ database, caller, record, before }: Entry): void {
  const { todo } = record;
  const [given, known] = [addressesOf(record), addressesOf(before)];
  if (!isObject(todo) || areEqual(given, known)) return;
  if (given.length > MOST_ADDRESSES) throw invalid(`A report goes to ${MOST_ADDRESSES} people at most`);
  if (mayMail(caller)) return;
  const isKnown = (email: string): boolean => isKnownAddress(database, caller.tenantId, email, record['locationRef']);
  const strangers = known.filter((email) => !isKnown(email));
  record['todo'] = { ...todo, notificationemail: [...strangers, ...given.filter(isKnown)] };
}

function addressesOf(mission: EntityInput | undefined): string[] {
  const { notificationemail } = isObject(mission?.['todo']) ? mission['todo'] : {};
  return [...new Set([notificationemail].flat(2).filter(isMailAddress))];
}
