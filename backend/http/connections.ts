/** The ways by which clients are reached, and how much may wait there: whoever reads nothing must not fill the memory. */
import type { WebSocket } from '@fastify/websocket';
import type { Caller } from '../backend';
import type { Share } from '../work/shares';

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
 * The most connections of one person, or of all in one network who have scanned a code, and the most letters that wait in each. A client that has
 * missed more connects again, and reads everything anew.
 */
const OF_PEOPLE = { connections: 50, letters: 1_000_000 };
const OF_LINKS = { connections: 500, letters: 200_000 };

export class Connections {
  /** The oldest of each stands first. */
  private readonly open = new Map<Share, Set<Connection>>();

  /** Lets a connection in, and closes the oldest of the same people when they have too many. Answers how texts are sent there. */
  add(connection: Connection, share: Share, { link }: Caller): (text: string) => void {
    const most = link ? OF_LINKS : OF_PEOPLE;
    const own = this.open.get(share) ?? new Set();
    this.open.set(share, own.add(connection));
    if (own.size > most.connections) [...own][0]?.terminate();
    return (text) => {
      // One text may be longer, such as the list of all who are there.
      if (connection.waiting() > most.letters) connection.terminate();
      else connection.send(text);
    };
  }

  remove(connection: Connection, share: Share): void {
    const own = this.open.get(share);
    own?.delete(connection);
    if (!own?.size) this.open.delete(share);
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
