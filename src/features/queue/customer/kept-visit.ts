/** What the customer's browser tab keeps of a store's queue, so that his place is still there if the phone reloads the page. */
import type { Visit } from '@contract/waitlist';
import type { Location } from '@models/location.model';

export interface KeptQueue {
  storeId: string;
  /**
   * A secret of the customer. If his registration is sent again, the backend recognises it by this. It is made only then, because
   * a second tab begins with a copy of what the first one keeps.
   */
  key?: string;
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
    // The customer knows already that his former visit is over.
    if (kept?.storeId === storeId) return isOver(kept.visit) ? { storeId, entered: kept.entered } : kept;
  } catch {
    // The queue starts without a kept visit.
  }
  return { storeId };
}

export function keepQueue(queue: KeptQueue): void {
  try {
    sessionStorage.setItem(NAME, JSON.stringify(queue));
  } catch {
    // If the storage is full, the visit is only lost when the page reloads.
  }
}
