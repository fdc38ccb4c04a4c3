import { brotliDecompressSync, gunzipSync } from 'node:zlib';
import { fileAddress } from '../media/addresses';
import { type TestBackend, startTestBackend } from '../testing/test-backend';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
  const entries = (length: number, more: object) =>
    Array.from({ length }, (_, at) => ({ _id: `entry-${at}`, _tenantRef: 'garden', ...more }));
  const logoUrl = fileAddress('garden', 'logo.png');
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
    const answer = await backend.app.inject({ url: `/api/${name}`, headers });
    expect(answer.headers['content-encoding']).toBe(encoding);
    const records = JSON.parse(unpack(answer.rawPayload).toString()) as Record<string, string>[];
    expect(records).toHaveLength(count);
    if (name === 'locations') expect(records.every(({ logoUrl }) => logoUrl?.startsWith('http://localhost'))).toBe(true);
  }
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
