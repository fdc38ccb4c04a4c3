/** Makes ids, and recognises them. */
import { toHex } from '@core/platform/unique-id';

export { generateUniqueId } from '@core/platform/unique-id';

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
/**
 * Whether an id belongs to something that is just being created: `generateUniqueId` has made it, or it is the id of a record
 * of the last seconds.
 */
export function isFreshId(id: unknown): boolean {
  if (typeof id !== 'string') return false;
  return UNIQUE_ID.test(id) || (isRecordId(id) && Math.abs(Date.now() - 1000 * parseInt(id.slice(0, 8), 16)) < FRESH);
}
