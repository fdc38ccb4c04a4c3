/** Who is in which channel. Messages go to its clients; clients that ask for it also hear which people come and go. */
import { MAIN_CHANNEL, type PresenceEvent, type PresenceState, type RealtimePresence } from '@contract/realtime';
import type { Caller } from '../backend';
import { withHost } from '../media/addresses';

/** After a lost connection somebody may come back within this time, without anybody noticing. */
const LOST_MS = 10_000;
/** On the main channel, comings and goings are told together: when a thousand people sign in at nine, that would be a million messages. */
const SUM_UP_EVERY_MS = 2_000;

export interface Client {
  readonly caller: Caller;
  /** The address under which the client reached the backend. */
  readonly host: string;
  /** The rooms in which the client is, by channel. */
  readonly rooms: Map<string, Room>;
  send(text: string): void;
}

/** A client's stay in a room. */
interface Stay {
  wantsPresence: boolean;
  state: PresenceState;
}

interface Person {
  /** Also holds the last client after its connection was `lost`. */
  clients: Map<Client, Stay>;
  lost?: NodeJS.Timeout | undefined;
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
  readonly clients = new Map<Client, Stay>();
  private readonly people = new Map<string, Person>();
  /** On the main channel: who has come (true) or gone since the last summary. */
  private readonly news = new Map<string, boolean>();
  private summary?: NodeJS.Timeout;

  constructor(
    private readonly channel: string,
    private readonly onEmpty: () => void,
  ) {}

  /** Lets a client in. One that asks for presence, even a second time, gets the list of who is there. */
  enter(client: Client, wantsPresence: boolean): void {
    const { userId } = client.caller;
    const former = this.clients.get(client);
    const stay = former ?? { wantsPresence, state: {} };
    stay.wantsPresence ||= wantsPresence;
    if (wantsPresence && this.channel !== MAIN_CHANNEL) client.send(this.textOf({ people: this.present() }));
    if (former) return;
    this.clients.set(client, stay);
    const person = this.people.get(userId);
    if (!person) {
      this.people.set(userId, { clients: new Map([[client, stay]]) });
      this.tell({ uuid: userId, action: 'join' });
      return;
    }
    const isBack = person.lost !== undefined && Object.keys(stateOf(person)).length > 0;
    if (person.lost) person.clients.clear();
    clearTimeout(person.lost);
    person.lost = undefined;
    person.clients.set(client, stay);
    // The state that was told through the lost connection no longer holds: the new connection tells it again.
    if (isBack) this.tell({ uuid: userId, action: 'state-change', state: {} });
  }

  /** `lost`: the client left without a goodbye. The others are told only when the person is not back soon. */
  leave(client: Client, lost?: 'leave' | 'timeout'): void {
    const stay = this.clients.get(client);
    if (!stay) return;
    this.clients.delete(client);
    client.rooms.delete(this.channel);
    const { userId } = client.caller;
    const person = this.people.get(userId);
    if (person?.clients.size === 1) {
      if (lost) person.lost = setTimeout(() => this.forget(userId, lost), LOST_MS);
      else this.forget(userId, 'leave');
    } else if (person) {
      person.clients.delete(client);
      if (Object.keys(stay.state).length) this.tell({ uuid: userId, action: 'state-change', state: stateOf(person) });
    }
  }

  setState(client: Client, state: PresenceState): void {
    const { userId } = client.caller;
    const [person, stay] = [this.people.get(userId), this.clients.get(client)];
    if (!person || !stay) return;
    stay.state = state;
    // The state that was told last stands last, and holds.
    person.clients.delete(client);
    person.clients.set(client, stay);
    this.tell({ uuid: userId, action: 'state-change', state: stateOf(person) });
  }

  present(): Record<string, PresenceState> {
    return Object.fromEntries([...this.people].map(([id, person]) => [id, stateOf(person)]));
  }

  /** Sends a text to these clients, with the address of files under which each of them reaches the backend. */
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
      // Somebody who has left and come back since the last summary, or come and left, is not mentioned in the next one.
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

  private tellNow(presence: PresenceEvent): void {
    this.send(
      this.textOf({ presence }),
      [...this.clients].flatMap(([client, { wantsPresence }]) => (wantsPresence ? client : [])),
    );
  }

  private textOf(news: { people: Record<string, PresenceState> } | { presence: PresenceEvent }): string {
    return JSON.stringify({ channel: this.channel, ...news } satisfies RealtimePresence);
  }
}

/** A user may be connected with several clients, each of which reports a part of his state. */
const stateOf = ({ clients }: Person): PresenceState => Object.assign({}, ...[...clients.values()].map(({ state }) => state));
