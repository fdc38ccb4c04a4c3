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
import { Observable, Subject, map } from 'rxjs';
import { ConfigService } from './config.service';
import { LogService } from './log.service';
import { NetworkService } from './network.service';

/** The server closes with it when the session has ended. */
const SESSION_ENDED = 4401;
const FIRST_PAUSE = 1_000;
const LONGEST_PAUSE = 30_000;
/** What is published while there is no connection waits; of more than this the oldest is dropped. */
const MOST_WAITING = 50;
/** How long the server may take to tell what became of a message. */
const ANSWER_MS = 15_000;

/** A channel for as long as somebody here listens to it. */
interface Channel {
  messages: Subject<RealtimeMessage>;
  presence: Subject<PresenceEvent>;
  /** What the others see of this user. */
  state?: PresenceState;
}

type Receive = (answer: RealtimeReceipt) => void;

@Injectable({ providedIn: 'root' })
export class RealtimeService {
  /** Pushes to the user arrive from now on. What came before, or while the connection was lost, has to be read. */
  readonly connected$ = new Subject<void>();

  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly log = inject(LogService);
  private readonly channels = new Map<string, Channel>();
  private readonly awaited = new Map<string, Receive>();
  private waiting: RealtimeRequest[] = [];
  private socket?: WebSocket;
  private token = '';
  private isReady = false;
  private failures = 0;
  private lastRef = 0;
  /** How far the server's clock is ahead. */
  private ahead = 0;
  private pause?: ReturnType<typeof setTimeout>;

  constructor() {
    this.network.connectionChange$.subscribe((isOffline) => (isOffline ? this.disconnect() : this.connect()));
    this.session.tokenUpdated$.subscribe((token) => {
      const isSomebodyElse = this.session.decodeToken(token)._id !== this.session.decodeToken(this.token)._id;
      if (isSomebodyElse) this.disconnect();
      this.connect();
    });
  }

  /** The messages of a channel, for as long as somebody listens, through lost connections too. */
  join(channel: string): Observable<unknown> {
    return this.listen(channel).pipe(map(({ message }) => message));
  }

  /** The same with the time of each. */
  listen(channel: string): Observable<RealtimeMessage> {
    return this.follow(channel, ({ messages }) => messages);
  }

  /** Who comes to a channel, goes and types; first of all those who are there. */
  presence(channel: string): Observable<PresenceEvent> {
    return this.follow(channel, ({ presence }) => presence);
  }

  /** What the others in a channel that is joined see of this user. */
  setState(channel: string, state: PresenceState): void {
    const joined = this.channels.get(channel);
    if (!joined) return;
    joined.state = state;
    this.send({ state: channel, value: state });
  }

  /** Without a connection it waits for the next one. */
  publish(channel: string, message: unknown): void {
    const request = { publish: channel, message };
    if (this.send(request)) return;
    this.waiting = [...this.waiting, request].slice(-MOST_WAITING);
    this.connect();
  }

  /** Resolves with the sending time when the server has the message, and fails at once without a connection. */
  deliver(channel: string, message: unknown): Promise<string> {
    return new Promise((resolve, reject) => {
      const ref = String(++this.lastRef);
      const end = (settle: () => void) => {
        clearTimeout(timer);
        this.awaited.delete(ref);
        settle();
      };
      const fail = (reason: string) => {
        end(() => {
          reject(new Error(reason));
        });
      };
      const timer = setTimeout(fail, ANSWER_MS, 'No answer from the realtime connection');
      this.awaited.set(ref, ({ timetoken, error }) => {
        if (timetoken) end(() => resolve(timetoken));
        else fail(error?.message ?? 'The connection was lost');
      });
      if (this.send({ publish: channel, message, ref })) return;
      this.connect();
      fail('There is no connection');
    });
  }

  isConnected(): boolean {
    return this.isReady;
  }

  /** The server's time, by which messages are sorted. */
  now(): number {
    return Date.now() + this.ahead;
  }

  private follow<T>(name: string, streamOf: (channel: Channel) => Subject<T>): Observable<T> {
    return new Observable((subscriber) => {
      const known = this.channels.get(name);
      const channel = known ?? { messages: new Subject(), presence: new Subject() };
      const stream = streamOf(channel);
      const isFirst = !stream.observed;
      const subscription = stream.subscribe(subscriber);
      this.channels.set(name, channel);
      if (isFirst) {
        this.send(joinRequest(name, channel));
        this.connect();
      }
      return () => {
        subscription.unsubscribe();
        if (channel.messages.observed || channel.presence.observed) return;
        this.channels.delete(name);
        this.send({ leave: name });
        if (!this.channels.size) this.disconnect();
      };
    });
  }

  private send(request: RealtimeRequest): boolean {
    if (this.socket?.readyState !== WebSocket.OPEN) return false;
    this.socket.send(JSON.stringify(request));
    return true;
  }

  private connect(): void {
    clearTimeout(this.pause);
    const isNeeded = this.channels.size > 0 || this.waiting.length > 0;
    if (this.socket || !isNeeded || !this.session.token || this.network.isOffline()) return;
    this.token = this.session.token;
    const address = new URL(serviceRoutes.realtime.path, this.config.serverUrl);
    address.protocol = address.protocol.replace('http', 'ws');
    address.searchParams.set('token', this.token);
    const socket = new WebSocket(address);
    this.socket = socket;
    socket.onopen = () => this.onOpen();
    socket.onmessage = ({ data }) => this.onMessage(String(data));
    socket.onclose = ({ code }) => {
      if (this.socket === socket) this.onClose(code);
    };
  }

  private disconnect(): void {
    clearTimeout(this.pause);
    const { socket } = this;
    this.socket = undefined;
    socket?.close();
    this.giveUp();
  }

  private onOpen(): void {
    this.failures = 0;
    for (const [name, channel] of this.channels) {
      this.send(joinRequest(name, channel));
      if (channel.state) this.send({ state: name, value: channel.state });
    }
    for (const request of this.waiting.splice(0)) this.send(request);
  }

  private onMessage(text: string): void {
    const answer = JSON.parse(text) as Partial<RealtimeMessage & RealtimePresence & RealtimeReady & RealtimeReceipt>;
    const { channel, presence, ready, time, ref, error } = answer;
    if (ready) {
      this.ahead = (time ?? Date.now()) - Date.now();
      this.isReady = true;
      this.connected$.next();
    } else if (ref) {
      this.awaited.get(ref)?.(answer as RealtimeReceipt);
    } else if (error) {
      this.log.error('The realtime connection refuses a request.', error);
    } else if (channel) {
      const joined = this.channels.get(channel);
      if (presence) joined?.presence.next(presence);
      else joined?.messages.next(answer as RealtimeMessage);
    }
  }

  /** Nobody will tell any more what became of these messages. */
  private giveUp(): void {
    this.isReady = false;
    for (const [ref, receive] of this.awaited) receive({ ref });
  }

  /** Comes back by itself, each time after a longer pause. An ended session has to be renewed first. */
  private onClose(code: number): void {
    this.socket = undefined;
    this.giveUp();
    if (code === SESSION_ENDED && this.token === this.session.token) return;
    const pause = Math.min(LONGEST_PAUSE, FIRST_PAUSE * 2 ** this.failures++);
    // Not all clients at the same moment after the server was away.
    this.pause = setTimeout(() => this.connect(), pause * (0.5 + Math.random() / 2));
  }
}

const joinRequest = (join: string, { presence }: Channel): RealtimeRequest => ({
  join,
  ...(presence.observed && { presence: true }),
});
