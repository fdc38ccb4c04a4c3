/** Makes ids, and recognises them. */

/** A text that nobody else has (a version 4 UUID). Works also on pages without HTTPS, where browsers offer none. */
export function generateUniqueId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = (bytes[6] & 0x0f) | 0x40;
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  const digits = toHex(bytes);
  return [digits.slice(0, 8), digits.slice(8, 12), digits.slice(12, 16), digits.slice(16, 20), digits.slice(20)].join('-');
}

/** An id like those that the backend gives its records: 24 hex digits, of which the first eight are the time in seconds. */
export function newObjectId(): string {
  const seconds = Math.floor(Date.now() / 1000);
  return seconds.toString(16).padStart(8, '0') + toHex(crypto.getRandomValues(new Uint8Array(8)));
}

const OBJECT_ID = /^[\da-f]{24}$/i;
/** Whether a text is the id of a record, which says nothing to people. */
export const isRecordId = (text: unknown): boolean => typeof text === 'string' && OBJECT_ID.test(text);

const UNIQUE_ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;
const FRESH = 10_000;
/** Whether an id is that of something which is only being created: made by `generateUniqueId`, or as a record's within seconds. */
export function isFreshId(id: unknown): boolean {
  if (typeof id !== 'string') return false;
  return UNIQUE_ID.test(id) || (isRecordId(id) && Math.abs(Date.now() - 1000 * parseInt(id.slice(0, 8), 16)) < FRESH);
}

const toHex = (bytes: Uint8Array): string => Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
