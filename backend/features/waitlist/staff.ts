import type { CANCELLED, Visit, VisitState } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../../backend';
import { notify } from '../../outbox/notify';
import { textsIn } from '../../query/values';

const SERVING = ['waitlist', 'virtualshopping'];

/**
 * The people who serve customers in a store and can be reached: those who work there, else those of its groups, which are also in head
 * office.
 */
export function serversOf(
  { accounts, database }: Backend,
  { _id, _tenantRef, group }: EntityBase,
  isReached: (id: string) => boolean = () => true,
): string[] {
  const isServing = (id: string) => accounts.callerOfUser(id, _tenantRef)?.roles.some((role) => SERVING.includes(role));
  const serving = (ids: string[]): string[] => ids.filter((id) => isServing(id) && isReached(id));
  const staff = database.collection('user').find({ locationRef: _id }, _tenantRef);
  const own = serving(staff.map((person) => person._id));
  return own.length ? own : serving(accounts.usersOfGroups(String(_tenantRef), textsIn(group)));
}

interface VisitNotice {
  tenantId: string;
  userIds: string[];
  senderId?: string;
  state: VisitState | typeof CANCELLED;
  /** The key of what it says, in which the name of the customer stands, and that of the store. */
  body: string;
  store?: unknown;
}

/** Notifies colleagues of a visit. */
export const notifyOfVisit = (
  backend: Backend,
  visit: Visit,
  { body, state, store, ...sending }: VisitNotice,
): Promise<unknown> =>
  notify(backend, {
    ...sending,
    params: { name: visit.name ?? '', store },
    notification: {
      mode: 'notification',
      title: '%VIRTUALQUEUING%',
      useServerTranslations: true,
      body,
      data: {
        type: 'WAITLIST',
        entityType: 'waitlist',
        entityId: visit._id,
        state,
        sentDate: new Date(),
        customIcon: 'virtual-queuing',
      },
    },
  });
