/** The form with which staff add and change visits, and how its answers become a visit. */
import { CANCELLED, type Visit } from '@contract/waitlist';
import type { FormField } from '@models';
import { FormFieldType } from '@helpers/field-types';
import { changedValues } from '@helpers/objects';
import { recordState } from '@helpers/record-states';
import type { FormPage } from '@forms/engine/form-options';
import type { Location } from '@models/location.model';

interface Choice {
  _id: string;
  title: string;
}

const BOOKINGS = ['BOOKED', 'BOOKED_VIDEOCALL', 'BOOKED_PHONECALL'];
const DATE_CONDITION = BOOKINGS.map((state) => `(state == "${state}")`).join(' or ');
const BOOKED_CALL = '(state == "BOOKED_VIDEOCALL" or state == "BOOKED_PHONECALL")';
/** For visits that are calls, but no bookings: the state of a booking already says whether it is a call. */
const OTHER_CALL = `(length("callType")>0 and not (${DATE_CONDITION}))`;
const CALLS: Partial<Record<string, Visit['callType']>> = { BOOKED_VIDEOCALL: 'videocall', BOOKED_PHONECALL: 'phonecall' };

/** The next time at which a booking can begin. */
export const nextSlot = (seconds: number, now = Date.now()): Date => new Date(Math.ceil(now / (seconds * 1000)) * seconds * 1000);

export function visitFormTransform(
  store: Partial<Location>,
  { hidesTime = false, fixesParty = false, hidesPhone = false } = {},
): <Pages extends FormPage[]>(pages: Pages, readonly?: boolean) => Pages {
  return (pages, readonly) => {
    for (const field of pages.flatMap(({ items }) => items as (FormField & Record<string, unknown>)[])) {
      for (const name of ['hideLabel', 'header', 'required']) delete field[name];
      change(field, readonly === true);
    }
    return pages;
  };

  function change(field: FormField & Record<string, unknown>, readonly: boolean): void {
    const { bookingTimeSlotIncr: step, maxPartySize } = store;
    switch (field['name']) {
      case 'date':
        Object.assign(field, { required: true, type: FormFieldType.datetime, condition: DATE_CONDITION });
        if (step) field['step'] = step / 60;
        break;
      case 'partySize':
        if (maxPartySize) field['max'] = maxPartySize;
        Object.assign(field, { readonly: fixesParty, condition: `not (${BOOKED_CALL} or ${OTHER_CALL})` });
        break;
      case 'callType':
        Object.assign(field, { condition: OTHER_CALL, deleteOnHidden: false });
        break;
      case 'location':
      case 'callScheduleType':
        field['forceHidden'] = true;
        break;
      case 'phone':
        if (hidesPhone) field['visible'] = false;
        break;
      case 'waitlistTime':
        if (readonly && hidesTime) field['visible'] = false;
        break;
      case 'state':
        field['required'] = !store.activateWaitlist;
        // The conditions above compare ids, so the field must not return records.
        field['idOnly'] = true;
        // For a new booking the next possible time is filled in.
        field['onChange'] = (value: unknown, data: { date?: string }) => {
          if (step && !data.date && BOOKINGS.includes(stateOf(value))) data.date = nextSlot(step).toISOString();
        };
        field['values'] = statesOf(store, (field['values'] ?? []) as Choice[], readonly);
        break;
    }
  }
}

function statesOf(store: Partial<Location>, values: Choice[], readonly: boolean): Choice[] {
  const { activateBooking, activateBookingCallAndCollect: takesCalls, activateVideoCall, activatePhoneCall } = store;
  const bookings = [
    { _id: 'BOOKED', title: 'BOOKINGONSITE' },
    ...(takesCalls && activateVideoCall ? [{ _id: 'BOOKED_VIDEOCALL', title: 'BOOKINGVIDEOCALL' }] : []),
    ...(takesCalls && activatePhoneCall ? [{ _id: 'BOOKED_PHONECALL', title: 'BOOKINGPHONECALL' }] : []),
  ];
  const isBookable = activateBooking || takesCalls;
  const at = values.findIndex(({ _id }) => _id === 'BOOKED');
  const place = at < 0 ? values.length : at;
  const all = isBookable ? [...values.slice(0, place), ...bookings, ...values.slice(place + 1)] : values;
  const isFull = store.maxServingActive && store.isServingFull;
  // How a visit has ended is told, but not chosen.
  const ends = readonly ? [] : ['COMPLETE', CANCELLED];
  const gone = [...ends, !store.activateWaitlist && 'WAITING', !activateBooking && 'BOOKED', isFull && 'SERVING'];
  return all.filter(({ _id }) => !gone.includes(_id));
}

/** Some fields return the chosen record instead of its id. */
const stateOf = (state: unknown): string => String(typeof state === 'object' && state ? (state as Choice)._id : (state ?? ''));

/** Turns the answers of the form into a visit. Its own states for booked calls become bookings with a `callType`. */
export function toVisit<Entered extends object>(entered: Entered): Entered & Partial<Visit> {
  const visit = { ...entered } as Entered & Partial<Visit>;
  const name = stateOf(visit.state);
  const callType = CALLS[name];
  if (name) visit.state = (callType ? 'BOOKED' : name) as Visit['state'];
  if (callType) Object.assign(visit, { callType, partySize: 1 });
  // The user has changed a call into a visit to the store.
  else if (name === 'BOOKED') Object.assign(visit, { callType: null });
  if (visit.state && visit.state !== 'BOOKED') delete visit.duration;
  if (visit.date) visit.date = new Date(visit.date).toISOString();
  return visit;
}

/** Turns a visit into the answers of the form, as a copy. */
export function toForm<Stored extends Partial<Visit>>(visit: Stored): Stored {
  if (recordState('visit', visit) === CANCELLED) return { ...visit, state: CANCELLED };
  if (visit.state !== 'BOOKED' || !visit.callType) return visit;
  return { ...visit, state: `BOOKED_${visit.callType.toUpperCase()}` };
}

/** Only what the user has changed, because a colleague may have served the customer while the form was open. */
export const changesOf = (edited: Partial<Visit>, source: Partial<Visit>): Partial<Visit> =>
  changedValues<Partial<Visit>>(toVisit(edited), toVisit(toForm(source)));
