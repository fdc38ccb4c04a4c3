/** The queue of a store's customers. Places, waits and counters come from the backend alone. */
import type { Access, Route } from './routes';
import type { EntityBase } from './wire';

export const VISITS = 'waitlistZuvexaVisits';

export type VisitState = 'WAITING' | 'BOOKED' | 'SERVING' | 'COMPLETE';
export const VISIT_STATES: readonly VisitState[] = ['WAITING', 'BOOKED', 'SERVING', 'COMPLETE'];
/** Marks a visit that was called off; its state is "COMPLETE". */
export const CANCELLED = 'CANCELLED';

export type AlertType = 'ALERT' | 'NEXT' | 'BOOKING_ALERT' | 'BOOKING_REMINDER';
export interface VisitMessage {
  type: AlertType;
  /** "FAILED" when it did not arrive. */
  state?: string;
  created: string;
}

export interface Visit extends EntityBase {
  locationRef: string;
  state: VisitState;
  tags?: string[];
  type?: string;
  callType?: 'videocall' | 'phonecall';
  partySize?: number;
  /** Of a booking; its length is in seconds. */
  date?: Date | string;
  duration?: number;
  name?: string;
  phone?: string;
  email?: string;
  customerRef?: string;
  waitlistTime?: Date | string;
  position?: number;
  estWaitDuration?: number;
  originalPosition?: number;
  originalEstWaitDuration?: number;
  language?: string;
  messages?: VisitMessage[];
  /** What the customer's own screen keeps: whether he has joined the call, when, and for how long. */
  customerProp?: CustomerProp;
  /** The cart of a shopping call. */
  violetId?: string;
  /** Only for the customer, who goes on with it: it opens this visit and nothing else. */
  token?: string;
}

export interface CustomerProp {
  callJoined?: boolean;
  callJoinedAt?: Date | string;
  /** In seconds, from the first joining to the last pause. */
  duration?: number;
}

/** What customers are told of their own visit when something changes. */
export const VISIT_NEWS = ['_id', 'state', 'tags', 'position', 'estWaitDuration', 'date', 'callType', 'violetId'] as const;
export type VisitNews = Pick<Visit, (typeof VISIT_NEWS)[number]>;

/** What the backend keeps of a running queue, in the record of its store. */
export interface QueueStatus {
  numWaiting: number;
  numBookedToday: number;
  numServing: number;
  numNotRegisteredServing: number;
  isServingFull: boolean;
  isWaitlistFull: boolean;
  isOpen: boolean;
  /** In seconds. */
  wait: number;
  /** How often something has changed that the list of a state shows, a day of next week or a name, too. */
  listChanges?: Partial<Record<VisitState, number>>;
}
// prettier-ignore
export const QUEUE_STATUS: readonly (keyof QueueStatus)[] = [
  'numWaiting', 'numBookedToday', 'numServing', 'numNotRegisteredServing', 'isServingFull', 'isWaitlistFull', 'isOpen', 'wait',
  'listChanges',
];

/** The ways in which customers come; a store with none of them runs no queue. */
export const QUEUE_SWITCHES = [
  'activateWaitlist',
  'activateBooking',
  'activateCallAndCollect',
  'activateBookingCallAndCollect',
] as const;
/** What those who lead a store decide about its queue. */
export const QUEUE_CHOICES = [...QUEUE_SWITCHES, 'activateVideoCall', 'activatePhoneCall', 'openingHours'] as const;

/** Why a visit is refused: the client knows these texts, some by how they begin. */
export const REFUSED = {
  duplicate: 'No duplicates allowed',
  servingFull: 'Serving capacity exceeded',
  tooShort: 'Duration is too short',
  noSpot: 'No available spots',
  phone: 'phone number invalid',
  email: 'email invalid',
  closed: 'The store is closed',
  queueFull: 'The queue is full',
  off: 'This queue is switched off',
  noContact: 'A phone number or an email is needed',
  tooMany: 'Too many visitors from one address',
  movedOn: 'A colleague has gone on with this visit',
} as const;

export interface Occupancy {
  occupancy: number;
  occupancy_limit: number;
}

export const queueChannel = (storeId: string): string => `waitlist_${storeId}`;
/** Before the id of a customer: there he hears that the store calls him. */
export const CUSTOMER_CALL = 'waitlistcall_';
/** Before the ids of the colleague and of the customer who write to each other during a call. */
export const CUSTOMER_CHAT = 'WAITLISTCHAT_';
/** After the id of a visit: there both sides of its call agree on another codec. */
export const SIDE_NOTIFICATION = '_SIDE_NOTIFICATION';

export type QueueMessage =
  | { type: 'location-status.updated'; after: EntityBase & Partial<QueueStatus> }
  | { type: 'location-status.alert'; data: { locationRef: string; type: 'alert' | 'next' | 'bookingReminder' } }
  /** Reaches nobody but the customer himself. */
  | { type: 'visit.updated'; after: VisitNews }
  /** From a customer to those who serve him. */
  | CustomerSignal;
export interface CustomerSignal {
  type?: undefined;
  payload: { _id: string; type: 'videocall:available' | 'videocall:end' };
}

/** What the page of customers knows of the company. */
export interface TenantLook extends EntityBase {
  title?: string;
  name?: string;
  icon?: { _downloadURL?: string } | string;
  customizeUI?: boolean;
  appColor?: string;
  waitlistGoogleAnalyticsId?: string;
  waitlistWhitelabel?: boolean;
}

const route = <Body, Answer>(name: string, access: Access = 'session'): Route<Body, Answer> => ({
  method: 'POST',
  path: `waitlist/${name}`,
  access,
});
interface OfStore {
  locationRef: string;
}

export const waitlistRoutes = {
  status: route<OfStore, EntityBase>('getWaitlist', 'external'),
  recount: route<OfStore, EntityBase>('updateWaitlist'),
  occupancy: route<OfStore, Occupancy | null>('getWaitlistOccupancy'),
  slots: route<OfStore & { startDate: Date | string; endDate: Date | string }, string[]>('getAvailableSlots', 'external'),
  /** The same `id` that is sent again counts once. */
  countUnregistered: route<OfStore & { inc: number; id?: string }, EntityBase>('incUnregisteredServingCustomer'),
  /** The same `_id` of a visit that is sent again makes no second one. Staff without a network tell late who has `joined` when. */
  create: route<OfStore & { visit: Record<string, unknown>; joined?: Date | string | null }, Visit>('createVisit', 'external'),
  /** Of a customer who has registered before; nothing where nobody is known by that number or address. */
  find: route<OfStore & { phone?: string | null; email?: string | null }, Visit | null>('findWaitlistVisit', 'external'),
  change: route<{ visit: Record<string, unknown> & { _id: string } }, Visit>('updateWaitlistVisit'),
  visit: route<{ visitRef: string }, Visit | null>('getWaitlistVisitState', 'external'),
  /** With `from` only a visit that is still in one of these states moves: what was done without a network undoes nothing that others did since. */
  move: route<{ visitRef: string; state: string; tags?: string[] | null; from?: string[] | null }, Visit>(
    'updateWaitlistVisitState',
    'external',
  ),
  customerProp: route<{ visitRef: string; customerProp: CustomerProp }, { customerProp: CustomerProp }>(
    'updateVisitCustomerProp',
    'external',
  ),
  tenant: route<{ tenantRef: string }, TenantLook>('getTenantInfo', 'external'),
  /** Without a channel customers are told as their store has chosen. Answers the visits as they are now. */
  alert: route<{ visitRefs: string[]; channel?: 'SMS' | 'EMAIL' | null }, Visit[]>('alertWaitlistVisits'),
} as const;
