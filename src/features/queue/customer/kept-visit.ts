/** What the customer's browser tab keeps of a store's queue, so that his place is still there if the phone reloads the page. */
import type { Visit } from '@contract/waitlist';
import { newObjectId } from '@helpers/ids';
import type { Location } from '@models/location.model';

export interface KeptQueue {
  storeId: string;
  /** A secret of the customer. If his registration is sent again, the backend recognises it by this. */
  key: string;
  store?: Location;
  visit?: Visit;
  /** When the visit was last heard of. */
  seenAt?: number;
  /** What the customer has entered, for the next form. */
  entered?: Record<string, unknown>;
}

const NAME = 'queue.customer';

/** A booking for a former day must not prevent the next one. */
const isOver = ({ state, date }: Partial<Visit> = {}): boolean =>
  state === 'COMPLETE' || (state === 'BOOKED' && new Date(date ?? 0).getTime() < new Date().setHours(0, 0, 0, 0));

export function readQueue(storeId: string): KeptQueue {
  try {
    const kept = JSON.parse(sessionStorage.getItem(NAME) ?? 'null') as KeptQueue | null;
    if (kept?.storeId === storeId && kept.key) {
      // The customer knows already that his former visit is over.
      return isOver(kept.visit) ? { storeId, key: newObjectId(), entered: kept.entered } : kept;
    }
  } catch {
    // The queue starts without a kept visit.
  }
  return { storeId, key: newObjectId() };
}

export function keepQueue(queue: KeptQueue): void {
  try {
    sessionStorage.setItem(NAME, JSON.stringify(queue));
  } catch {
    // If the storage is full, the visit is only lost when the page reloads.
  }
}
