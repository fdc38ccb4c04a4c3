/*
 * Plays customers who hold nothing but a link, over HTTP and over live channels, against a fresh
 * backend for each test. A token for the store Lyon lets them join; the answer to that brings a
 * second token, which opens their own visit alone. The tests follow this path from joining through
 * calls, chat and uploads to leaving, and check at each stage what is refused. Staff act as
 * 'seller' or 'admin' on the same backend, and whatever is sent out gathers in backend.mails.
 */
import { REFUSED, type Visit } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import { connect, connectWith } from '../../testing/listener';
import { acl, startTestBackend, type TestBackend } from '../../testing/test-backend';

/**
 * What is absent matters too: without activatePhoneCall and activateBookingCallAndCollect, calls
 * by phone and booked video calls are refused. The contactphone and leaseNotes are there so that
 * the last test can prove that customers don't see them.
 */
const STORE = {
  _tenantRef: 'garden',
  activateWaitlist: true,
  activateBooking: true,
  activateCallAndCollect: true,
  activateVideoCall: true,
  contactphone: '+33 4 65 71 00 01',
  leaseNotes: 'Secret',
  group: ['north-1'],
  _acl: acl(['north-1', 'north']),
};
/**
 * The one change of state that a customer may make. COMPLETE without the tag, or any other state,
 * is refused by Customers.cancel.
 */
const LEAVE = { state: 'COMPLETE', tags: ['CANCELLED'] };

describe('customers with a link', () => {
  let backend: TestBackend;
  let link: string;
  beforeEach(async () => {
    backend = await startTestBackend();
    await backend.fill({
      locations: [
        { _id: 'lyon', title: 'Lyon', ...STORE },
        { _id: 'paris', title: 'Paris', smsAlertActive: true, ...STORE },
      ],
    });
    // The seller needs the waitlist role and Lyon as his store for the staff calls below.
    // Spreading the stored user keeps his other fields.
    const seller = backend.database.collection('user').get('seller')!;
    await backend.fill({ user: [{ ...seller, roles: ['store', 'storemanager', 'waitlist'], locationRef: 'lyon' }] });
    // Stands for the link that hangs in the shop: it names the store and no customer, so it can't
    // open a visit.
    link = await backend.accounts.linkToken(backend.caller('admin'), { collectionName: 'locations', id: 'lyon' }, 60);
  });
  afterEach(() => backend.stop());

  const call = async (token: string, name: string, body: object) => backend.call({ token }, 'POST', `/waitlist/${name}`, body);
  // Counts on through all tests and spreads the joins over 250 addresses. From a single one,
  // Customers takes only 60 waiting visits an hour and 30 bookings a day, too few for the 200
  // customers below.
  let customers = 0;
  const join = async (visit: object, token = link): Promise<Visit & { token: string }> => {
    const answer = await backend.app.inject({
      method: 'POST',
      url: '/waitlist/createVisit',
      // Nearly all customers have addresses of their own.
      remoteAddress: `10.0.0.${customers++ % 250}`,
      headers: { host: 'garden.localhost', authorization: `Bearer ${token}` },
      payload: { locationRef: 'lyon', visit: { partySize: 1, ...visit } },
    });
    // The status is not checked, so a refusal comes back as a body with `error` in place of a
    // visit.
    return answer.json();
  };

  it('register once, whatever the network does, and nobody gets in by the id on the code', async () => {
    const visit = { _id: 'a'.repeat(24), name: 'Ada', phone: '06 39 98 00 01' };
    // Both requests carry the same secret _id, from which the server derives the id of the visit.
    // The second one finds the visit of the first and gets it back, so both are at position 1.
    const [one, other] = await Promise.all([join(visit), join(visit)]);
    expect(other).toMatchObject({ _id: one._id, position: 1, customerRef: one.customerRef });
    // The id of the visit may be seen by others. Were it the secret itself, whoever reads it could
    // send it and receive a token for this visit.
    expect(one._id).not.toBe(visit._id);
    // Eve sends the public id as if it were her secret. It leads to another derived id, and so to
    // a visit of her own.
    const thief = await join({ _id: one._id, name: 'Eve' });
    expect(thief._id).not.toBe(one._id);
    // A new secret with the same phone is no second try but a second registration, which is
    // refused.
    expect(
      (await call(link, 'createVisit', { locationRef: 'lyon', visit: { ...visit, _id: 'b'.repeat(24) } })).body,
    ).toMatchObject({
      error: { message: 'No duplicates allowed' },
    });
  });

  it('get the time that they chose last when the answer to the first booking was lost', async () => {
    // setUTCHours returns milliseconds, so `noon` is a number: 11:00 UTC in two days.
    const noon = new Date(Date.now() + 2 * 86_400_000).setUTCHours(11, 0, 0, 0);
    const book = (time: number, name: string) =>
      join({ _id: 'a'.repeat(24), name, phone: '+33639980001', date: new Date(time).toISOString() });
    const first = await book(noon, 'Ada');
    expect(first).toMatchObject({ state: 'BOOKED' });
    const later = new Date(noon + 3_600_000).toISOString();
    // The secret is the same but the name and time differ, so the stored booking is changed. Its
    // own old time is left out when free slots are sought, or a customer could stand in his own
    // way.
    expect(await book(noon + 3_600_000, 'Ada B.')).toMatchObject({ _id: first._id, date: later, name: 'Ada B.' });
    expect(backend.database.collection('waitlistZuvexaVisits').all()).toHaveLength(1);
  });

  it('reach their own visit, and no other call of any other', async () => {
    // The awaits in the array run one after the other, which makes Ada the first in the queue.
    const [ada, ben] = [await join({ name: 'Ada', phone: '+33639980001' }), await join({ name: 'Ben' })];
    const seller = await connect(backend, 'seller');
    const own = await connectWith(backend, ada.token);
    expect((await call(ada.token, 'getWaitlistVisitState', { visitRef: ada._id })).body).toMatchObject({ position: 1 });
    const visitRef = ben._id;
    // Mixes every kind of overreach: her token on Ben's visit, the store link on a visit, a state
    // that only staff set, calls meant for staff, and another tenant.
    const forbidden = await Promise.all([
      call(ada.token, 'getWaitlistVisitState', { visitRef }),
      call(link, 'getWaitlistVisitState', { visitRef }),
      call(ada.token, 'updateWaitlistVisitState', { visitRef, ...LEAVE }),
      call(link, 'updateWaitlistVisitState', { visitRef, ...LEAVE }),
      call(ada.token, 'updateWaitlistVisitState', { visitRef: ada._id, state: 'SERVING' }),
      call(ada.token, 'updateVisitCustomerProp', { visitRef, customerProp: { callJoined: true } }),
      call(ada.token, 'updateWaitlistVisit', { visit: { _id: visitRef, name: 'Eve' } }),
      call(ada.token, 'alertWaitlistVisits', { visitRefs: [ada._id] }),
      call(ada.token, 'getTenantInfo', { tenantRef: 'other' }),
      backend.call({ token: ada.token }, 'POST', '/api/businesslogic/callEnter', { params: { room: 'room' } }),
    ]);
    expect(forbidden.map(({ status }) => status)).toEqual(forbidden.map(() => 403));
    // Reading the collection is not refused but yields an empty list, without even her own visit.
    expect((await backend.call({ token: ada.token }, 'GET', '/api/waitlistZuvexaVisits')).body).toEqual([]);
    // Channels of Ben, of another store and of the staff. The last one has her own customerRef in
    // it, yet lacks the prefix of a customer chat.
    const closed = [
      ...[`waitlistcall_${ben.customerRef}`, `videocall_notification_${ben.customerRef}`, `${ben._id}_SIDE_NOTIFICATION`],
      ...[`WAITLISTCHAT_seller_${ben.customerRef}`, 'waitlist_paris', 'main', 'shelf', `seller_${ada.customerRef}`],
    ];
    // The channel is part of the comparison so that a failure names the one that let her in.
    for (const channel of closed)
      expect([channel, (await own.ask({ join: channel })).error]).toEqual([channel, expect.anything()]);
    const open = [
      ...[`waitlistcall_${ada.customerRef}`, `${ada._id}_SIDE_NOTIFICATION`, `WAITLISTCHAT_seller_${ada.customerRef}`],
      'waitlist_lyon',
    ];
    for (const channel of open) expect([channel, (await own.ask({ join: channel })).error]).toEqual([channel, undefined]);
    expect((await own.ask({ publish: 'videocall_notification_seller', message: {} })).error).toBeDefined();
    const calling = { type: 'CALLING', params: { conferenceId: 'room' } };
    // The seller may publish where the customer only listens for calls; she, in turn, can't ring
    // him.
    expect((await seller.ask({ publish: `waitlistcall_${ada.customerRef}`, message: calling })).error).toBeUndefined();
  });

  it('are told of a call by mail where the store has no number of theirs', async () => {
    const ada = await join({ name: 'Ada', email: 'ada@example.com', callType: 'videocall' });
    backend.mails.length = 0;
    // The caller wants SMS, but Ada left only a mail address, so channelsOf falls back to it. Lyon
    // has no alert switched on, which doesn't matter when a channel is asked for.
    await backend.call('seller', 'POST', '/waitlist/alertWaitlistVisits', { visitRefs: [ada._id], channel: 'SMS' });
    expect(backend.mails.filter(({ kind }) => kind === 'mail').map(({ to }) => to)).toEqual([['ada@example.com']]);
  });

  it('are told that the store calls them, with a link that opens their own visit', async () => {
    const ada = await join({ name: 'Ada', phone: '+33639980001', callType: 'videocall' });
    const alert = () => backend.call('seller', 'POST', '/waitlist/alertWaitlistVisits', { visitRefs: [ada._id], channel: 'SMS' });
    backend.mails.length = 0;
    await alert();
    // The text depends on the state: the same alert says "soon" while she waits and "now" once she
    // is SERVING.
    await backend.call('seller', 'POST', '/waitlist/updateWaitlistVisitState', { visitRef: ada._id, state: 'SERVING' });
    await alert();
    const sent = backend.mails.filter(({ kind }) => kind === 'sms');
    expect(sent.map(({ content }) => content)).toEqual([
      'Ada, we will soon call you from Lyon.',
      'Ada, we are calling you now from Lyon.',
    ]);
    // Cuts off everything before /s/, since inject needs only the path. The short link answers
    // with a redirect, whose query holds the token.
    const path = sent[1]!.links[0]!.replace(/^.*(?=\/s\/)/, '');
    const { headers } = await backend.app.inject({ url: path, headers: { host: 'garden.localhost' } });
    const query = new URLSearchParams(String(headers.location).split('?')[1]);
    expect(Object.fromEntries(query)).toMatchObject({ mode: 'waitlist', id: 'lyon', visit: ada._id });
    // The token from the message has to work by itself, as the customer may open it on a device
    // that has never seen the store link.
    const own = await call(query.get('visitToken')!, 'getWaitlistVisitState', { visitRef: ada._id });
    expect(own.body).toMatchObject({ state: 'SERVING', customerRef: ada.customerRef });
  });

  it('write after their call to whoever has called them, who hears of it, and to nobody else', async () => {
    const ada = await join({ name: 'Ada', callType: 'videocall' });
    const [own, seller] = [await connectWith(backend, ada.token), await connect(backend, 'seller')];
    const sender = { _id: 'seller' };
    const calling = { type: 'CALLING', params: { conferenceId: 'room', sender } };
    await backend.call('seller', 'POST', '/waitlist/updateWaitlistVisitState', { visitRef: ada._id, state: 'SERVING' });
    // Must come before the customer writes: CustomerWords takes the sender of the latest message
    // on this channel as the only colleague who may be notified.
    await seller.ask({ publish: `waitlistcall_${ada.customerRef}`, message: calling });
    const chat = (userId: string) => `WAITLISTCHAT_${userId}_${ada.customerRef}`;
    await seller.ask({ join: chat('seller') });
    const write = async (userId: string) => {
      const message = { message: 'Do you have it in blue?' };
      // Publishing succeeds for both chats. Whether somebody is notified is decided separately, so
      // the message to the manager raises no error either.
      expect((await own.ask({ publish: chat(userId), message })).error).toBeUndefined();
    };
    backend.mails.length = 0;
    // The colleague has the call open, and is not notified.
    await write('seller');
    await seller.ask({ leave: chat('seller') });
    // The manager has not called her, so he is not notified. The seller is, as he has left the
    // chat by the time of the last message.
    await write('manager');
    await write('seller');
    const told = () => backend.mails.map(({ kind, subject }) => [kind, subject]);
    // Three messages were written and exactly one push may result. It can arrive after the answer
    // to the publishing, hence the waiting.
    await vi.waitFor(() => expect(told()).toEqual([['push', 'Customer queue']]));
  });

  it('show the store what they look for while it serves them, and send it no files before and after', async () => {
    const ada = await join({ name: 'Ada', callType: 'videocall' });
    const send = async (token: string): Promise<number> => {
      const head = '--x\r\ncontent-disposition: form-data; name="file"; filename="lamp.txt"\r\n\r\n';
      const headers = { 'content-type': 'multipart/form-data; boundary=x' };
      return (await backend.call({ token }, 'POST', '/upload', Buffer.from(`${head}red\r\n--x--\r\n`), headers)).status;
    };
    const statuses: number[] = [];
    // A visit starts as WAITING, so that state needs no call from the seller.
    for (const state of ['WAITING', 'SERVING', 'COMPLETE']) {
      if (state !== 'WAITING')
        await backend.call('seller', 'POST', '/waitlist/updateWaitlistVisitState', { visitRef: ada._id, state });
      statuses.push(await send(ada.token));
    }
    expect(statuses).toEqual([403, 200, 403]);
    // Whoever registers may be asked for a photo or a signature.
    const slides = [{ items: [{ name: 'signed', type: 'signature' }] }];
    // The store link may upload only once the form for new visits asks for a file. The status
    // before that is kept to show that the form makes the difference.
    const before = await send(link);
    await backend.fill({ custommodels: [{ _id: 'questions', _tenantRef: 'garden', extends: 'WaitlistVisitCreate', slides }] });
    expect([before, await send(link)]).toEqual([403, 200]);
    // Nice has no queue switched on, so its link may not upload although the form asks for a
    // signature in the whole tenant.
    await backend.fill({ locations: [{ _id: 'nice', _tenantRef: 'garden', title: 'Nice' }] });
    const quiet = { collectionName: 'locations', id: 'nice' };
    expect(await send(await backend.accounts.linkToken(backend.caller('admin'), quiet, 60))).toBe(403);
    // By now the visit is COMPLETE: its token has lost the right to upload, but still reaches the
    // picture search.
    expect((await backend.call({ token: ada.token }, 'GET', '/external/api/giphy/gifs/trending?limit=1&offset=0')).status).toBe(
      200,
    );
  });

  it('hear of their own place once for each change, and nothing of the others', async () => {
    // Whoever is next also gets a mail.
    await backend.fill({ locations: [{ _id: 'lyon', title: 'Lyon', ...STORE, emailAlertActive: true }] });
    // Each customer has a mail address of his own, as equal ones could be taken for duplicates.
    const visits = await Promise.all(
      Array.from({ length: 200 }, (_, at) => join({ name: `Customer ${at}`, email: `c${at}@x.example` })),
    );
    // The joins run at once, so their order in the array says nothing about the queue; the
    // position does.
    const [first, ...others] = visits.sort((a, b) => a.position! - b.position!);
    const listeners = await Promise.all(others.map(({ token }) => connectWith(backend, token)));
    const seller = await connect(backend, 'seller');
    // Everybody listens before the first customer leaves, or the notices that are counted below
    // would be missed.
    for (const listener of [...listeners, seller]) await listener.ask({ join: 'waitlist_lyon' });
    await call(first!.token, 'updateWaitlistVisitState', { visitRef: first!._id, ...LEAVE });
    await Promise.all([...listeners, seller].map((listener) => listener.settle()));
    for (const [at, { received }] of listeners.entries()) {
      expect(received).toHaveLength(1);
      // The customer at index 0 was second and is now first: positions fall from index + 2 to
      // index + 1.
      expect(received[0].message).toMatchObject({ type: 'visit.updated', after: { _id: others[at]!._id, position: at + 1 } });
      // All addresses share this domain, so the check covers the listener's own as well as those
      // of the others.
      expect(JSON.stringify(received)).not.toContain('x.example');
    }
    // Notices about those who have joined may still arrive.
    const heard = seller.received.filter(({ channel }) => channel === 'waitlist_lyon');
    // On this channel the seller hears of the leaving only as a new count, 200 less one.
    expect(heard).toMatchObject([{ message: { type: 'location-status.updated', after: { numWaiting: 199 } } }]);
    // What one customer tells the store does not reach the others.
    const payload = { _id: others[0]!.customerRef, type: 'videocall:available' };
    // Nor does he speak for the store.
    const news = { type: 'location-status.updated', after: { _id: 'lyon', activateWaitlist: false } };
    // Refused since the payload has no type, even though it names the right customer.
    expect(
      (await listeners[0]!.ask({ publish: 'waitlist_lyon', message: { ...news, payload: { _id: payload._id } } })).error,
    ).toBeDefined();
    // Here the payload is valid, and the rest is smuggled in beside and inside it. Spreading
    // `after` sets _id to the store, so the customerRef is put back last.
    await listeners[0]!.ask({
      publish: 'waitlist_lyon',
      message: { ...news, payload: { ...payload, ...news.after, _id: payload._id } },
    });
    await Promise.all([listeners[1]!.settle(), seller.settle()]);
    expect(listeners[1]!.received).toHaveLength(1);
    // toEqual demands that only _id and type have survived: neither the news about the store nor
    // activateWaitlist gets through.
    expect(seller.received.at(-1).message).toEqual({ payload });
    const forged = { payload: { ...payload, _id: others[1]!.customerRef } };
    // A payload under the customerRef of another customer is refused altogether.
    expect((await listeners[0]!.ask({ publish: 'waitlist_lyon', message: forged })).error).toBeDefined();
  });

  it('need a phone number for a call by phone', async () => {
    // Without this switch, the refusal would say that the queue is off, since that is checked
    // before the phone number.
    await backend.fill({ locations: [{ _id: 'lyon', title: 'Lyon', ...STORE, activatePhoneCall: true }] });
    const visit = { name: 'Ada', email: 'ada@x.example', callType: 'phonecall' };
    expect(await join(visit)).toMatchObject({ error: { message: REFUSED.noPhone } });
    expect(await join({ ...visit, phone: '+33639980001' })).toMatchObject({ state: 'WAITING', callType: 'phonecall' });
  });

  it('find a booking again, leave it, and get no time that is taken or not on offer', async () => {
    // The next quarter of an hour that is at least an hour away: at 10:07 this gives 11:15. It
    // fits the slots of 900 seconds.
    const date = new Date(Math.ceil(Date.now() / 900_000 + 4) * 900_000).toISOString();
    const booking = await join({ name: 'Ada', phone: '06 39 98 00 01', type: 'scheduleappointment', date });
    expect(booking).toMatchObject({ state: 'BOOKED', duration: 900 });
    // Ben asks first for the time that Ada has taken. His two calls fail for the kind of visit,
    // which is checked before the time, so the taken date plays no part in the third refusal.
    const refusals = [
      await join({ name: 'Ben', email: 'ben@x.example', date }),
      await join({ name: 'Ben', callType: 'phonecall' }),
      await join({ name: 'Ben', email: 'ben@x.example', callType: 'videocall', date }),
    ] as unknown as { error: { message: string } }[];
    expect(refusals.map(({ error }) => error.message)).toEqual([
      'No available spots',
      'This queue is switched off',
      'This queue is switched off',
    ]);
    const find = (phone: string) => call(link, 'findWaitlistVisit', { locationRef: 'lyon', phone });
    // An unknown number gets an empty answer and no error.
    expect((await find('+33639980002')).body).toBeNull();
    // The number is written differently from the one entered at booking. Both are brought into one
    // form before they are compared.
    const { body } = await find('+33 6 39 98 00 01');
    expect(body).toMatchObject({ _id: booking._id, token: expect.any(String) as string });
    // Finding the booking yields a token for it, which is enough to cancel without the one from
    // the first answer.
    const left = await call(body.token as string, 'updateWaitlistVisitState', { visitRef: booking._id, ...LEAVE });
    expect(left.body).toMatchObject(LEAVE);
    expect((await find('+33639980001')).body).toBeNull();
  });

  it('come again after a booking that nobody has closed', async () => {
    const visit = { _tenantRef: 'garden', locationRef: 'lyon', queueRef: 'lyon', state: 'BOOKED', phone: '+33639980001' };
    const date = new Date(Date.now() - 26 * 3_600_000);
    // Written straight into the database, still BOOKED though its time was 26 hours ago. It must
    // neither be found nor block a new visit with the same phone.
    await backend.fill({ waitlistZuvexaVisits: [{ _id: 'former', ...visit, date, duration: 900 }] });
    const find = () => call(link, 'findWaitlistVisit', { locationRef: 'lyon', phone: visit.phone });
    expect((await find()).body).toBeNull();
    const { _id } = await join({ name: 'Ada', phone: visit.phone });
    expect((await find()).body).toMatchObject({ _id, state: 'WAITING' });
  });

  it('can still cancel in a store that was archived, as its staff can, and nothing else', async () => {
    const visit = { _tenantRef: 'garden', locationRef: 'lyon', queueRef: 'lyon', state: 'BOOKED' };
    const date = new Date(Date.now() + 26 * 3_600_000);
    const ids = ['ada', 'ben'];
    // Two visits, so that the customer and the seller can each cancel one after the store is
    // archived.
    await backend.fill({ waitlistZuvexaVisits: ids.map((_id) => ({ ...visit, _id, name: _id, customerRef: _id, date })) });
    const own = { collectionName: 'waitlistZuvexaVisits', id: 'ada' } as const;
    const customer = { token: await backend.accounts.linkToken(backend.caller('admin'), own, 60, 'ada') };
    await backend.call('admin', 'POST', '/api/locations/archive', { ids: ['lyon'] });
    const move = async (who: 'seller' | typeof customer, visitRef: string, changes: object) =>
      (await backend.call(who, 'POST', '/waitlist/updateWaitlistVisitState', { visitRef, ...changes })).status;
    // Serving needs a store that is open, so the seller gets 404, while the cancellation of the
    // same visit goes through.
    expect(await move('seller', 'ben', { state: 'SERVING' })).toBe(404);
    expect([await move(customer, 'ada', LEAVE), await move('seller', 'ben', LEAVE)]).toEqual([200, 200]);
    expect(ids.map((id) => backend.database.collection('waitlistZuvexaVisits').get(id)!['state'])).toEqual([
      'COMPLETE',
      'COMPLETE',
    ]);
  });

  it('see of stores what is meant for everybody', async () => {
    await backend.fill({ locations: [{ _id: 'office', title: 'Office', _tenantRef: 'garden', _acl: acl(['north']) }] });
    // A link for the whole tenant, as for a store locator. It lists stores, but Customers.add lets
    // nobody register with it.
    const locator = await backend.accounts.linkToken(backend.caller('admin'), { collectionName: 'tenants', id: 'garden' }, 60);
    const { body } = await backend.call({ token: locator }, 'GET', '/api/locations');
    expect((body as EntityBase[]).map(({ _id }) => _id).sort()).toEqual(['lyon', 'paris']);
    // This tells customers why they are asked for their phone number.
    expect(body).toContainEqual(expect.objectContaining({ _id: 'paris', smsAlertActive: true }));
    const { token } = await join({ name: 'Ada' });
    await backend.fill({ locations: [{ ...backend.database.collection('locations').get('lyon')!, _geoloc: [4.84, 45.76] }] });
    // Both views, the list of stores and the queue of one store, are searched together for hidden
    // fields.
    const seen = [body, (await call(token, 'getWaitlist', { locationRef: 'lyon' })).body];
    // Whoever books from elsewhere goes by the clock of the store.
    expect(seen[1]).toMatchObject({ timeZone: 'Europe/Paris' });
    // Looks for the value of leaseNotes and for the names of the other two fields, so an empty
    // field would be noticed too.
    expect(JSON.stringify(seen)).not.toMatch(/Secret|contactphone|_acl/);
    // Her token belongs to a visit in Lyon. Paris is as good as absent for it, although the
    // locator link shows that store.
    expect((await call(token, 'getWaitlist', { locationRef: 'paris' })).status).toBe(404);
  });
});
