/** The lists of a store's queue: what each shows, how it is sorted, and which messages make it load again. */
import type { VisitState } from '@contract/waitlist';
import { phoneLink } from '@design-system/foundation/fields/phone-link';
import { textSize } from '@helpers/big-fonts';
import { formatDate, startOfUnit } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import { getLatestWaitlistMessageDate, waitedText } from '@design-system/cards/tags/visit-tags';
import type { GridColumn } from '@grid/rows/columns';
import { type Filters, is } from '@models/filters';
import type { WaitlistVisit } from '@models/waitlist-visit.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import type { PageTab } from '@shell/pages/base.page';
import type { QueueNews, QueueStore } from './queue-news';

export type QueueTabName = Exclude<VisitState, 'COMPLETE'> | 'HISTORY';
export interface QueueTab extends PageTab {
  value: QueueTabName;
  notif?: number;
}

interface Row {
  /** The translation key of the title. */
  title: string;
  state: VisitState;
  /** Also true if the store accepts no more customers, as long as somebody is in the list. */
  isShown(store: QueueStore): boolean;
  count?(store: QueueStore): number;
  sort: { colId: string; sort: 'asc' | 'desc' };
  /** The list is loaded again after these messages. */
  alerts: readonly string[];
}

export const servedIn = ({ numServing = 0, numNotRegisteredServing = 0 }: QueueStore): number =>
  numServing + numNotRegisteredServing;

const TABS: Record<QueueTabName, Row> = {
  WAITING: {
    title: 'WAITING',
    state: 'WAITING',
    sort: { colId: 'waitlistTime', sort: 'asc' },
    alerts: ['alert', 'next'],
    isShown: (store) => !!store.activateWaitlist || !!store.activateCallAndCollect || !!store.numWaiting,
    count: ({ numWaiting = 0 }) => numWaiting,
  },
  BOOKED: {
    title: 'BOOKINGS',
    state: 'BOOKED',
    sort: { colId: 'date', sort: 'asc' },
    alerts: ['alert', 'bookingReminder'],
    isShown: (store) => !!store.activateBooking || !!store.activateBookingCallAndCollect || !!store.numBookedToday,
    count: ({ numBookedToday = 0 }) => numBookedToday,
  },
  SERVING: {
    title: 'SERVING',
    state: 'SERVING',
    sort: { colId: 'waitlistTime', sort: 'asc' },
    alerts: [],
    isShown: () => true,
    count: servedIn,
  },
  HISTORY: {
    title: 'HISTORY',
    state: 'COMPLETE',
    sort: { colId: '_lmt', sort: 'desc' },
    alerts: [],
    isShown: () => true,
  },
};

export const hasTab = (name: QueueTabName, store: QueueStore): boolean => TABS[name].isShown(store);

export function queueTabs(store: QueueStore | undefined): QueueTab[] {
  if (!store) return [];
  const names = Object.keys(TABS) as QueueTabName[];
  return names
    .filter((name) => hasTab(name, store))
    .map((value) => ({ value, title: translateKey(TABS[value].title), notif: TABS[value].count?.(store) }));
}

/** Whether the message may change the list of this tab. */
export function isConcerned(tab: QueueTabName | undefined, news: QueueNews, held: QueueStore): boolean {
  if (!tab) return false;
  const { state, alerts, count } = TABS[tab];
  if ('alert' in news) return alerts.includes(news.alert);
  const { status, isWhole } = news;
  if (tab === 'HISTORY') return false;
  if (isWhole) return true;
  // Customers without a visit take places in the store, so those who wait are served later.
  const isLater =
    tab === 'WAITING' && !!status.maxServingActive && status.numNotRegisteredServing !== held.numNotRegisteredServing;
  const isOther = tab === 'SERVING' ? status.numServing !== held.numServing : count?.(status) !== count?.(held);
  return isLater || isOther || status.listChanges?.[state] !== held.listChanges?.[state];
}

/** `isKept`: the device is offline and shows its own copy, which only has today's completed visits. */
export function listOf(tab: QueueTabName, storeId: string, isKept = false): GridSettings {
  const { state, sort } = TABS[tab];
  const ofStore = is('locationRef', 'eq', storeId);
  // Bookings for former days belong to the history, even if nobody has completed them.
  const today = startOfUnit(new Date(), 'day');
  const filters: Record<QueueTabName, Filters> = {
    WAITING: [[ofStore, is('state', 'eq', state)]],
    BOOKED: [[ofStore, is('state', 'eq', state), is('date', 'gte', today)]],
    SERVING: [[ofStore, is('state', 'eq', state)]],
    HISTORY: [
      [ofStore, is('state', 'eq', state)],
      [ofStore, is('state', 'eq', TABS.BOOKED.state), is('date', 'lt', today)],
    ],
  };
  return {
    collectionName: 'waitlistZuvexaVisits',
    entityType: 'waitlistZuvexaVisits',
    isOnlineOnly: !isKept || tab === 'HISTORY',
    isKeptWhole: isKept,
    modelInclude: [],
    pageSize: 50,
    filters: filters[tab],
    sorts: [sort],
    emptyStateDescription: `WAITLISTEMPTY${tab}`,
    allowEditFn: (visit: WaitlistVisit) => visit.state !== 'COMPLETE',
  };
}

const PLACES: Partial<Record<string, string>> = { videocall: 'VIDEOCALL', phonecall: 'PHONECALL' };
const timeOf = (date?: Date | string | null) => (date ? formatDate(date, 'LT') : '');

/** The columns beside the customer's name, on the desktop. */
export function columnsOf(tab: QueueTabName, more: GridColumn[] = []): GridColumn[] {
  const column = (title: string, width: number, getValue: (visit: WaitlistVisit) => unknown): GridColumn => ({
    title,
    width,
    getValue: (visit) => getValue(visit),
  });
  const when: Record<QueueTabName, GridColumn[]> = {
    WAITING: [
      column('WAITING', 90, ({ waitlistTime }) => (waitlistTime ? waitedText(waitlistTime) : '')),
      column('ALERTED', 80, (visit) => timeOf(getLatestWaitlistMessageDate(visit))),
    ],
    BOOKED: [
      column('DATE', 150, ({ date }) => (date ? formatDate(date, 'L LT') : '')),
      column('ALERTED', 90, (visit) => timeOf(getLatestWaitlistMessageDate(visit))),
    ],
    SERVING: [],
    HISTORY: [column('DATE', 150, ({ date, waitlistTime }) => formatDate(date ?? waitlistTime ?? '', 'L LT'))],
  };
  // In narrow windows some columns are hidden, so that the button for the next step stays visible. The user can show them again.
  // Larger texts need more width, so they count as a narrower window.
  const room = (innerWidth * 16) / textSize(16);
  const isNarrow = room < 1280;
  return [
    // On an upright tablet, the button says whether to call.
    { ...column('WHERE', 110, ({ callType }) => translateKey(PLACES[callType ?? ''] ?? 'INTHESTORE')), hidden: room < 900 },
    { ...column('PEOPLE', 80, ({ partySize }) => partySize ?? 1), hidden: room < 960 },
    ...when[tab].map((one) => ({ ...one, hidden: isNarrow && one.title === 'ALERTED' })),
    { ...column('PHONE', 130, ({ phone }) => phone && phoneLink(phone)), hidden: isNarrow },
    ...more,
  ];
}
