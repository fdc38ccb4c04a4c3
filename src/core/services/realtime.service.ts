/** The one connection by which the server and other people reach this client at once. Features use it through channels. */
import { Injectable, inject, signal } from '@angular/core';
import {
  LIVE_VERSION,
  MOST_ADDRESSED,
  type PresenceEvent,
  type PresenceState,
  type RealtimeMessage,
  type RealtimePresence,
  type RealtimeReady,
  type RealtimeReceipt,
  type RealtimeRequest,
} from '@contract/realtime';
import { serviceRoutes } from '@contract/routes';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId } from '@helpers/ids';
import { Observable, Subject, auditTime, defer, map, skip } from 'rxjs';
import { ConfigService } from './config.service';
import { bySocket, LiveSocket, SESSION_ENDED } from './live-socket';
import { LogService } from './log.service';
import { NetworkService } from './network.service';

const FIRST_PAUSE = 1_000;
const LONGEST_PAUSE = 30_000;
/** Milliseconds that a connection may take to open; longer after each failure. */
const OPENING_MS = 10_000;
/** The same for a socket where none could be opened before. */
const TRYING_MS = 2_000;
/** Published messages wait until the server has confirmed them. Above this number the oldest are dropped. */
const MOST_WAITING = 500;
/** Milliseconds within which the server has to confirm a message. */
const ANSWER_MS = 10_000;
/**
 * Errors that soon end: the server is full, or somebody has sent very much. The message is sent again after these
 * milliseconds.
 */
const PASSING = ['TooManyRequests', 'InsufficientStorage'];
const AGAIN_MS = 10_000;

/** It is not known whether the message has arrived. It may be sent again. */
export class ConnectionLost extends Error {
  override readonly name = 'ConnectionLost';
}

/** A channel, for as long as somebody in this client listens to it. */
interface Channel {
  messages: Subject<RealtimeMessage>;
  presence: Subject<PresenceEvent>;
  /** The people in the channel, once somebody in this client has asked for them. */
  people?: Map<string, PresenceState>;
  /** What others see of this user in the channel. */
  state?: PresenceState;
}

type Receive = (answer: Partial<RealtimeReceipt>) => void;
type Answer = Partial<RealtimeMessage & RealtimeReady & RealtimeReceipt & { pong: true }> & Partial<RealtimePresence>;

@Injectable({ providedIn: 'root' })
export class RealtimeService {
  /**
   * Emits when all channels are joined, the first time and after each lost connection. Earlier messages have to be read from
   * the backend.
   */
  readonly connected$ = new Subject<void>();
  /** The same without the first connection of the subscriber: what he has read before is out of date. */
  readonly missed$ = defer(() => this.connected$.pipe(skip(this.isConnected() ? 0 : 1)));
  /** Whether the server has another build, with which this page cannot speak: nothing comes or goes until it is loaded anew. */
  readonly isOutdated = signal(false);

  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly log = inject(LogService);
  private readonly channels = new Map<string, Channel>();
  /** Published messages that are not yet confirmed, by their references. */
  private readonly waiting = new Map<string, RealtimeRequest>();
  private readonly awaited = new Map<string, Receive>();
  private readonly refs = generateUniqueId();
  private lastRef = 0;
  private socket?: LiveSocket;
  /** Loaded when no socket could be opened: the code that uses plain requests if the next socket fails, too. */
  private byRequests?: typeof bySocket;
  private isBySocket = true;
  private token = '';
  private state: 'closed' | 'joining' | 'open' = 'closed';
  private failures = 0;
  /** By how many milliseconds the server's clock is ahead of this device's. */
  private ahead = 0;
  private pause?: ReturnType<typeof setTimeout>;

  constructor() {
    this.network.connectionChange$.subscribe((isOffline) => (isOffline ? this.disconnect() : this.wakeUp()));
    // A device that was asleep may have lost the connection without noticing.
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

  /** The messages of a channel, for as long as the caller subscribes, even after lost connections. */
  join(channel: string): Observable<unknown> {
    return this.listen(channel).pipe(map(({ message }) => message));
  }

  /** The same messages, each with its time. */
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

  /** Who joins a channel, leaves it and types there. Each subscriber first gets the people who are there already. */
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

  /** Whether people are in a channel whose presence somebody in this client follows. */
  isAnybodyIn(channel: string): boolean {
    return Boolean(this.channels.get(channel)?.people?.size);
  }

  /** All people in a channel with their states, after each change. */
  people(channel: string): Observable<ReadonlyMap<string, PresenceState>> {
    return this.presence(channel).pipe(
      auditTime(0),
      map(() => new Map(this.channels.get(channel)?.people)),
    );
  }

  /** Sets what others see of this user in a channel that is joined. */
  setState(channel: string, state: PresenceState): void {
    const joined = this.channels.get(channel);
    if (!joined) return;
    joined.state = state;
    this.send({ state: channel, value: state });
  }

  /** Sends a message to one or several channels, once. Without a connection it is sent as soon as there is one. */
  publish(channel: string | string[], message: unknown): void {
    if (!channel.length) return;
    if (Array.isArray(channel) && channel.length > MOST_ADDRESSED) {
      for (const part of [channel.slice(0, MOST_ADDRESSED), channel.slice(MOST_ADDRESSED)]) this.publish(part, message);
      return;
    }
    const ref = this.newRef();
    const request = { publish: channel, message, ref };
    this.waiting.set(ref, request);
    const [oldest] = this.waiting.keys();
    if (this.waiting.size > MOST_WAITING && oldest) this.waiting.delete(oldest);
    this.send(request);
    this.connect();
  }

  /**
   * Resolves with the sending time when the server has the message. Without a connection it fails at once with
   * `ConnectionLost`. A message that is sent again keeps its `options.queueId`, by which the server recognises it.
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

  /** Connects again and joins all channels anew. */
  reconnect(): void {
    this.disconnect();
    this.connect();
  }

  isConnected(): boolean {
    return this.state === 'open';
  }

  /** Whether messages come and go by plain requests, as this network lets no socket through. */
  lacksSocket(): boolean {
    return this.state !== 'closed' && !this.isBySocket;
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

  private sendAgain(ref: string): void {
    const request = this.waiting.get(ref);
    if (request) this.send(request);
  }

  private isNeeded(): boolean {
    return this.channels.size + this.waiting.size + this.awaited.size > 0;
  }

  private connect(byRequests?: typeof bySocket): void {
    if (this.socket || !this.isNeeded() || !this.session.token || this.network.isOffline()) return;
    clearTimeout(this.pause);
    this.token = this.session.token;
    this.isBySocket = !byRequests;
    const way = byRequests?.(this.addressOf('realtimePolling'), this.token) ?? this.socketWay();
    const isTry = this.byRequests && !byRequests;
    this.socket = new LiveSocket(way, isTry ? TRYING_MS : Math.min(LONGEST_PAUSE, OPENING_MS * 2 ** this.failures), {
      onMessage: (text) => this.onMessage(JSON.parse(text) as Answer),
      onEnd: (code) => this.onEnd(code),
    });
  }

  private readonly socketWay = () => bySocket(this.addressOf('realtime'), this.token);

  private addressOf(route: 'realtime' | 'realtimePolling'): URL {
    return new URL(serviceRoutes[route].path, this.config.serverUrl);
  }

  private wakeUp(): void {
    this.socket?.check();
    if (this.lacksSocket()) this.trySocket();
    this.connect();
  }

  /** The device may be in another network by now. */
  private trySocket(): void {
    const trial = new LiveSocket(this.socketWay(), TRYING_MS, {
      onMessage: () => {
        trial.close();
        if (this.lacksSocket()) this.reconnect();
      },
      onEnd: () => undefined,
    });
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
    const { channel, ready, version = 1, pong, ref, error } = answer;
    if (ready) this.isOutdated.set(version !== LIVE_VERSION);
    if (this.isOutdated()) {
      // The connection is closed, but tried again whenever somebody needs it: the server may have got its older version back.
      this.disconnect();
    } else if (ready) {
      this.onReady(answer.time);
    } else if (pong && this.state === 'joining') {
      this.state = 'open';
      this.connected$.next();
    } else if (ref) {
      const receive = this.awaited.get(ref);
      if (error && !receive) this.log.error('The realtime connection refuses a message.', error);
      const mayPass = error && PASSING.includes(error.name);
      if (mayPass && this.waiting.has(ref)) setTimeout(() => this.sendAgain(ref), AGAIN_MS);
      else this.waiting.delete(ref);
      receive?.(mayPass ? {} : answer);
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
    if (this.isBySocket) this.byRequests = undefined;
    for (const [name, channel] of this.channels) {
      this.send(joinRequest(name, channel));
      if (channel.state) this.send({ state: name, value: channel.state });
    }
    for (const request of this.waiting.values()) this.send(request);
    // The server answers requests in their order: when this answer comes, all channels are joined.
    this.send({ ping: true });
  }

  /** Reports who has joined, left or changed while the connection was lost. */
  private onPeople(channel: Channel | undefined, now: Record<string, PresenceState>): void {
    const before = channel?.people;
    if (!before) return;
    // They may have lost the connection together with this user, and be back in a moment.
    for (const uuid of [...before.keys()]) if (!now[uuid]) this.onPresence(channel, { uuid, action: 'timeout' });
    for (const [uuid, state] of Object.entries(now)) {
      const known = before.get(uuid);
      if (!known) this.onPresence(channel, { uuid, action: 'join', state, wasThere: true });
      else if (JSON.stringify(known) !== JSON.stringify(state)) this.onPresence(channel, { uuid, action: 'state-change', state });
    }
  }

  private onPresence(channel: Channel | undefined, event: PresenceEvent): void {
    if (event.action === 'join' || event.action === 'state-change') channel?.people?.set(event.uuid, event.state ?? {});
    else channel?.people?.delete(event.uuid);
    channel?.presence.next(event);
  }

  /** The connection is lost: all messages that wait for a confirmation fail. */
  private giveUp(): void {
    this.socket = undefined;
    this.state = 'closed';
    for (const receive of [...this.awaited.values()]) receive({});
  }

  /** Connects again by itself, each time after a longer pause. When the session has ended, it has to be renewed first. */
  private onEnd(code: number): void {
    const lacksSocket = this.state === 'closed' && this.isBySocket && code !== SESSION_ENDED;
    this.giveUp();
    if (code === SESSION_ENDED && this.token === this.session.token) return;
    if (lacksSocket && this.byRequests) return this.connect(this.byRequests);
    // Without a network this loads nothing, and a socket is tried again.
    if (lacksSocket) void import('./live-polling').then((loaded) => (this.byRequests = loaded.byRequests)).catch(() => undefined);
    const pause = Math.min(LONGEST_PAUSE, FIRST_PAUSE * 2 ** this.failures++);
    // The pause varies, so that not all clients connect at the same moment after the server was down.
    this.pause = setTimeout(() => this.connect(), pause * (0.5 + Math.random() / 2));
  }
}

const joinRequest = (join: string, { people }: Channel): RealtimeRequest => ({ join, ...(people && { presence: true }) });
