/*
 * Runs the waitlist calls against a test backend and checks their answers as well as the records,
 * live messages and mails they leave behind. One backend serves the whole suite, so visits, roles
 * and settings outlive the case that made them, and several cases count on what an earlier one
 * left in a store. The cases about a changed party limit, waiting times and the nightly tidying
 * fill in stores of their own. Those that look at mails empty the shared list first.
 */
import { type Visit, VISITS } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import { connect } from '../../testing/listener';
import { acl, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { Queues } from './queues';

/**
 * No day is open, so the refusal doesn't depend on the weekday on which the tests run.
 */
const closed = Object.fromEntries(['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'].map((day) => [day, { isOpen: false }]));
const SWITCHES = { activateWaitlist: true, activateBooking: true };
/**
 * Spread into the stores below. What a store sets after the spread wins: 'off' gets
 * `activateWaitlist: false` although SWITCHES says true.
 */
const STORE = {
  _tenantRef: 'garden',
  ...SWITCHES,
  contactphone: '+33 4 65 71 00 01',
  group: ['north-1'],
  _acl: acl(['north-1', 'north']),
};

describe('the queue of a store', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    await backend.fill({
      locations: [
        { _id: 'lyon', ...STORE, smsAlertActive: true, smsBookingAlertActive: true },
        { _id: 'small', ...STORE, maxServingActive: true, maxServing: 1 },
        { _id: 'closed', ...STORE, openingHours: closed },
        { _id: 'calm', ...STORE },
        { _id: 'silent', ...STORE, contactphone: undefined, address: '1 Rue X, 69002 Lyon', _geoloc: [4.84, 45.76] },
        { _id: 'off', ...STORE, activateWaitlist: false },
        { _id: 'other', ...STORE, _acl: acl(['south']) },
      ],
    });
    // The rest of the seeded user is kept. His `locationRef` makes 'lyon' his own store: he may
    // change its settings but not those of 'small', and news of its queue goes to him.
    const seller = backend.database.collection('user').get('seller')!;
    await backend.fill({ user: [{ ...seller, roles: ['store', 'storemanager', 'waitlist'], locationRef: 'lyon' }] });
  });
  afterAll(() => backend.stop());

  const call = (name: string, body: object, who: 'seller' | 'manager' | 'admin' = 'seller') =>
    backend.call(who, 'POST', `/waitlist/${name}`, body);
  // A party of one unless the visit says otherwise, as the parties of 8 and 9 do.
  const add = (locationRef: string, visit: object) => call('createVisit', { locationRef, visit: { partySize: 1, ...visit } });
  // For visits that must succeed. The body is compared before the status, so a refusal shows its
  // error message and not just a number.
  const added = async (locationRef: string, visit: object): Promise<Visit> => {
    const { status, body } = await add(locationRef, visit);
    expect(body).toMatchObject({ _id: expect.any(String) as string });
    expect(status).toBe(200);
    return body as Visit;
  };
  // Names no `from`, so it also brings a COMPLETE visit back to WAITING further down.
  const move = (visitRef: string, state: string, tags?: string[]) => call('updateWaitlistVisitState', { visitRef, state, tags });
  const status = async (locationRef: string) => (await call('getWaitlist', { locationRef })).body as EntityBase;

  it('takes over what was done without a network, and undoes nothing that a colleague did meanwhile', async () => {
    // The entries are awaited one after the other, so Eva stands before Finn. `calm` is no store
    // here but the list of states in which the sender last saw the visit.
    const [served, gone, calm] = [await added('calm', { name: 'Eva' }), await added('calm', { name: 'Finn' }), ['WAITING']];
    // With `from`, a change only counts if the visit is still in one of these states. One that is
    // already in the wanted state is answered like a success, which makes a second try harmless.
    const late = (visitRef: string, state: string) => call('updateWaitlistVisitState', { visitRef, state, from: calm });
    // The colleague is quicker: when the late change for Finn comes, he is COMPLETE and no longer
    // WAITING, so it is refused.
    await move(gone._id, 'COMPLETE');
    // Sent twice, as when the answer to the first try was lost.
    for (let tries = 0; tries < 2; tries++) expect((await late(served._id, 'SERVING')).body).toMatchObject({ state: 'SERVING' });
    expect((await late(gone._id, 'SERVING')).status).toBe(400);
    expect((await call('getWaitlistVisitState', { visitRef: gone._id })).body).toMatchObject({ state: 'COMPLETE' });

    // Whoever came to the store first is served first, even when the backend hears of him later.
    const here = await added('calm', { name: 'Gil' });
    // One minute before Gil. Eva is being served and Finn is gone, so only Gil is in line, and Hal
    // gets position 1 before him.
    const joined = new Date(Date.now() - 60_000);
    const { body } = await call('createVisit', { locationRef: 'calm', visit: { name: 'Hal', partySize: 1 }, joined });
    expect(body).toMatchObject({ position: 1 });
    // Leaves nobody waiting in 'calm'. The case about a place given back expects its first visitor
    // at position 1.
    for (const { _id } of [served, here, body as Visit]) await move(_id, 'COMPLETE');
  });

  it('knows the country of a phone number by where the store is', async () => {
    // 'silent' has no contact phone whose prefix could help, only an address and coordinates in
    // Lyon. The leading 0 gives way to +33.
    expect(await added('silent', { name: 'Ada', phone: '06 39 98 00 01' })).toMatchObject({ phone: '+33639980001' });
  });

  it('moves people from the line to the counter and out, and everybody in the store sees it at once', async () => {
    const colleague = await connect(backend, 'manager');
    // Must be answered before the first visit is added, or the colleague would miss updates that
    // are counted below.
    await colleague.ask({ join: 'waitlist_lyon' });
    const [ada, ben] = [await added('lyon', { name: 'Ada', phone: '06 39 98 00 01' }), await added('lyon', { name: 'Ben' })];
    expect([ada.phone, ada.position, ben.position]).toEqual(['+33639980001', 1, 2]);
    expect((await move(ada._id, 'SERVING')).body).toMatchObject({ state: 'SERVING' });
    // Ada has left the line for the counter, so Ben moves up from 2 to 1.
    expect((await call('getWaitlistVisitState', { visitRef: ben._id })).body).toMatchObject({ position: 1 });
    // Sent twice, as when the answer to the first try was lost.
    for (let tries = 0; tries < 2; tries++)
      await call('incUnregisteredServingCustomer', { locationRef: 'lyon', inc: 2, id: 'change' });
    // Two unregistered customers, not four: both tries carry the id 'change', and the second adds
    // nothing.
    const counts = { numWaiting: 1, numServing: 1, numNotRegisteredServing: 2, wait: 900 };
    expect(await status('lyon')).toMatchObject(counts);
    // The messages come over a connection of their own, apart from the answers to the calls, so
    // they are waited for before they are counted.
    await colleague.settle();
    const updates = colleague.received.filter(({ message }) => message?.type === 'location-status.updated');
    // Ada joins, Ben joins, Ada is served, two unregistered are counted. The repeated count
    // changes nothing and sends no fifth update.
    expect(updates).toHaveLength(4);
    expect(updates.at(-1).message.after).toMatchObject({ _id: 'lyon', ...counts });
    await move(ada._id, 'COMPLETE');
    expect((await move(ben._id, 'COMPLETE', ['CANCELLED'])).body).toMatchObject({ tags: ['CANCELLED'] });
    expect(await status('lyon')).toMatchObject({ numWaiting: 0, numServing: 0 });
    // The queue has changed, but nobody has edited the store.
    expect([...backend.database.collection('locations').history('lyon')]).toEqual([]);
  });

  it('lets a large party leave that came before the store took only small ones', async () => {
    await backend.fill({ locations: [{ _id: 'wide', ...STORE }] });
    const { _id } = await added('wide', { name: 'Eight', partySize: 8 });
    // The same store again, now with a limit below the party of 8 that is already in its queue.
    await backend.fill({ locations: [{ _id: 'wide', ...STORE, maxPartySize: 2 }] });
    // Shows that the new limit is in force, as otherwise the next line would prove nothing.
    expect((await add('wide', { name: 'Nine', partySize: 9 })).status).toBe(400);
    expect((await move(_id, 'COMPLETE', ['CANCELLED'])).body).toMatchObject({ state: 'COMPLETE' });
  });

  it('gives the last place to one of two who want it in the same moment', async () => {
    const visits = [await added('small', { name: 'Ada' }), await added('small', { name: 'Ben' })];
    // Both calls are under way before either is answered, so checking for room and taking the
    // place must not come apart.
    const answers = await Promise.all(visits.map(({ _id }) => move(_id, 'SERVING')));
    // Those whose requests arrived later are refused.
    const refused = answers.filter((answer) => answer.status === 400);
    // The comparison includes the length of the list: exactly one is refused, whichever it is.
    expect(refused.map(({ body }) => body)).toMatchObject([{ error: { message: 'Serving capacity exceeded' } }]);
    // The place stays taken. The case about refusals needs it, where 'small' has no room for
    // another one at the counter.
    expect(await status('small')).toMatchObject({ numWaiting: 1, numServing: 1, isServingFull: true });
  });

  it('gives his place back to whom somebody has served by mistake', async () => {
    // Ben is only there to stand behind Ada, so his visit isn't kept.
    const [first] = [await added('calm', { name: 'Ada' }), await added('calm', { name: 'Ben' })];
    await move(first._id, 'SERVING');
    // From the counter she returns to her old place before Ben. After COMPLETE, as below, she
    // comes back behind him, at position 2.
    expect((await move(first._id, 'WAITING')).body).toMatchObject({ position: 1 });
    await move(first._id, 'COMPLETE');
    expect((await move(first._id, 'WAITING')).body).toMatchObject({ position: 2 });
  });

  it('says why somebody cannot be added', async () => {
    // The number that the duplicate below writes as 06 39 98 00 02: numbers are compared in their
    // international form, not as typed.
    await added('lyon', { name: 'Ada', phone: '+33639980002', email: 'ada@example.org' });
    // An hour ahead, so that nothing but the duration is wrong with the booking that uses it.
    const date = new Date(Date.now() + 3_600_000).toISOString();
    const cases: [string, object, string][] = [
      ['small', { state: 'SERVING' }, 'Serving capacity exceeded'],
      ['closed', {}, 'The store is closed'],
      ['off', {}, 'This queue is switched off'],
      ['lyon', { phone: '06 39 98 00 02' }, 'No duplicates allowed'],
      ['lyon', { email: 'ada@example.org' }, 'No duplicates allowed'],
      ['lyon', { phone: '12' }, 'phone number invalid'],
      ['lyon', { email: 'ada@' }, 'email invalid'],
      ['lyon', { state: 'BOOKED', date, duration: 15 }, 'Duration is too short'],
    ];
    for (const [store, visit, message] of cases) expect((await add(store, visit)).body).toMatchObject({ error: { message } });
  });

  it('tells customers that it is their turn, once, and what they were told stands in their visit', async () => {
    // Emptied in place, since the backend goes on writing into this very array.
    backend.mails.length = 0;
    const visit = await added('lyon', {
      name: 'Eve',
      phone: '+33639980003',
      state: 'BOOKED',
      date: new Date(Date.now() + 7_200_000),
    });
    const [told] = (await call('alertWaitlistVisits', { visitRefs: [visit._id] })).body as Visit[];
    expect(told!.messages).toEqual([{ type: 'BOOKING_ALERT', created: expect.any(String) as string }]);
    // Other kinds of mail may stand in the same list, so only the text messages are compared.
    expect(backend.mails.filter(({ kind }) => kind === 'sms').map(({ to }) => to)).toEqual([['+33639980003']]);
    // Neither phone nor email: he can't be reached, and the failed attempt is still noted in his
    // visit.
    const silent = await added('lyon', { name: 'Nobody' });
    const [failed] = (await call('alertWaitlistVisits', { visitRefs: [silent._id] })).body as Visit[];
    expect(failed!.messages).toMatchObject([{ state: 'FAILED' }]);
  });

  it('reminds of a booking once, and again when it was moved to another day', async () => {
    backend.mails.length = 0;
    // With its own instance the case decides when the queues are looked through.
    const queues = new Queues(backend);
    const [now, day] = [Date.now(), 86_400_000];
    const booking = { _tenantRef: 'garden', locationRef: 'lyon', queueRef: 'lyon', state: 'BOOKED', phone: '+33639980004' };
    // Sent a day ago, for the former date. It must not count for the new one, which is half an
    // hour away.
    const messages = [{ type: 'BOOKING_REMINDER', created: new Date(now - day).toISOString() }];
    const date = new Date(now + 1_800_000);
    const visit = { _id: 'moved', ...booking, messages, date, duration: 900, _ect: new Date(now - 2 * day) };
    await backend.fill({ [VISITS]: [visit] });
    // The first look sends the reminder for the new date, the second must find it done: one mail
    // in all, not two.
    for (let looks = 0; looks < 2; looks++) await queues.lookAround();
    expect(backend.mails.map(({ to }) => to)).toEqual([[visit.phone]]);
  });

  it('tells nobody the waiting time of a customer who has left, once the next one is served', async () => {
    // Waiting for 2,400,000 ms, which is 40 minutes or 2400 seconds. He is never ticked off, as if
    // he had walked away.
    const left = { _tenantRef: 'garden', locationRef: 'busy', queueRef: 'busy', state: 'WAITING' };
    await backend.fill({
      locations: [{ _id: 'busy', ...STORE }],
      [VISITS]: [{ _id: 'left', ...left, waitlistTime: new Date(Date.now() - 2_400_000) }],
    });
    const next = await added('busy', { name: 'Ida' });
    // Nobody has been served yet, so the estimate follows the 2400 seconds of the one before her.
    expect(next).toMatchObject({ position: 2, estWaitDuration: 2400 });
    await move(next._id, 'SERVING');
    expect(await status('busy')).toMatchObject({ wait: 900 });
    // Jim is second again, as the one who left still stands in line. But Ida was served after a
    // moment, so the estimate falls from 2400 to 900.
    expect(await added('busy', { name: 'Jim' })).toMatchObject({ position: 2, estWaitDuration: 900 });
  });

  it('forgets in the night whom nobody has ticked off, and tells nobody that it is his turn', async () => {
    backend.mails.length = 0;
    const people = { _tenantRef: 'garden', locationRef: 'night', queueRef: 'night', duration: 900 };
    const [hour, now] = [3_600_000, Date.now()];
    // `hours` tells how long ago somebody joined. The id ends the phone number: '1001' gives
    // +33639981001, which joins anew at the end of this case.
    const visit = (_id: string, state: string, hours: number, more = {}) => ({
      _id,
      ...people,
      state,
      phone: `+3363998${_id}`,
      waitlistTime: new Date(now - hours * hour),
      ...more,
    });
    // 'night' sends text messages when it is somebody's turn. If 1001 went alone, 1002 would
    // become the first and be told so in the middle of the night.
    await backend.fill({
      locations: [
        { _id: 'night', ...STORE, smsAlertActive: true },
        { _id: 'next', ...STORE },
      ],
      [VISITS]: [
        visit('1001', 'WAITING', 15),
        visit('1002', 'WAITING', 14),
        visit('1003', 'SERVING', 14),
        // Booked long ago, and being served now.
        visit('1004', 'SERVING', 200, { date: new Date(now - hour) }),
      ],
    });
    const queues = new Queues(backend);
    // Others go on counting meanwhile.
    await Promise.all([queues.lookAround(), queues.countUnregistered('next', 1)]);
    expect(await status('next')).toMatchObject({ numNotRegisteredServing: 1 });
    // Only 1004 remains: he joined 200 hours ago, but his booking was for an hour ago, and that is
    // what counts.
    expect(await status('night')).toMatchObject({ numWaiting: 0, numServing: 1 });
    const visits = backend.database.collection(VISITS);
    // Who was still waiting is marked as CANCELLED. Who stood at the counter simply ends as
    // COMPLETE.
    expect(['1001', '1003'].map((id) => visits.get(id))).toMatchObject([
      { state: 'COMPLETE', tags: ['CANCELLED'] },
      { state: 'COMPLETE' },
    ]);
    // Looked at before the next visit is added, because joining can send mails of its own.
    expect(backend.mails).toEqual([]);
    // A forgotten visit no longer makes its phone number a duplicate, nor does it hold a place.
    expect(await added('night', { phone: '+33639981001' })).toMatchObject({ position: 1 });
  });

  it('is run by those who serve in the store, and only through its calls', async () => {
    const visit = await added('lyon', { name: 'Zoe' });
    const path = `/api/waitlistZuvexaVisits/${visit._id}`;
    // The manager doesn't have the role 'waitlist' yet. The last case gives it to him, so it has
    // to come after this one.
    expect((await call('updateWaitlistVisitState', { visitRef: visit._id, state: 'SERVING' }, 'manager')).status).toBe(403);
    // Not 403: a store of a foreign group is answered as if it didn't exist.
    expect((await call('createVisit', { locationRef: 'other', visit: {} })).status).toBe(404);
    // The general way to change records lets `violetId` through and drops the state and the name,
    // which belong to the queue's own calls.
    await backend.call('seller', 'PATCH', path, { state: 'SERVING', name: 'Max', violetId: 'cart' });
    expect(backend.database.collection('waitlistZuvexaVisits').get(visit._id)).toMatchObject({
      state: 'WAITING',
      name: 'Zoe',
      violetId: 'cart',
    });
    // Not even the admin creates or deletes visits past the queue's calls.
    for (const who of ['seller', 'admin'] as const) {
      expect(
        (await backend.call(who, 'POST', '/api/waitlistZuvexaVisits', { locationRef: 'lyon', state: 'SERVING' })).status,
      ).toBe(403);
      expect((await backend.call(who, 'DELETE', path)).status).toBe(403);
    }
  });

  it('lets those who lead the store decide about its queue, and nothing else', async () => {
    const stored = (id: string) => backend.database.collection('locations').get(id)!;
    const running = await status('lyon');
    // Of these only `activateBooking` is for him to decide. The others are dropped without an
    // error, so the answer is still 200.
    const changes = {
      activateBooking: false,
      title: 'Mine',
      maxServing: 99,
      numWaiting: 0,
      wait: 1,
      waitlistUrl: 'https://example.org',
    };
    expect((await backend.call('seller', 'PATCH', '/api/locations/lyon', changes)).status).toBe(200);
    const { activateBooking, title, maxServing, waitlistUrl, numWaiting } = stored('lyon');
    // Earlier cases left people waiting in 'lyon', so the 0 that was sent would show if it were
    // stored.
    expect([activateBooking, title, maxServing, waitlistUrl, numWaiting]).toEqual([
      false,
      undefined,
      undefined,
      undefined,
      running['numWaiting'],
    ]);
    expect((await backend.call('seller', 'PATCH', '/api/locations/small', { activateBooking: false })).status).toBe(403);
    expect((await backend.call('seller', 'DELETE', '/api/locations/lyon')).status).toBe(403);
    // A short link that the backend made for this store's queue is accepted as `waitlistUrl`,
    // unlike the foreign address above.
    const link = (
      await backend.call('seller', 'POST', '/external/api/rebrandly', {
        destination: 'https://garden.example/#/missionviewer?mode=waitlist&id=lyon',
      })
    ).body;
    await backend.call('seller', 'PATCH', '/api/locations/lyon', { waitlistUrl: link.shortUrl });
    expect(stored('lyon')['waitlistUrl']).toBe(link.shortUrl);
    // Switching the queue off also takes away the link that leads to it.
    await backend.call('seller', 'PATCH', '/api/locations/lyon', { activateWaitlist: false });
    expect(stored('lyon')['waitlistUrl']).toBeUndefined();
  });

  it("is told to the store's own people when somebody joins, and to all of its groups only where it has none", async () => {
    const users = backend.database.collection('user');
    await users.put([{ ...users.get('manager')!, roles: ['manager', 'waitlist'] }]);
    // Writes 'lyon' anew with both switches on, which the case before had turned off. The groups
    // are the same for both stores, so only the people assigned to them differ.
    await backend.fill({ locations: ['lyon', 'calm'].map((_id) => ({ ...STORE, _id, group: ['north-1', 'north'] })) });
    const told = async (store: string) => {
      backend.mails.length = 0;
      await call('createVisit', { locationRef: store, visit: { partySize: 1, name: 'Zoe' } }, 'admin');
      // The call may be answered before the mails have left.
      await vi.waitFor(() => expect(backend.mails).not.toEqual([]));
      return backend.mails.flatMap(({ to }) => to).sort();
    };
    expect(await told('lyon')).toEqual(['seller@example.org']);
    // Nobody has 'calm' as his `locationRef`, so everybody with the role in its groups is told,
    // the seller of 'lyon' included.
    expect(await told('calm')).toEqual(['manager@example.org', 'seller@example.org']);
  });
});
