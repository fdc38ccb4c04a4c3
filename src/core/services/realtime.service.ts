/** The one connection by which the server and other people reach this client at once. Features use it by channels. */
import { Injectable, inject } from '@angular/core';
import type { RealtimeMessage, RealtimeReady, RealtimeRequest } from '@contract/notifications';
import { serviceRoutes } from '@contract/routes';
import { SessionService } from '@core/session/session.service';
import { Observable, Subject } from 'rxjs';
import { ConfigService } from './config.service';
import { LogService } from './log.service';
import { NetworkService } from './network.service';

/** The server closes with it when the session has ended. */
const SESSION_ENDED = 4401;
const FIRST_PAUSE = 1_000;
const LONGEST_PAUSE = 30_000;
/** What is published while there is no connection waits; of more than this the oldest is dropped. */
const MOST_WAITING = 50;

@Injectable({ providedIn: 'root' })
export class RealtimeService {
  /** Pushes to the user arrive from now on. What came before, or while the connection was lost, has to be read. */
  readonly connected$ = new Subject<void>();

  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly log = inject(LogService);
  private readonly channels = new Map<string, Subject<unknown>>();
  private waiting: RealtimeRequest[] = [];
  private socket?: WebSocket;
  private token = '';
  private failures = 0;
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
    return new Observable((subscriber) => {
      const known = this.channels.get(channel);
      const messages = known ?? new Subject<unknown>();
      const subscription = messages.subscribe(subscriber);
      if (!known) {
        this.channels.set(channel, messages);
        this.send({ join: channel });
        this.connect();
      }
      return () => {
        subscription.unsubscribe();
        if (messages.observed) return;
        this.channels.delete(channel);
        this.send({ leave: channel });
        if (!this.channels.size) this.disconnect();
      };
    });
  }

  publish(channel: string, message: unknown): void {
    const request = { publish: channel, message };
    if (this.send(request)) return;
    this.waiting = [...this.waiting, request].slice(-MOST_WAITING);
    this.connect();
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
  }

  private onOpen(): void {
    this.failures = 0;
    for (const channel of this.channels.keys()) this.send({ join: channel });
    for (const request of this.waiting.splice(0)) this.send(request);
  }

  private onMessage(text: string): void {
    const answer = JSON.parse(text) as Partial<RealtimeMessage & RealtimeReady> & { error?: unknown };
    const { channel, message, ready, error } = answer;
    if (ready) this.connected$.next();
    else if (error) this.log.error('The realtime connection refuses a request.', error);
    else if (channel) this.channels.get(channel)?.next(message);
  }

  /** Comes back by itself, each time after a longer pause. An ended session has to be renewed first. */
  private onClose(code: number): void {
    this.socket = undefined;
    if (code === SESSION_ENDED && this.token === this.session.token) return;
    const pause = Math.min(LONGEST_PAUSE, FIRST_PAUSE * 2 ** this.failures++);
    // Not all clients at the same moment after the server was away.
    this.pause = setTimeout(() => this.connect(), pause * (0.5 + Math.random() / 2));
  }
}
