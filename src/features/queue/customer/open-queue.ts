/** Opens the queue of the store that a link names, in the state in which the customer has left it. */
import type { Injector } from '@angular/core';
import type { Visit } from '@contract/waitlist';
import { QueueApi } from '@core/services/locations/queue-api';
import type { PublicLink, PublicView } from '@shell/viewer/public-view';
import { firstValueFrom } from 'rxjs';
import { CustomerIdentity } from './customer-identity';
import { CustomerQueueComponent } from './customer-queue.component';
import { keepQueue, readQueue } from './kept-visit';

export async function openQueue(injector: Injector, link: PublicLink): Promise<PublicView | undefined> {
  const { id, token, tenantRef } = link;
  // The QR code of a visit has no token: only the store's scanner can use it.
  if (!id || !token) return undefined;
  const [api, identity] = [injector.get(QueueApi), injector.get(CustomerIdentity)];
  const kept = readQueue(id);
  kept.visit ??= await visitOf(link, api, identity);
  if (kept.visit) identity.become(token, kept.visit);
  const read = () => firstValueFrom(api.getWaitlist(id));
  try {
    kept.store = await read().catch((error: unknown) => {
      if (statusOf(error) !== 401 || !kept.visit) throw error;
      // The visit was long ago. If the customer registers again, that is a new visit.
      delete kept.visit;
      delete kept.key;
      identity.become(token);
      return read();
    });
  } catch (error) {
    // Offline the last known place in the queue is still useful. When the store was archived, the visit can still be cancelled.
    const isUseful = statusOf(error) === 404 || (statusOf(error) === 0 && kept.store);
    if (!isUseful || !kept.visit) throw error;
    kept.store ??= { _id: id };
  }
  keepQueue(kept);
  return { component: CustomerQueueComponent, inputs: { kept, token, tenantRef }, isWholePage: true };
}

/** The visit that a message to the customer links to. He may open it on another device than before. */
async function visitOf(
  { token = '', visit: id, visitToken }: PublicLink,
  api: QueueApi,
  identity: CustomerIdentity,
): Promise<Visit | undefined> {
  if (!id || !visitToken) return undefined;
  identity.become(visitToken);
  const visit = await firstValueFrom(api.getWaitlistVisitState(id)).catch(() => undefined);
  if (visit && visit.state !== 'COMPLETE') return { ...visit, token: visitToken };
  // The visit is over. If the customer registers again, that is a new visit.
  identity.become(token);
  return undefined;
}

export const statusOf = (error: unknown): number | undefined => (error as { status?: number } | null)?.status;
