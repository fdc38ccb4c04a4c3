/*
 * Checks the HTTP layer against running test backends: compressed answers, searches whose client
 * leaves early, redirects, the look per name, and how clients learn which collections were
 * written. The tests share one backend, filled once and stopped at the end, except the two that
 * start and stop their own with a client directory. Connections can only be dropped on a real
 * port, so one test also makes the shared backend listen.
 */
import { once } from 'node:events';
import { type AddressInfo, createConnection } from 'node:net';
import { brotliDecompressSync, gunzipSync } from 'node:zlib';
import { fileAddress } from '../media/addresses';
import { PASSWORD, type TestBackend, startTestBackend } from '../testing/test-backend';
import { usageOf } from '../work/usage';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
  const entries = (length: number, more: object) =>
    Array.from({ length }, (_, at) => ({ _id: `entry-${at}`, _tenantRef: 'garden', ...more }));
  const logoUrl = fileAddress('garden', 'logo.png');
  // The two collections differ in size on purpose. Fifty memos come to a few kilobytes, just above
  // the length from which answers are compressed, while the titles of 600 locations alone hold
  // 600,000 characters. "É" takes two bytes in UTF-8, so a length counted in characters would
  // differ from one in bytes.
  await backend.fill({ memos: entries(50, { title: 'É' }), locations: entries(600, { title: 'É'.repeat(1000), logoUrl }) });
});
afterAll(() => backend.stop());

it.each([
  ['gzip, deflate, br, zstd', 'br', brotliDecompressSync],
  ['gzip', 'gzip', gunzipSync],
  ['identity', undefined, (body: Buffer) => body],
])('answers whoever reads "%s" in that form', async (accepted, encoding, unpack) => {
  const { token } = (await backend.call(null, 'POST', '/auth/login', { username: 'admin', password: 'correct horse' })).body;
  const headers = { authorization: `Bearer ${token}`, 'accept-encoding': accepted };
  for (const [name, count] of [
    ['memos', 50],
    ['locations', 600],
  ] as const) {
    // The injected request hands back the raw bytes without unpacking them, so the test has to do
    // that itself before it can parse the JSON.
    const answer = await backend.app.inject({ url: `/api/${name}`, headers });
    expect(answer.headers['content-encoding']).toBe(encoding);
    const records = JSON.parse(unpack(answer.rawPayload).toString()) as Record<string, string>[];
    expect(records).toHaveLength(count);
    if (name === 'locations') expect(records.every(({ logoUrl }) => logoUrl?.startsWith('http://localhost'))).toBe(true);
  }
});

it('may be left during many searches, and whoever has asked is answered the next time', async () => {
  // Port 0 lets the system choose a free one, which is read back from the server.
  await backend.app.listen({ port: 0 });
  const { port } = backend.app.server.address() as AddressInfo;
  const entrance = { username: 'seller', password: PASSWORD };
  const { token } = (await backend.call(null, 'POST', '/auth/login', entrance)).body;
  // Written by hand so that the socket can be cut at a chosen moment. The Content-Length of 2 is
  // that of the body "{}"; with a larger one the server would go on waiting for the rest.
  const ask = `POST /api/missions/query HTTP/1.1\r\nHost: x\r\nAuthorization: Bearer ${token}\r\nContent-Type: application/json\r\nAccept-Encoding: gzip\r\nContent-Length: 2\r\n\r\n{}`;
  const leave = async () => {
    const socket = createConnection({ port, host: 'localhost' });
    await once(socket, 'connect');
    socket.write(ask);
    // After 50 ms the request has gone out, but no answer is read to its end.
    setTimeout(() => socket.destroy(), 50);
    await once(socket, 'close');
  };
  // They wait for their turn until he has left.
  const { calls } = usageOf({ userId: 'seller' });
  // Takes all eight places of this caller, so the twenty searches that follow have to queue.
  const goOn = await calls.take(8);
  await Promise.all(Array.from({ length: 20 }, leave));
  // Gives the server time to notice the closed connections before the places are free. Each queued
  // search then finds its reply destroyed and ends without reaching its handler.
  await new Promise((done) => setTimeout(done, 100));
  goOn();
  // Others are worked on until then.
  const working = vi.spyOn(backend.records as unknown as { pageInParts: () => Promise<object> }, 'pageInParts');
  // Takes 200 ms where the clients leave after 50, so these searches are abandoned in the middle
  // of their work and not in the queue.
  working.mockImplementation(async () => {
    await new Promise((done) => setTimeout(done, 200));
    return { rows: [{ _id: 'm', title: 'Sweep '.repeat(1000) }], count: 1 };
  });
  await Promise.all(Array.from({ length: 8 }, leave));
  await vi.waitFor(() => expect(working).toHaveBeenCalledTimes(8));
  working.mockRestore();
  // Had the abandoned searches kept their places, this one would never get its turn and the test
  // would time out.
  expect((await backend.call('seller', 'POST', '/api/missions/query', {})).status).toBe(200);
});

it('leads whoever names a page without its "#" to that page', async () => {
  const client = await startTestBackend({ clientDir: 'src' });
  const answer = await client.call(null, 'GET', '/menu/feeds?tag=1', undefined, { accept: 'text/html' });
  await client.stop();
  expect(answer).toMatchObject({ status: 302, headers: { location: '/#/menu/feeds?tag=1' } });
});

it('gives the neutral look to whoever reaches it under a name without one', async () => {
  const client = await startTestBackend({ clientDir: 'src' });
  const lookOf = async (name: string) =>
    (await client.call(null, 'GET', `/assets/tenants/${name}/assets/js/variant.json`)).body as { appType: string };
  // The third name has a look of its own, which shows that the neutral one is not simply given to
  // everybody.
  expect([await lookOf('intranet'), await lookOf('192'), await lookOf('quill')]).toMatchObject([
    { appType: 'zuvexa' },
    { appType: 'zuvexa' },
    { appType: 'quelm' },
  ]);
  await client.stop();
});

it('names the collections to which a request has written, but for notes that the client keeps for itself', async () => {
  const written = async (method: string, url: string, body: object) =>
    (await backend.call('admin', method, url, body)).headers['x-written'];
  // The calls run one after the other, in the order of the expected list. A query writes nothing
  // although it is a POST, and the two PATCH requests go to the same address, so only their fields
  // make the difference.
  expect([
    await written('POST', '/api/memos', { title: 'Order milk' }),
    await written('POST', '/api/memos/query', {}),
    await written('PATCH', '/api/user/admin', { firstName: 'Ada' }),
    await written('PATCH', '/api/user/admin', { pendingBadges: { feeds: 1 }, device: 'Phone' }),
    await written('POST', '/api/activity', { action: 'readComments' }),
  ]).toEqual(['memos', undefined, 'user', undefined, undefined]);
});

it('tells the clients of whoever has asked what was written after the answer', async () => {
  const publish = vi.spyOn(backend.realtime, 'publish');
  // The memo is stored 50 ms after the note, when the answer has already left. It can therefore no
  // longer be named in the header and has to arrive as a message.
  backend.database.onChange('notes', async () => {
    await new Promise((done) => setTimeout(done, 50));
    await backend.database.collection('memos').put([{ title: 'Read the note', _tenantRef: 'garden' }]);
  });
  const answer = await backend.call('admin', 'POST', '/api/notes', { title: 'Order milk' });
  expect(answer.headers['x-written']).toBe('notes');
  await vi.waitFor(() => expect(publish).toHaveBeenCalledWith('garden', 'changes_admin', { written: ['memos'] }), 3000);
});
