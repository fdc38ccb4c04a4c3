/** A way to the backend that can stop working without any error, as a phone's does when it changes networks. */
import { connect, createServer, type AddressInfo, type Socket } from 'node:net';
import { once } from 'node:events';

export interface SilentNetwork {
  /** The address at which clients reach the backend by this way. */
  address: string;
  /** From now on nothing gets through, in either direction, and no connection is closed. */
  fallSilent(): void;
  /** New connections work again. Of the old ones, requests are aborted, but sockets never hear from the other side again. */
  comeBack(): void;
  close(): void;
}

export async function silentNetwork(backendAddress: string): Promise<SilentNetwork> {
  const way = new URL(backendAddress);
  const port = Number(way.port);
  const sockets = new Set<Socket>();
  const links = new Set<{ client: Socket; isDead: boolean; isSocket: boolean }>();
  let isSilent = false;
  const server = createServer((client) => {
    const link = { client, isDead: isSilent, isSocket: false };
    links.add(link);
    client.once('data', (data) => (link.isSocket = data.includes('Upgrade: websocket')));
    client.on('close', () => links.delete(link));
    const backend = connect(port, 'localhost');
    for (const [from, to] of [
      [client, backend],
      [backend, client],
    ] as const) {
      sockets.add(from);
      from.on('data', (data) => link.isDead || to.write(data));
      from.on('close', () => link.isDead || to.destroy());
      from.on('error', () => undefined);
    }
  }).listen(0);
  await once(server, 'listening');
  way.port = String((server.address() as AddressInfo).port);
  return {
    address: way.origin,
    fallSilent() {
      isSilent = true;
      for (const link of links) link.isDead = true;
    },
    comeBack() {
      isSilent = false;
      for (const { client, isDead, isSocket } of links) if (isDead && !isSocket) client.resetAndDestroy();
    },
    close() {
      server.close();
      for (const socket of sockets) socket.destroy();
    },
  };
}
