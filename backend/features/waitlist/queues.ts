/**
 * The queues of all stores. Every change of a visit is made here: nothing is awaited between the checks and the saving, so that two who
 * want the last place come one after the other.
 */
import {
  type AlertType,
  CANCELLED,
  QUEUE_STATUS,
  QUEUE_SWITCHES,
  queueChannel,
  type QueueMessage,
  REFUSED,
  type Visit,
  VISIT_NEWS,
  type VisitNews,
  VISITS,
  type VisitState,
} from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import { isDeepStrictEqual } from 'node:util';
import type { Backend, Caller, WriteOrigin } from '../../backend';
import { forEach } from '../../work/clocks';
import { Recent } from '../../work/recent';
import { publicPart } from '../../rights/public-links';
import { EVERY_COMPANY } from '../../database/companies';
import { newId, stableId } from '../../database/ids';
import { archiveName } from '../../database/names';
import { forbidden, invalid, notFound } from '../../http/errors';
import { type Channel, channelsOf, sendAlert } from './alerts';
import { wholeWeek } from '../stores/opening';
import { clockOf } from '../stores/store-clock';
import { firstInLine, isForgotten, isPast, placeOf, placesOf, type QueueStore, statusOf } from './queue';
import { Limits } from './limits';
import { notifyOfVisit, serversOf } from './staff';
import { type Entered, settled } from './visit-data';

const CUSTOMERS = 'waitlistZuvexaCustomers';
const HOUR = 3_600_000;
const MOST_REMEMBERED = 10_000;
/** The most messages that are sent automatically: in a day to one recipient, in an hour for one sender and for one store. */
const MOST_TOLD = { recipient: 4, sender: 30, store: 300 };
/** Written silently: nobody has changed the store, only its queue has moved. */
const COUNTING: WriteOrigin = { operation: 'queue', isSilent: true };

// prettier-ignore
const SETTINGS = [
  ...QUEUE_SWITCHES, 'activateVideoCall', 'activatePhoneCall', 'openingHours', 'maxServingActive', 'maxServing', 'defaultServeDuration',
  'bookingTimeSlotIncr', 'maxPartySize', 'use24HourTime', 'emailAlertActive', 'smsAlertActive', 'emailBookingAlertActive',
  'smsBookingAlertActive', 'waitlistUrl', 'title', 'publicTitle',
];
// prettier-ignore
const SHOWN = [
  '_id', '_tenantRef', ...SETTINGS, ...QUEUE_STATUS, 'timeZone', 'logoUrl', 'imagePortraitUrl', 'waitlistWhitelabel', 'waitlistWhitelabelColor',
  'waitlistWhitelabelFont', 'waitlistButtonsOrder',
];
const SIGNALS = { ALERT: 'alert', BOOKING_ALERT: 'alert', NEXT: 'next', BOOKING_REMINDER: 'bookingReminder' } as const;

export class Queues {
  /** Messages that are being sent, so that nobody gets one twice. */
  private readonly sending = new Set<string>();
  /** The last message to each customer, by the id of his visit. */
  private readonly told = new Recent<string>(MOST_REMEMBERED);
  /** Changes to the number of customers without a visit that were counted already, since clients may send them twice. */
  private readonly counted = new Recent<true>(MOST_REMEMBERED);

  private readonly limits = new Limits();
  /** Who has made a visit with a link, by the id of the visit. */
  private readonly senders = new Recent<string>(MOST_REMEMBERED);

  constructor(private readonly backend: Backend) {}

  /** Notes who has made the visit: the messages for it count among his. */
  comesFrom(visitId: string, sender: string): void {
    this.senders.set(visitId, sender);
  }

  /** In a store that was archived, visits can still be cancelled, and nothing else. */
  store(id: string, isCancelled = false): QueueStore {
    const { database } = this.backend;
    const archived = isCancelled ? database.collection(archiveName('locations')).get(id) : undefined;
    const store = database.collection('locations').get(id) ?? archived;
    if (!store) throw notFound();
    return store as QueueStore;
  }

  /** The visits of a store that are open: people who wait, have booked or are being served. */
  visitsOf(storeId: string): Visit[] {
    return this.backend.database.collection(VISITS).find({ queueRef: storeId }, EVERY_COMPANY) as Visit[];
  }

  /** The fields of a store that its queue shows. */
  shown(store: QueueStore): EntityBase {
    const openingHours = wholeWeek(store.openingHours);
    const company = this.backend.database.collection('tenants').get(String(store._tenantRef));
    const waitlistWhitelabel = store['waitlistWhitelabel'] === true || company?.['waitlistWhitelabel'] === true;
    const now = {
      ...store,
      openingHours,
      waitlistWhitelabel,
      timeZone: clockOf(store).zone,
      ...statusOf(store, this.visitsOf(store._id)),
    };
    return Object.fromEntries(Object.entries(now).filter(([name]) => SHOWN.includes(name))) as EntityBase;
  }

  withPlace(visit: Visit): Visit {
    if (visit.state !== 'WAITING') return visit;
    return { ...visit, ...placeOf(this.store(visit.locationRef), visit, this.visitsOf(visit.locationRef)) };
  }

  /** Adds a visit. The client may send it twice when an answer was lost: it is still one visit. */
  async add(caller: Caller, storeId: string, entered: Entered, _id = newId(), joined = new Date()): Promise<Visit> {
    const known = this.backend.database.collection(VISITS).get(_id) as Visit | undefined;
    if (known?.locationRef === storeId) return this.withPlace(known);
    if (known) throw forbidden();
    const store = this.store(storeId);
    const visits = this.visitsOf(storeId);
    const state = entered.state ?? 'WAITING';
    const status = statusOf(store, visits);
    if (state === 'WAITING') {
      if (!store.activateWaitlist && !store['activateCallAndCollect']) throw invalid(REFUSED.off);
      if (!status.isOpen) throw invalid(REFUSED.closed);
      // The limit is for customers who come to the store.
      if (status.isWaitlistFull && !entered.callType) throw invalid(REFUSED.queueFull);
    }
    const draft = {
      type: 'noinfo',
      ...entered,
      _id,
      _tenantRef: store._tenantRef,
      locationRef: storeId,
      state,
      waitlistTime: joined,
    } as Visit;
    const place = state === 'WAITING' ? placeOf(store, draft, visits) : undefined;
    const visit = this.checked(store, visits, {
      ...draft,
      customerRef: newId(),
      tags: [],
      messages: [],
      ...(place && { originalPosition: place.position, originalEstWaitDuration: place.estWaitDuration }),
      _acl: { groups: { r: store._acl?.groups?.r ?? [], w: [] }, creator: null },
    });
    const saved = await this.write(store, visit, caller, 'create');
    this.keepCustomer(store, saved);
    if (state !== 'COMPLETE') this.tellStaff(store, saved, caller.userId);
    return this.withPlace(saved);
  }

  /** Changes a visit. Staff may put it into any state, as long as the store has the capacity. */
  async change(caller: Caller, id: string, changes: Entered, isCancelled = false): Promise<Visit> {
    const before = this.backend.database.collection(VISITS).get(id) as Visit | undefined;
    if (!before) throw notFound();
    const store = this.store(before.locationRef, isCancelled);
    const state = changes.state ?? before.state;
    const tags = (before.tags ?? []).filter((tag) => tag !== CANCELLED);
    const isDone = state === 'COMPLETE' && before.state === 'COMPLETE';
    const next = {
      ...before,
      ...changes,
      state,
      tags: isCancelled ? [...tags, CANCELLED] : isDone ? before.tags : tags,
    } as Visit;
    // Whoever comes back into the queue goes to its end, but keeps his place if he was called by mistake.
    const isKept = before.state === 'WAITING' || (before.state === 'SERVING' && before.waitlistTime && !before.date);
    if (state === 'WAITING' && !isKept) next.waitlistTime = new Date();
    const visit = this.checked(store, this.visitsOf(store._id), next, before);
    const saved = await this.write(store, visit, caller, 'patch', before.state);
    if (isCancelled && before.state !== 'COMPLETE') this.tellStaff(store, saved, caller.userId);
    return this.withPlace(saved);
  }

  /** Counts customers without a visit. The client may send a change twice when an answer was lost: it counts once. */
  async countUnregistered(storeId: string, inc: number, id?: string): Promise<void> {
    const store = this.store(storeId);
    const key = `${storeId} ${id}`;
    if (id && this.counted.get(key)) return;
    if (id) this.counted.set(key, true);
    const numNotRegisteredServing = Math.max(0, (store.numNotRegisteredServing ?? 0) + inc);
    await this.recount({ ...store, numNotRegisteredServing }).catch((error: unknown) => {
      this.counted.delete(key);
      throw error;
    });
  }

  /** Tells customers something when the staff wish it. */
  async alert(visits: Visit[], channel?: Channel | null): Promise<Visit[]> {
    const told: Visit[] = [];
    for (const visit of visits) {
      told.push(await this.tell(visit, visit.state === 'BOOKED' ? 'BOOKING_ALERT' : 'ALERT', channel));
    }
    return told;
  }

  /** Works out the numbers of a queue, and tells everybody concerned when they have changed. */
  async recount(store: QueueStore, isChanged = false): Promise<void> {
    const locations = this.backend.database.collection('locations');
    const stored = locations.get(store._id);
    if (!stored) return;
    const status = statusOf(store, this.visitsOf(store._id));
    const isOther = QUEUE_STATUS.some((name) => !isDeepStrictEqual(stored[name], status[name]));
    if (isOther) await locations.put([{ ...stored, ...status }], COUNTING);
    if (isOther || isChanged) {
      this.tellAll(this.store(store._id));
    }
  }

  /** Tells staff, and people who think about joining, how the queue stands. People in the queue hear only of changes to their own visit. */
  private tellAll(store: QueueStore): void {
    const after = this.shown(store);
    const status: QueueMessage = { type: 'location-status.updated', after };
    const visits = this.backend.database.collection(VISITS);
    let places: ReturnType<typeof placesOf> | undefined;
    let publicStatus: QueueMessage | undefined;
    const newsOf = (id: string): QueueMessage | undefined => {
      places ??= placesOf(store, this.visitsOf(store._id));
      const visit = { ...visits.get(id), ...places.get(id) } as Visit;
      const after = Object.fromEntries(VISIT_NEWS.map((name) => [name, visit[name]])) as VisitNews;
      const news: QueueMessage = { type: 'visit.updated', after };
      const text = JSON.stringify(news);
      if (this.told.get(id) === text) return undefined;
      this.told.set(id, text);
      return news;
    };
    // Somebody may follow his visit on two devices: both get the same message.
    const news = new Map<string, QueueMessage | undefined>();
    this.backend.realtime.tell(String(store._tenantRef), queueChannel(store._id), (caller) => {
      const { link } = caller;
      if (!link) return status;
      if (link.collectionName === VISITS) {
        if (!news.has(link.id)) news.set(link.id, newsOf(link.id));
        return news.get(link.id);
      }
      publicStatus ??= { type: 'location-status.updated', after: publicPart(caller, 'locations')?.(after) ?? after };
      return publicStatus;
    });
  }

  /** Finds what changes with time alone: stores open and close, days begin, bookings come near. */
  async lookAround(now = Date.now()): Promise<void> {
    const locations = this.backend.database.collection('locations');
    const running = locations.all().filter((store) => QUEUE_SWITCHES.some((name) => store[name] === true));
    await forEach(this.backend, running, async ({ _id }) => {
      // Customers are served while this goes from store to store: an older copy would take their numbers back.
      const store = locations.get(_id) as QueueStore | undefined;
      if (!store) return;
      const forgotten = this.visitsOf(store._id).filter((visit) => isForgotten(visit, now));
      await (forgotten.length ? this.close(store, forgotten) : this.recount(store));
      await forEach(this.backend, this.visitsOf(store._id), async (visit) => {
        const begins = new Date(visit.date ?? 0).getTime();
        const isNear = visit.state === 'BOOKED' && begins > now && begins - now <= HOUR;
        const isNew = new Date((visit._ect ?? 0) as Date).getTime() > begins - HOUR;
        // Only reminders since an hour before this time count: an earlier one may have been for a time from which the booking was moved.
        if (isNear && !isNew) await this.tellOnce(store, visit, 'BOOKING_REMINDER', begins - HOUR);
      });
    });
  }

  /** Closes forgotten visits together, so that nobody is told that it is his turn because somebody else left long ago. */
  private async close(store: QueueStore, visits: readonly Visit[]): Promise<void> {
    const closed = visits.map((visit) => {
      const tags = visit.state === 'WAITING' ? [...(visit.tags ?? []), CANCELLED] : visit.tags;
      return { ...visit, state: 'COMPLETE', tags, queueRef: undefined };
    });
    const saving = this.backend.database.collection(VISITS).put(closed, { operation: 'queue' });
    const listChanges = { ...store.listChanges };
    for (const state of new Set([...visits.map((visit) => visit.state), 'COMPLETE' as const]))
      listChanges[state] = (listChanges[state] ?? 0) + 1;
    await Promise.all([saving, this.recount({ ...store, listChanges })]);
  }

  /** Whether the settings of a store differ on which its queue depends. */
  static isOtherQueue(before: EntityBase | undefined, after: EntityBase): boolean {
    const text = (store?: EntityBase) => JSON.stringify(SETTINGS.map((name) => store?.[name] ?? null));
    return text(before) !== text(after);
  }

  private checked(store: QueueStore, visits: readonly Visit[], next: Visit, before?: Visit): Visit {
    const isNew = <Name extends keyof Visit>(name: Name) => next[name] !== undefined && next[name] !== before?.[name];
    const others = visits.filter(({ _id }) => _id !== next._id);
    if (next.state === 'SERVING' && before?.state !== 'SERVING' && statusOf(store, others).isServingFull)
      throw invalid(REFUSED.servingFull);
    const isTwice = (name: 'phone' | 'email') =>
      isNew(name) && others.some((other) => other[name] === next[name] && !isPast(store, other));
    if (next.state !== 'COMPLETE' && (isTwice('phone') || isTwice('email'))) throw invalid(REFUSED.duplicate);
    const isOpen = next.state !== 'COMPLETE';
    // The open visits of a store are found by this field among all visits that ever were.
    return { ...settled(store, next, before), queueRef: isOpen ? store._id : undefined };
  }

  /** Saves a visit. The visit and the numbers of its store are changed in memory at once, before any other request is worked on. */
  private async write(
    store: QueueStore,
    visit: Visit,
    { userId }: Caller,
    operation: string,
    former = visit.state,
  ): Promise<Visit> {
    const saving = this.backend.database.collection(VISITS).put([visit], { userId, operation });
    const listChanges = { ...store.listChanges };
    for (const state of new Set([former, visit.state])) listChanges[state] = (listChanges[state] ?? 0) + 1;
    // Whoever has booked or gets a call has a time of his own, and passes nobody over.
    const isNext = former === 'WAITING' && visit.state === 'SERVING' && !visit.date && !visit.callType;
    const lastServed = isNext ? visit.waitlistTime : store.lastServed;
    const counting = this.recount({ ...store, listChanges, lastServed });
    const [[saved]] = await Promise.all([saving, counting]);
    this.inBackground(this.callNext(visit.locationRef));
    return saved as Visit;
  }

  private async callNext(storeId: string): Promise<void> {
    const isOpen = this.backend.database.collection('locations').get(storeId);
    const first = isOpen && firstInLine(this.visitsOf(storeId));
    if (first) await this.tellOnce(this.store(storeId), first, 'NEXT');
  }

  private async tellOnce(store: QueueStore, visit: Visit, type: AlertType, since = 0): Promise<void> {
    const key = `${visit._id} ${type}`;
    const isSaid = visit.messages?.some((said) => said.type === type && new Date(said.created).getTime() >= since);
    const isTold = isSaid || this.sending.has(key);
    if (isTold || !channelsOf(store, visit).length || !this.mayTell(store, visit)) return;
    this.sending.add(key);
    try {
      await this.tell(visit, type);
    } finally {
      this.sending.delete(key);
    }
  }

  /**
   * Whether a message may be sent by itself. Anybody can enter a stranger's number, so these are limited; those that staff send are not.
   */
  private mayTell({ _id: store, _tenantRef }: QueueStore, { _id, phone, email }: Visit): boolean {
    const sender = this.senders.get(_id);
    if (!sender) return true;
    const recipients = [phone, email?.toLowerCase()].filter(Boolean);
    return this.limits.take([
      ...recipients.map((to) => [`to ${_tenantRef} ${to}`, MOST_TOLD.recipient, 24 * HOUR] as const),
      [`by ${sender}`, MOST_TOLD.sender, HOUR],
      [`in ${store}`, MOST_TOLD.store, HOUR],
    ]);
  }

  private async tell(visit: Visit, type: AlertType, channel?: Channel | null): Promise<Visit> {
    const store = this.store(visit.locationRef);
    const visits = this.visitsOf(store._id);
    const message = await sendAlert(this.backend, store, visit, { type, channels: channelsOf(store, visit, channel), visits });
    const collection = this.backend.database.collection(VISITS);
    const now = (collection.get(visit._id) ?? visit) as Visit;
    const [saved] = await collection.put([{ ...now, messages: [...(now.messages ?? []), message] }], { operation: 'alert' });
    this.tellStaffAtOnce(store, { type: 'location-status.alert', data: { locationRef: store._id, type: SIGNALS[type] } });
    return saved as Visit;
  }

  private tellStaffAtOnce(store: EntityBase, message: QueueMessage): void {
    this.backend.realtime.tell(String(store._tenantRef), queueChannel(store._id), ({ link }) => (link ? undefined : message));
  }

  private keepCustomer(store: QueueStore, { name, phone, email }: Visit): void {
    if (!phone && !email) return;
    const customers = this.backend.database.collection(CUSTOMERS);
    const _id = stableId(String(store._tenantRef), 'customer', phone ?? email ?? '');
    const known = customers.get(_id);
    const r = [...new Set([...(known?._acl?.groups?.r ?? []), ...(store._acl?.groups?.r ?? [])])];
    const customer = { ...known, _id, name, phone, email: email ?? known?.['email'], _tenantRef: store._tenantRef };
    this.inBackground(customers.put([{ ...customer, _acl: { groups: { r, w: [] }, creator: null } }], { operation: 'queue' }));
  }

  /** Tells the colleagues who serve customers in the store when somebody joins or cancels. */
  private tellStaff(store: QueueStore, visit: Visit, senderId: string): void {
    const userIds = serversOf(this.backend, store).filter((id) => id !== senderId);
    if (!userIds.length) return;
    const state: VisitState | typeof CANCELLED = visit.tags?.includes(CANCELLED) ? CANCELLED : visit.state;
    const joined = state === 'BOOKED' ? '%WAITLISTVISITBOOKED%' : '%WAITLISTVISITNEW%';
    const body = state === CANCELLED ? '%WAITLISTVISITCANCELLED%' : joined;
    const to = { tenantId: String(store._tenantRef), userIds, senderId, store: store['title'] };
    this.inBackground(notifyOfVisit(this.backend, visit, { ...to, state, body }));
  }

  private inBackground(work: Promise<unknown>): void {
    work.catch((error: unknown) => this.backend.app.log.error(error));
  }
}
