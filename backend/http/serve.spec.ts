import { brotliDecompressSync, gunzipSync } from 'node:zlib';
import { type TestBackend, startTestBackend } from '../testing/test-backend';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
  await backend.fill({ memos: Array.from({ length: 50 }, (_, at) => ({ _id: `memo-${at}`, _tenantRef: 'garden', title: 'É' })) });
});
afterAll(() => backend.stop());

it.each([
  ['gzip, deflate, br, zstd', 'br', brotliDecompressSync],
  ['gzip', 'gzip', gunzipSync],
  ['identity', undefined, (body: Buffer) => body],
])('answers whoever reads "%s" in that form', async (accepted, encoding, unpack) => {
  const { token } = (await backend.call(null, 'POST', '/auth/login', { username: 'admin', password: 'correct horse' })).body;
  const headers = { authorization: `Bearer ${token}`, 'accept-encoding': accepted };
  const answer = await backend.app.inject({ url: '/api/memos', headers });
  expect(answer.headers['content-encoding']).toBe(encoding);
  expect(JSON.parse(unpack(answer.rawPayload).toString())).toHaveLength(50);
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
  expect([await lookOf('intranet'), await lookOf('192'), await lookOf('quill')]).toMatchObject([
    { appType: 'zuvexa' },
    { appType: 'zuvexa' },
    { appType: 'quelm' },
  ]);
  await client.stop();
});
