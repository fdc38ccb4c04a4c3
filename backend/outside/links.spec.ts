/*
 * Drives the link routes through a test backend and judges them by what a client sees: the status,
 * the redirect and the body. Each test starts a backend and stops it afterwards. The first
 * argument of a call says who asks, and null follows a short link without being anybody.
 */
import { type TestBackend, startTestBackend } from '../testing/test-backend';

let backend: TestBackend;
beforeEach(async () => (backend = await startTestBackend()));
afterEach(() => backend.stop());

const LINKS = '/external/api/rebrandly';

it('leads a short link where its tenant wants, and no other tenant changes it', async () => {
  const { body: link } = await backend.call('manager', 'POST', LINKS, { destination: 'https://first.test/' });
  const path = new URL(link.shortUrl).pathname;
  expect((await backend.call(null, 'GET', path)).headers['location']).toBe('https://first.test/');
  // The stranger gets 404 and not 403, just as for an id that does not exist.
  expect((await backend.call('stranger', 'POST', `${LINKS}/${link.id}`, { destination: 'https://evil.test/' })).status).toBe(404);
  await backend.call('manager', 'POST', `${LINKS}/${link.id}`, { destination: 'https://second.test/' });
  // The path is still the one from the creation: a change must keep the slashtag.
  expect((await backend.call(null, 'GET', path)).headers['location']).toBe('https://second.test/');
  expect((await backend.call('manager', 'GET', `${LINKS}?slashtag=${link.slashtag}`)).body).toHaveLength(1);
  expect((await backend.call('manager', 'POST', LINKS, { destination: 'javascript:alert(1)' })).status).toBe(400);
});

it('leads phones to an address of their own, until the link leads elsewhere', async () => {
  const { body: link } = await backend.call('manager', 'POST', LINKS, { destination: 'https://web.test/' });
  const follow = async (agent: string) =>
    (await backend.call(null, 'GET', new URL(link.shortUrl).pathname, undefined, { 'user-agent': agent })).headers['location'];
  const rule = { destination: 'https://mobile.test/', condition: {} };
  expect((await backend.call('stranger', 'POST', `${LINKS}/${link.id}/rules`, rule)).status).toBe(404);
  await backend.call('manager', 'POST', `${LINKS}/${link.id}/rules`, rule);
  // The first agent counts as a phone because it contains 'Mobi'.
  expect([await follow('iPhone Mobile'), await follow('Windows')]).toEqual(['https://mobile.test/', 'https://web.test/']);
  // A new destination also clears the way for phones, so even a phone must land there.
  await backend.call('manager', 'POST', `${LINKS}/${link.id}`, { destination: 'https://second.test/' });
  expect(await follow('iPhone Mobile')).toBe('https://second.test/');
});

// Texts on both sides of each limit: 160 in phone letters, but 70 with a letter such as ş, which
// phones lack.
it.each([
  ['', 0],
  ['a'.repeat(160), 1],
  ['a'.repeat(161), 2],
  ['ş'.repeat(70), 1],
  ['ş'.repeat(71), 2],
])('counts the messages that a text takes (%#)', async (message, count) => {
  expect((await backend.call('manager', 'POST', '/waitlist/sms/segments', { message })).body).toEqual({ count });
});
