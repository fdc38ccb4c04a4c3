/** What customers do by themselves: they join with the link of a store, and follow their visit with a link of its own. */
import { CANCELLED, type CustomerProp, REFUSED, type TenantLook, VISIT_NEWS, VISITS, type Visit } from '@contract/waitlist';
import { isDeepStrictEqual } from 'node:util';
import { Patience } from '../../accounts/patience';
import type { Backend, Caller } from '../../backend';
import { newId, stableId } from '../../database/ids';
import { Refusal, forbidden, invalid } from '../../http/errors';
import { Limits } from './limits';
import { freeSlots, isFree, isPast, lengthOf, type QueueStore } from './queue';
import type { Queues } from './queues';
import { type Entered, enteredVisit } from './visit-data';
import { visitToken } from './visit-links';

const HOUR = 3_600_000;
/** The most customers from one IP address: everybody in the shop may share it. */
const FROM_ONE_ADDRESS = { waiting: 60, booked: 30 };
const LONGEST_NAME = 60;
/** For a customer who comes now, and into the store. */
const NOT_CHOSEN = { callType: undefined, date: undefined, duration: undefined };
// prettier-ignore
const SHOWN: readonly string[] = [
  ...VISIT_NEWS, '_tenantRef', 'locationRef', 'type', 'partySize', 'duration', 'name', 'phone', 'email', 'customerRef', 'customerProp',
  'originalPosition', 'originalEstWaitDuration', 'language',
];
// prettier-ignore
const LOOK = ['_id', 'title', 'name', 'icon', 'customizeUI', 'appColor', 'waitlistGoogleAnalyticsId', 'waitlistWhitelabel'];

export class Customers {
  readonly shown = shown;
  /** Slows down people who try phone numbers: anybody can do that with the link of a store. */
  private readonly patience = new Patience();
  private readonly limits = new Limits();

  constructor(
    private readonly backend: Backend,
    private readonly queues: Queues,
  ) {}

  /** The visit, if it is the caller's own. */
  ownVisit({ link }: Caller, id: unknown): Visit {
    const visit = this.backend.database.collection(VISITS).get(String(id)) as Visit | undefined;
    if (link?.collectionName !== VISITS || !visit || link.id !== visit._id) throw forbidden('This is the visit of somebody else');
    return visit;
  }

  /**
   * Adds a visit. The customer's secret is the id that he sends, by which a second try is recognised; others may see the id of the visit.
   * When he sends it again since no answer came, he may have corrected something, or chosen another time.
   */
  async add(caller: Caller, store: QueueStore, given: Record<string, unknown>, address: string): Promise<Visit> {
    if (caller.link?.collectionName === 'tenants') throw forbidden('Customers register in a store');
    const { state: _, ...entered } = await enteredVisit(this.backend.database, store, given);
    const key = typeof given['_id'] === 'string' && /^[0-9a-f]{24}$/.test(given['_id']) ? given['_id'] : undefined;
    const id = key && stableId(store._id, 'visit', key);
    const known = id ? (this.backend.database.collection(VISITS).get(id) as Visit | undefined) : undefined;
    if (known && !isCorrected(known, entered)) return this.withToken(this.queues.withPlace(known));
    // Nothing is awaited between this check and the saving: two customers may want the same time.
    const visit = this.possible(store, entered, id);
    const _id = id || newId();
    this.count(visit, _id, `${store._id} ${address}`);
    const saving = known
      ? this.queues.change(caller, _id, { ...NOT_CHOSEN, ...visit })
      : this.queues.add(caller, store._id, visit, _id);
    return this.withToken(await saving);
  }

  private count({ state }: Entered, id: string, sender: string): void {
    const isBooked = state === 'BOOKED';
    const most = isBooked ? FROM_ONE_ADDRESS.booked : FROM_ONE_ADDRESS.waiting;
    if (!this.limits.take([[`${state} ${sender}`, most, isBooked ? 24 * HOUR : HOUR]]))
      throw new Refusal(429, 'TooManyRequests', REFUSED.tooMany);
    this.queues.comesFrom(id, sender);
  }

  /** The visit with its state. `own` is the id under which the customer may have a time already. */
  private possible(store: QueueStore, entered: Entered, own?: string): Entered {
    const { callType, date, duration: _, ...others } = entered;
    if ((entered.name?.length ?? 0) > LONGEST_NAME) throw invalid('This name is too long');
    const isCall = callType !== undefined && callType !== null;
    const way = isCall
      ? ([store['activateCallAndCollect'], store['activateBookingCallAndCollect']] as const)
      : ([store.activateWaitlist, store['activateBooking']] as const);
    const isKindOff = isCall && store[callType === 'videocall' ? 'activateVideoCall' : 'activatePhoneCall'] !== true;
    if (!way[date ? 1 : 0] || isKindOff) throw invalid(REFUSED.off);
    if (callType === 'phonecall' && !entered.phone) throw invalid(REFUSED.noPhone);
    const type = others.type && others.type !== 'noinfo' ? others.type : 'joinwaitlist';
    const visit = { ...others, type, ...(isCall && { callType }) };
    if (!date) return { ...visit, state: 'WAITING' };
    // No booking without a way for the store to reach the customer.
    if (!entered.phone && !entered.email) throw invalid(REFUSED.noContact);
    const start = new Date(date);
    const seconds = lengthOf(store);
    const visits = this.queues.visitsOf(store._id).filter(({ _id }) => _id !== own);
    const isPossible = freeSlots(store, visits, start, start).length && isFree(store, visits, start.getTime(), seconds);
    if (!isPossible) throw invalid(REFUSED.noSpot);
    return { ...visit, state: 'BOOKED', date, duration: seconds };
  }

  async find(store: QueueStore, given: { phone?: string | null; email?: string | null }, address: string) {
    const { phone, email } = await enteredVisit(this.backend.database, store, { phone: given.phone, email: given.email });
    if (!phone && !email) return null;
    const { forgive } = await this.patience.waitForName(`${store._id} ${phone ?? email}`, address);
    const isSame = (visit: Visit) =>
      (phone !== undefined && visit.phone === phone) ||
      (email !== undefined && visit.email?.toLowerCase() === email.toLowerCase());
    const [visit] = this.queues
      .visitsOf(store._id)
      .filter((visit) => isSame(visit) && !isPast(store, visit))
      .sort((one, other) => new Date(other.waitlistTime ?? 0).getTime() - new Date(one.waitlistTime ?? 0).getTime());
    if (!visit) return null;
    forgive();
    return this.withToken(this.queues.withPlace(visit));
  }

  /** Cancels a visit. That is the only thing that customers decide about it. */
  async cancel(caller: Caller, id: string, state: string, tags?: readonly string[] | null): Promise<Visit> {
    const visit = this.ownVisit(caller, id);
    if (state !== 'COMPLETE' || !tags?.includes(CANCELLED)) throw forbidden('The store decides this');
    if (visit.state === 'COMPLETE') return shown(visit);
    return shown(await this.queues.change(caller, visit._id, { state }, true));
  }

  async keep(caller: Caller, id: string, given: Record<string, unknown>): Promise<{ customerProp: CustomerProp }> {
    const visit = this.ownVisit(caller, id);
    const { callJoined, callJoinedAt, duration } = given;
    const before = visit.customerProp ?? {};
    const customerProp: CustomerProp = {
      ...before,
      // The time of joining is stored only once.
      ...(callJoined === true && !before.callJoined && { callJoined, callJoinedAt: dateOf(callJoinedAt) }),
      ...(typeof duration === 'number' && duration >= 0 && Number.isFinite(duration) && { duration: Math.round(duration) }),
    };
    await this.backend.database.collection(VISITS).put([{ ...visit, customerProp }], { operation: 'customer' });
    return { customerProp };
  }

  lookOf(tenantId: string): TenantLook {
    const tenant = this.backend.database.collection('tenants').get(tenantId) ?? { _id: tenantId };
    return Object.fromEntries(Object.entries(tenant).filter(([name]) => LOOK.includes(name))) as TenantLook;
  }

  private async withToken(visit: Visit): Promise<Visit> {
    return { ...shown(visit), token: await visitToken(this.backend, visit) };
  }
}

/** Whether the customer, who still waits, has entered something else than what is stored. */
function isCorrected(known: Visit, entered: Entered): boolean {
  const { type: _, duration: __, ...now } = { ...NOT_CHOSEN, ...entered };
  const stored = known as Visit & Record<string, unknown>;
  const isSame = ([name, value]: [string, unknown]) => isDeepStrictEqual(value ?? undefined, stored[name] ?? undefined);
  return ['WAITING', 'BOOKED'].includes(known.state) && !Object.entries(now).every(isSame);
}

/** The visit without what only staff may see. */
const shown = (visit: Visit): Visit =>
  Object.fromEntries(Object.entries(visit).filter(([name]) => SHOWN.includes(name))) as Visit;

function dateOf(value: unknown): Date {
  const date = new Date(value as string);
  return Number.isNaN(date.getTime()) ? new Date() : date;
}
