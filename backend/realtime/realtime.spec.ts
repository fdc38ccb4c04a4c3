/*
 * Runs a test backend and checks its live channels from the outside: clients connect, join,
 * publish and set state, and the tests compare the answers to these requests with what lands in
 * each client's received list. Calls over HTTP for history, unread counts, presence, deletion and
 * chat records go to the same backend, because both ways have to agree on who may do what. The
 * fixtures are set up anew before each test, so message counts and order start afresh. An empty
 * list proves something only once settle has run or somebody else has heard the event, so those
 * waits have to stay ahead of the expectations. Tests that replace timers switch the real ones
 * back on themselves.
 */
import { LIVE_VERSION } from '@contract/realtime';
import { once } from 'node:events';
import { WebSocket } from 'ws';
import { keepSeen } from '../accounts/last-seen';
import type { LocalDatabase } from '../database/database';
import { connect } from '../testing/listener';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

/**
 * Ids of 24 equal characters, with LEA sorting before MAX. CHAT joins them in that order with an
 * underscore, and the fixtures below hold no record for it, so access to it has to follow from the
 * two ids in the name.
 */
const [LEA, MAX] = ['a'.repeat(24), 'b'.repeat(24)] as const;
const CHAT = `${LEA}_${MAX}`;

describe('Channels', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    const person = { _tenantRef: 'garden', roles: ['store'] };
    // The team is readable for all by its _acl but lists only LEA and the seller in usersRef, so
    // whoever else is refused on group_1 is refused for not being a member. The board is the
    // opposite case: its _acl names LEA alone, which decides who gets into kanban_board and
    // campaign_board.
    await backend.fill({
      user: [LEA, MAX].map((_id) => ({ ...person, _id, username: _id, _acl: acl(['north-1']) })),
      channels: [{ _id: 'team', _tenantRef: 'garden', channel: 'group_1', usersRef: [LEA, 'seller'], _acl: acl(['all']) }],
      missiondescriptions: [{ _id: 'board', _tenantRef: 'garden', type: 'kanban', usersRef: [LEA], _acl: acl([LEA]) }],
    });
  });
  afterEach(() => backend.stop());

  // Signs the person in anew and gives back the data of a successful call, or else the bare
  // status, so that a test can compare the result with 403 directly. The person must exist in the
  // user collection. The cast spells out the shape of signIn by hand, so the type checker will not
  // notice when the real one changes.
  const call = async (who: string, name: string, params: object) => {
    const user = backend.database.collection('user').get(who)!;
    const token = await (backend.accounts as unknown as { signIn(user: unknown): Promise<string> }).signIn(user);
    const { status, body } = await backend.call({ token }, 'POST', `/api/businesslogic/${name}`, { params });
    return status === 200 ? body.data : status;
  };
  // Throws when the history lacks the channel, or when call gave back a status instead of data, so
  // a refused call cannot pass for an empty history.
  const textsOf = (history: { channels: Record<string, { message: unknown }[]> }, channel: string) =>
    history.channels[channel]!.map(({ message }) => message);

  it('stay within the tenant, and nobody listens to another person', async () => {
    const [seller, manager, stranger] = await Promise.all(['seller', 'manager', 'stranger'].map((who) => connect(backend, who)));
    // Both join a channel of the same name, but the stranger must hear nothing of it: a name means
    // a different channel in each tenant.
    for (const member of [manager!, stranger!]) await member.ask({ join: 'shelf' });
    expect((await manager!.ask({ join: 'push_seller' })).error.message).toBe('This channel belongs to somebody else');
    expect((await manager!.ask({ join: 'notification_chat_seller' })).error).toBeDefined();
    expect((await seller!.ask({ publish: 'push_manager', message: 'Not from the server' })).error).toBeDefined();
    await seller!.ask({ publish: 'shelf', message: 'Hello' });
    // The manager leaves between two messages, so exactly "Hello" may reach him. The comparison of
    // lists below also checks their length, and "Still there?" would make it fail.
    await manager!.ask({ leave: 'shelf' });
    await seller!.ask({ publish: 'shelf', message: 'Still there?' });
    await Promise.all([manager!.settle(), stranger!.settle()]);
    expect(manager!.received).toMatchObject([{ channel: 'shelf', message: 'Hello' }]);
    expect(stranger!.received).toEqual([]);
    const forged = await connect(backend, 'nobody');
    // The refusal shows as the close code of the socket. The listener has to be attached before
    // the socket closes, or this promise would never settle.
    const code = await new Promise((done) => forged.socket.on('close', done));
    expect(code).toBe(4401);
  });

  it('say in lists of chats who wrote the last message, and put no other words in his mouth', async () => {
    const seller = await connect(backend, 'seller');
    const said = { channel: 'group_1', sender_id: 'seller', payload: null };
    const date = '2026-01-02T10:00:00.000Z';
    // The text is sent with an HTML entity, while the list of chats below shows it with a plain
    // apostrophe. Both have to count as the same words.
    const words = { ...said, type: 'text', message: 'I don&#39;t know', date_sent: '2026-01-02T09:00:00.000Z' };
    const photo = { ...said, type: 'photo', message: null, payload: 'https://x/shelf.jpg', date_sent: date };
    // One after the other, so that the photo is the newest message and the words are an older one.
    for (const message of [words, photo]) await seller.ask({ publish: 'group_1', message });
    const token = await (backend.accounts as unknown as { signIn(user: unknown): Promise<string> }).signIn(
      backend.database.collection('user').get(LEA),
    );
    // LEA writes the record, but each time claims that the seller was the sender. What comes back
    // is the stored record, which shows what the backend made of that claim.
    const show = async (shown: object) => {
      await backend.call({ token }, 'PATCH', '/api/channels/team', { ...shown, lastMessageSenderId: 'seller' });
      return backend.database.collection('channels').get('team');
    };
    expect(await show({ lastMessage: "I don't know" })).toMatchObject({ lastMessageSenderId: 'seller' });
    expect(await show({ lastMessage: 'I quit' })).toMatchObject({ lastMessageSenderId: '' });
    const kind = { lastMessage: 'photo', lastMessageExtraParams: { type: 'photo' }, lastMessageSenderId: 'seller' };
    const forged = { lastMessage: 'I quit', lastMessageDate: date, lastMessageExtraParams: { type: 'text' } };
    expect(await show(forged)).toMatchObject(kind);
  });

  it('are closed to pages of another build, which hear that they should load anew', async () => {
    const token = await (backend.accounts as unknown as { signIn(user: unknown): Promise<string> }).signIn(
      backend.database.collection('user').get('seller'),
    );
    const open = async (address: string, entrance?: object) => {
      const received: object[] = [];
      // Listening starts in onInit, before the connection is open, since a message sent right at
      // the opening would otherwise be lost.
      const onInit = (opened: WebSocket) => {
        opened.on('message', (data: Buffer) => received.push(JSON.parse(data.toString()) as object));
      };
      const socket = await backend.app.injectWS(address, {}, { onInit });
      // Without an entrance the token is already in the address, and nothing may be sent before
      // the first message has come in.
      if (entrance) socket.send(JSON.stringify(entrance));
      await vi.waitFor(() => expect(received).not.toEqual([]));
      // The ping goes last: its pong shows that the publish and the join before it have been dealt
      // with, so the list is complete when it is returned.
      for (const said of [{ publish: 'shelf', message: 'Hello' }, { join: 'shelf' }, { ping: true }])
        socket.send(JSON.stringify(said));
      await vi.waitFor(() => expect(received.at(-1)).toEqual({ pong: true }));
      return received;
    };
    const [ready, notice] = [
      { ready: true, version: LIVE_VERSION },
      { channel: 'push_seller', message: { title: 'There is a new version' } },
    ];
    // The publish and the join each bring one notice instead of taking effect, while the ping is
    // still answered. This holds for a page with another version and for one that gives its token
    // in the address.
    for (const said of [await open('/realtime', { token, version: LIVE_VERSION + 1 }), await open(`/realtime?token=${token}`)])
      expect(said).toMatchObject([ready, notice, notice, { pong: true }]);
    // A page that sends its token as a message but names no version is let in. Its "Hello" goes
    // out before it joins, so only the greeting and the pong come back.
    expect(await open('/realtime', { token })).toMatchObject([ready, { pong: true }]);
  });

  it('say when somebody was here last, though not of whom an administrator acts as', async () => {
    const seen = (): unknown => backend.database.collection('user').get(LEA)!['lastSeen'];
    // Awaited directly rather than through a connection, so that the missing date right after it
    // is a result and not merely a matter of being too early.
    await keepSeen(backend.database, { ...backend.caller(LEA), impersonator: 'admin' });
    expect(seen()).toBeUndefined();
    await connect(backend, LEA);
    // Connecting does not wait until the date is stored, hence the repeated look.
    await vi.waitFor(() => expect(seen()).toBeInstanceOf(Date));
    const first = seen();
    await connect(backend, LEA);
    // Compares the Date object itself. A second connection shortly after the first must not write
    // again, and even a new Date with the same time would fail here.
    expect(seen()).toBe(first);
  });

  it('tell those who may read a campaign that its missions have changed, and nobody else', async () => {
    const [lea, seller] = await Promise.all([LEA, 'seller'].map((who) => connect(backend, who)));
    expect((await seller!.ask({ join: 'campaign_board' })).error).toBeDefined();
    await lea!.ask({ join: 'campaign_board' });
    // Whoever may listen to a campaign still may not write to its channel.
    expect((await lea!.ask({ publish: 'campaign_board', message: {} })).error).toBeDefined();
    await backend.fill({ missions: [{ _id: 'card', _tenantRef: 'garden', type: 'kanban', descriptionRef: 'board' }] });
    // The admin makes the change, so LEA hears of it because she may read the board and not
    // because she wrote.
    expect((await backend.call('admin', 'PATCH', '/api/missions/card', { title: 'Done' })).status).toBe(200);
    await vi.waitFor(() => expect(lea!.received).toMatchObject([{ channel: 'campaign_board', message: { type: 'missions' } }]));
    expect(seller!.received).toEqual([]);
  });

  it('tell whoever has a to-do or a board open of each change, and everybody that he works in another store now', async () => {
    const lea = await connect(backend, LEA);
    const card = { _id: 'card', _tenantRef: 'garden', type: 'kanban', descriptionRef: 'board', _acl: acl([LEA]) };
    await backend.fill({ missions: [card] });
    for (const join of ['kanban_board', 'todo_card', `changes_${LEA}`]) expect((await lea.ask({ join })).error).toBeUndefined();
    // One of the joins brings a message with a session at once. It is kept to be compared with the
    // one that comes after the move to another store.
    const [{ message: before }] = lea.received as [{ message: { session: string } }];
    // Two changes to the same card, which differ in who makes them: first the seller, then LEA
    // herself.
    await backend.database.collection('missions').put([{ ...card, title: 'Done' }], { userId: 'seller' });
    await backend.database.collection('missions').put([{ ...card, title: 'Done by Lea' }], { userId: LEA });
    const people = backend.database.collection('user');
    await people.put([{ ...people.get(LEA)!, locationRef: 'elsewhere' }], { userId: 'admin' });
    await vi.waitFor(() => expect(lea.received).toHaveLength(5));
    const [, ...news] = lea.received as { channel: string; message: { session?: string } }[];
    expect(news.map(({ channel }) => channel)).toEqual(['todo_card', 'kanban_board', 'todo_card', `changes_${LEA}`]);
    // A different session is how an open page can tell that what its person may see has changed.
    expect(news.at(-1)!.message.session).not.toBe(before.session);
  });

  it('of chats and boards are closed to all others, for hearing, writing and reading', async () => {
    const lea = await connect(backend, LEA);
    const seller = await connect(backend, 'seller');
    const cases: [channel: string, isSellerIn: boolean][] = [
      [CHAT, false],
      [`live_${CHAT}`, false],
      [`lastread_${CHAT}_${LEA}`, false],
      ['group_1', true],
      ['kanban_board', false],
      ['group_2', false],
    ];
    // One flag has to hold for all five ways in: joining, publishing, history, presence and
    // deletion. The channel is part of each comparison so that a failure names the channel it
    // happened in.
    for (const [channel, isSellerIn] of cases) {
      const answers = [await seller.ask({ join: channel }), await seller.ask({ publish: channel, message: { text: 'Me too' } })];
      expect([channel, ...answers.map(({ error }) => !error)]).toEqual([channel, isSellerIn, isSellerIn]);
      const history = await call('seller', 'realtimeHistory', { channels: [channel] });
      expect([channel, history !== 403]).toEqual([channel, isSellerIn]);
      expect([channel, (await call('seller', 'realtimePresence', { channel })) !== 403]).toEqual([channel, isSellerIn]);
      // The empty list asks only for the permission; no message is removed.
      expect([channel, (await call('seller', 'realtimeDelete', { channel, timetokens: [] })) !== 403]).toEqual([
        channel,
        isSellerIn,
      ]);
    }
    for (const channel of [CHAT, 'kanban_board']) expect((await lea.ask({ join: channel })).error).toBeUndefined();
    // Each message claims a sender in a different place. A first name without an id is refused
    // too, and so is MAX, although he belongs to the chat himself.
    const forged: [channel: string, message: object][] = [
      [CHAT, { sender_id: 'manager' }],
      [CHAT, { params: { sender_id: 'manager' } }],
      [`videocall_notification_${MAX}`, { params: { sender: { _id: 'manager' } } }],
      [`videocall_notification_${MAX}`, { params: { sender: { firstName: 'Head office' } } }],
      [`live_${CHAT}`, { userId: MAX }],
    ];
    for (const [channel, message] of forged) {
      expect((await lea.ask({ publish: channel, message })).error.message).toBe('This message names another sender');
    }
    const max = await connect(backend, MAX);
    await max.ask({ join: `videocall_notification_${MAX}` });
    // The id is LEA's own, so the call goes through, but the name is not believed: the username is
    // replaced by the one in her record, which the fixtures set to her id. Other fields, such as
    // isCalling, arrive unchanged.
    const sender = { _id: LEA, username: 'Head office', isCalling: true };
    const params = { conferenceId: 'room', sender };
    await lea.ask({ publish: `videocall_notification_${MAX}`, message: { type: 'CALLING', params } });
    await max.settle();
    expect(max.received.at(-1).message.params.sender).toEqual({ ...sender, username: LEA });
    expect((await lea.ask({ publish: CHAT, message: 'x'.repeat(70_000) })).error.message).toBe('This message is too long');
  });

  it('keep what chats say, in the order of the server, and know a message that comes twice', async () => {
    const lea = await connect(backend, LEA);
    const max = await connect(backend, MAX);
    const tokens: string[] = [];
    const say = (by: typeof lea, sender_id: string, text: string) => by.ask({ publish: CHAT, message: { sender_id, text } });
    for (const text of ['one', 'two', 'three']) tokens.push((await say(lea, LEA, text)).timetoken);
    tokens.push((await say(max, MAX, 'four')).timetoken);
    // Sorting compares the tokens as text. That equals their order in time only because they all
    // have the same length, which the next line checks for the first one with its 17 digits.
    expect([...tokens].sort()).toEqual(tokens);
    expect(tokens[0]).toMatch(/^\d{17}$/);
    const read = async (range: object) =>
      textsOf(await call(MAX, 'realtimeHistory', { channels: [CHAT], ...range }), CHAT).map(
        (message) => (message as { text: string }).text,
      );
    // A plain count takes the newest messages but lists them oldest first. The start is left out
    // and the end is included: from "four" back to "two" gives "two" and "three". With reverse the
    // reading goes forward from the start, so after "one" come "two" and "three".
    expect(await read({ count: 2 })).toEqual(['three', 'four']);
    expect(await read({ start: tokens[2] })).toEqual(['one', 'two']);
    expect(await read({ start: tokens[3], end: tokens[1] })).toEqual(['two', 'three']);
    expect(await read({ start: tokens[0], count: 2, reverse: true })).toEqual(['two', 'three']);
    // A null has to mean the same as a missing value, and must not be read as zero or as a token.
    expect(await read({ count: null, start: null, end: null, reverse: null })).toEqual(['one', 'two', 'three', 'four']);
    // MAX may not read group_left. It is missing from the answer instead of making the whole call
    // fail.
    const unread = (who: string, more = {}) => call(who, 'realtimeUnread', { chats: [CHAT, 'group_left'], ...more });
    // One's own messages do not count: MAX has "one" to "three" unread, LEA only "four". Once MAX
    // has read up to "two", just "three" is left, since "four" is his own.
    expect([await unread(MAX), await unread(LEA), await unread(MAX, { read: { [CHAT]: tokens[1] } })]).toEqual([
      { [CHAT]: 3 },
      { [CHAT]: 1 },
      { [CHAT]: 1 },
    ]);
    expect([await unread(MAX, { read: null }), await unread(MAX, { read: { [CHAT]: null } })]).toEqual([
      { [CHAT]: 3 },
      { [CHAT]: 3 },
    ]);

    // The same queueId comes three times from two clients of one person. All three tries get the
    // same token, and the history below holds "five" only once.
    const again = { publish: CHAT, message: { text: 'five', options: { queueId: 'q' } } };
    const phone = await connect(backend, LEA);
    const tries = await Promise.all([lea.ask(again), phone.ask(again), lea.ask(again)]);
    expect(new Set(tries.map(({ timetoken }) => timetoken)).size).toBe(1);
    // Refused because the tokens include "four", which MAX wrote. The first three are LEA's own,
    // so the next call may delete them.
    expect(await call(LEA, 'realtimeDelete', { channel: CHAT, timetokens: tokens })).toBe(403);
    await call(LEA, 'realtimeDelete', { channel: CHAT, timetokens: tokens.slice(0, 3) });
    expect(await read({})).toEqual(['four', 'five']);
    expect(await unread(MAX)).toEqual({ [CHAT]: 1 });
    // The mark "9" was made before "10", on a phone without a network, and arrives together with it.
    const mark = (message: string) => ({ publish: `lastread_${CHAT}_${LEA}`, message });
    // Marks compare as numbers, not as text, where "10" would come before "8". The late "9" is
    // dropped because "10" is already there, so a mark never moves back.
    await lea.ask(mark('8'));
    await Promise.all([lea.ask(mark('10')), phone.ask(mark('9'))]);
    const name = `lastread_${CHAT}_${LEA}`;
    // MAX is not in group_1, but asking for it along with a channel he may read must not cost him
    // the answer for that one.
    expect(textsOf(await call(MAX, 'realtimeHistory', { channels: [name, 'group_1'] }), name)).toEqual(['8', '10']);
    await (backend.database as LocalDatabase).messages.forget('garden');
    expect(await read({})).toEqual([]);
  });

  it('come back to the lists of those who are written to, though not for a notice', async () => {
    // From the collection to the name of the chat in it: chats of two are kept in channel, teams
    // in channels.
    const chats = { channel: CHAT, channels: 'group_1' };
    const archivesRef = [LEA, MAX];
    const lea = await connect(backend, LEA);
    const team = backend.database.collection('channels').get('team')!;
    const direct = { _id: 'direct', _tenantRef: 'garden', channel: CHAT, usersRef: [LEA, MAX], _acl: acl([LEA, MAX]) };
    await backend.fill({ channel: [{ ...direct, archivesRef }], channels: [{ ...team, archivesRef }] });
    for (const [name, channel] of Object.entries(chats)) {
      // Looks the record up anew at each call. It is read right after the answer to a publish, so
      // the list has to be updated before that answer goes out.
      const archivedBy = () => backend.database.collection(name).find({ channel }, 'garden')[0]!['archivesRef'];
      await lea.ask({ publish: channel, message: { type: 'notification', message: '' } });
      expect(archivedBy()).toEqual(archivesRef);
      await lea.ask({ publish: channel, message: { message: 'Water in the store room!' } });
      // Only the writer keeps the chat in her archive; MAX is taken out of the list, so the chat
      // shows up for him again.
      expect(archivedBy()).toEqual([LEA]);
    }
  });

  it('take nothing on which those who open them would break, and name whoever speaks', async () => {
    const lea = await connect(backend, LEA);
    // Values of the wrong kind in places where a client expects text, a list or an object. The
    // first one cannot even be turned into text, as its toString and valueOf are no functions. A
    // message that names a channel other than its own is refused as well.
    const refused: [channel: string, message: unknown][] = [
      [CHAT, { message: { toString: 1, valueOf: 1 } }],
      [CHAT, { message: { a: 1 } }],
      [CHAT, { message: 'Hello', mentions: 'all' }],
      [CHAT, { message: 'Hello', mentions: [{ content: 5 }] }],
      [CHAT, { type: 'video', payload: 5 }],
      [CHAT, { type: 'video', payload: { _downloadURL: 5 } }],
      [CHAT, { message: 'Hello', options: { notificationParams: 'none' } }],
      [CHAT, { message: 'Join', options: { conferenceId: 'room', chat: {} } }],
      [CHAT, { message: 'Hello', channel: 'group_1' }],
      [CHAT, 'Hello'],
      [`live_${CHAT}`, { type: 'lastread', userId: LEA, message: { a: 1 } }],
      [`videocall_notification_${MAX}`, { type: 'CALLING' }],
      ['kanban_board', null],
    ];
    // The message stands on both sides so that a failure shows which one was let through.
    for (const [channel, message] of refused)
      expect([message, (await lea.ask({ publish: channel, message })).error]).toEqual([message, expect.anything()]);
    // A message from before messages were checked.
    const { messages } = backend.database as LocalDatabase;
    // Appended straight to the store, past the checks of a publish. Reading has to cope with it
    // and gives an empty text in place of the object.
    await messages.append('garden', CHAT, { message: { message: { a: 1 } }, timetoken: messages.nextToken() });
    // A text that looks like a date has to come back as the same text. LEA sends neither sender
    // nor channel here; both are filled in for her.
    await lea.ask({ publish: CHAT, message: { message: '2026-01-01T08:00:00Z' } });
    const said = textsOf(await call(MAX, 'realtimeHistory', { channels: [CHAT] }), CHAT);
    expect(said).toMatchObject([{ message: '' }, { message: '2026-01-01T08:00:00Z', sender_id: LEA, channel: CHAT }]);

    await call(LEA, 'callEnter', { room: 'board', users: [MAX] });
    const max = await connect(backend, MAX);
    await max.ask({ join: 'call_board' });
    const info = { externalId: LEA, name: 'Head office', avatarUrl: 'office.png' };
    const greeting = { kind: 'hello', sender_id: LEA, from: 'stay', info };
    // Refused without media and sends; the same greeting with both goes through in the next step.
    expect((await lea.ask({ publish: 'call_board', message: greeting })).error).toBeDefined();
    await lea.ask({ publish: 'call_board', message: { ...greeting, media: {}, sends: [] } });
    await max.settle();
    // An exact comparison: the made-up name is replaced and the avatarUrl is gone, so others in
    // the call see nothing that LEA claims about herself.
    expect(max.received.at(-1).message.info).toEqual({ externalId: LEA, name: expect.not.stringContaining('Head office') });
  });

  it('of two people are one, also when both begin at once', async () => {
    const users = [LEA, MAX].map((id) => backend.database.collection('user').get(id)!);
    const accounts = backend.accounts as unknown as { signIn(user: unknown): Promise<string> };
    const tokens = await Promise.all(users.map((user) => accounts.signIn(user)));
    const chat = { channel: CHAT, usersRef: [LEA, MAX] };
    // Both people create the chat at the same moment. They have to get the same record, and the
    // count of stored records below rules out that both requests merely failed alike.
    const made = await Promise.all(tokens.map((token) => backend.call({ token }, 'POST', '/api/channel', chat)));
    expect(new Set(made.map(({ body }) => body._id)).size).toBe(1);
    expect(backend.database.collection('channel').find({ channel: CHAT }, 'garden')).toHaveLength(1);
  });

  it('of a team belong to its members, who alone let others in', async () => {
    const path = '/api/channels';
    const write = async (who: PersonName | { token: string }, method: string, record: string, body: object) =>
      (await backend.call(who, method, `${path}${record}`, body)).status;
    const outsider = { channel: 'group_1', usersRef: ['manager'] };
    // The manager asks for a new record under the name of an existing team, which would let him in
    // without being asked. A list in place of the name is refused as malformed, so it cannot slip
    // past this comparison.
    expect(await write('manager', 'POST', '', outsider)).toBe(403);
    expect(await write('manager', 'POST', '', { ...outsider, channel: ['group_1'] })).toBe(400);
    // A chat keeps its messages when it is archived or deleted.
    const own = await backend.call('seller', 'POST', path, { channel: 'group_own', usersRef: ['seller'] });
    expect(own.status).toBe(200);
    await (await connect(backend, 'seller')).ask({ publish: 'group_own', message: { message: 'Between us' } });
    // The id is taken from either shape of the answer. With the record gone, only the stored
    // messages still show that the name is taken.
    await backend.database.collection('channels').delete([own.body._id ?? own.body.data?._id]);
    expect(await write('manager', 'POST', '', { channel: 'group_own', usersRef: ['manager'] })).toBe(403);

    const team = backend.database.collection('channels').get('team')!;
    // Swaps the seller for the manager directly in the database, so that the cases below start
    // from a team the seller no longer belongs to.
    await backend.database.collection('channels').put([{ ...team, usersRef: [LEA, 'manager'], _acl: acl(['all'], LEA) }]);
    // The rows run in order on one record. A former member gets 404, as if the team did not exist,
    // and an admin may not add himself. The change of channel is answered with 200 but has no
    // effect: afterwards the name is "Summer" and the channel still group_1.
    const cases: [who: PersonName, change: object, status: number][] = [
      ['seller', { usersRef: [LEA, 'seller'] }, 404],
      ['admin', { usersRef: [LEA, 'admin'] }, 403],
      ['manager', { channelPermissions: { manager: { roles: ['admin'] } } }, 403],
      ['manager', { name: 'Summer', channel: 'group_2' }, 200],
      ['manager', { usersRef: [LEA, 'manager', 'office'] }, 200],
    ];
    for (const [who, change, status] of cases)
      expect([change, await write(who, 'PATCH', '/team', change)]).toEqual([change, status]);
    expect(backend.database.collection('channels').get('team')).toMatchObject({ channel: 'group_1', name: 'Summer' });
    expect((await backend.call('manager', 'DELETE', `${path}/team`)).status).toBe(403);
  });

  it('are left by whoever loses the group that opened them', async () => {
    // Has to come before the start of the second backend, because only intervals set after this
    // line can be moved forward. The backend from beforeEach already runs on real ones, so it is
    // no use here.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    const later = await startTestBackend();
    const seller = await connect(later, 'seller');
    expect((await seller.ask({ join: 'north-1' })).error).toBeUndefined();
    const group = later.database.collection('groups').get('north-1')!;
    await later.database.collection('groups').put([{ ...group, users: { list: [] } }]);
    // Twelve rounds of 6 seconds make 72 seconds of intervals. Settling in each round gives the
    // real connection time to keep up with the replaced clock.
    for (let round = 0; round < 12; round++) {
      await vi.advanceTimersByTimeAsync(6_000);
      await seller.settle();
    }
    vi.useRealTimers();
    later.realtime.publish('garden', 'north-1', 'Only for us');
    await seller.settle();
    expect(seller.received).toEqual([]);
    await later.stop();
  });

  it('let whoever leaves a team say so, then close', async () => {
    // Replaced before anything is set up, so that the timer started when the seller leaves the
    // team is one the test can move forward.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const seller = await connect(backend, 'seller');
    await seller.ask({ join: 'group_1' });
    const team = backend.database.collection('channels').get('team')!;
    await backend.database.collection('channels').put([{ ...team, usersRef: [LEA] }]);
    // He is already out of usersRef but may still write for a short while. After the 10 seconds
    // below, writing is refused and he hears nothing more.
    expect((await seller.ask({ publish: 'group_1', message: { message: 'Goodbye' } })).timetoken).toBeDefined();
    await vi.advanceTimersByTimeAsync(10_000);
    vi.useRealTimers();
    expect((await seller.ask({ publish: 'group_1', message: { message: 'Still here' } })).error).toBeDefined();
    const lea = await connect(backend, LEA);
    await lea.ask({ publish: 'group_1', message: { message: 'Finally' } });
    await seller.settle();
    // His own message comes back to him, while "Finally" from LEA, sent after the channel closed
    // for him, does not.
    expect(seller.received.map(({ message }) => message.message)).toEqual(['Goodbye']);
  });
});

describe('Presence', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
  });
  afterEach(() => backend.stop());
  // Empties the list as it reads, so each call gives only the events since the last one. Messages
  // without a presence are dropped along the way.
  const eventsOf = ({ received }: { received: { presence?: object }[] }) =>
    received.splice(0).flatMap(({ presence }) => presence ?? []);

  it('counts people, tells who was there before and what they do, and forgives a short loss of the connection', async () => {
    const open = (who: PersonName) => connect(backend, who);
    const [office, phone, desk] = [await open('office'), await open('seller'), await open('seller')];
    await phone.ask({ join: 'desk' });
    await phone.ask({ state: 'desk', value: { isTyping: 'true' } });
    // The office first gets a picture of who is there, with their state, and then the news of its
    // own arrival.
    await office.ask({ join: 'desk', presence: true });
    expect(office.received.splice(0)).toEqual([
      { channel: 'desk', people: { seller: { isTyping: 'true' } } },
      { channel: 'desk', presence: { uuid: 'office', action: 'join' } },
    ]);
    // Joining again brings a new picture but no second arrival, since the office never left.
    await office.ask({ join: 'desk', presence: true });
    expect(office.received.splice(0)).toEqual([{ channel: 'desk', people: { seller: { isTyping: 'true' }, office: {} } }]);
    // The seller now has two clients here. When one leaves he is still present through the other,
    // so nobody hears of a departure, only that his state is empty.
    await desk.ask({ join: 'desk' });
    await phone.ask({ leave: 'desk' });
    await office.settle();
    // He was typing on the phone only.
    expect(eventsOf(office)).toEqual([{ uuid: 'seller', action: 'state-change', state: {} }]);

    // Before the connection is cut, so that the wait which follows a loss runs on the replaced
    // clock.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const closed = new Promise((done) => desk.socket.on('close', done));
    desk.socket.terminate();
    await closed;
    await office.settle();
    // The phone joins in place of the lost client before the wait is over. That is why 20 seconds
    // later no departure has been told.
    await phone.ask({ join: 'desk' });
    await vi.advanceTimersByTimeAsync(20_000);
    expect(eventsOf(office)).toEqual([]);
    const answer = await backend.call('office', 'POST', '/api/businesslogic/realtimePresence', { params: { channel: 'desk' } });
    expect(Object.keys(answer.body.data)).toEqual(['seller', 'office']);
    phone.socket.terminate();
    // Each try moves the clock 10 seconds on and empties the list, so the timeout has to arrive in
    // a single try as the only event. Now no client of the seller is left to cancel it.
    await vi.waitFor(async () => {
      await vi.advanceTimersByTimeAsync(10_000);
      expect(eventsOf(office)).toEqual([{ uuid: 'seller', action: 'timeout' }]);
    });
    vi.useRealTimers();
  });

  it('passes on no more of a person with many clients than of others', async () => {
    const [phone, desk] = [await connect(backend, 'seller'), await connect(backend, 'seller')];
    for (const client of [phone, desk]) await client.ask({ join: 'desk' });
    const tell = (client: typeof phone, value: object) => client.ask({ state: 'desk', value });
    const long = 'x'.repeat(9_000);
    // The limit applies to a person's clients together: 9,000 characters pass, but another 9,000
    // from the second client do not. A client's new value replaces its old one, so the phone may
    // swap its text, and once it says nothing the desk has room.
    expect((await tell(phone, { phone: long })).error).toBeUndefined();
    expect((await tell(desk, { desk: long })).error.message).toBe('This says too much of somebody');
    expect((await tell(phone, { phone: 'y'.repeat(9_000) })).error).toBeUndefined();
    await tell(phone, {});
    expect((await tell(desk, { desk: long })).error).toBeUndefined();
  });

  it('lets all kiosks of a chain use one login', async () => {
    // Sixty connections of one person at the same time, all of which have to stay open and hear
    // the message.
    const kiosks = await Promise.all(Array.from({ length: 60 }, () => connect(backend, 'seller')));
    for (const kiosk of kiosks) await kiosk.ask({ join: 'desk' });
    backend.realtime.publish('garden', 'desk', 'Hello');
    await vi.waitFor(() => expect(kiosks.filter(({ received }) => received.length)).toHaveLength(60));
  });

  it('tells who is online only to those who follow him', async () => {
    const [office, manager] = [await connect(backend, 'office'), await connect(backend, 'manager')];
    for (const each of [office, manager]) await each.ask({ join: 'zuvexachannel', presence: true });
    for (const who of ['manager', 'seller']) await office.ask({ join: `online_${who}`, presence: true });
    const seller = await connect(backend, 'seller');
    await seller.ask({ join: 'zuvexachannel' });
    // Two pictures, one for each person followed, and then the arrivals of the manager and the
    // seller make four. The departure is the fifth.
    await vi.waitFor(() => expect(office.received).toHaveLength(4), 5_000);
    await seller.ask({ leave: 'zuvexachannel' });
    await vi.waitFor(() => expect(office.received).toHaveLength(5), 5_000);
    expect(office.received).toMatchObject([
      { channel: 'online_manager', people: { manager: {} } },
      { channel: 'online_seller', people: {} },
      { channel: 'online_manager', presence: { uuid: 'manager', action: 'join' } },
      { channel: 'online_seller', presence: { uuid: 'seller', action: 'join' } },
      { channel: 'online_seller', presence: { uuid: 'seller', action: 'leave' } },
    ]);
    // The manager asked for presence on the common channel too, but follows nobody by name, so he
    // is told of no one.
    expect(manager.received.filter(({ presence }) => presence)).toEqual([]);
    expect((await office.ask({ publish: 'zuvexachannel', message: 'Hello all' })).error).toBeDefined();
  });
});

it('lets the backend end while somebody no longer answers', async () => {
  const backend = await startTestBackend();
  const { token } = (await backend.call(null, 'POST', '/auth/login', { username: 'admin', password: 'correct horse' })).body;
  // A real port, picked by the system, because the test needs a network connection that can stop
  // reading.
  const address = await backend.app.listen({ port: 0, host: '127.0.0.1' });
  const frozen = new WebSocket(`${address.replace('http', 'ws')}/realtime`);
  await once(frozen, 'open');
  frozen.send(JSON.stringify({ token }));
  // Waits for the first answer, so that the client is fully let in before it freezes.
  await once(frozen, 'message');
  // From here on the client reads nothing, so it cannot answer when the backend closes the
  // connection. Stopping has to finish regardless, which is why terminate comes only afterwards.
  frozen.pause();
  await backend.stop();
  frozen.terminate();
}, 20_000);
