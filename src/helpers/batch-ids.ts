/** Ids of batches that each phone works out by itself: what two people enter or deal with at the same time is one record. */
import { type DateInput, dayOf } from './dates';
import { isRecordId, newObjectId } from './ids';

const IDS = 2n ** 96n;
/** An odd number, so that no two batches get the same follower. */
const STEP = 0x9e3779b97f4a7c15f39cc061n;

/** An id that follows from others and a number; a new one where they are no ids. */
function idFrom(ids: readonly string[], last: bigint): string {
  if (!ids.every(isRecordId)) return newObjectId();
  const all = ids.reduce((sum, id) => (sum + BigInt(`0x${id}`)) * STEP, 0n) + last;
  return (all % IDS).toString(16).padStart(24, '0');
}

/** The batch that takes the place of this one. A control which is sent twice makes only one. */
export const followerId = (id: string): string => idFrom([id], 1n);

/** The batch of a product that somebody finds in an aisle with this date. */
export const enteredId = (aisleRef = '', productRef: string, date?: DateInput | null): string =>
  idFrom([aisleRef, productRef], BigInt(dayOf(date).replaceAll('-', '')));
