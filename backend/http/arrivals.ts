/**
 * What arrives at a connection is read in turns, like any other work: whoever sends a stream of crumbs, of frames with nothing in them, or of
 * signs of life would otherwise keep everybody waiting before anybody knows what he wants. It counts for whoever is known to speak there.
 */
import type { FastifyRequest } from 'fastify';
import type { Socket } from 'node:net';
import { type Share, unknown } from '../work/shares';
import { inTurns, type Work } from '../work/turns';

/** In bytes: what arrives is read in such pieces, so that few requests are read before a connection is closed. */
const PIECE = 128;
/** Some don't say how long they are. Of what is long already, more is read in one go: this part of it, up to so many bytes. */
const [PART, LONGEST_PIECE] = [1 / 8, 16_384];

const known = new WeakMap<Socket, Arrivals>();

export class Arrivals {
  /** Nothing more is read. */
  isOver = false;
  /** Whoever asks for something now, and whoever has asked before, if he has a login and the connection to himself. */
  speaker?: Share | undefined;
  usual?: Share | undefined;
  private readonly waiting: (Buffer | null)[] = [];
  private isReading = false;
  /** The stream has asked for more than what waits. */
  private isMoreWanted = false;
  private isFull = false;
  /** So many of the next bytes belong to the same body for sure: they are read in one go. */
  private bodyLeft = 0;
  private read = 0;
  private readonly push: Socket['push'];
  private readonly readMore: Socket['_read'];

  constructor(
    private readonly socket: Socket,
    /** Is called whenever something comes. */
    private readonly onSign: () => unknown,
  ) {
    known.set(socket, this);
    // What arrives takes a shorter way past the stream until somebody listens to it.
    const listen = (): void => undefined;
    socket.on('data', listen).off('data', listen);
    this.push = socket.push.bind(socket);
    this.readMore = socket._read.bind(socket);
    socket.push = (chunk: Buffer | null) => this.take(chunk);
    socket._read = () => {
      this.isMoreWanted = true;
      void this.goOn();
    };
    socket.on('resume', () => void this.goOn());
  }

  /** A request has begun, and its body has so many bytes. */
  begin(length: number): void {
    this.read = 0;
    this.bodyLeft = Math.max(0, length - PIECE);
  }

  private take(chunk: Buffer | null): boolean {
    this.onSign();
    this.waiting.push(chunk);
    void this.goOn();
    return !this.waiting.length && !this.isFull;
  }

  /** For whom it counts. */
  private get reader(): Share {
    return this.speaker ?? this.usual ?? unknown;
  }

  private async goOn(): Promise<void> {
    if (this.isReading) return;
    const { reader } = this;
    if (this.waiting.length) {
      this.isReading = true;
      await reader.run(() => inTurns(this.reading(reader)));
      if (reader !== this.reader) return this.goOn();
    }
    if (this.waiting.length || !this.isMoreWanted) return;
    this.isMoreWanted = false;
    this.readMore(0);
  }

  /** All that waits, one piece after the other, for as long as somebody listens. */
  private *reading(reader: Share): Work<void> {
    const { waiting, socket } = this;
    try {
      for (let [next] = waiting; next !== undefined; [next] = waiting) {
        yield;
        if (this.isOver || socket.destroyed || socket.readableFlowing === false || reader !== this.reader) return;
        const length = Math.max(PIECE, this.bodyLeft, Math.min(LONGEST_PIECE, Math.floor(this.read * PART)));
        const piece = next && next.subarray(0, length);
        if (next && next.length > length) waiting[0] = next.subarray(length);
        else waiting.shift();
        this.read += piece?.length ?? 0;
        this.bodyLeft = Math.max(0, this.bodyLeft - length);
        this.isFull = !this.push(piece);
        if (!piece) socket.read(0);
      }
    } finally {
      // At once: somebody may listen again before those who wait for this hear of its end.
      this.isReading = false;
    }
  }
}

/** What arrives there from now on is said by him. Behind a proxy, somebody else may ask next. */
export function speaksAt(request: FastifyRequest, speaker: Share): void {
  const { socket } = request.raw as { socket?: Socket };
  const arrivals = socket && known.get(socket);
  if (!arrivals) return;
  arrivals.speaker = speaker;
  arrivals.usual = speaker.isOfStranger || request.ip !== socket.remoteAddress ? undefined : speaker;
}
