/** Who is in which channel: messages reach its clients, and those who want to know hear which people come and go. */
import { MAIN_CHANNEL, type PresenceEvent, type PresenceState, type RealtimePresence } from '@contract/realtime';
import type { Caller } from '../backend';
import { withHost } from '../media/addresses';

/** Whose connection was lost may be back before anybody notices. */
const LOST_MS = 10_000;
/** A thousand people who sign in at nine are not a million events. */
const SUM_UP_EVERY_MS = 2_000;

export interface Client {
  readonly caller: Caller;
  /** Under which address it reached the backend. */
  readonly host: string;
  /** The rooms that it is in, by channel. */
  readonly rooms: Map<string, Room>;
  send(text: string): void;
}

interface Person {
  state: PresenceState;
  clients: number;
  lost?: NodeJS.Timeout;
}

export class Rooms {
  private readonly rooms = new Map<string, Room>();

  enter(client: Client, channel: string, wantsPresence = false): void {
    const key = `${client.caller.tenantId}\n${channel}`;
    const room = this.rooms.get(key) ?? new Room(channel, () => this.rooms.delete(key));
    this.rooms.set(key, room);
    client.rooms.set(channel, room);
    room.enter(client, wantsPresence);
  }

  find(tenantId: string, channel: string): Room | undefined {
    return this.rooms.get(`${tenantId}\n${channel}`);
  }

  stop(): void {
    for (const room of this.rooms.values()) room.stop();
  }
}

export class Room {
  /** Each with whether it wants to hear of people. */
  readonly clients = new Map<Client, boolean>();
  private readonly people = new Map<string, Person>();
  /** On the main channel: who came (true) or went since the last summary. */
  private readonly news = new Map<string, boolean>();
  private summary?: NodeJS.Timeout;

  constructor(
    private readonly channel: string,
    private readonly onEmpty: () => void,
  ) {}

  enter(client: Client, wantsPresence: boolean): void {
    const former = this.clients.get(client);
    this.clients.set(client, former || wantsPresence);
    const { userId } = client.caller;
    if (wantsPresence && !former && this.channel !== MAIN_CHANNEL) {
      for (const [uuid, { state }] of this.people) {
        if (uuid !== userId) client.send(this.textOf({ uuid, action: 'join', state, wasThere: true }));
      }
    }
    if (former !== undefined) return;
    const person = this.people.get(userId);
    if (person) {
      clearTimeout(person.lost);
      person.clients++;
      return;
    }
    this.people.set(userId, { state: {}, clients: 1 });
    this.tell({ uuid: userId, action: 'join' });
  }

  /** `isLost`: nobody has said goodbye. */
  leave(client: Client, isLost = false): void {
    if (!this.clients.delete(client)) return;
    client.rooms.delete(this.channel);
    const { userId } = client.caller;
    const person = this.people.get(userId);
    if (person && --person.clients === 0) {
      if (isLost) person.lost = setTimeout(() => this.forget(userId, 'timeout'), LOST_MS);
      else this.forget(userId, 'leave');
    }
  }

  setState({ caller: { userId } }: Client, state: PresenceState): void {
    const person = this.people.get(userId);
    if (!person) return;
    person.state = state;
    this.tell({ uuid: userId, action: 'state-change', state });
  }

  present(): Record<string, PresenceState> {
    return Object.fromEntries([...this.people].map(([id, { state }]) => [id, state]));
  }

  /** The text is the same for all who use the same address. */
  send(text: string, clients: Iterable<Client> = this.clients.keys()): void {
    const texts = new Map<string, string>();
    for (const client of clients) {
      const own = texts.get(client.host) ?? withHost(text, client.host);
      texts.set(client.host, own);
      client.send(own);
    }
  }

  stop(): void {
    clearTimeout(this.summary);
    for (const { lost } of this.people.values()) clearTimeout(lost);
  }

  private forget(uuid: string, action: 'leave' | 'timeout'): void {
    this.people.delete(uuid);
    this.tell({ uuid, action });
    if (this.people.size) return;
    this.stop();
    this.onEmpty();
  }

  private tell(event: PresenceEvent & { uuid: string }): void {
    if (this.channel !== MAIN_CHANNEL) {
      this.tellNow(event);
    } else if (event.action !== 'state-change') {
      const hasCome = event.action === 'join';
      // Who came and went in between was never away, or never there.
      if (this.news.get(event.uuid) === !hasCome) this.news.delete(event.uuid);
      else this.news.set(event.uuid, hasCome);
      this.summary ??= setTimeout(() => this.sumUp(), SUM_UP_EVERY_MS);
    }
  }

  private sumUp(): void {
    this.summary = undefined;
    const ids = (hasCome: boolean) => [...this.news].flatMap(([id, came]) => (came === hasCome ? id : []));
    if (this.news.size) this.tellNow({ action: 'interval', join: ids(true), leave: ids(false) });
    this.news.clear();
  }

  private tellNow(event: PresenceEvent): void {
    this.send(
      this.textOf(event),
      [...this.clients].flatMap(([client, wantsPresence]) => (wantsPresence ? client : [])),
    );
  }

  private textOf(presence: PresenceEvent): string {
    return JSON.stringify({ channel: this.channel, presence } satisfies RealtimePresence);
  }
}
