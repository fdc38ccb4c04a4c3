/** What a customer's tab remembers of one store: a phone that drops the page gives it back with the place in line. */
import type { Visit } from '@contract/waitlist';
import { newObjectId } from '@design-system/foundation/helpers/ids';
import type { Location } from '@models/location.model';

export interface KeptQueue {
  storeId: string;
  /** The customer's secret, by which a registration that is sent again is known. */
  key: string;
  store?: Location;
  visit?: Visit;
  /** When the visit was last heard of. */
  seenAt?: number;
  /** What was entered last, for the next form. */
  entered?: Record<string, unknown>;
}

const NAME = 'queue.customer';

/** A booking of a former day keeps nobody from the next visit. */
const isOver = ({ state, date }: Partial<Visit> = {}): boolean =>
  state === 'COMPLETE' || (state === 'BOOKED' && new Date(date ?? 0).getTime() < new Date().setHours(0, 0, 0, 0));

export function readQueue(storeId: string): KeptQueue {
  try {
    const kept = JSON.parse(sessionStorage.getItem(NAME) ?? 'null') as KeptQueue | null;
    if (kept?.storeId === storeId && kept.key) {
      // What is over has been said.
      return isOver(kept.visit) ? { storeId, key: newObjectId(), entered: kept.entered } : kept;
    }
  } catch {
    // Begins anew.
  }
  return { storeId, key: newObjectId() };
}

export function keepQueue(queue: KeptQueue): void {
  try {
    sessionStorage.setItem(NAME, JSON.stringify(queue));
  } catch {
    // A full storage costs no more than the reload.
  }
}
