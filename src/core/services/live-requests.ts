/**
 * What `LiveSocket` does, by plain requests: some proxies let no socket through. The client asks for news every few seconds, and at once
 * when it has something to say. Now and then it tries a socket, and ends when one comes about.
 */
import type { RealtimeCollected, RealtimeExchange } from '@contract/realtime';
import { serviceRoutes } from '@contract/routes';
import { type LiveSocket, SESSION_ENDED, type SocketListener } from './live-socket';

/** Milliseconds until the next question after the client has said something. After that the pauses grow. */
const SHORTEST_PAUSE = 1_000;
const [LONGEST_PAUSE, LONGEST_WHEN_HIDDEN] = [5_000, 15_000];
const PATIENCE_MS = 10_000;
const MOST_FAILURES = 3;
/** What is said while a question is on its way does not wait for the answer. */
const MOST_OPEN = 2;
const MOST_REQUESTS = 100;
const TRY_SOCKET_EVERY_MS = 120_000;
/** So long the first question waits for a socket, as the backend may only have been away for a moment. */
const FIRST_TRY_MS = 2_000;

export class LiveRequests implements Pick<LiveSocket, 'send' | 'check' | 'close'> {
  private id?: string;
  /** How many texts have come from the backend, and how many of the client's own have certainly arrived there. */
  private got = 0;
  private sent = 0;
  /** Those that follow. The first `told` of all are at least on their way. */
  private readonly requests: string[] = [];
  private told = 0;
  private open = 0;
  private failures = 0;
  private pause = SHORTEST_PAUSE;
  private timer?: ReturnType<typeof setTimeout>;
  private socket?: WebSocket;
  private triedAt = 0;
  private hasEnded = false;

  constructor(
    private readonly address: URL,
    _patience: number,
    private readonly listener: SocketListener,
  ) {
    addEventListener('pagehide', this.leave);
    const refused = new Promise((done) => (this.trySocket().onclose = done));
    const late = new Promise((done) => (this.timer = setTimeout(done, FIRST_TRY_MS)));
    void Promise.race([refused, late]).then(() => this.ask());
  }

  send(request: object): void {
    this.requests.push(JSON.stringify(request));
    // What is said in the same moment goes together.
    queueMicrotask(() => this.tell());
  }

  check(): void {
    this.pause = SHORTEST_PAUSE;
    if (this.id && !this.open) void this.ask();
  }

  close(): void {
    this.stop();
    this.leave();
  }

  private end(code = 0): void {
    if (this.hasEnded) return;
    this.stop();
    this.listener.onEnd(code);
  }

  private stop(): void {
    this.hasEnded = true;
    clearTimeout(this.timer);
    removeEventListener('pagehide', this.leave);
    this.socket?.close();
  }

  /** A page that is closed or loads anew still says goodbye. */
  private readonly leave = (): void => {
    if (this.id) this.post(this.requests, true).catch(() => undefined);
  };

  private tell(): void {
    if (this.id && this.open < MOST_OPEN && this.told < this.sent + this.requests.length) void this.ask();
  }

  private async ask(): Promise<void> {
    if (this.hasEnded) return;
    clearTimeout(this.timer);
    if (Date.now() - this.triedAt > TRY_SOCKET_EVERY_MS) this.trySocket();
    const requests = this.requests.slice(0, MOST_REQUESTS);
    const arrived = this.sent + requests.length;
    this.told = arrived;
    this.pause = requests.length
      ? SHORTEST_PAUSE
      : Math.min(2 * this.pause, document.hidden ? LONGEST_WHEN_HIDDEN : LONGEST_PAUSE);
    this.open++;
    try {
      const answer = await this.post(requests);
      if (!answer.ok) return this.end(answer.status === 401 ? SESSION_ENDED : 0);
      const collected = (await answer.json()) as RealtimeCollected;
      this.failures = 0;
      this.requests.splice(0, arrived - this.sent);
      this.sent = Math.max(this.sent, arrived);
      this.take(collected);
    } catch {
      this.told = this.sent;
      if (!this.id || ++this.failures === MOST_FAILURES) return this.end();
    } finally {
      this.open--;
    }
    if (this.hasEnded) return;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.ask(), this.pause);
    if (!this.failures) this.tell();
  }

  private take({ id, before, messages }: RealtimeCollected): void {
    this.id = id;
    const news = messages.slice(this.got - before);
    this.got += news.length;
    for (const text of news) if (!this.hasEnded) this.listener.onMessage(text);
  }

  private post(requests: string[], isLast = false): Promise<Response> {
    const url = new URL(serviceRoutes.realtimeExchange.path, this.address);
    url.protocol = url.protocol.replace('ws', 'http');
    const { id, got, sent } = this;
    return fetch(url, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${this.address.searchParams.get('token')}` },
      body: JSON.stringify({ id, got, sent, requests, isLast } satisfies RealtimeExchange),
      signal: AbortSignal.timeout(PATIENCE_MS),
      keepalive: isLast,
    });
  }

  private trySocket(): WebSocket {
    this.triedAt = Date.now();
    this.socket?.close();
    this.socket = new WebSocket(this.address);
    // The backend speaks first. Some proxies let a socket through, but nothing that is said over it.
    this.socket.onmessage = () => {
      this.leave();
      this.end();
    };
    return this.socket;
  }
}
