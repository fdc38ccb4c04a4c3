/** The connection to the backend of somebody who films or watches. It reconnects by itself until it is closed. */
import { type LiveNews, type LiveRequest, liveRoutes } from '@contract/live';
import { bySocket, LiveSocket } from '../live-socket';

export interface LivePlace {
  /** The address of the backend. */
  serverUrl: string;
  token: string;
  iceServers: RTCIceServer[];
}

interface Listener {
  /** Called after each connection, the first one included. */
  onOpen(): void;
  onNews(news: LiveNews): void;
  onLost?(): void;
}

const PATIENCE_MS = 5_000;
const AGAIN_MS = 1_000;

export class LiveConnection {
  private socket?: LiveSocket;
  private timer?: ReturnType<typeof setTimeout>;
  private hasEnded = false;

  constructor(
    private readonly place: LivePlace,
    private readonly listener: Listener,
  ) {
    this.connect();
  }

  send(request: LiveRequest): void {
    this.socket?.send(request);
  }

  sendBytes(bytes: Blob): void {
    this.socket?.sendBytes(bytes);
  }

  /** Closes the connection after everything that was sent has gone out. */
  close(): void {
    this.hasEnded = true;
    clearTimeout(this.timer);
    this.socket?.close();
  }

  private connect(): void {
    const { serverUrl, token } = this.place;
    this.socket = new LiveSocket(bySocket(new URL(liveRoutes.socket.path, serverUrl), token), PATIENCE_MS, {
      onMessage: (text) => this.onMessage(JSON.parse(text) as LiveNews),
      onEnd: () => {
        this.listener.onLost?.();
        this.timer = setTimeout(() => this.connect(), AGAIN_MS);
      },
    });
  }

  private onMessage(news: LiveNews): void {
    if (this.hasEnded) return;
    if (news.token) this.place.token = news.token;
    if (news.ready) this.listener.onOpen();
    else if (!news.pong) this.listener.onNews(news);
  }
}
