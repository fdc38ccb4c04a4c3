/*
 * Serves a small client from a temporary folder and checks its security headers, that no path
 * leads out of the folder, and where short links lead.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { startTestBackend } from '../testing/test-backend';

it('runs only the scripts of the client, and lets other websites frame nothing but the pages for guests', async () => {
  const clientDir = mkdtempSync(join(tmpdir(), 'client-'));
  // An inline script is blocked by such a policy unless its hash is listed, hence the 'sha256-'
  // expected below.
  writeFileSync(join(clientDir, 'index.html'), '<script>start()</script><app></app>');
  const backend = await startTestBackend({ clientDir, publicHosts: ['shop.example.com'] });
  const policyOf = async (path: string) => (await backend.call(null, 'GET', path)).headers['content-security-policy'];
  const scripts = expect.stringMatching(/^script-src 'self' 'wasm-unsafe-eval' 'unsafe-hashes' 'sha256-[\w+/]+='/);
  const frames = expect.stringContaining("frame-ancestors 'self' shop.example.com");
  expect([await policyOf('/'), await policyOf('/?guests')]).toEqual([scripts, scripts]);
  // Without `frame-ancestors` any website may frame the page, which is meant for `?guests` alone.
  expect([await policyOf('/'), await policyOf('/?guests')]).toEqual([frames, expect.not.stringContaining('frame-ancestors')]);
  expect((await backend.call(null, 'GET', '/%2F')).status).not.toBe(200);
  // The scripts of a long foreign page would keep everybody waiting.
  const outside = relative(clientDir, join(backend.settings.dataDir, 'packages/a.html'));
  // Encoded, the slashes and dots reach the backend as one name and aren't resolved on the way.
  expect((await backend.call(null, 'GET', `/${encodeURIComponent(outside)}`)).status).toBe(404);

  const destination = 'http://garden.localhost/#/missionviewer?mode=waitlist&id=shop';
  const { body: link } = await backend.call('admin', 'POST', '/external/api/rebrandly', { destination });
  const followed = async (place: string) =>
    (await backend.call(null, 'GET', new URL(link.shortUrl).pathname, undefined, { 'sec-fetch-dest': place })).headers[
      'location'
    ];
  // Inside a frame the link leads to the guest page, the only one that may be shown there.
  // `?guests` must stand before the #, as browsers don't send what follows it.
  expect([await followed('document'), await followed('iframe')]).toEqual([destination, destination.replace('#', '?guests#')]);
  await backend.stop();
  rmSync(clientDir, { recursive: true });
});
