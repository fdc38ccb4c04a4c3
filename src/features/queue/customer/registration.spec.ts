/*
 * Runs the functions behind the registration form, and the one for store links, on plain objects,
 * without a page or a backend. The cases about stores start from storeOf, where video calls and
 * the switches in ALL are on, and change just what they are about. Offers, sent answers and
 * starting answers are compared directly. For required fields, a field produced by askCustomers is
 * handed to the rule evaluator together with entered answers.
 */
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import { isFieldRequired } from '@forms/rules/field-rules';
import { askCustomers, beginningOf, offersOf, visitOf } from './registration';
import { webAddress } from './web-address';

const ALL = { activateWaitlist: true, activateBooking: true, activateCallAndCollect: true, activateBookingCallAndCollect: true };
/**
 * What a case passes is spread last, so it can switch off what ALL switches on. Phone calls are
 * not on here; a case that needs both kinds adds activatePhoneCall.
 */
const storeOf = (more: object) => ({ _id: 'lyon', activateVideoCall: true, ...ALL, ...more });

describe('Customers', () => {
  it.each([
    ['all that an open store has', {}, 'waitlist booking call callLater'],
    ['only what is later in a closed one', { isOpen: false }, 'booking callLater'],
    ['calls but no place in a full one', { isWaitlistFull: true }, 'booking call callLater'],
    ['no calls where none of their kinds is on', { activateVideoCall: false }, 'waitlist booking'],
  ])('are offered %s', (_, store, expected) => {
    const { allowWaitlist, allowBooking, allowCallAndCollect, allowBookingCallAndCollect } = offersOf(storeOf(store));
    const offered = {
      waitlist: allowWaitlist,
      booking: allowBooking,
      call: allowCallAndCollect,
      callLater: allowBookingCallAndCollect,
    };
    // An empty array drops a name from flatMap. The rest keep the order of the keys above, on
    // which the expected strings rely.
    const names = Object.entries(offered).flatMap(([name, isOffered]) => (isOffered ? name : []));
    expect(names.join(' ')).toBe(expected);
  });

  it.each([
    ['a place in line, without a time', { type: 'joinwaitlist', date: 'D', duration: 60, partySize: 4 }, { partySize: 4 }],
    [
      'a booking of the usual length',
      { type: 'scheduleappointment', date: 'D', duration: 0, partySize: 2 },
      { date: 'D', duration: 900, partySize: 2 },
    ],
    [
      'a call for one',
      { type: 'callandcollect', callType: 'videocall', callScheduleType: 'callnow', partySize: 4 },
      { callType: 'videocall', partySize: 1 },
    ],
  ])('send %s', (_, entered, expected) => {
    // The added _tenant has to vanish from the result. In the booking, duration 0 does not count
    // as entered and the store has no defaultServeDuration, so 900 is expected.
    expect(visitOf(storeOf({}), { _tenant: {}, ...entered })).toEqual({ type: entered.type, ...expected });
  });

  it('choose among the kinds of call that the store offers', () => {
    const pages = askCustomers(storeOf({ activatePhoneCall: true }), 'callandcollect');
    const fields = [{ name: 'callType', values: ['videocall', 'phonecall'] }, { name: 'name' }] as FormQuestion[];
    const [[choice]] = pages([{ title: '', items: fields } as FormPage]).map(({ items }) => items);
    expect(choice).toMatchObject({ values: ['videocall', 'phonecall'], clearable: false });
  });

  it.each([
    ['for a call by phone', { callType: 'phonecall', callScheduleType: 'callnow', email: 'ada@x.example' }, true],
    ['for a video call now', { callType: 'videocall', callScheduleType: 'callnow' }, false],
    ['for a booking', { callType: 'videocall', callScheduleType: 'scheduleacall' }, true],
    ['for a booking, or an address', { type: 'scheduleappointment', email: 'ada@x.example' }, false],
  ])('leave a phone number %s', (_, entered, expected) => {
    // The form type stays callandcollect even for the bookings, because the condition on phone
    // reads the entered answers and not this argument.
    const pages = askCustomers(storeOf({}), 'callandcollect');
    const fields = pages([{ title: '', items: [{ name: 'phone' }] } as FormPage]).flatMap(({ items }) => items);
    expect(isFieldRequired(fields[0], entered)).toBe(expected);
  });

  it('who register again after a call get the form of what the store books', () => {
    expect(beginningOf(storeOf({}), 'scheduled', false)).toEqual({ type: 'scheduleappointment' });
    expect(beginningOf(storeOf({ activateBooking: false }), 'scheduled', false)).toMatchObject({
      callScheduleType: 'scheduleacall',
    });
    const none = { activateBooking: false, activateBookingCallAndCollect: false };
    expect(beginningOf(storeOf(none), 'scheduled', false)).toBeUndefined();
  });

  it.each([
    ['example.org/s/1', 'https://example.org/s/1'],
    ['http://example.org/s/1', 'http://example.org/s/1'],
    ['javascript:alert("https://")', undefined],
    ['data:text/html,https://', undefined],
    ['', undefined],
  ])('who choose a store with the link %s go to %s', (link, address) => {
    expect(webAddress(link)).toBe(address);
  });
});
