/*
 * Makes short links over HTTP as a manager and follows them without signing in, reading the target
 * from the location header. Each test gets a fresh backend, so no link is left over from another.
 * The last tests count the messages that a text takes.
 */
import { type TestBackend, startTestBackend } from '../../testing/test-backend';

let backend: TestBackend;
beforeEach(async () => (backend = await startTestBackend()));
afterEach(() => backend.stop());

const LINKS = '/external/api/rebrandly';

it('leads a short link where its tenant wants, and no other tenant changes it', async () => {
  const { body: link } = await backend.call('manager', 'POST', LINKS, { destination: 'http://garden.localhost/first' });
  const path = new URL(link.shortUrl).pathname;
  expect((await backend.call(null, 'GET', path)).headers['location']).toBe('http://garden.localhost/first');
  // The destination is checked before the link is looked up, so it has to be an allowed one for
  // the 404 to show.
  expect(
    (await backend.call('stranger', 'POST', `${LINKS}/${link.id}`, { destination: 'http://garden.localhost/evil' })).status,
  ).toBe(404);
  await backend.call('manager', 'POST', `${LINKS}/${link.id}`, { destination: 'http://garden.localhost/second' });
  expect((await backend.call(null, 'GET', path)).headers['location']).toBe('http://garden.localhost/second');
  expect((await backend.call('manager', 'GET', `${LINKS}?slashtag=${link.slashtag}`)).body).toHaveLength(1);
  // The scheme is refused as invalid with 400, a foreign host as forbidden with 403.
  expect((await backend.call('manager', 'POST', LINKS, { destination: 'javascript:alert(1)' })).status).toBe(400);
  expect((await backend.call('manager', 'POST', LINKS, { destination: 'https://evil.test/' })).status).toBe(403);
});

it('leads phones to an address of their own, until the link leads elsewhere', async () => {
  const { body: link } = await backend.call('manager', 'POST', LINKS, { destination: 'http://garden.localhost/web' });
  const follow = async (agent: string) =>
    (await backend.call(null, 'GET', new URL(link.shortUrl).pathname, undefined, { 'user-agent': agent })).headers['location'];
  const rule = { destination: 'http://garden.localhost/mobile', condition: {} };
  expect((await backend.call('stranger', 'POST', `${LINKS}/${link.id}/rules`, rule)).status).toBe(404);
  await backend.call('manager', 'POST', `${LINKS}/${link.id}/rules`, rule);
  expect([await follow('iPhone Mobile'), await follow('Windows')]).toEqual([
    'http://garden.localhost/mobile',
    'http://garden.localhost/web',
  ]);
  // A new destination clears the one for phones, so phones follow the common one again.
  await backend.call('manager', 'POST', `${LINKS}/${link.id}`, { destination: 'http://garden.localhost/second' });
  expect(await follow('iPhone Mobile')).toBe('http://garden.localhost/second');
});

// One message holds 160 letters of the phone alphabet, each of several only 153: 161 / 153 rounds
// up to 2. "ş" is not in that alphabet, so there the limits are 70 and 67. An empty text takes
// none.
it.each([
  ['', 0],
  ['a'.repeat(160), 1],
  ['a'.repeat(161), 2],
  ['ş'.repeat(70), 1],
  ['ş'.repeat(71), 2],
])('counts the messages that a text takes (%#)', async (message, count) => {
  expect((await backend.call('manager', 'POST', '/waitlist/sms/segments', { message })).body).toEqual({ count });
});
