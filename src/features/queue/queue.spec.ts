/*
 * Runs the plain functions behind the queue pages on small made-up stores and visits, without
 * rendering a component or calling a backend. The first groups follow a visit from form to
 * request: which states a store offers, how form values turn into a visit and back, and how a step
 * that is not sent yet merges with the next one. The later ones check what staff see, namely tabs,
 * counts and refusal texts. The tables hold expected results as joined strings, so a change in
 * order fails a case just as a missing entry does.
 */
import { REFUSED, type VisitState } from '@contract/waitlist';
import { stateChoices } from '@helpers/record-states';
import type { Location } from '@models/location.model';
import type { QueueStore } from './queue-news';
import { type QueueStep, stepTo } from './queue-copy.service';
import { figuresOf } from './queue-summary.component';
import { refusalText } from './refusals';
import { changesOf, toForm, toVisit, visitFormTransform } from './visit-form';
import { type QueueTabName, isConcerned, queueTabs } from './visit-tabs';

/**
 * The cast lets a test name just the fields it is about. What it leaves out is undefined, so the
 * functions under test have to cope with missing flags and counts.
 */
const store = (more: Partial<QueueStore> = {}): QueueStore => ({ _id: 'store', ...more }) as QueueStore;
/**
 * Shared by the form tests and the tab tests, which is why it holds flags alone and no counts.
 */
const everything = {
  activateWaitlist: true,
  activateBooking: true,
  activateCallAndCollect: true,
  activateBookingCallAndCollect: true,
  activateVideoCall: true,
  activatePhoneCall: true,
};

describe('The form of a visit', () => {
  // Sends one page of three fields through the transform. Their order matters: statesOf reads the
  // field at index 0, and the party size test picks its fields by position.
  const fieldsOf = (location: Partial<Location>) => {
    const states = stateChoices('visit');
    const items = [{ name: 'state', values: states }, { name: 'partySize', required: true }, { name: 'date' }];
    const [page] = visitFormTransform(location)([{ items }]);
    return page.items as Record<string, unknown>[];
  };
  const statesOf = (location: Partial<Location>) => (fieldsOf(location)[0]['values'] as { _id: string }[]).map(({ _id }) => _id);

  // Each flag adds its own state, while SERVING needs none and shows up even for an empty store.
  // It goes away in the last row, where a limit is active and the store is full.
  it.each<[string, Partial<Location>, string]>([
    ['everything', everything, 'WAITING BOOKED BOOKED_VIDEOCALL BOOKED_PHONECALL SERVING'],
    ['the queue alone', { activateWaitlist: true }, 'WAITING SERVING'],
    ['booked video calls', { activateBookingCallAndCollect: true, activateVideoCall: true }, 'BOOKED_VIDEOCALL SERVING'],
    ['nothing', {}, 'SERVING'],
    ['the queue of a full store', { activateWaitlist: true, maxServingActive: true, isServingFull: true }, 'WAITING'],
  ])('offers the states of a store with %s', (_, location, states) => {
    expect(statesOf(location).join(' ')).toBe(states);
  });

  it('keeps to the largest party and to the steps of bookings', () => {
    // The increment of 900 comes out as a step of 15, that is 900 / 60.
    const [, party, date] = fieldsOf({ maxPartySize: 6, bookingTimeSlotIncr: 900 });
    expect(party).toMatchObject({ name: 'partySize', max: 6, readonly: false });
    expect(date['step']).toBe(15);
  });

  it('makes a booking of a booked call, and the other way round', () => {
    // The form has one state where the visit has two fields, so BOOKED_PHONECALL splits into
    // BOOKED and phonecall. The state may come as an object with an _id or as a plain string, as
    // two lines below. A call is for one person, so the party of 4 becomes 1.
    const visit = toVisit({ state: { _id: 'BOOKED_PHONECALL', title: 'Phone' }, partySize: 4, duration: 900 });
    expect(visit).toEqual({ state: 'BOOKED', callType: 'phonecall', partySize: 1, duration: 900 });
    expect(toForm(visit as never)).toMatchObject({ state: 'BOOKED_PHONECALL' });
    // A waiting visit has no duration, so the 900 left in the form is dropped.
    expect(toVisit({ state: 'WAITING', duration: 900 })).toEqual({ state: 'WAITING' });
  });

  it('sends only what was changed, so that a customer who is served meanwhile does not wait again', () => {
    const waiting = { _id: 'ada', state: 'WAITING', name: 'Ada', partySize: 2 } as const;
    // The unchanged WAITING must not be in the result: sent along, it would put back a customer
    // whose state has moved on since the form was opened.
    expect(changesOf({ ...waiting, name: 'Ada Roux' }, waiting)).toEqual({ name: 'Ada Roux' });
    const booked = { _id: 'ben', state: 'BOOKED', callType: 'videocall', partySize: 1, duration: 900 } as const;
    // An untouched form has to give an empty change, although toForm has rewritten the state to
    // BOOKED_VIDEOCALL.
    expect(changesOf(toForm(booked), booked)).toEqual({});
    expect(changesOf({ ...booked, state: 'BOOKED_PHONECALL' as never }, booked)).toEqual({ callType: 'phonecall' });
    // Serving a booked call leaves its callType alone. Only the change to a plain booking, in the
    // next case, clears it, and it does so with an explicit null because a missing key means
    // unchanged.
    expect(changesOf({ ...booked, state: 'SERVING' }, booked)).toEqual({ state: 'SERVING' });
    expect(changesOf({ ...booked, state: 'BOOKED' }, booked)).toEqual({ callType: null });
  });
});

describe('A visit that moves without a network', () => {
  // A step waiting to be sent: the visit may be in one of the states in from, and goes to the
  // state in to.
  const waits: QueueStep = { _id: 'ada', locationRef: 'store', from: ['WAITING'], to: 'SERVING' };
  // With a visit in it, the step creates that visit, so later moves are folded into the data to be
  // created.
  const isNew: QueueStep = { ...waits, from: ['WAITING'], to: 'WAITING', visit: { name: 'Ada', state: 'WAITING' } };
  const cancelled = ['CANCELLED'];

  it.each<[string, QueueStep, VisitState, string[] | undefined, Partial<QueueStep> | undefined]>([
    ['served and done', waits, 'COMPLETE', undefined, { from: ['WAITING'], to: 'COMPLETE' }],
    ['served by mistake', waits, 'WAITING', undefined, undefined],
    ['back, though it may have arrived', { ...waits, isTried: true }, 'WAITING', undefined, { from: ['WAITING', 'SERVING'] }],
    [
      'new and served',
      isNew,
      'SERVING',
      undefined,
      { from: ['SERVING'], to: 'SERVING', visit: { name: 'Ada', state: 'SERVING' } },
    ],
    ['new and gone again', isNew, 'COMPLETE', cancelled, undefined],
    ['new, maybe known above, and gone', { ...isNew, isTried: true }, 'COMPLETE', cancelled, { to: 'COMPLETE', tags: cancelled }],
  ])('%s', (_, step, to, tags, next) => {
    // An undefined result means that nothing is left to send: WAITING to SERVING and back cancels
    // out. With isTried the first move may have arrived, so a step stays, and its from lists both
    // states. Likewise a new visit that is gone again vanishes, unless it was tried.
    if (next) expect(stepTo(step, to, tags)).toMatchObject(next);
    else expect(stepTo(step, to, tags)).toBeUndefined();
  });
});

describe('The tabs of a queue', () => {
  // The SERVING tab adds both kinds of customers: 3 with a visit and 2 without make 5.
  const held = store({ ...everything, numWaiting: 2, numServing: 3, numNotRegisteredServing: 2, numBookedToday: 1 });

  it('are those of what the store offers, with their numbers', () => {
    expect(queueTabs(held).map(({ value, notif }) => `${value} ${notif}`)).toEqual([
      'WAITING 2',
      'BOOKED 1',
      'SERVING 5',
      'HISTORY undefined',
    ]);
    expect(queueTabs(store({ activateBooking: true })).map(({ value }) => value)).toEqual(['BOOKED', 'SERVING', 'HISTORY']);
    // The waitlist flag is missing here, yet the two people who still wait keep their tab in
    // place.
    expect(queueTabs(store({ numWaiting: 2 })).map(({ value }) => value)).toEqual(['WAITING', 'SERVING', 'HISTORY']);
    expect(queueTabs(undefined)).toEqual([]);
  });

  it.each<[string, Partial<QueueStore>, string]>([
    ['somebody waits', { numWaiting: 3 }, 'WAITING'],
    ['somebody is served', { numWaiting: 1, numServing: 4 }, 'WAITING SERVING'],
    ['a booking of next week', { listChanges: { BOOKED: 1 } }, 'BOOKED'],
    ['others take the places', { maxServingActive: true, numNotRegisteredServing: 3 }, 'WAITING'],
    ['others are served without a limit', { numNotRegisteredServing: 3 }, ''],
    ['the store closes', { isOpen: false }, ''],
  ])('are read again where they are concerned: %s', (_, change, concerned) => {
    const tabs: QueueTabName[] = ['WAITING', 'BOOKED', 'SERVING', 'HISTORY'];
    // The change is laid over the held store to make the new status, and the old store is passed
    // for comparison. Going from 2 to 3 unregistered customers concerns WAITING only under an
    // active limit. A booking for another day leaves today's count as it is, so listChanges has to
    // reveal it.
    expect(tabs.filter((tab) => isConcerned(tab, { status: { ...held, ...change } }, held)).join(' ')).toBe(concerned);
  });
});

it.each<[string, Partial<QueueStore>, string]>([
  ['a limit', { maxServingActive: true, maxServing: 10 }, '5/10'],
  ['a limit that is off', { maxServing: 10 }, '5'],
  ['a limit of nothing', { maxServingActive: true, maxServing: 0 }, '5'],
])('The summary says how many are served with %s', (_, limit, text) => {
  // The identity function stands in for the translation. The 5 is 3 + 2, and the limit is added
  // only if it is active and not zero. The missing count of bookings is shown as 0.
  const figures = figuresOf(store({ activateBooking: true, numServing: 3, numNotRegisteredServing: 2, ...limit }), (key) => key);
  expect(figures.map(({ _id, value }) => `${_id} ${value}`)).toEqual(['BOOKED 0', `SERVING ${text}`]);
});

it('Every refusal has a sentence of its own, wherever the backend puts it', () => {
  const sentences = Object.values(REFUSED).map((message) => refusalText({ status: 400, error: { error: { message } } }));
  // A set drops duplicates, so its size falls below the number of messages as soon as two refusals
  // share a text.
  expect(new Set(sentences).size).toBe(sentences.length);
  // Here the message sits one level higher than above, and the trailing 5 shows that the start of
  // the message is enough for a match.
  expect(refusalText({ status: 400, error: { message: 'Duration is too short: 5' } })).toBe('WAITLISTDURATIONTOOSHORT');
  expect(refusalText({ status: 400, error: { message: 'Something else' } })).toBe('Something else');
  expect(refusalText({ status: 500 })).toBe('UNKNOWN_ERROR');
});
