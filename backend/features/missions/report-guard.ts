/** Who gets the reports of a store, a to-do or a mission, and where they go. */
import type { Caller, EntityInput } from '../../backend';
import { invalid } from '../../http/errors';
import { isMailAddress } from '../../outbox/mail-address';
import { isKnownAddress, mayMail } from '../../outbox/mail-rights';
import { isObject } from '../../query/paths';
import { areEqual, without } from '../../query/values';
import type { Entry } from '../../records/entry';
import { saysWhoGetsReports } from '../../rights/rights';
import { type Allowance, currentUsage } from '../../work/usage';
import { fieldsOf, findForm } from './mission-form';

/** The most addresses for one report. */
export const MOST_ADDRESSES = 50;
/** So many addresses are named by somebody who may not mail to strangers, or by all in one network who have but a link. */
const NAMED: Allowance = { name: 'addresses for reports', most: 300, every: 3_600_000 };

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
  checkNamed(caller, given, known);
  if (mayMail(caller)) return;
  const isKnown = (email: string): boolean => isKnownAddress(database, caller.tenantId, email, record['locationRef']);
  const strangers = known.filter((email) => !isKnown(email));
  record['todo'] = { ...todo, notificationemail: [...strangers, ...given.filter(isKnown)] };
}

/** Answers name those who get the report, too: a few people, and not whole lists of strangers. */
export function guardNamed({ database, caller, record, before }: Entry): void {
  const asked = fieldsOf(findForm(database, record['missiondescriptionRef'])).filter(({ type }) => type === 'emailreport');
  if (asked.length) checkNamed(caller, namedIn(record, asked), namedIn(before, asked));
}

function checkNamed(caller: Caller, given: string[], known: string[]): void {
  const added = without(given, known);
  if (!added.length) return;
  if (given.length > MOST_ADDRESSES) throw invalid(`A report goes to ${MOST_ADDRESSES} people at most`);
  const usage = currentUsage();
  if (!usage.isOwn && !mayMail(caller)) usage.take(NAMED, added.length);
}

export const addressesIn = (...given: unknown[]): string[] => [...new Set(given.flat(2).filter(isMailAddress))];

function addressesOf(mission: EntityInput | undefined): string[] {
  const { notificationemail } = isObject(mission?.['todo']) ? mission['todo'] : {};
  return addressesIn(notificationemail);
}

export const namedIn = (answers: EntityInput | undefined, asked: { name: string }[]): string[] =>
  addressesIn(asked.map(({ name }) => (answers?.[name] as { value?: unknown } | undefined)?.value));
