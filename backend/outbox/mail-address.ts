import type { EntityBase } from '@contract/wire';

/** Mail servers take no longer address. The limit also keeps the pattern below from working for long. */
const LONGEST = 320;

export const isMailAddress = (text: unknown): text is string =>
  typeof text === 'string' && text.length <= LONGEST && /^[^\s@<>]+@[^\s@<>.]+(\.[^\s@<>.]+)+$/.test(text);

/** The name and the address in "Marigold <news@marigold.example>". */
export function senderOf(text: string): { name: string; address: string } {
  const [, name = '', address = text] = /^([^<]*)<([^<>]*)>$/.exec(text.trim()) ?? [];
  return { name: name.trim().replace(/^"(.*)"$/, '$1'), address: address.trim() };
}

/** Where somebody gets his mails, if anywhere: many sign in with their address and have entered no other. */
export const mailboxOf = (user: EntityBase): string | undefined => [user['email'], user['username']].find(isMailAddress);
