/** Rows of people. */
import { phoneLink } from '../../foundation/fields/phone-link';
import { type DateInput, formatDate } from '@helpers/dates';
import { designSystemPipes } from '@helpers/format';
import { readSession } from '@helpers/host-bridge';
import { userDisplayName } from '@helpers/text';
import type { CardEntry, CardUser } from '../card-entry';
import { getAclRoleTags } from '../tags/role-tags';
import { type MaybeText, fallbackText, linesOf, textOf } from './record-parts';

/**
 * All fields are optional, which lets `paymentEntry` pass an empty object for a payment without a
 * user.
 */
type Person = CardUser & { aclRole?: { title?: MaybeText } | null; location?: { title?: MaybeText } | null };

/** Some companies hide the email addresses of their people. */
export const shownEmail = (user?: Pick<CardUser, 'email'> | null): string | null | undefined =>
  readSession<{ tenant?: { hideEmails?: boolean } }>()?.tenant?.hideEmails ? undefined : user?.email;

/**
 * If the display name is the email address itself, it is not repeated as a line below. The store's
 * title comes before the email, and either is left out when empty.
 */
export function personEntry(user: Person): CardEntry {
  const name = userDisplayName(user);
  return {
    heading: name || fallbackText(user),
    users: [user],
    subheadings: [...linesOf(user.location?.title), ...(name === user.email ? [] : linesOf(shownEmail(user)))],
    tagElements: getAclRoleTags(user),
  };
}

/**
 * Without a user the row keeps just its rank and points, and has no heading at all.
 */
export const rankEntry = ({
  user,
  rank,
  points,
}: {
  user?: Person | null;
  rank?: number | null;
  points?: number | null;
}): CardEntry => ({
  ...(user ? personEntry(user) : {}),
  rank,
  points,
});

/** What somebody was paid is stored as an amount below zero, as it leaves his balance. */
export const paymentEntry = (payment: {
  user?: Person | null;
  /**
   * The sign is dropped for display, so -25 is formatted as 25, and a missing amount counts as 0.
   * This line takes the place of the store and email lines from `personEntry`, because it is set
   * after the spread.
   */
  amount?: number | null;
  transactionDate?: DateInput | null;
}): CardEntry => ({
  ...personEntry(payment.user ?? {}),
  subheadings: linesOf(designSystemPipes.currency.transform(Math.abs(payment.amount ?? 0))),
  date: formatDate(payment.transactionDate, 'L'),
});

type Contact = Person & { company?: MaybeText; telephone?: MaybeText; locationRef?: string | null };

/** Rows of contacts and notes name their store, unless it is the reader's own. */
export function otherStore(store?: { title?: MaybeText } | null, storeId?: string | null) {
  const own = readSession<{ user?: { locationRef?: string | null } | null }>()?.user?.locationRef;
  // The result is a list in both cases, empty for a store without a title, so callers can spread
  // it without a check.
  return storeId === own ? [] : linesOf(store?.title);
}

/**
 * Unlike `personEntry`, this shows no email. A missing telephone leaves its empty value as the
 * last item of the subheadings, while `linesOf` drops empty texts. The number passes through
 * `textOf`, so one stored as a number still becomes a link.
 */
export function contactEntry(contact: Contact): CardEntry {
  const { company, telephone, location, locationRef } = contact;
  return {
    heading: userDisplayName(contact) || fallbackText(contact),
    users: [contact],
    subheadings: [...linesOf(company), ...otherStore(location, locationRef), telephone && phoneLink(textOf(telephone))],
  };
}
