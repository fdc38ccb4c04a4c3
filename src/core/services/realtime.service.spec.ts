/*
 * Drives `RealtimeService` against `FakeSocket` and a fake clock, with the test playing the
 * server. A test subscribes to a channel, which makes the service open a socket, then opens that
 * socket, answers or ends it, and compares the frames that were sent. Moving the clock on triggers
 * reconnecting, repeating and giving up without real waiting. The list of opened sockets is
 * shared, so it is emptied before each test.
 */
import { TestBed } from '@angular/core/testing';
import { LIVE_VERSION } from '@contract/realtime';
import { FakeBackend } from '@core/data/testing/fake-backend';
import { SessionService } from '@core/session/session.service';
import { RealtimeService } from './realtime.service';
import { FakeSocket } from './testing/fake-socket';

const backend = new FakeBackend();
/**
 * Looked up at each call, as the service replaces its socket after a loss. A test that still needs
 * the old one has to keep it in a variable.
 */
const latest = (): FakeSocket => FakeSocket.latest;

beforeEach(() => {
  // This and the stubs have to come before a test injects the service, which would otherwise meet
  // the real `WebSocket` and clock.
  FakeSocket.opened = [];
  vi.stubGlobal('WebSocket', FakeSocket);
  vi.useFakeTimers();
  backend.start({});
});
afterEach(() => {
  backend.stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('Tells what became of a message', async () => {
  const realtime = TestBed.inject(RealtimeService);
  realtime.listen('board').subscribe();
  // `deliver` fails at once without a connection, whereas `publish` keeps its message until there
  // is one.
  await expect(realtime.deliver('board', 'too early')).rejects.toThrow('There is no connection');
  // The server's clock is a minute ahead, and `now()` has to follow it. The fake clock stands
  // still, so the times can be compared exactly.
  latest().open(Date.now() + 60_000);
  expect(realtime.now()).toBe(Date.now() + 60_000);
  const outcomes = Promise.allSettled(['kept', 'refused', 'lost'].map((message) => realtime.deliver('board', message)));
  // Three messages are on their way, but only two refs are taken: the third stays unanswered until
  // the connection ends, which must reject it.
  const [kept, refused] = latest().sent.flatMap(({ ref }) => ref ?? []);
  latest().answer({ ref: kept, timetoken: '17' });
  latest().answer({ ref: refused, error: { message: 'Too long' } });
  latest().end(1006);
  expect(await outcomes).toMatchObject([{ value: '17' }, { reason: { message: 'Too long' } }, { status: 'rejected' }]);
});

it('Keeps what the server takes later, and sends it again', async () => {
  const realtime = TestBed.inject(RealtimeService);
  realtime.listen('board').subscribe();
  latest().open();
  const delivered = Promise.allSettled([realtime.deliver('board', 'by a chat, which sends it again')]);
  realtime.publish('board', 'once');
  const refs = latest().sent.flatMap(({ ref }) => ref ?? []);
  // The same refusal has two results: `deliver` rejects with "ConnectionLost" and leaves the
  // repeating to its caller, while `publish` repeats by itself.
  for (const ref of refs) latest().answer({ ref, error: { name: 'TooManyRequests', message: 'Too much' } });
  expect(await delivered).toMatchObject([{ reason: { name: 'ConnectionLost' } }]);
  // Counts the frames with the ref of the published message. A repeat reuses the ref, so 2 means
  // the first try and one more.
  const sent = () => latest().sent.flatMap(({ ref }) => (ref === refs[1] ? ref : [])).length;
  vi.advanceTimersByTime(10_000);
  expect(sent()).toBe(2);
  latest().answer({ ref: refs[1], timetoken: '17' });
  vi.advanceTimersByTime(60_000);
  expect(sent()).toBe(2);
});

it('Addresses very many people in several requests, as the server refuses longer ones', () => {
  const realtime = TestBed.inject(RealtimeService);
  realtime.listen('board').subscribe();
  latest().open();
  realtime.publish(
    Array.from({ length: 1100 }, (_, number) => `person ${number}`),
    'A call',
  );
  // The first entry is the join, which has no `publish`. The 1100 channels are then split into
  // 500, 500 and 100.
  expect(latest().asked.map(({ publish }) => (publish as string[] | undefined)?.length)).toEqual([undefined, 500, 500, 100]);
});

it('Tells each who asks who is there, and after a lost connection who came and went', () => {
  const realtime = TestBed.inject(RealtimeService);
  const listen = () => {
    const heard: string[] = [];
    const subscription = realtime.presence('board').subscribe((event) => {
      // The "?" marks people who were there already, as opposed to those who have just come.
      heard.push(`${event.action} ${'uuid' in event ? event.uuid : ''}${'wasThere' in event ? '?' : ''}`);
    });
    // `heard` empties the list, so each expectation sees only what came since the last one.
    return { subscription, heard: () => heard.splice(0) };
  };
  realtime.listen('board').subscribe();
  latest().open();
  const first = listen();
  expect(latest().asked).toEqual([{ join: 'board' }, { join: 'board', presence: true }]);
  latest().answer({ channel: 'board', people: { ann: {}, bob: {} } });
  latest().answer({ channel: 'board', presence: { uuid: 'max', action: 'join' } });
  latest().answer({ channel: 'board', presence: { uuid: 'bob', action: 'leave' } });
  expect(first.heard()).toEqual(['join ann?', 'join bob?', 'join max', 'leave bob']);
  first.subscription.unsubscribe();
  latest().answer({ channel: 'board', presence: { uuid: 'ann', action: 'state-change', state: { isTyping: 'true' } } });
  // No new list comes from the server here. The answer is built from what the service remembers:
  // ann and bob, plus max, minus bob.
  const second = listen();
  expect(second.heard()).toEqual(['join ann?', 'join max?']);

  realtime.setState('board', { isTyping: 'true' });
  latest().end(1006);
  vi.advanceTimersByTime(1000);
  latest().open();
  expect(latest().asked).toEqual([
    { join: 'board', presence: true },
    { state: 'board', value: { isTyping: 'true' } },
  ]);
  // Compared with what was known before the loss: max is missing, ann no longer has `isTyping`,
  // and eve is new. Each difference becomes one event.
  latest().answer({ channel: 'board', people: { ann: {}, eve: {} } });
  expect(second.heard()).toEqual(['timeout max', 'state-change ann', 'join eve?']);
});

it('Notices a connection that has fallen silent, and sends what waited once, until the server has it', () => {
  const realtime = TestBed.inject(RealtimeService);
  const heard: unknown[] = [];
  let connections = 0;
  realtime.connected$.subscribe(() => connections++);
  const subscription = realtime.join('board').subscribe((message) => heard.push(message));
  const silent = latest();
  silent.open();
  expect(silent.address).toMatch(/^ws:.*\/realtime$/);
  expect(silent.sent[0]).toEqual({ token: 'session-token', version: LIVE_VERSION });
  // A quiet minute alone must not cost the connection, as long as the socket still reacts.
  vi.advanceTimersByTime(60_000);
  expect([FakeSocket.opened.length, connections]).toEqual([1, 1]);
  silent.say('board', 1);
  silent.isSilent = true;
  realtime.publish('board', 'hello');
  vi.advanceTimersByTime(15_000);
  expect([FakeSocket.opened.length, silent.readyState]).toEqual([2, 3]);
  latest().open();
  const published = { publish: 'board', message: 'hello', ref: expect.any(String) };
  expect(latest().asked).toEqual([{ join: 'board' }, published]);
  // The message goes out again with the same ref as on the silent connection, so both frames can
  // be recognised as one message.
  expect(latest().asked[1]).toEqual(silent.asked[1]);
  // The new connection brings this message, too: it must be heard only once.
  silent.say('board', 2);
  latest().say('board', 2);
  expect([heard, connections]).toEqual([[1, 2], 2]);
  // Once the message is confirmed, the next connection must bring only the join.
  latest().answer({ ref: latest().asked[1]!['ref'], timetoken: '17' });
  latest().end(1006);
  vi.advanceTimersByTime(1000);
  latest().open();
  expect(latest().asked).toEqual([{ join: 'board' }]);
  subscription.unsubscribe();
  // When the last subscriber goes, the channel is left and the socket is closed (3 is `CLOSED`).
  expect([latest().sent.at(-1), latest().readyState]).toEqual([{ leave: 'board' }, 3]);
});

it('Looks at once when a device wakes up, and gives up a connection that does not open', () => {
  TestBed.inject(RealtimeService).join('board').subscribe();
  // The first socket is never opened, so a second one must have replaced it by now.
  vi.advanceTimersByTime(11_000);
  expect(FakeSocket.opened.length).toBe(2);
  latest().open();
  latest().isSilent = true;
  document.dispatchEvent(new Event('visibilitychange'));
  vi.advanceTimersByTime(6_000);
  expect(FakeSocket.opened.length).toBe(3);
});

it('Stays away offline and after the end of the session, until there is a new one', () => {
  const realtime = TestBed.inject(RealtimeService);
  backend.offline();
  realtime.join('board').subscribe();
  expect(FakeSocket.opened.length).toBe(0);
  backend.offline(false);
  latest().open();
  latest().end(4401);
  // No further try within a minute: after this code only a new token brings the service back.
  vi.advanceTimersByTime(60_000);
  expect(FakeSocket.opened.length).toBe(1);
  TestBed.inject(SessionService).updateToken('renewed');
  latest().open();
  expect(latest().sent[0]).toMatchObject({ token: 'renewed' });
});

it.each([
  ['me', 1],
  ['somebody else', 0],
])('What was said before the first connection still goes out when the session is renewed for %s', (_id, count) => {
  // The user's id is in the middle part of the token. The random end makes a renewed token differ
  // even for the same user.
  const tokenOf = (user: string) => `head.${btoa(JSON.stringify({ _id: user }))}.${crypto.randomUUID()}`;
  const session = TestBed.inject(SessionService);
  session.token = tokenOf('me');
  backend.offline();
  TestBed.inject(RealtimeService).publish('board', 'hello');
  session.updateToken(tokenOf(_id));
  backend.offline(false);
  if (count) latest().open();
  expect(FakeSocket.opened.flatMap(({ asked }) => asked)).toHaveLength(count);
});

it('Goes on by plain requests where no socket comes about, until one does', async () => {
  const asked: { address: string; token: string | null; body?: BodyInit | null | undefined }[] = [];
  let answer: (text: string) => void = () => undefined;
  vi.stubGlobal('fetch', (address: string, { headers, body }: RequestInit) => {
    asked.push({ address, token: new Headers(headers).get('Authorization'), body });
    // A request with a body is answered at once. One without stays open until the test calls
    // `answer`, which always belongs to the latest of them.
    const text = body ? 'ok' : new Promise<string>((done) => (answer = done));
    return Promise.resolve({ ok: true, text: () => text });
  });
  const realtime = TestBed.inject(RealtimeService);
  const heard: unknown[] = [];
  realtime.join('board').subscribe((message) => heard.push(message));
  latest().end(1006);
  // The fake clock does not speed up the loading of a module, so it is awaited here before time
  // moves on.
  await import('./live-polling');
  await vi.advanceTimersByTimeAsync(1000);
  latest().end(1006);
  await vi.advanceTimersByTimeAsync(100);
  // Packets in the format of Engine.IO: "0" opens, "4" carries a message, and `\x1e` separates
  // them. The escape ends after two digits, so the 4 behind it is already the type of the next
  // packet.
  answer('0{"sid":"one","upgrades":[],"pingInterval":7000,"pingTimeout":14000,"maxPayload":1000000}\x1e4{"ready":true}');
  await vi.advanceTimersByTimeAsync(100);
  expect(asked.flatMap(({ body }) => body ?? [])).toEqual(['4{"join":"board"}', '4{"ping":true}']);
  answer('4{"pong":true}\x1e4{"channel":"board","message":"Hello"}');
  await vi.advanceTimersByTimeAsync(100);
  expect([realtime.isConnected(), realtime.lacksSocket(), heard]).toEqual([true, true, ['Hello']]);
  // The token may stand only in the header, never in an address.
  expect(asked.filter(({ address, token }) => address.includes('session-token') || token !== 'Bearer session-token')).toEqual([]);

  document.dispatchEvent(new Event('visibilitychange'));
  latest().open();
  latest().open();
  await vi.advanceTimersByTimeAsync(100);
  expect([realtime.isConnected(), realtime.lacksSocket()]).toEqual([true, false]);
});

it('Does not speak with a server of another version, whether newer or older, and goes on once it is the same again', () => {
  const realtime = TestBed.inject(RealtimeService);
  realtime.listen('board').subscribe();
  // One version above and one below, so that a check for "older" or "newer" alone would fail.
  for (const version of [LIVE_VERSION + 1, LIVE_VERSION - 1]) {
    latest().open(Date.now(), version);
    expect([realtime.isOutdated(), realtime.isConnected(), latest().asked]).toEqual([true, false, []]);
    const tries = FakeSocket.opened.length;
    // Two minutes pass without another socket: the service does not retry by itself against a
    // different version.
    vi.advanceTimersByTime(120_000);
    expect(FakeSocket.opened.length).toBe(tries);
    realtime.publish('board', 'Hello');
  }
  latest().open();
  expect([realtime.isOutdated(), realtime.isConnected()]).toEqual([false, true]);
});
