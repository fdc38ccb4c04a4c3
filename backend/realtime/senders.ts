/** Nobody speaks under another name: neither in a message nor in what it brings along, such as a call. */
import type { EntityBase } from '@contract/wire';
import { forbidden } from '../errors';
import { isObject } from '../query/paths';

/** The message as it is passed on: the name and picture of a `sender` are those of the user's record. */
export function signed(message: unknown, user: EntityBase | undefined, ownField = 'sender_id'): unknown {
  if (!isObject(message)) return message;
  const { params } = message;
  if (!isObject(params)) return signedPart(message, user, ownField);
  return { ...signedPart(message, user, ownField), params: signedPart(params, user, ownField) };
}

function signedPart(part: Record<string, unknown>, user: EntityBase | undefined, ownField: string): Record<string, unknown> {
  const { sender } = part;
  const named = [part['sender_id'], part[ownField], isObject(sender) ? (sender['_id'] ?? 'nobody') : sender];
  if (named.some((id) => id !== undefined && id !== null && id !== '' && id !== user?._id)) {
    throw forbidden('This message names another sender');
  }
  if (!isObject(sender)) return part;
  return { ...part, sender: Object.fromEntries(Object.entries(sender).map(([name, value]) => [name, user?.[name] ?? value])) };
}
