/** Plays a live video, which comes directly from the person who films. When the picture is lost, it is asked for again. */
import { generateUniqueId } from '@helpers/ids';
import { type LinkSignal, IncomingStream } from '../calls/stream-link';
import { LiveConnection, type LivePlace } from './live-connection';

interface Listener {
  onStream(stream: MediaStream): void;
  onOver(): void;
  /** The two ends know of each other, but the network lets no stream through. */
  onBlocked(): void;
}

/** Milliseconds after which a picture that has not come is asked for again. */
const PATIENCE_MS = 8_000;
/** Milliseconds that the two ends have to connect. */
const BLOCKED_MS = 20_000;

export class LivePlayer {
  private readonly name = generateUniqueId();
  private readonly connection: LiveConnection;
  private link?: IncomingStream;
  private timer?: ReturnType<typeof setTimeout>;
  private connecting?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly id: string,
    private readonly place: LivePlace,
    private readonly listener: Listener,
  ) {
    this.connection = new LiveConnection(place, {
      onOpen: () => this.ask(),
      onNews: ({ signal, over }) => {
        if (over) {
          this.close();
          listener.onOver();
        } else if (signal) this.take(signal as LinkSignal);
      },
    });
  }

  close(): void {
    clearTimeout(this.timer);
    clearTimeout(this.connecting);
    this.link?.end();
    this.connection.close();
  }

  private ask(again = false): void {
    clearTimeout(this.timer);
    this.connection.send({ watch: this.id, as: this.name, again });
    if (!this.link) this.timer = setTimeout(() => this.ask(true), PATIENCE_MS);
  }

  private take(signal: LinkSignal): void {
    // Each description begins a new connection.
    if ('description' in signal) {
      this.link?.end();
      clearTimeout(this.timer);
      // Further tries within this time belong to the same loss.
      this.connecting ??= setTimeout(() => {
        this.connecting = undefined;
        if (!this.link?.isConnected) this.listener.onBlocked();
      }, BLOCKED_MS);
      this.link = new IncomingStream(
        {
          iceServers: this.place.iceServers,
          send: (answer) => this.connection.send({ signal: answer }),
          onLost: () => {
            this.link = undefined;
            this.ask(true);
          },
        },
        (stream) => this.listener.onStream(stream),
      );
    }
    void this.link?.take(signal);
  }
}
