import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startTestBackend } from '../testing/test-backend';

it('lets other websites frame the pages for guests, and nothing else of the client', async () => {
  const clientDir = mkdtempSync(join(tmpdir(), 'client-'));
  writeFileSync(join(clientDir, 'index.html'), '<app></app>');
  const backend = await startTestBackend({ clientDir, publicHosts: ['shop.example.com'] });
  const policyOf = async (path: string) => (await backend.call(null, 'GET', path)).headers['content-security-policy'];
  expect([await policyOf('/'), await policyOf('/?guests')]).toEqual(["frame-ancestors 'self' shop.example.com", undefined]);

  const destination = 'http://garden.localhost/#/missionviewer?mode=waitlist&id=shop';
  const { body: link } = await backend.call('admin', 'POST', '/external/api/rebrandly', { destination });
  const followed = async (place: string) =>
    (await backend.call(null, 'GET', new URL(link.shortUrl).pathname, undefined, { 'sec-fetch-dest': place })).headers[
      'location'
    ];
  expect([await followed('document'), await followed('iframe')]).toEqual([destination, destination.replace('#', '?guests#')]);
  await backend.stop();
  rmSync(clientDir, { recursive: true });
});
