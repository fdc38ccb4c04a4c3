import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fetchOutside, isInside } from './remote-file';

it('fetches nothing from this house, by whatever name', async () => {
  const server = createServer((_, answer) => answer.end('secret')).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const addresses = ['127.0.0.1', 'localhost', '[::1]', '[::ffff:127.0.0.1]', '2130706433', '0.0.0.0'].map(
    (host) => `http://${host}:${port}/`,
  );
  for (const address of [...addresses, 'file:///etc/passwd', 'no address']) {
    await expect(fetchOutside(address), address).rejects.toMatchObject({ status: 400 });
  }
  server.close();
  const inside = ['10.1.2.3', '172.20.0.1', '192.168.1.1', '169.254.169.254', 'fd00::1', 'fe80::1', '::ffff:10.0.0.1'];
  const outside = ['93.184.216.34', '172.32.0.1', '2606:2800:220:1::1'];
  expect([...inside.map(isInside), ...outside.map(isInside)]).toEqual([...inside.map(() => true), ...outside.map(() => false)]);
});
