/*
 * Sends sixty bodies at once through `Arrivals` and checks that each is counted in full, though
 * its listener keeps pausing.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Arrivals } from './arrivals';

it('What arrives is read to its end, also where somebody stops listening for no time at all', async () => {
  const server = createServer((request, reply) => {
    let length = 0;
    request.on('data', (part: Buffer) => {
      length += part.length;
      request.pause();
      // Resumed before any other event, so the pause may fall into a running turn. The rest must
      // still be read afterwards.
      queueMicrotask(() => request.resume());
    });
    request.on('end', () => reply.end(String(length)));
  });
  server.on('connection', (socket) => new Arrivals(socket, () => undefined));
  await once(server.listen(0), 'listening');
  const address = `http://localhost:${(server.address() as AddressInfo).port}`;
  // From 5,000 to 300,000 bytes, so bodies need many pieces.
  const lengths = Array.from({ length: 60 }, (_, at) => 5_000 * (at + 1));
  const send = async (length: number) => (await fetch(address, { method: 'POST', body: 'x'.repeat(length) })).text();
  expect(await Promise.all(lengths.map(send))).toEqual(lengths.map(String));
  server.closeAllConnections();
  server.close();
});
