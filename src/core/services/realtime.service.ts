/** The one connection by which the server and other people reach this client at once. Features use it by channels. */
import { Injectable, inject } from '@angular/core';
import type {
  PresenceEvent,
  PresenceState,
  RealtimeMessage,
  RealtimePresence,
  RealtimeReady,
  RealtimeReceipt,
  RealtimeRequest,
} from '@contract/realtime';
import { serviceRoutes } from '@contract/routes';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import { Observable, Subject, auditTime, defer, map, skip } from 'rxjs';
import { ConfigService } from './config.service';
import { LiveSocket } from './live-socket';
import { LogService } from './log.service';
import { NetworkService } from './network.service';

/** The server closes with it when the session has ended. */
const SESSION_ENDED = 4401;
const FIRST_PAUSE = 1_000;
const LONGEST_PAUSE = 30_000;
/** How long a connection may take to open; longer each time that it does not. */
const OPENING_MS = 10_000;
/** What is published waits until the server has it; of more than this the oldest is dropped. */
const MOST_WAITING = 500;
/** How long the server may take to tell what became of a message. */
const ANSWER_MS = 10_000;

/** Nobody knows what became of a message: it may be sent again. */
export class ConnectionLost extends Error {
  override readonly name = 'ConnectionLost';
}

/** A channel for as long as somebody here listens to it. */
interface Channel {
  messages: Subject<RealtimeMessage>;
  presence: Subject<PresenceEvent>;
  /** Who is there, once somebody here has asked. */
  people?: Map<string, PresenceState>;
  /** What the others see of this user. */
  state?: PresenceState;
}

type Receive = (answer: Partial<RealtimeReceipt>) => void;
type Answer = Partial<RealtimeMessage & RealtimeReady & RealtimeReceipt & { pong: true }> & Partial<RealtimePresence>;

@Injectable({ providedIn: 'root' })
export class RealtimeService {
  /** All channels are joined, for the first time or anew. What came before has to be read. */
  readonly connected$ = new Subject<void>();
  /** The same, without the connection with which whoever listens began: what he has read is out of date. */
  readonly missed$ = defer(() => this.connected$.pipe(skip(this.isConnected() ? 0 : 1)));

  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly log = inject(LogService);
  private readonly channels = new Map<string, Channel>();
  /** Published, but not yet confirmed, by the reference of each. */
  private readonly waiting = new Map<string, RealtimeRequest>();
  private readonly awaited = new Map<string, Receive>();
  private readonly refs = generateUniqueId();
  private lastRef = 0;
  private socket?: LiveSocket;
  private token = '';
  private state: 'closed' | 'joining' | 'open' = 'closed';
  private failures = 0;
  /** How far the server's clock is ahead. */
  private ahead = 0;
  private pause?: ReturnType<typeof setTimeout>;

  constructor() {
    this.network.connectionChange$.subscribe((isOffline) => (isOffline ? this.disconnect() : this.wakeUp()));
    // A device that slept may have lost the connection without a word.
    document.addEventListener('visibilitychange', () => !document.hidden && this.wakeUp());
    let user = this.session.decodeToken(this.session.token)._id;
    this.session.tokenUpdated$.subscribe((token) => {
      const before = user;
      user = this.session.decodeToken(token)._id;
      if (user !== before) {
        this.waiting.clear();
        this.disconnect();
      }
      this.connect();
    });
  }

  /** The messages of a channel, for as long as somebody listens, through lost connections too. */
  join(channel: string): Observable<unknown> {
    return this.listen(channel).pipe(map(({ message }) => message));
  }

  /** The same with the time of each. */
  listen(channel: string): Observable<RealtimeMessage> {
    return new Observable((subscriber) => {
      const joined = this.enter(channel);
      const subscription = joined.messages.subscribe(subscriber);
      return () => {
        subscription.unsubscribe();
        this.leaveUnheard(channel);
      };
    });
  }

  /** Who comes to a channel, goes and types; first of all those who are there, for each who listens. */
  presence(channel: string): Observable<PresenceEvent> {
    return new Observable((subscriber) => {
      const joined = this.enter(channel, true);
      for (const [uuid, state] of joined.people ?? []) subscriber.next({ uuid, action: 'join', state, wasThere: true });
      const subscription = joined.presence.subscribe(subscriber);
      return () => {
        subscription.unsubscribe();
        this.leaveUnheard(channel);
      };
    });
  }

  /** Everybody who is in a channel, with what they tell, after each change. */
  people(channel: string): Observable<ReadonlyMap<string, PresenceState>> {
    return this.presence(channel).pipe(
      auditTime(0),
      map(() => new Map(this.channels.get(channel)?.people)),
    );
  }

  /** What the others in a channel that is joined see of this user. */
  setState(channel: string, state: PresenceState): void {
    const joined = this.channels.get(channel);
    if (!joined) return;
    joined.state = state;
    this.send({ state: channel, value: state });
  }

  /** To one channel or to several. Goes out once, without a connection as soon as there is one. */
  publish(channel: string | string[], message: unknown): void {
    const ref = this.newRef();
    const request = { publish: channel, message, ref };
    this.waiting.set(ref, request);
    const [oldest] = this.waiting.keys();
    if (this.waiting.size > MOST_WAITING && oldest) this.waiting.delete(oldest);
    this.send(request);
    this.connect();
  }

  /**
   * Resolves with the sending time when the server has the message, and fails at once without a connection, as
   * `ConnectionLost`. Whoever sends it again keeps its `options.queueId`, by which the server knows it.
   */
  deliver(channel: string, message: unknown): Promise<string> {
    return new Promise((resolve, reject) => {
      const ref = this.newRef();
      const timer = setTimeout(() => this.awaited.get(ref)?.({}), ANSWER_MS);
      this.awaited.set(ref, ({ timetoken, error }) => {
        clearTimeout(timer);
        this.awaited.delete(ref);
        if (timetoken) resolve(timetoken);
        else reject(error ? new Error(error.message) : new ConnectionLost('There is no connection'));
      });
      if (this.state !== 'closed') {
        this.send({ publish: channel, message, ref });
      } else {
        this.connect();
        this.awaited.get(ref)?.({});
      }
    });
  }

  /** Joins all channels anew. */
  reconnect(): void {
    this.disconnect();
    this.connect();
  }

  isConnected(): boolean {
    return this.state === 'open';
  }

  /** The server's time, by which messages are sorted. */
  now(): number {
    return Date.now() + this.ahead;
  }

  private readonly newRef = (): string => `${this.refs} ${++this.lastRef}`;

  private enter(name: string, wantsPresence = false): Channel {
    const known = this.channels.get(name);
    const channel = known ?? { messages: new Subject(), presence: new Subject() };
    const isNews = !known || (wantsPresence && !channel.people);
    if (wantsPresence) channel.people ??= new Map();
    this.channels.set(name, channel);
    if (isNews) this.send(joinRequest(name, channel));
    this.connect();
    return channel;
  }

  private leaveUnheard(name: string): void {
    const { messages, presence } = this.channels.get(name) ?? {};
    if (messages?.observed || presence?.observed) return;
    this.channels.delete(name);
    this.send({ leave: name });
    this.disconnectUnneeded();
  }

  private send(request: RealtimeRequest): void {
    if (this.state !== 'closed') this.socket?.send(request);
  }

  private isNeeded(): boolean {
    return this.channels.size + this.waiting.size + this.awaited.size > 0;
  }

  private connect(): void {
    if (this.socket || !this.isNeeded() || !this.session.token || this.network.isOffline()) return;
    clearTimeout(this.pause);
    this.token = this.session.token;
    const address = new URL(serviceRoutes.realtime.path, this.config.serverUrl);
    address.protocol = address.protocol.replace('http', 'ws');
    address.searchParams.set('token', this.token);
    this.socket = new LiveSocket(address, Math.min(LONGEST_PAUSE, OPENING_MS * 2 ** this.failures), {
      onMessage: (text) => this.onMessage(JSON.parse(text) as Answer),
      onEnd: (code) => this.onEnd(code),
    });
  }

  private wakeUp(): void {
    this.socket?.check();
    this.connect();
  }

  private disconnectUnneeded(): void {
    if (!this.isNeeded()) this.disconnect();
  }

  private disconnect(): void {
    clearTimeout(this.pause);
    this.socket?.close();
    this.giveUp();
  }

  private onMessage(answer: Answer): void {
    const { channel, ready, pong, ref, error } = answer;
    if (ready) {
      this.onReady(answer.time);
    } else if (pong && this.state === 'joining') {
      this.state = 'open';
      this.connected$.next();
    } else if (ref) {
      const receive = this.awaited.get(ref);
      if (error && !receive) this.log.error('The realtime connection refuses a message.', error);
      this.waiting.delete(ref);
      receive?.(answer);
      this.disconnectUnneeded();
    } else if (error) {
      this.log.error('The realtime connection refuses a request.', error);
    } else if (channel) {
      const joined = this.channels.get(channel);
      if (answer.people) this.onPeople(joined, answer.people);
      else if (answer.presence) this.onPresence(joined, answer.presence);
      else joined?.messages.next(answer as RealtimeMessage);
    }
  }

  private onReady(time = Date.now()): void {
    this.ahead = time - Date.now();
    this.failures = 0;
    this.state = 'joining';
    for (const [name, channel] of this.channels) {
      this.send(joinRequest(name, channel));
      if (channel.state) this.send({ state: name, value: channel.state });
    }
    for (const request of this.waiting.values()) this.send(request);
    // The server takes one after the other: with its answer all channels are joined.
    this.send({ ping: true });
  }

  /** Tells the difference to what was known before the connection was lost. */
  private onPeople(channel: Channel | undefined, now: Record<string, PresenceState>): void {
    const before = channel?.people;
    if (!before) return;
    for (const uuid of [...before.keys()]) if (!now[uuid]) this.onPresence(channel, { uuid, action: 'leave' });
    for (const [uuid, state] of Object.entries(now)) {
      const known = before.get(uuid);
      if (!known) this.onPresence(channel, { uuid, action: 'join', state, wasThere: true });
      else if (JSON.stringify(known) !== JSON.stringify(state)) this.onPresence(channel, { uuid, action: 'state-change', state });
    }
  }

  private onPresence(channel: Channel | undefined, event: PresenceEvent): void {
    if ('uuid' in event) {
      if (event.action === 'join' || event.action === 'state-change') channel?.people?.set(event.uuid, event.state ?? {});
      else channel?.people?.delete(event.uuid);
    }
    channel?.presence.next(event);
  }

  /** Nobody will tell any more what became of what was to be delivered. */
  private giveUp(): void {
    this.socket = undefined;
    this.state = 'closed';
    for (const receive of [...this.awaited.values()]) receive({});
  }

  /** Comes back by itself, each time after a longer pause. An ended session has to be renewed first. */
  private onEnd(code: number): void {
    this.giveUp();
    if (code === SESSION_ENDED && this.token === this.session.token) return;
    const pause = Math.min(LONGEST_PAUSE, FIRST_PAUSE * 2 ** this.failures++);
    // Not all clients at the same moment after the server was away.
    this.pause = setTimeout(() => this.connect(), pause * (0.5 + Math.random() / 2));
  }
}

const joinRequest = (join: string, { people }: Channel): RealtimeRequest => ({ join, ...(people && { presence: true }) });
