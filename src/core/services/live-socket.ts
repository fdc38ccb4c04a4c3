/** One connection to the server that notices when it falls silent: a network that is gone tells nobody. */

/** After so long a silence the server is asked for a sign of life, and has so long to give it. */
const SILENCE_MS = 8_000;
const PATIENCE_MS = 5_000;
/** A timer that comes so much too late slept with the device: what came meanwhile has not been read yet. */
const OVERSLEPT_MS = 2_000;

export interface SocketListener {
  onMessage(text: string): void;
  /** Once; nothing more comes from this connection. */
  onEnd(code: number): void;
}

export class LiveSocket {
  private readonly socket: WebSocket;
  private timer?: ReturnType<typeof setTimeout>;
  private hasEnded = false;

  /** `patience`: how long it may take to open, in milliseconds. */
  constructor(
    address: URL,
    patience: number,
    private readonly listener: SocketListener,
  ) {
    this.socket = new WebSocket(address);
    this.socket.onmessage = ({ data }) => {
      if (this.hasEnded) return;
      this.after(SILENCE_MS, () => this.check());
      listener.onMessage(String(data));
    };
    this.socket.onclose = ({ code }) => this.end(code);
    this.after(patience, () => this.end());
  }

  send(request: object): void {
    if (this.socket.readyState === WebSocket.OPEN) this.socket.send(JSON.stringify(request));
  }

  sendBytes(bytes: Blob): void {
    if (this.socket.readyState === WebSocket.OPEN) this.socket.send(bytes);
  }

  /** Ends the connection unless the server answers soon. */
  check(isSecondTime = false): void {
    // One that is still opening has its own time.
    if (this.socket.readyState !== WebSocket.OPEN) return;
    const asked = Date.now();
    this.after(PATIENCE_MS, () => {
      const hasOverslept = Date.now() - asked > PATIENCE_MS + OVERSLEPT_MS;
      if (hasOverslept && !isSecondTime) this.check(true);
      else this.end();
    });
    this.send({ ping: true });
  }

  /** Without telling the listener. */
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
