/*
 * Sends requests from different addresses with forwarded headers, and checks which caller,
 * protocol and host the backend believes. A hook notes what the request says when its answer
 * leaves.
 */
import { startTestBackend } from '../testing/test-backend';

const settings = { publicHosts: ['shop.example.com'], packagesHost: 'courses.example.com', proxies: ['10.0.0.0/24'] };
const told = { 'x-forwarded-for': '203.0.113.7', 'x-forwarded-proto': 'https' };

// prettier-ignore
it.each<[who: string, remoteAddress: string, headers: Record<string, string>, seen: string]>([
  ['a proxy on this machine', '127.0.0.1', { ...told, host: 'shop.example.com' }, '203.0.113.7 https://shop.example.com'],
  ['a proxy that the settings name', '10.0.0.9', { ...told, host: 'shop.example.com' }, '203.0.113.7 https://shop.example.com'],
  ['a proxy that tells the name apart', '127.0.0.1', { ...told, host: 'localhost:4200', 'x-forwarded-host': 'shop.example.com' }, '203.0.113.7 https://shop.example.com'],
  ['a proxy that passes on what a caller has made up', '127.0.0.1', { host: 'courses.example.com', 'x-forwarded-for': '1.1.1.1, 203.0.113.7', 'x-forwarded-host': 'shop.example.com' }, '203.0.113.7 http://courses.example.com'],
  ['somebody who pretends to be a proxy', '203.0.113.7', { host: 'shop.example.com', 'x-forwarded-for': '1.1.1.1', 'x-forwarded-proto': 'https', 'x-forwarded-host': 'evil.example' }, '203.0.113.7 http://shop.example.com'],
])('knows who calls through %s', async (_, remoteAddress, headers, seen) => {
  const backend = await startTestBackend(settings);
  // On the host of packages all other addresses answer "not found", so the hook looks itself.
  let found = '';
  // `void` makes the hook answer nothing: Fastify would take a returned text as the new body.
  backend.app.addHook('onSend', async ({ ip, protocol, host }) => void (found = `${ip} ${protocol}://${host}`));
  // `remoteAddress` plays the machine at the other end of the connection, on which the trust
  // depends.
  await backend.app.inject({ url: '/health', remoteAddress, headers });
  await backend.stop();
  expect(found).toBe(seen);
});
