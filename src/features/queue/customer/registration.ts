/** What customers can choose, what they are asked, and which of their answers are sent. */
import type { Visit } from '@contract/waitlist';
import { translateKey } from '@helpers/texts';
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import type { Location } from '@models/location.model';
import type { QueueStore } from '../queue-news';

export interface Offers {
  allowWaitlist: boolean;
  allowBooking: boolean;
  allowCallAndCollect: boolean;
  allowBookingCallAndCollect: boolean;
}

/**
 * Being closed affects what happens at once, not what is booked: a closed store with all switches
 * on still gives allowBooking and allowBookingCallAndCollect. A full waitlist takes away
 * allowWaitlist alone.
 */
export function offersOf(store: Location): Offers {
  // A record without isOpen counts as open; just an explicit false closes the store.
  const isOpen = store['isOpen'] !== false;
  const hasCalls = Boolean(store.activateVideoCall || store.activatePhoneCall);
  return {
    allowWaitlist: isOpen && Boolean(store.activateWaitlist) && !store['isWaitlistFull'],
    allowBooking: Boolean(store.activateBooking),
    allowCallAndCollect: isOpen && Boolean(store.activateCallAndCollect) && hasCalls,
    allowBookingCallAndCollect: Boolean(store.activateBookingCallAndCollect) && hasCalls,
  };
}

type Entered = Record<string, unknown>;

/** The answers with which the form starts. Nothing if the store does not offer this. */
export function beginningOf(store: Location, event: 'joined' | 'scheduled', isCall: boolean): Entered | undefined {
  const { allowBooking, allowBookingCallAndCollect } = offersOf(store);
  // Video wins if both kinds are on. Where a scheduled call is offered, at least one kind is on,
  // so phonecall is then one that the store has.
  const callType = store.activateVideoCall ? 'videocall' : 'phonecall';
  if (event === 'joined') {
    return isCall ? { type: 'callandcollect', callType, callScheduleType: 'callnow' } : { type: 'joinwaitlist' };
  }
  // A visit that cannot be booked falls through to the next line and becomes a scheduled call, if
  // the store offers one.
  if (!isCall && allowBooking) return { type: 'scheduleappointment' };
  return allowBookingCallAndCollect ? { type: 'callandcollect', callType, callScheduleType: 'scheduleacall' } : undefined;
}

/** The clock of a booking: who comes to the store goes by that of the store, and who is called by his own. */
export const zoneOf = (store: Location, isCall: boolean): string | undefined =>
  isCall ? undefined : (store as QueueStore).timeZone;

/**
 * A condition for the form, evaluated on the entered answers. It has to agree with isBooked in
 * visitOf, or a booking could be sent without a way to reach the customer.
 */
const IS_BOOKED = 'type == "scheduleappointment" or callScheduleType == "scheduleacall"';
const HIDDEN = ['state', 'location', 'waitlistTime'];
const CHOICES = ['callType', 'callScheduleType'];

/** Asks first what the customer wants, then when, then who he is. */
export function askCustomers(store: Location, type: unknown, firstAvailableSlot?: string) {
  const { allowCallAndCollect, allowBookingCallAndCollect } = offersOf(store);
  const isToldByPhone = type === 'scheduleappointment' ? store.smsBookingAlertActive : store.smsAlertActive;
  // The first rule that fits a field wins. Changed fields are copies, so the pages that were
  // passed in stay as they are.
  const change = (field: FormQuestion): FormQuestion => {
    const { name = '' } = field;
    if (HIDDEN.includes(name)) return { ...field, forceHidden: true };
    if (name === 'name') return { ...field, title: 'YOURNAME' };
    // Customers with a booking have to leave a phone number or an e-mail address, so that the store can reach them.
    const other = { phone: 'email', email: 'phone' }[name];
    if (other) {
      // For phone this reads: no e-mail address was entered, and the visit is booked. For email it
      // is the mirror image, so filling one frees the other, except that a call by phone needs the
      // number anyway.
      const isNeeded = `not (length("${other}")>0) and (${IS_BOOKED})`;
      const required = name === 'phone' ? `callType == "phonecall" or (${isNeeded})` : isNeeded;
      return { ...field, required, ...(name === 'phone' && isToldByPhone && { description: 'QUEUEPHONEHELP' }) };
    }
    if (name === 'partySize' && store['maxPartySize']) return { ...field, max: store['maxPartySize'] as number };
    // With one of the two missing there is nothing to choose, and the starting answer from
    // beginningOf already says which is left.
    if (name === 'callScheduleType' && !(allowCallAndCollect && allowBookingCallAndCollect))
      return { ...field, forceHidden: true };
    if (name === 'callType') {
      const isOffered: Record<string, unknown> = { videocall: store.activateVideoCall, phonecall: store.activatePhoneCall };
      const values = (field.values as string[] | undefined)?.filter((value) => isOffered[value]);
      return { ...field, values, clearable: false } as FormQuestion;
    }
    if (name !== 'date') return field;
    const { openingHours, use24HourTime } = store as Location & { use24HourTime?: boolean };
    const timeZone = zoneOf(store, type !== 'scheduleappointment');
    const waitlistOptions = { locationId: store._id, timeZone, use24HourTime, openingHours, firstAvailableSlot };
    return { ...field, waitlistOptions } as FormQuestion;
  };
  return (pages: FormPage[]): FormPage[] => {
    const fields = pages.flatMap(({ items }) => items).map(change);
    // Choices are shown for calls alone, and dates not for joinwaitlist. Both are still taken out
    // of the others, so they vanish from forms that do not ask for them.
    const [choices, dates] = [CHOICES, ['date']].map((names) => fields.filter(({ name }) => names.includes(name ?? '')));
    const others = fields.filter((field) => !choices?.includes(field) && !dates?.includes(field));
    const page = (title: string, items: FormQuestion[] = [], condition?: string) => ({
      title: translateKey(title),
      items,
      condition,
    });
    const isCall = type === 'callandcollect';
    // A call gets three pages, an appointment two and a place in line one. The date page of a call
    // has a condition, because a call right now needs no date.
    return [
      ...(isCall ? [page('QUEUEWHAT', choices)] : []),
      ...(type === 'joinwaitlist'
        ? []
        : [page(isCall ? 'QUEUEWHENCALL' : 'QUEUEWHEN', dates, isCall ? 'callScheduleType == "scheduleacall"' : undefined)]),
      page('QUEUEWHO', others),
    ] as FormPage[];
  };
}

const USUAL_LENGTH = 900;
/**
 * Left out of what is sent and of what is kept. visitOf reads callScheduleType and date
 * beforehand, and puts date back for bookings.
 */
const PLACE = ['originalEstWaitDuration', 'originalPosition', '_tenant', 'callScheduleType', 'date'];
const NOT_SENT = [...PLACE, 'duration'];
const NOT_KEPT = [...PLACE, 'callType', 'fields', 'type'];

/** Only bookings have a time, and calls are for one person. */
export function visitOf(store: Location, entered: Entered): Partial<Visit> {
  const { callScheduleType, date, duration } = entered;
  const visit = without(entered, NOT_SENT);
  const isBooked = visit['type'] === 'scheduleappointment' || callScheduleType === 'scheduleacall';
  // An entered length counts if it is above 0, then the store's defaultServeDuration, then 900
  // seconds.
  const seconds =
    typeof duration === 'number' && duration > 0 ? duration : (store['defaultServeDuration'] as number) || USUAL_LENGTH;
  const isCall = ['videocall', 'phonecall'].includes(String(visit['callType']));
  // The order matters: later properties replace those of visit, so a party of 4 that asks for a
  // video call is sent as 1.
  return {
    ...visit,
    ...(isBooked && { date: date as string, duration: seconds }),
    partySize: isCall ? 1 : (visit['partySize'] as number),
  };
}

/** What is kept for the customer's next form. */
export function keptOf(entered: Entered): Entered {
  return without(entered, NOT_KEPT);
}

const without = (entered: Entered, names: readonly string[]): Entered =>
  Object.fromEntries(Object.entries(entered).filter(([name]) => !names.includes(name)));
