/** A connection to the server that notices when the server falls silent, as a broken network sends no message. */
import { LIVE_VERSION, type SocketEntrance } from '@contract/realtime';

/** The code with which the server closes the connection when the session has ended. */
export const SESSION_ENDED = 4401;
/** After this silence, in milliseconds, the server is asked for an answer; `PATIENCE_MS` is the time that it gets. */
const SILENCE_MS = 8_000;
const PATIENCE_MS = 5_000;
/** When a timer is late by this much, the device has slept. The server's answer may have come but not been read yet. */
const OVERSLEPT_MS = 2_000;

export interface SocketListener {
  onMessage(text: string): void;
  /** Called once; after it nothing more comes from this connection. */
  onEnd(code: number): void;
}

/** Opens a connection to the server that carries texts in both directions. */
export type Way = (listener: SocketListener) => { send(data: string | Blob): void; close(): void };

export function bySocket(address: URL, token: string): Way {
  return ({ onMessage, onEnd }) => {
    const socket = new WebSocket(address.href.replace('http', 'ws'));
    socket.onopen = () => socket.send(JSON.stringify({ token, version: LIVE_VERSION } satisfies SocketEntrance));
    socket.onmessage = ({ data }) => onMessage(String(data));
    socket.onclose = ({ code }) => onEnd(code);
    return socket;
  };
}

export class LiveSocket {
  private readonly socket: ReturnType<Way>;
  private timer?: ReturnType<typeof setTimeout>;
  private isOpen = false;
  private hasEnded = false;

  /** `patience`: how many milliseconds the first message of the server may take. */
  constructor(
    open: Way,
    patience: number,
    private readonly listener: SocketListener,
  ) {
    this.after(patience, () => this.end());
    this.socket = open({
      onMessage: (text) => {
        if (this.hasEnded) return;
        this.isOpen = true;
        this.after(SILENCE_MS, () => this.check());
        listener.onMessage(text);
      },
      onEnd: (code) => this.end(code),
    });
  }

  /** Sends nothing until the server's first message has arrived. */
  send(request: object): void {
    if (this.isOpen) this.socket.send(JSON.stringify(request));
  }

  sendBytes(bytes: Blob): void {
    if (this.isOpen) this.socket.send(bytes);
  }

  /** Asks the server for an answer, and ends the connection when none comes. */
  check(isSecondTime = false): void {
    // A connection that is still opening has a time limit of its own.
    if (!this.isOpen) return;
    const asked = Date.now();
    this.after(PATIENCE_MS, () => {
      const hasOverslept = Date.now() - asked > PATIENCE_MS + OVERSLEPT_MS;
      if (hasOverslept && !isSecondTime) this.check(true);
      else this.end();
    });
    this.send({ ping: true });
  }

  /** Closes the connection without calling `onEnd`. */
  close(): void {
    this.hasEnded = true;
    clearTimeout(this.timer);
    this.socket.close();
  }

  private end(code = 0): void {
    if (this.hasEnded) return;
    this.close();
    this.listener.onEnd(code);
  }

  private after(milliseconds: number, act: () => void): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(act, milliseconds);
  }
}
