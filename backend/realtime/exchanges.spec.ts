/*
 * Plays clients that reach a test backend by plain requests, and checks their rights, the
 * repetition of lost answers and the end of exchanges. Each request carries two counters: `got` is
 * how many texts of the server the client has, `sent` how many of its own went out before this
 * request. Listeners made by `connect` write in the same channels, so that there is something to
 * collect. Every test starts with a new backend and one team chat, whose only member is the
 * seller.
 */
import type { RealtimeCollected, RealtimeExchange } from '@contract/realtime';
import { connect } from '../testing/listener';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

let backend: TestBackend;
beforeEach(async () => {
  // Must come before the backend starts, so that the intervals it sets and the times it notes
  // follow the faked clock. `setTimeout` stays real.
  vi.useFakeTimers({ toFake: ['setInterval', 'Date'] });
  backend = await startTestBackend();
  const team = { _id: 'team', _tenantRef: 'garden', channel: 'group_1', usersRef: ['seller'], _acl: acl(['north-1']) };
  await backend.fill({ channels: [team] });
});
afterEach(async () => {
  await backend.stop();
  vi.useRealTimers();
});

type Said = Partial<Omit<RealtimeExchange, 'requests'>> & { requests?: object[] };

/**
 * Without an `id` in `more`, the request opens a new exchange.
 */
const exchange = (who: PersonName | null, { requests = [], ...more }: Said = {}) => {
  const texts = requests.map((request) => JSON.stringify(request));
  return backend.call(who, 'POST', '/realtime/exchange', { got: 0, sent: 0, requests: texts, ...more });
};
const messagesIn = ({ body }: { body: RealtimeCollected }) => body.messages.map((text) => JSON.parse(text) as object);
const join = { join: 'group_1' };
const say = (message: string) => ({ publish: 'group_1', message: { message }, ref: message });

it('Who asks by plain requests may do what he may do by a socket, and nobody gets what is his', async () => {
  const [seller, stranger] = [await exchange('seller'), await exchange('stranger')];
  // The welcome is already the first text, which is why the next requests say `got: 1`.
  expect(messagesIn(seller)).toEqual([{ ready: true, time: expect.any(Number) }]);
  const { id } = seller.body;
  const heard = await exchange('seller', {
    id,
    got: 1,
    requests: [join, { join: 'push_manager' }, say('Hello')],
  });
  // Three requests give three texts: the allowed join adds none, the refused one an error, and the
  // publishing two, since the sender hears his own message.
  expect(messagesIn(heard)).toMatchObject([
    { error: { message: 'This channel belongs to somebody else' } },
    { channel: 'group_1', message: { message: 'Hello' } },
    { ref: 'Hello', timetoken: expect.any(String) },
  ]);
  const refused = await exchange('stranger', { id: stranger.body.id, got: 1, requests: [join, say('Me too')] });
  expect(messagesIn(refused)).toMatchObject([{ error: {} }, { ref: 'Me too', error: {} }]);
  // The exchange of somebody else answers like one that does not exist.
  expect((await exchange('manager', { id })).status).toBe(410);
  expect((await exchange(null, { id })).status).toBe(401);
});

it('Nothing is lost with an answer that never arrives, and nothing is taken twice', async () => {
  const desk = await connect(backend, 'seller');
  await desk.ask(join);
  const { id } = (await exchange('seller')).body;
  const question = { id, got: 1, requests: [join, say('One')] };
  const lost = await exchange('seller', question);
  await desk.ask(say('Two'));
  // Repeats both counters as if the answer had been lost. `got` is still 1, so nothing is
  // forgotten and the first texts come again. Two requests were taken before, so only the third is
  // new.
  const again = await exchange('seller', { ...question, requests: [...question.requests, say('Three')] });
  const all = messagesIn(again);
  expect(all.slice(0, 2)).toEqual(messagesIn(lost));
  // Confirmations have a `ref` but no message, and drop out here.
  const textsIn = (messages: object[]) =>
    messages.flatMap((said) => (said as { message?: { message: string } }).message?.message ?? []);
  expect(textsIn(all)).toEqual(['One', 'Two', 'Three']);
  expect(textsIn(desk.received)).toEqual(['One', 'Two', 'Three']);
  // Confirms everything, so nothing waits any more. The late question after it has lower counters:
  // it removes no texts, and both of its requests count as taken.
  const after = await exchange('seller', { id, got: 1 + all.length, sent: 3 });
  expect(after.body).toEqual({ id, before: 1 + all.length, messages: [] });
  // The first question comes late, by some detour.
  expect(messagesIn(await exchange('seller', question))).toEqual([]);
});

it('Nothing is kept for who leaves, stays away, falls far behind or opens one exchange after the other', async () => {
  // Asking is itself a sign of life and makes the exchange the one heard last, so the order of
  // these checks matters.
  const isOpen = async (id: string) => (await exchange('seller', { id })).status === 200;
  const open = async () => (await exchange('seller')).body.id as string;
  const leaving = await open();
  await exchange('seller', { id: leaving, isLast: true });
  expect(await isOpen(leaving)).toBe(false);

  const [asleep, hidden] = [await open(), await open()];
  for (const id of [asleep, hidden]) await exchange('seller', { id, requests: [{ join: 'desk' }] });
  await vi.advanceTimersByTimeAsync(60_000);
  // This question keeps `hidden` alive: at the end it has been silent for 60 seconds, below the
  // limit of 70, but `asleep` for 120.
  expect(await isOpen(hidden)).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([await isOpen(asleep), await isOpen(hidden)]).toEqual([false, true]);

  const office = await connect(backend, 'office');
  const slow = await open();
  await exchange('seller', { id: slow, requests: [{ join: 'desk' }] });
  // 20 messages of 60,000 letters make 1,200,000, more than the 1,000,000 that may wait, and
  // `slow` collects none of them.
  for (let count = 0; count < 20; count++) await office.ask({ publish: 'desk', message: 'x'.repeat(60_000) });
  expect(await isOpen(slow)).toBe(false);

  const ids: string[] = [];
  // Opens 21 exchanges. The last one finds 20 of the same person and ends the one heard longest
  // ago, which is the first.
  while (ids.length <= 20) ids.push(await open());
  expect([await isOpen(ids[0]!), await isOpen(ids[1]!)]).toEqual([false, true]);
});
