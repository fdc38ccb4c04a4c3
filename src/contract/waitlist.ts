/** The queue of a store's customers. Only the backend computes places, waiting times and counters. */
import type { Access, Route } from './routes';
import type { EntityBase } from './wire';

export const VISITS = 'waitlistZuvexaVisits';

export type VisitState = 'WAITING' | 'BOOKED' | 'SERVING' | 'COMPLETE';
export const VISIT_STATES: readonly VisitState[] = ['WAITING', 'BOOKED', 'SERVING', 'COMPLETE'];
/** The tag of a visit that was called off; the state of such a visit is "COMPLETE". */
export const CANCELLED = 'CANCELLED';

export type AlertType = 'ALERT' | 'NEXT' | 'BOOKING_ALERT' | 'BOOKING_REMINDER';
export interface VisitMessage {
  type: AlertType;
  /** "FAILED" when the message did not arrive. */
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
  /** When a booked visit begins; `duration` is its length in seconds. */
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
  /** What the customer's own page stores: whether and when the customer joined the call, and for how long. */
  customerProp?: CustomerProp;
  /** The id of the cart, in a call for shopping. */
  violetId?: string;
  /** Only the customer gets this token. It gives access to this visit and to nothing else. */
  token?: string;
}

export interface CustomerProp {
  callJoined?: boolean;
  callJoinedAt?: Date | string;
  /** In seconds, from when the customer first joined until the call was last paused. */
  duration?: number;
}

/** The fields that customers are sent when something about their own visit changes. */
export const VISIT_NEWS = ['_id', 'state', 'tags', 'position', 'estWaitDuration', 'date', 'callType', 'violetId'] as const;
export type VisitNews = Pick<Visit, (typeof VISIT_NEWS)[number]>;

/** The state of a store's queue, which the backend keeps in the record of the store. */
export interface QueueStatus {
  numWaiting: number;
  numBookedToday: number;
  numServing: number;
  numNotRegisteredServing: number;
  isServingFull: boolean;
  isWaitlistFull: boolean;
  isOpen: boolean;
  /** The waiting time in seconds. */
  wait: number;
  /**
   * How often the list of each state has changed. Every change that the list shows counts, such as another name, or a
   * booking next week.
   */
  listChanges?: Partial<Record<VisitState, number>>;
  /** When the customer had joined who was served last from the queue. Whoever joined before him is not there. */
  lastServed?: string | Date;
}
// prettier-ignore
export const QUEUE_STATUS: readonly (keyof QueueStatus)[] = [
  'numWaiting', 'numBookedToday', 'numServing', 'numNotRegisteredServing', 'isServingFull', 'isWaitlistFull', 'isOpen', 'wait',
  'listChanges', 'lastServed',
];

/** The ways in which customers can come to a store. A store that has switched on none of them has no queue. */
export const QUEUE_SWITCHES = [
  'activateWaitlist',
  'activateBooking',
  'activateCallAndCollect',
  'activateBookingCallAndCollect',
] as const;
/** The settings of a queue that managers of the store may change. */
export const QUEUE_CHOICES = [...QUEUE_SWITCHES, 'activateVideoCall', 'activatePhoneCall', 'openingHours'] as const;

/** Why the backend refuses a visit. The client recognises these texts, some by their first words. */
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
  noPhone: 'A call by phone needs a number',
  tooMany: 'Too many visitors from one address',
  movedOn: 'A colleague has gone on with this visit',
} as const;

export interface Occupancy {
  occupancy: number;
  occupancy_limit: number;
}

export const queueChannel = (storeId: string): string => `waitlist_${storeId}`;
/** The channel in which a customer hears that the store calls is named by this and the id of the customer. */
export const CUSTOMER_CALL = 'waitlistcall_';
/** The channel in which a colleague and a customer write to each other during a call is named by this and the ids of both. */
export const CUSTOMER_CHAT = 'WAITLISTCHAT_';
/** The channel in which both sides of a call agree on another codec is named by the id of the visit and this. */
export const SIDE_NOTIFICATION = '_SIDE_NOTIFICATION';

export type QueueMessage =
  | { type: 'location-status.updated'; after: EntityBase & Partial<QueueStatus> }
  | { type: 'location-status.alert'; data: { locationRef: string; type: 'alert' | 'next' | 'bookingReminder' } }
  /** Sent to the customer of the visit only. */
  | { type: 'visit.updated'; after: VisitNews }
  /** Sent by a customer to the staff of the store. */
  | CustomerSignal;
export interface CustomerSignal {
  type?: undefined;
  payload: { _id: string; type: 'videocall:available' | 'videocall:end' };
}

/** What the pages for customers know about the company. */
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
  /** Counts customers who came without registering. A call that is sent again with the same `id` counts once. */
  countUnregistered: route<OfStore & { inc: number; id?: string }, EntityBase>('incUnregisteredServingCustomer'),
  /**
   * Creates a visit. A call that is sent again with the same `_id` of the visit does not create a second one. Staff who
   * worked without a network report later when the customer `joined` the queue.
   */
  create: route<OfStore & { visit: Record<string, unknown>; joined?: Date | string | null }, Visit>('createVisit', 'external'),
  /** Answers the current visit of the customer with this phone number or email address, or null when there is none. */
  find: route<OfStore & { phone?: string | null; email?: string | null }, Visit | null>('findWaitlistVisit', 'external'),
  change: route<{ visit: Record<string, unknown> & { _id: string } }, Visit>('updateWaitlistVisit'),
  visit: route<{ visitRef: string }, Visit | null>('getWaitlistVisitState', 'external'),
  /**
   * Moves a visit to another state. With `from`, the visit only moves if it is still in one of these states, so that what
   * staff did without a network does not undo what others have done since.
   */
  move: route<{ visitRef: string; state: string; tags?: string[] | null; from?: string[] | null }, Visit>(
    'updateWaitlistVisitState',
    'external',
  ),
  customerProp: route<{ visitRef: string; customerProp: CustomerProp }, { customerProp: CustomerProp }>(
    'updateVisitCustomerProp',
    'external',
  ),
  tenant: route<{ tenantRef: string }, TenantLook>('getTenantInfo', 'external'),
  /** Sends customers an alert by `channel`, or without it in the way that their store has chosen. Answers the changed visits. */
  alert: route<{ visitRefs: string[]; channel?: 'SMS' | 'EMAIL' | null }, Visit[]>('alertWaitlistVisits'),
} as const;
