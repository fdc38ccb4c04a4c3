/** A way to the backend that stops working in the ways of a store's Wi-Fi, and of a phone that changes networks. */
import { connect, createServer, type AddressInfo, type Socket } from 'node:net';
import { once } from 'node:events';

const reply = (status: string, page: string): string =>
  `HTTP/1.1 ${status}\r\nContent-Type: text/html\r\nContent-Length: ${page.length}\r\nConnection: close\r\n\r\n${page}`;

const NO_SOCKETS = reply('400 Bad Request', '<h1>Bad Request</h1>');

/** What stands in the backend's place. */
const OTHERS = {
  /** While the backend is updated. */
  gateway: reply('502 Bad Gateway', '<h1>Bad Gateway</h1>'),
  /** In a guests' Wi-Fi. */
  login: reply('200 OK', '<h1>Welcome to our Wi-Fi</h1><form><input type="password"></form>'),
};

export interface BadNetwork {
  /** The address at which clients reach the backend by this way. */
  address: string;
  /** From now on nothing gets through, in either direction, and no connection is closed. */
  fallSilent(): void;
  /** From now on no connection comes about, or somebody else answers. */
  refuse(other?: keyof typeof OTHERS): Promise<void>;
  /** From now on new sockets are refused, or never answered, as by proxies that know nothing of them. Requests go through. */
  keepOutSockets(how?: 'refused' | 'unanswered'): void;
  /** New connections work again. Of the old ones, requests are aborted, but sockets never hear from the other side again. */
  comeBack(): Promise<void>;
  close(): void;
}

export async function badNetwork(backendAddress: string): Promise<BadNetwork> {
  const way = new URL(backendAddress);
  const port = Number(way.port);
  const sockets = new Set<Socket>();
  const links = new Set<{ client: Socket; isDead: boolean; isSocket: boolean }>();
  let isSilent = false;
  let answer: string | undefined;
  let noSockets: 'refused' | 'unanswered' | undefined;
  const server = createServer((client) => {
    sockets.add(client);
    client.on('error', () => undefined);
    const instead = answer;
    if (instead) return void client.once('data', () => client.end(instead));
    const link = { client, isDead: isSilent, isSocket: false };
    links.add(link);
    client.once('data', (data) => {
      link.isSocket = data.includes('Upgrade: websocket');
      if (!link.isSocket || !noSockets) return;
      link.isDead = true;
      if (noSockets === 'refused') client.end(NO_SOCKETS);
    });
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
  });
  const listen = (at = 0) => once(server.listen(at), 'listening');
  await listen();
  way.port = String((server.address() as AddressInfo).port);
  const close = (): void => {
    server.close();
    for (const socket of sockets) socket.destroy();
    sockets.clear();
  };
  return {
    address: way.origin,
    fallSilent() {
      isSilent = true;
      for (const link of links) link.isDead = true;
    },
    async refuse(other) {
      close();
      answer = other && OTHERS[other];
      if (answer) await listen(Number(way.port));
    },
    keepOutSockets(how) {
      noSockets = how;
    },
    async comeBack() {
      isSilent = false;
      answer = undefined;
      for (const { client, isDead, isSocket } of links) if (isDead && !isSocket) client.resetAndDestroy();
      if (!server.listening) await listen(Number(way.port));
    },
    close,
  };
}
