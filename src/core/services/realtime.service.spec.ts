import { TestBed } from '@angular/core/testing';
import { FakeBackend } from '@core/data/testing/fake-backend';
import type { RealtimeExchange } from '@contract/realtime';
import { SessionService } from '@core/session/session.service';
import { RealtimeService } from './realtime.service';
import { FakeSocket } from './testing/fake-socket';

const backend = new FakeBackend();
const latest = (): FakeSocket => FakeSocket.latest;

beforeEach(() => {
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
  await expect(realtime.deliver('board', 'too early')).rejects.toThrow('There is no connection');
  latest().open(Date.now() + 60_000);
  expect(realtime.now()).toBe(Date.now() + 60_000);
  const outcomes = Promise.allSettled(['kept', 'refused', 'lost'].map((message) => realtime.deliver('board', message)));
  const [kept, refused] = latest().sent.flatMap(({ ref }) => ref ?? []);
  latest().answer({ ref: kept, timetoken: '17' });
  latest().answer({ ref: refused, error: { message: 'Too long' } });
  latest().end(1006);
  expect(await outcomes).toMatchObject([{ value: '17' }, { reason: { message: 'Too long' } }, { status: 'rejected' }]);
});

it('Tells each who asks who is there, and after a lost connection who came and went', () => {
  const realtime = TestBed.inject(RealtimeService);
  const listen = () => {
    const heard: string[] = [];
    const subscription = realtime.presence('board').subscribe((event) => {
      heard.push(`${event.action} ${'uuid' in event ? event.uuid : ''}${'wasThere' in event ? '?' : ''}`);
    });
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
  expect(silent.address.href).toMatch(/^ws:.*\/realtime\?token=session-token$/);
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
  expect(latest().asked[1]).toEqual(silent.asked[1]);
  // The new connection brings this message, too: it must be heard only once.
  silent.say('board', 2);
  latest().say('board', 2);
  expect([heard, connections]).toEqual([[1, 2], 2]);
  latest().answer({ ref: latest().asked[1]!['ref'], timetoken: '17' });
  latest().end(1006);
  vi.advanceTimersByTime(1000);
  latest().open();
  expect(latest().asked).toEqual([{ join: 'board' }]);
  subscription.unsubscribe();
  expect([latest().sent.at(-1), latest().readyState]).toEqual([{ leave: 'board' }, 3]);
});

it('Looks at once when a device wakes up, and gives up a connection that does not open', () => {
  TestBed.inject(RealtimeService).join('board').subscribe();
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
  vi.advanceTimersByTime(60_000);
  expect(FakeSocket.opened.length).toBe(1);
  TestBed.inject(SessionService).updateToken('renewed');
  expect(latest().address.search).toBe('?token=renewed');
});

it.each([
  ['me', 1],
  ['somebody else', 0],
])('What was said before the first connection still goes out when the session is renewed for %s', (_id, count) => {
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

it('Goes on by plain requests where no socket comes about, until one does, and takes nothing twice', async () => {
  const [taken, waiting]: [object[], string[]] = [[], []];
  let isLost = false;
  vi.stubGlobal('fetch', (_url: URL, { body }: { body: string }) => {
    const { got, sent, requests } = JSON.parse(body) as RealtimeExchange;
    if (!got && !waiting.length) waiting.push(JSON.stringify({ ready: true, time: Date.now() }));
    for (const text of requests.slice(taken.length - sent)) {
      taken.push(JSON.parse(text) as object);
      waiting.push(JSON.stringify(text.includes('ping') ? { pong: true } : { channel: 'board', message: taken.length }));
    }
    const answer = { id: 'exchange', before: got, messages: waiting.slice(got) };
    return isLost ? Promise.reject(new TypeError('Lost')) : Promise.resolve({ ok: true, json: () => answer });
  });
  const realtime = TestBed.inject(RealtimeService);
  const heard: unknown[] = [];
  realtime.join('board').subscribe((message) => heard.push(message));
  latest().end(1006);
  await import('./live-requests');
  await vi.advanceTimersByTimeAsync(1000);
  latest().end(1006);
  await vi.advanceTimersByTimeAsync(100);
  expect([realtime.isConnected(), realtime.lacksSocket(), heard]).toEqual([true, true, [1]]);

  isLost = true;
  realtime.setState('board', { isBusy: true });
  await vi.advanceTimersByTimeAsync(500);
  isLost = false;
  await vi.advanceTimersByTimeAsync(1000);
  expect(taken).toEqual([{ join: 'board' }, { ping: true }, { state: 'board', value: { isBusy: true } }]);
  expect(heard).toEqual([1, 3]);

  const before = FakeSocket.opened.length;
  await vi.advanceTimersByTimeAsync(130_000);
  expect(FakeSocket.opened.length).toBe(before + 1);
  latest().open();
  await vi.advanceTimersByTimeAsync(1000);
  latest().open();
  expect([realtime.isConnected(), realtime.lacksSocket()]).toEqual([true, false]);
});
