/** Rows of people. */
import { phoneLink } from '../../foundation/fields/phone-link';
import { userDisplayName } from '../../foundation/helpers/text';
import type { CardEntry, CardUser } from '../card-entry';
import { getAclRoleTags } from '../tags/role-tags';
import { type MaybeText, fallbackText, linesOf, textOf } from './record-parts';

type Person = CardUser & { aclRole?: { title?: MaybeText } | null; location?: { title?: MaybeText } | null };

export function personEntry(user: Person): CardEntry {
  const name = userDisplayName(user);
  return {
    heading: name || fallbackText(user),
    users: [user],
    subheadings: [...linesOf(user.location?.title), ...(name === user.email ? [] : linesOf(user.email))],
    tagElements: getAclRoleTags(user),
  };
}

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

export const contactEntry = (contact: CardUser & { company?: MaybeText; telephone?: MaybeText }): CardEntry => ({
  heading: userDisplayName(contact) || fallbackText(contact),
  users: [contact],
  subheadings: [...linesOf(contact.company), contact.telephone && phoneLink(textOf(contact.telephone))],
});
