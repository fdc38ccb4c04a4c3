/** Who is in which channel. Messages go to its clients; clients that ask for it also hear which people come and go. */
import { MAIN_CHANNEL, onlineChannel, type PresenceEvent, type PresenceState, type RealtimePresence } from '@contract/realtime';
import type { Caller } from '../backend';
import { withHost } from '../media/addresses';

/** After a lost connection somebody may come back within this time, without anybody noticing. */
const LOST_MS = 10_000;
/** Whoever opens the client anew within this time has not been away for those who follow him. */
const SUM_UP_EVERY_MS = 2_000;
/** So many clients are reached in one go. Others are answered before the next ones. */
const AT_ONCE = 100;

export interface Client {
  readonly caller: Caller;
  /** The address under which the client reached the backend. */
  readonly host: string;
  /** The rooms in which the client is, by channel. */
  readonly rooms: Map<string, Room>;
  send(text: string): void;
}

/** A client in a room. */
interface Stay {
  wantsPresence: boolean;
  state: PresenceState;
}

type FindRoom = (channel: string) => Room | undefined;

interface Person {
  /** Also holds the last client after its connection was `lost`. */
  clients: Map<Client, Stay>;
  lost?: NodeJS.Timeout | undefined;
}

export class Rooms {
  private readonly rooms = new Map<string, Room>();

  enter(client: Client, channel: string, wantsPresence = false): void {
    const { tenantId } = client.caller;
    const room = this.find(tenantId, channel) ?? this.open(tenantId, channel);
    client.rooms.set(channel, room);
    room.enter(client, wantsPresence);
  }

  private open(tenantId: string, channel: string): Room {
    const key = `${tenantId}\n${channel}`;
    const onEmpty = () => this.rooms.delete(key);
    const find = (name: string) => this.find(tenantId, name);
    let room: Room;
    if (channel === MAIN_CHANNEL) room = new MainRoom(channel, onEmpty, find);
    else if (channel.startsWith(ONLINE)) room = new Followers(channel, onEmpty, find);
    else room = new Room(channel, onEmpty, find);
    this.rooms.set(key, room);
    return room;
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
  /** Messages that are still to be sent, in their order, each with the clients that get it. */
  private readonly waiting: (() => void)[] = [];

  constructor(
    protected readonly channel: string,
    private readonly onEmpty: () => void,
    protected readonly find: FindRoom,
  ) {}

  /** Lets a client in. One that asks for presence, even a second time, gets the list of who is there. */
  enter(client: Client, wantsPresence: boolean): void {
    const { userId } = client.caller;
    const former = this.clients.get(client);
    const stay = former ?? { wantsPresence, state: {} };
    stay.wantsPresence ||= wantsPresence;
    if (wantsPresence) client.send(this.textOf({ people: this.present() }));
    if (former) return;
    this.clients.set(client, stay);
    const person = this.people.get(userId);
    if (!person) {
      this.people.set(userId, { clients: new Map([[client, stay]]) });
      this.onNews({ uuid: userId, action: 'join' });
      return;
    }
    const isBack = person.lost !== undefined && Object.keys(stateOf(person)).length > 0;
    if (person.lost) person.clients.clear();
    clearTimeout(person.lost);
    person.lost = undefined;
    person.clients.set(client, stay);
    // The state that was told through the lost connection no longer holds: the new connection tells it again.
    if (isBack) this.onNews({ uuid: userId, action: 'state-change', state: {} });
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
      if (Object.keys(stay.state).length) this.onNews({ uuid: userId, action: 'state-change', state: stateOf(person) });
    }
  }

  setState(client: Client, state: PresenceState): void {
    const { userId } = client.caller;
    const [person, stay] = [this.people.get(userId), this.clients.get(client)];
    if (!person || !stay) return;
    stay.state = state;
    // The latest state comes last, and replaces the ones before.
    person.clients.delete(client);
    person.clients.set(client, stay);
    this.onNews({ uuid: userId, action: 'state-change', state: stateOf(person) });
  }

  /** The states that the same person's other clients have sent. */
  statesBeside(client: Client): PresenceState[] {
    const { clients = new Map<Client, Stay>() } = this.people.get(client.caller.userId) ?? {};
    return [...clients].filter(([each]) => each !== client).map(([, { state }]) => state);
  }

  has(userId: string): boolean {
    return this.people.has(userId);
  }

  present(): Record<string, PresenceState> {
    return Object.fromEntries([...this.people].map(([id, person]) => [id, stateOf(person)]));
  }

  /** Sends a text to these clients, with the address of files under which each of them reaches the backend. */
  send(text: string, clients: Iterable<Client> = this.clients.keys()): void {
    const texts = new Map<string, string>();
    const sendTo = (client: Client): void => {
      const own = texts.get(client.host) ?? withHost(text, client.host);
      texts.set(client.host, own);
      client.send(own);
    };
    const all = [...clients];
    const isBusy = this.waiting.length > 0;
    for (let at = 0; at < all.length; at += AT_ONCE) this.waiting.push(() => all.slice(at, at + AT_ONCE).forEach(sendTo));
    if (!isBusy) this.sayNext();
  }

  private sayNext(): void {
    try {
      this.waiting[0]?.();
    } finally {
      this.waiting.shift();
      if (this.waiting.length) setImmediate(() => this.sayNext());
    }
  }

  stop(): void {
    for (const { lost } of this.people.values()) clearTimeout(lost);
  }

  private forget(uuid: string, action: 'leave' | 'timeout'): void {
    this.people.delete(uuid);
    this.onNews({ uuid, action });
    if (this.people.size) return;
    this.stop();
    this.onEmpty();
  }

  tell(presence: PresenceEvent): void {
    this.send(
      this.textOf({ presence }),
      [...this.clients].flatMap(([client, { wantsPresence }]) => (wantsPresence ? client : [])),
    );
  }

  /** Somebody has come, gone or changed. */
  protected onNews(event: PresenceEvent): void {
    this.tell(event);
  }

  private textOf(news: { people: Record<string, PresenceState> } | { presence: PresenceEvent }): string {
    return JSON.stringify({ channel: this.channel, ...news } satisfies RealtimePresence);
  }
}

const ONLINE = onlineChannel('');

/** Everybody who is online. When thousands sign in at nine, nobody hears of them all: each is told to those who follow him. */
class MainRoom extends Room {
  private readonly changed = new Set<string>();
  private summary?: NodeJS.Timeout | undefined;

  override enter(client: Client): void {
    super.enter(client, false);
  }

  override stop(): void {
    super.stop();
    clearTimeout(this.summary);
  }

  protected override onNews({ uuid, action }: PresenceEvent): void {
    if (action === 'state-change') return;
    this.changed.add(uuid);
    this.summary ??= setTimeout(() => this.sumUp(), SUM_UP_EVERY_MS);
  }

  private sumUp(): void {
    this.summary = undefined;
    for (const uuid of this.changed) {
      this.find(onlineChannel(uuid))?.tell({ uuid, action: this.has(uuid) ? 'join' : 'leave' });
    }
    this.changed.clear();
  }
}

/** Those who follow whether one person is online. They hear of him, and not of each other. */
class Followers extends Room {
  private readonly followed = this.channel.slice(ONLINE.length);

  override present(): Record<string, PresenceState> {
    return this.find(MAIN_CHANNEL)?.has(this.followed) ? { [this.followed]: {} } : {};
  }

  protected override onNews(): void {}
}

/** A user may be connected with several clients, each of which reports a part of his state. */
const stateOf = ({ clients }: Person): PresenceState => Object.assign({}, ...[...clients.values()].map(({ state }) => state));
