import { LIVE_VERSION } from '@contract/realtime';

/** Plays the server's side of the realtime connection: `vi.stubGlobal('WebSocket', FakeSocket)`. */
export class FakeSocket {
  static readonly OPEN = 1;
  static opened: FakeSocket[] = [];
  static get latest(): FakeSocket {
    return FakeSocket.opened.at(-1) as FakeSocket;
  }

  readyState = 0;
  /** The server takes messages, but does not answer any more. */
  isSilent = false;
  readonly sent: Record<string, unknown>[] = [];
  onopen?: () => void;
  onmessage?: (event: { data: string }) => void;
  onclose?: (event: { code: number }) => void;

  constructor(readonly address: string) {
    FakeSocket.opened.push(this);
  }
  /** What the client has sent, without its token and its pings. */
  get asked(): Record<string, unknown>[] {
    return this.sent.filter(({ ping, token }) => !ping && !token);
  }
  send(text: string): void {
    const request = JSON.parse(text) as Record<string, unknown>;
    this.sent.push(request);
    if (request['ping'] && !this.isSilent) this.answer({ pong: true });
  }
  close(): void {
    this.readyState = 3;
  }
  open(time = Date.now(), version = LIVE_VERSION): void {
    this.readyState = FakeSocket.OPEN;
    this.onopen?.();
    this.answer({ ready: true, version, time });
  }
  answer(part: object): void {
    this.onmessage?.({ data: JSON.stringify(part) });
  }
  say(channel: string, message: unknown): void {
    this.answer({ channel, message });
  }
  /** Closes the connection, as the server or the browser does. */
  end(code: number): void {
    this.readyState = 3;
    this.onclose?.({ code });
  }
}
