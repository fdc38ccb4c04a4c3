/** Records several streams as one film: all pictures drawn beside each other, all sounds mixed. */
import { PieceRecorder } from './piece-recorder';
import { trackOf } from './stream-link';

export interface RecordedSource {
  stream: MediaStream;
  /** Written where the source has no picture. */
  name: string;
  hasPicture: boolean;
  /** Fills the film; the other pictures stand at its edge. */
  isMain: boolean;
}

interface Watched {
  video: HTMLVideoElement;
  sound?: { node: MediaStreamAudioSourceNode; track: MediaStreamTrack };
}

const [WIDTH, HEIGHT] = [1280, 720];
const EDGE = 160;
const PIECE_MS = 5_000;

export class CallRecorder {
  private readonly canvas = Object.assign(document.createElement('canvas'), { width: WIDTH, height: HEIGHT });
  private readonly pen = this.canvas.getContext('2d');
  private readonly audio = new AudioContext();
  private readonly mixed = this.audio.createMediaStreamDestination();
  private readonly watched = new Map<MediaStream, Watched>();
  private clock?: Worker;
  private recorder?: PieceRecorder;

  /** `sources` is called for each picture of the film, as people come and go. */
  constructor(
    private readonly sources: () => RecordedSource[],
    private readonly onPiece: (piece: Blob) => void,
  ) {}

  /**
   * Resolves once it records, or when it is stopped before that; fails when the browser can't record. Call `stop` after a
   * failure, too.
   */
  async start(): Promise<void> {
    const clock = (this.clock = new Worker(new URL('./clock.worker', import.meta.url), { type: 'module' }));
    const broken = new Promise<never>((_, reject) => {
      clock.onerror = () => reject(new Error('Nothing tells when the next picture is due'));
    });
    // A slow machine draws fewer pictures, and goes on answering its user.
    const tick = (): void => {
      this.draw();
      clock.postMessage(null);
    };
    clock.onmessage = tick;
    tick();
    void this.audio.resume().catch(() => undefined);
    const film = new MediaStream([...this.canvas.captureStream().getTracks(), ...this.mixed.stream.getTracks()]);
    this.recorder = new PieceRecorder(film, PIECE_MS, this.onPiece);
    await Promise.race([this.recorder.start(), broken]);
  }

  /** Resolves after the last piece of the film. */
  async stop(): Promise<void> {
    await this.recorder?.stop();
    this.release();
  }

  private release(): void {
    this.clock?.terminate();
    for (const stream of [...this.watched.keys()]) this.forget(stream);
    this.recorder?.release();
    void this.audio.close();
  }

  private draw(): void {
    const { pen } = this;
    const sources = this.sources();
    const streams = new Set(sources.map(({ stream }) => stream));
    for (const stream of [...this.watched.keys()]) if (!streams.has(stream)) this.forget(stream);
    if (!pen) return;
    pen.fillStyle = '#111';
    pen.fillRect(0, 0, WIDTH, HEIGHT);
    const main = sources.find(({ isMain }) => isMain);
    const others = sources.filter((source) => source !== main);
    if (main) this.drawSource(pen, main, [0, EDGE, WIDTH, HEIGHT - EDGE]);
    const columns = main ? Math.max(others.length, 1) : Math.ceil(Math.sqrt(others.length));
    const rows = main ? 1 : Math.ceil(others.length / columns);
    const [width, height] = [WIDTH / columns, (main ? EDGE : HEIGHT) / rows];
    others.forEach((source, at) =>
      this.drawSource(pen, source, [(at % columns) * width, Math.floor(at / columns) * height, width, height]),
    );
  }

  private drawSource(
    pen: CanvasRenderingContext2D,
    { stream, name, hasPicture }: RecordedSource,
    [x, y, width, height]: [x: number, y: number, width: number, height: number],
  ): void {
    const { video } = this.watch(stream);
    const { videoWidth, videoHeight } = video;
    if (hasPicture && videoWidth) {
      const scale = Math.min(width / videoWidth, height / videoHeight);
      const [wide, high] = [videoWidth * scale, videoHeight * scale];
      pen.drawImage(video, x + (width - wide) / 2, y + (height - high) / 2, wide, high);
    }
    pen.fillStyle = '#fff';
    pen.textAlign = 'center';
    pen.font = '20px Lato, sans-serif';
    pen.fillText(name, x + width / 2, hasPicture ? y + height - 12 : y + height / 2, width - 16);
  }

  private watch(stream: MediaStream): Watched {
    let watched = this.watched.get(stream);
    if (!watched) {
      const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true, srcObject: stream });
      void video.play().catch(() => undefined);
      watched = { video };
      this.watched.set(stream, watched);
    }
    // The person may have changed the microphone.
    const track = trackOf(stream, 'audio');
    if (track !== watched.sound?.track) {
      watched.sound?.node.disconnect();
      watched.sound = track && { track, node: this.audio.createMediaStreamSource(new MediaStream([track])) };
      watched.sound?.node.connect(this.mixed);
    }
    return watched;
  }

  private forget(stream: MediaStream): void {
    const { video, sound } = this.watched.get(stream) ?? {};
    if (video) video.srcObject = null;
    sound?.node.disconnect();
    this.watched.delete(stream);
  }
}
