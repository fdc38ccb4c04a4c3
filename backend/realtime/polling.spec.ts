/*
 * Exercises the realtime service over a real local listener, mainly by long polling and in places
 * by plain web sockets for comparison. Each test gets a fresh backend and address through shared
 * variables, so the helpers work only inside a running test. One helper polls through the
 * engine.io client and records what arrives; another sends bare requests, for cases that a
 * well-behaved client never produces, such as using somebody else's connection or fetching
 * nothing. The later tests fill queues and memory on purpose and check that the server refuses,
 * waits or disconnects.
 */
import { Socket } from 'engine.io-client';
import { once } from 'node:events';
import { WebSocket } from 'ws';
import { connect } from '../testing/listener';
import { usageOf } from '../work/usage';
import { acl, startTestBackend, type TestBackend } from '../testing/test-backend';

let backend: TestBackend;
let address: string;
const sockets: Socket[] = [];
beforeEach(async () => {
  backend = await startTestBackend();
  const team = { _id: 'team', _tenantRef: 'garden', channel: 'group_1', usersRef: ['seller'], _acl: acl(['north-1']) };
  const store = { _id: 'lyon', _tenantRef: 'garden', name: 'Lyon', _acl: acl(['all']) };
  await backend.fill({ channels: [team], locations: [store] });
  address = await backend.app.listen({ port: 0, host: '127.0.0.1' });
});
afterEach(async () => {
  // Taking the sockets out with splice also empties the shared list, so the next test does not
  // close them again.
  for (const socket of sockets.splice(0)) socket.close();
  await backend.stop();
});

const tokenOf = async (username: string) =>
  (await backend.call(null, 'POST', '/auth/login', { username, password: 'correct horse' })).body.token as string;

/** Connects as a browser does that no socket reaches. */
async function poll(token: string) {
  const options = { path: '/realtime/polling', addTrailingSlash: false, extraHeaders: { Authorization: `Bearer ${token}` } };
  // With polling as the only transport, the client can't move on to a web socket.
  const socket = new Socket(address, { ...options, transports: ['polling'] });
  sockets.push(socket);
  const heard: Record<string, unknown>[] = [];
  const state = { isClosed: false };
  socket.on('message', (text) => heard.push(JSON.parse(String(text)) as Record<string, unknown>));
  socket.on('close', () => (state.isClosed = true));
  // Ends on a close as well as on the greeting, so a refused client does not wait for the timeout;
  // the state tells which it was.
  await vi.waitFor(() => expect(state.isClosed || heard.some(({ ready }) => ready)).toBe(true), { interval: 5 });
  const say = (request: object) => socket.send(JSON.stringify(request));
  // Looks through everything heard so far, so an answer that came earlier counts too. A second
  // message with the same key can't be awaited this way.
  const hear = (name: string) =>
    vi.waitFor(() => expect(heard.find((each) => name in each)).toBeDefined(), { interval: 5, timeout: 5_000 });
  return { socket, heard, state, say, hear };
}
/**
 * The path is appended to the query: it is empty for a new connection, or starts with an ampersand
 * and names an existing one.
 */
const ask = (path: string, token?: string) =>
  fetch(`${address}/realtime/polling?EIO=4&transport=polling${path}`, {
    headers: token ? { Authorization: `Bearer ${token}` } : {},
  });

it('Who polls may do what he may do by a socket, hears of it at once, and nobody gets what is his by the address', async () => {
  const [mine, other] = [await tokenOf('seller'), await tokenOf('manager')];
  const [seller, desk] = [await poll(mine), await connect(backend, 'seller')];
  seller.say({ join: 'push_manager' });
  seller.say({ join: 'group_1' });
  seller.say({ publish: 'group_1', message: { message: 'Hello' }, ref: 'one' });
  await seller.hear('ref');
  // The lengths must match too, so exactly four messages came. The joins carry no ref: the refused
  // one yields a bare error and the granted one yields nothing. The receipt follows the message
  // because publishing passes it to the room first.
  expect(seller.heard).toMatchObject([
    { ready: true },
    { error: { message: 'This channel belongs to somebody else' } },
    { channel: 'group_1', message: { message: 'Hello' } },
    { ref: 'one', timetoken: expect.any(String) },
  ]);
  const start = performance.now();
  await desk.ask({ publish: 'group_1', message: { message: 'Well?' } });
  await vi.waitFor(() => expect(seller.heard.at(-1)).toMatchObject({ message: { message: 'Well?' } }), { interval: 5 });
  expect(performance.now() - start).toBeLessThan(1_000);

  const { id } = seller.socket as unknown as { id: string };
  // With an id, a token other than the member's own gives 410, also when it is absent. Without an
  // id, a missing or forged token finds no caller and gives 401.
  const answers = [await ask(`&sid=${id}`, other), await ask(`&sid=${id}`), await ask(''), await ask('', 'forged')];
  expect(answers.map(({ status }) => status)).toEqual([410, 410, 401, 401]);
  expect(seller.state.isClosed).toBe(false);
});

it('Nothing is kept for who leaves or hears nothing', async () => {
  const token = await tokenOf('seller');
  const office = await connect(backend, 'office');
  const clients = async () => Object.keys(backend.realtime.present(backend.caller('office'), 'desk'));
  const leaving = await poll(token);
  leaving.say({ join: 'desk' });
  await vi.waitFor(async () => expect(await clients()).toEqual(['seller']));
  // Only these two timers are faked; the network goes on in real time while each try below moves
  // the clock by ten seconds.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  leaving.socket.close();
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await clients()).toEqual([]);
  });
  vi.useRealTimers();

  // He opens a connection, joins, and never asks what there is for him.
  const { sid } = JSON.parse((await (await ask('', token)).text()).slice(1)) as { sid: string };
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'text/plain;charset=UTF-8' };
  const url = `${address}/realtime/polling?EIO=4&transport=polling&sid=${sid}`;
  // In the engine.io protocol a leading 4 marks a message.
  expect((await fetch(url, { method: 'POST', headers, body: '4{"join":"desk"}' })).status).toBe(200);
  await vi.waitFor(async () => expect(await clients()).toEqual(['seller']));
  // Twelve million letters pile up for a client that never fetches them. Its connection is then
  // closed and its id forgotten, hence the 410.
  for (let count = 0; count < 200; count++) await office.ask({ publish: 'desk', message: 'x'.repeat(60_000) });
  expect((await ask(`&sid=${sid}`, token)).status).toBe(410);
});

it('A socket that reads nothing is closed before much waits for it', async () => {
  const deaf = new WebSocket(`${address}/realtime`);
  await once(deaf, 'open');
  deaf.send(JSON.stringify({ token: await tokenOf('seller') }));
  await once(deaf, 'message');
  const office = await connect(backend, 'office');
  deaf.send('{"join":"hall"}');
  // The join has no ref and so gets no receipt; the list of those present shows when it has taken
  // effect.
  const isThere = async () => 'seller' in (await backend.realtime.present(backend.caller('office'), 'hall'));
  await vi.waitFor(async () => expect(await isThere()).toBe(true));
  deaf.pause();
  const message = 'x'.repeat(60_000);
  for (let count = 0; count < 400; count++) await office.ask({ publish: 'hall', message });
  // Listens before reading resumes, or the close could be missed. Code 1006 means that the
  // connection ended without a closing frame.
  const closed = once(deaf, 'close');
  deaf.resume();
  expect((await closed)[0]).toBe(1006);
});

it('Who has the code of a store’s window sends no thousands of empty messages at once', async () => {
  const token = await backend.accounts.linkToken(backend.caller('admin'), { collectionName: 'locations', id: 'lyon' }, 60);
  const { sid } = JSON.parse((await (await ask('', token)).text()).slice(1)) as { sid: string };
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'text/plain;charset=UTF-8' };
  const url = `${address}/realtime/polling?EIO=4&transport=polling&sid=${sid}`;
  // Each empty message takes two bytes with its separator: 200,000 of them and the last three
  // bytes make 400,003, above the 200,000 allowed to links. The refusal comes before engine.io
  // sees the request, so the same connection still takes the 23 bytes that follow.
  const send = async (count: number) =>
    (await fetch(url, { method: 'POST', headers, body: '4\u001e'.repeat(count) + '4{}' })).status;
  expect([await send(200_000), await send(10)]).toEqual([413, 200]);
});

it('Who polls sends no more than there is room for while his words wait, and gives signs of life meanwhile', async () => {
  const token = await tokenOf('seller');
  const { sid } = JSON.parse((await (await ask('', token)).text()).slice(1)) as { sid: string };
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'text/plain;charset=UTF-8' };
  const url = `${address}/realtime/polling?EIO=4&transport=polling&sid=${sid}`;
  const send = async (body: string) => (await fetch(url, { method: 'POST', headers, body })).status;
  const usage = usageOf(backend.caller('seller'));
  // Leaves 400,000 bytes of the 64 MiB. One long request of 300,024 bytes fits, a second has to
  // wait.
  const giveBack = usage.memory.add(64 * 1024 ** 2 - 400_000);
  let goOn = () => {};
  // Replaced only after the connection is open, because opening one awaits mayTalk as well and
  // would hang here.
  vi.spyOn(usage, 'mayTalk').mockReturnValue(new Promise((done) => (goOn = done)));
  const long = `4${JSON.stringify({ ping: true, text: 'x'.repeat(300_000) })}`;
  expect(await send(long)).toBe(200);
  const isRead = vi.fn();
  const next = send(long).finally(isRead);
  // A 3 is a sign of life. At one byte it is below the size that waits for memory, so it gets
  // through while the long request is held.
  for (let count = 0; count < 10; count++) expect(await send('3')).toBe(200);
  expect(isRead).not.toHaveBeenCalled();
  goOn();
  expect(await next).toBe(200);
  giveBack();
  await vi.waitFor(() => expect(usage.memory.isEmpty).toBe(true));
});

it.each(['by polling', 'by a socket'])(
  'Who has the code of a store’s window and says much %s keeps nobody waiting',
  async (way) => {
    const token = await backend.accounts.linkToken(backend.caller('admin'), { collectionName: 'locations', id: 'lyon' }, 60);
    const client = way === 'by a socket' ? new WebSocket(`${address}/realtime`) : (await poll(token)).socket;
    if (client instanceof WebSocket) {
      await once(client, 'open');
      client.send(JSON.stringify({ token }));
      await once(client, 'message');
    }
    // Listens before anything is sent, so the pong can't be missed.
    const isAnswered = new Promise<void>((done) => {
      client.on('message', (text: unknown) => String(text).includes('pong') && done());
    });
    // Even in one polling request these stay within the limits: 4,000 messages of about 23 bytes
    // are some 92,000 bytes, and fewer than 5,000 packets.
    for (let count = 0; count < 4_000; count++) client.send(JSON.stringify({ join: 'queue_lyon' }));
    client.send('{"ping":true}');
    // Milliseconds of work, whatever else the machine does.
    const worked = () => process.cpuUsage().user / 1_000;
    let [longest, last] = [0, worked()];
    // A timer fires only when the event loop is free, so the processor time between two ticks
    // shows how long others were kept waiting. A stretch of 200 milliseconds of work would delay
    // the tick and fail the test.
    const clock = setInterval(() => {
      longest = Math.max(longest, worked() - last);
      last = worked();
    }, 1);
    await isAnswered;
    clearInterval(clock);
    expect(longest).toBeLessThan(150);
    client.close();
  },
);
