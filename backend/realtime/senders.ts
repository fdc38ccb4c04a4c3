/**
 * Sets the senders of messages, so that nobody speaks under another name: neither in a message nor in what belongs to it, such as a call.
 */
import type { EntityBase } from '@contract/wire';
import { userDisplayName } from '@helpers/text';
import { forbidden } from '../http/errors';
import { isObject } from '../query/paths';

type Part = Record<string, unknown>;
type PersonOf = (id: string) => EntityBase | undefined;

/** The fields that a message may show of other people. */
const CARD = ['firstName', 'lastName', 'username', 'imageData'];

/** The message as it is passed on: the names and pictures of people are those of their records. */
export function signed(message: unknown, user: EntityBase | undefined, personOf: PersonOf, ownField = 'sender_id'): unknown {
  if (!isObject(message)) return message;
  const { params, options } = message;
  return {
    ...signedPart(message, user, ownField),
    ...(isObject(params) && { params: withPeople(signedPart(params, user, ownField), personOf) }),
    ...(isObject(options) && { options: withPeople(options, personOf) }),
  };
}

function signedPart(part: Part, user: EntityBase | undefined, ownField: string): Part {
  const { sender, info } = part;
  const named = [part['sender_id'], part[ownField], isObject(sender) ? (sender['_id'] ?? 'nobody') : sender];
  if (isObject(info)) named.push(info['externalId']);
  if (named.some((id) => id !== undefined && id !== null && id !== '' && id !== user?._id)) {
    throw forbidden('This message names another sender');
  }
  const name = userDisplayName(user as Parameters<typeof userDisplayName>[0]);
  return {
    ...part,
    ...(isObject(sender) && { sender: asStored(sender, user, Object.keys(sender)) }),
    // The name and picture under which he appears in a call.
    ...(isObject(info) && { info: { externalId: user?._id, name, avatarUrl: user?.['imageData'] } }),
  };
}

/** Puts the stored names and pictures of those who are called, and of the caller. */
function withPeople(part: Part, personOf: PersonOf): Part {
  const { user, users } = part;
  const card = (person: unknown) => (isObject(person) ? asStored(person, personOf(String(person['_id'])), CARD) : person);
  return { ...part, ...(isObject(user) && { user: card(user) }), ...(Array.isArray(users) && { users: users.map(card) }) };
}

const asStored = (person: Part, stored: EntityBase | undefined, fields: readonly string[]): Part =>
  Object.fromEntries(
    Object.entries(person).map(([name, value]) => [name, (fields.includes(name) ? stored?.[name] : undefined) ?? value]),
  );
