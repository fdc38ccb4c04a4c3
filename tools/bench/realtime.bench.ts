/** How quickly messages reach people through the backend, also in channels with many earlier messages. */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { WebSocket, WebSocketServer } from 'ws';
import type { LocalDatabase } from '../../backend/database/database';
import { acl, startTestBackend, type TestBackend } from '../../backend/testing/test-backend';
import type { Compare } from './compare';

const CLIENTS = 1_000;
const CHANNELS = 100;
/**
 * How many messages are appended at the same time while the channels are filled.
 */
const AT_ONCE = 5_000;

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  const names = Array.from({ length: CHANNELS }, (_, at) => `group_${at}`);
  // Both tenants use the same channel names, so the tenant goes into the _id to keep the records
  // apart. The seller belongs to all channels of one tenant, the stranger to all of the other.
  const teams = (tenant: string, member: string) =>
    names.map((channel) => ({ _id: `${tenant}${channel}`, _tenantRef: tenant, channel, usersRef: [member], _acl: acl(['all']) }));
  await backend.fill({ channels: [...teams('garden', 'seller'), ...teams('paper', 'stranger')] });

  const relay = await openRelay();
  const address = await backend.app.listen({ port: 0, host: '127.0.0.1' });
  const { token } = (await backend.call(null, 'POST', '/auth/login', { username: 'seller', password: 'correct horse' })).body;
  const [ours, bare] = [await openClients(`${address.replace('http', 'ws')}/realtime`), await openClients(relay.address)];
  await Promise.all(
    ours.map((client) => {
      // Each client waits for an answer to its token before it joins a channel. The listener is
      // added right after sending, before any answer can be handled.
      client.send(JSON.stringify({ token }));
      return once(client, 'message');
    }),
  );
  for (const client of ours) client.send(JSON.stringify({ join: names[0] }));
  // The relay passes on any text without reading it, so both sides can send the very same message.
  const say = (clients: WebSocket[]) => reachAll(clients, JSON.stringify({ publish: names[0], message: { text: 'Hello' } }));
  // This first message is not counted.
  await say(ours);
  await compare(
    `A kept message that reaches ${CLIENTS} people, against a bare relay`,
    () => say(ours),
    () => say(bare),
    { atMost: 2, rounds: 31 },
  );
  for (const client of [...ours, ...bare]) client.terminate();
  relay.close();

  // 100 messages in each of 100 channels make the ten thousand of the stranger, and 10,000 in each
  // make the million of the seller. They are added only after the first comparison, which
  // therefore runs without them.
  await fill(backend, 'paper', names, 100);
  await fill(backend, 'garden', names, 10_000);
  const history = (who: 'seller' | 'stranger') => () =>
    backend.realtime.history(backend.caller(who), { channels: names, count: 25 });
  await compare(
    'The latest 25 of 100 channels with a million messages, against ten thousand',
    history('seller'),
    history('stranger'),
    {
      atMost: 1.5,
    },
  );
  await backend.stop();
}

async function openRelay() {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' });
  server.on('connection', (socket) => {
    socket.on('message', (text) => {
      // The sender gets its own message back too, which reachAll relies on, as it waits for the
      // first client as well.
      for (const client of server.clients) client.send(text.toString());
    });
  });
  // With port 0 the system picks the port, so the address can be read only once the server
  // listens.
  await once(server, 'listening');
  return { address: `ws://127.0.0.1:${(server.address() as AddressInfo).port}`, close: () => server.close() };
}

async function openClients(address: string): Promise<WebSocket[]> {
  const clients = Array.from({ length: CLIENTS }, () => new WebSocket(address));
  // once rejects if a socket reports an error first, so a failed connection ends the bench instead
  // of leaving it waiting.
  await Promise.all(clients.map((client) => once(client, 'open')));
  return clients;
}

/** Milliseconds from the message of the first client until the last one has received it. */
async function reachAll(clients: WebSocket[], text: string): Promise<number> {
  // All clients listen before the first one sends, or a quick delivery could be missed.
  const heard = clients.map(
    (client) =>
      new Promise<void>((done) => {
        const listen = (data: Buffer) => {
          // Other messages are passed over, and the client goes on listening.
          if (!data.toString().includes('Hello')) return;
          // Without this, every round would leave another listener on each of the clients.
          client.off('message', listen);
          done();
        };
        client.on('message', listen);
      }),
  );
  const start = performance.now();
  clients[0]?.send(text);
  await Promise.all(heard);
  return performance.now() - start;
}

async function fill({ database }: TestBackend, tenantId: string, names: string[], count: number): Promise<void> {
  const { messages } = database as LocalDatabase;
  const message = { text: 'See you at nine, and bring the new labels along', type: 'text' };
  const all = names.flatMap((name) => Array.from({ length: count }, () => name));
  // Appends in parts, so that a million messages take 200 steps with at most 5,000 pending at
  // once. slice simply makes the last part shorter if the count does not divide evenly.
  for (let start = 0; start < all.length; start += AT_ONCE) {
    const part = all.slice(start, start + AT_ONCE);
    await Promise.all(part.map((name) => messages.append(tenantId, name, { message, timetoken: messages.nextToken() })));
  }
}
