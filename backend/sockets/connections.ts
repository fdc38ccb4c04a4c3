/** Connections to clients, by sockets or by polling. They bound how much may wait for clients that read nothing. */
import type { WebSocket } from '@fastify/websocket';
import type { Usage } from '../work/usage';

/** A socket, or polling. */
export interface Connection {
  send(text: string): void;
  /** How many letters the client has not taken yet. */
  waiting(): number;
  /** Asks for a sign of life. */
  ping(): void;
  close(code: number, reason?: string): void;
  terminate(): void;
  /** Reads nothing more from the client for a while. Those who poll wait by themselves. */
  pause?(): void;
  resume?(): void;
}

/**
 * The most letters that wait in all connections of one login, or in those of all in one network who have scanned a code. A client that reads
 * too slowly connects again, and reads everything anew.
 */
const MOST_UNREAD = 10_000_000;
/** Beyond so many, the oldest one closes: of all in one network who have scanned a code, and of a login, which all kiosks of a chain may share. */
const [MOST_OF_GUESTS, MOST_OF_LOGIN] = [500, 5_000];

export class Connections {
  private readonly open = new Map<Usage, Set<Connection>>();

  /** Answers how texts are sent there. */
  add(connection: Connection, usage: Usage): (text: string) => void {
    const own = this.open.get(usage) ?? new Set();
    const [oldest] = own;
    if (oldest && own.size === (usage.isOfStranger ? MOST_OF_GUESTS : MOST_OF_LOGIN)) {
      own.delete(oldest);
      oldest.terminate();
    }
    this.open.set(usage, own.add(connection));
    const isTooMuch = (): boolean => [...own].reduce((sum, each) => sum + each.waiting(), 0) > MOST_UNREAD;
    return (text) => {
      // If all together have too much, at least one has more than the average. Only for that one the sum is worked out.
      if (connection.waiting() > MOST_UNREAD / own.size && isTooMuch()) connection.terminate();
      else connection.send(text);
    };
  }

  remove(connection: Connection, usage: Usage): void {
    const own = this.open.get(usage);
    own?.delete(connection);
    if (!own?.size) this.open.delete(usage);
  }
}

export const bySocket = (socket: WebSocket): Connection => ({
  send: (text) => socket.send(text),
  waiting: () => socket.bufferedAmount,
  ping: () => socket.ping(),
  close: (code, reason) => socket.close(code, reason),
  terminate: () => socket.terminate(),
  pause: () => socket.pause(),
  resume: () => socket.resume(),
});
