/**
 * Films a live video: shows the camera, sends it to everybody who watches, and uploads the recording while it is being made.
 * It runs in the client on phones, and in a page of its own on desktops.
 */
import type { LiveNews } from '@contract/live';
import { PieceRecorder } from '../calls/piece-recorder';
import { RecordingUpload } from '../calls/recording-upload';
import { type LinkSignal, OutgoingStream } from '../calls/stream-link';
import { LiveConnection, type LivePlace } from './live-connection';

/**
 * The picture is upright, as on a phone. Cameras with a wide picture are cut to it. The recording keeps the full height of
 * the cut picture, so no more is requested.
 */
const PICTURE: MediaTrackConstraints = {
  width: { ideal: 540 },
  height: { ideal: 960 },
  frameRate: { ideal: 30, max: 30 },
  facingMode: 'user',
};
/** Milliseconds of each piece of the recording: so much is lost when the tab is closed. */
const PIECE_MS = 2_000;
/** The largest piece, in bytes, that the backend takes. */
const LARGEST_PIECE = 512 * 1024;
const PATIENCE_MS = 10_000;
/** So long the rest of the recording may take when the user has finished, for example in a dead spot. */
const REST_MS = 60_000;
const PREVIEW_WIDTH = 360;
const PREVIEW_MS = 1_500;
/** The longest time until a video has begun or failed: the preview, the connection, and the backend's answer. */
const START_MS = PREVIEW_MS + 2 * PATIENCE_MS;
/** Every viewer costs an encoding, so the picture gets smaller as their number grows. */
const WIDTHS = [
  { from: 12, width: 240 },
  { from: 4, width: 360 },
  { from: 0, width: 720 },
];

export class LiveBroadcaster {
  private readonly links = new Map<string, OutgoingStream>();
  private readonly awaited = new Set<(news: LiveNews) => void>();
  private opening?: Promise<MediaStream>;
  private connection?: LiveConnection;
  private recorder?: PieceRecorder;
  private upload?: RecordingUpload;
  private starting?: Promise<string>;
  private id?: string;
  private isStopping = false;
  private isReleased = false;

  /** `onOver` is called when the backend has ended the video, or when the camera is gone. */
  constructor(
    private readonly place: LivePlace,
    private readonly onOver: () => void,
  ) {
    addEventListener('pagehide', this.onPageHide);
  }

  /** Opens the camera. It fails when the user refuses; the next call asks again. */
  async openCamera(): Promise<MediaStream> {
    // The camera may have been unplugged or forbidden since it was opened.
    const former = await this.opening?.catch(() => undefined);
    if (former?.getTracks().some(({ readyState }) => readyState === 'ended')) this.opening = undefined;
    this.opening ??= navigator.mediaDevices.getUserMedia({ audio: true, video: PICTURE }).then(
      (stream) => {
        // The page was left before the user allowed the camera, so it has to be switched off here.
        if (this.isReleased) endStream(stream);
        return stream;
      },
      (error: unknown) => {
        this.opening = undefined;
        throw error;
      },
    );
    return this.opening;
  }

  /** Goes live and answers the id of the video. Further calls answer the same id. */
  start(): Promise<string> {
    this.starting ??= this.goLive().catch((error: unknown) => {
      this.starting = undefined;
      this.connection?.close();
      this.connection = undefined;
      throw error;
    });
    return this.starting;
  }

  /**
   * Ends the video. Resolves when the whole recording has arrived, and fails when its end is missing. With `isKept` false it
   * does not wait for the recording.
   */
  async stop(isKept = true): Promise<void> {
    // A start that is still under way would film on, although the user has been told that it has failed.
    if (!this.id) await Promise.race([this.starting?.catch(() => undefined), wait(START_MS)]);
    // Nobody sees the user any more while the rest of the recording is being sent.
    this.isStopping = true;
    this.endLinks();
    await this.recorder?.stop();
    const isWhole = !isKept || (await Promise.race([this.upload?.complete(), wait(REST_MS)]));
    const { id, connection } = this;
    // Until here, a new connection goes on with the same video.
    this.id = undefined;
    if (id && connection) {
      const over = this.next(({ over }) => over).catch(() => undefined);
      connection.send({ stop: true });
      await over;
      connection.close();
    }
    this.connection = undefined;
    this.starting = undefined;
    this.isStopping = false;
    if (!isWhole) throw new Error('The end of the recording is missing');
  }

  /** Switches camera and microphone off. */
  release(): void {
    this.isReleased = true;
    removeEventListener('pagehide', this.onPageHide);
    if (this.id) this.connection?.send({ stop: true });
    this.endLinks();
    this.connection?.close();
    void this.opening?.then(endStream, () => undefined);
  }

  private readonly onPageHide = (): void => this.release();

  private async goLive(): Promise<string> {
    const stream = await this.openCamera();
    // Some cameras show no picture at first, so the preview may be missing.
    const preview = await Promise.race([pictureOf(stream).catch(() => undefined), wait(PREVIEW_MS)]);
    const opened = new Promise<void>((resolve) => {
      this.connection = new LiveConnection(this.place, {
        onOpen: () => {
          if (this.id) {
            this.connection?.send({ resume: this.id });
            // What was sent into the dead spot is sent again.
            this.tell({ refused: '' });
          }
          resolve();
        },
        onNews: (news) => this.onNews(news, stream),
        onLost: () => this.tell({ refused: '' }),
      });
    });
    await Promise.race([opened, wait(PATIENCE_MS).then(() => Promise.reject(new Error('The backend does not answer')))]);
    const started = this.next(({ started }) => started);
    this.connection?.send({ start: true, ...(preview && { preview }) });
    const id = (await started) as string;
    this.id = id;
    // The camera was unplugged, or is no longer allowed: viewers would see the last picture for ever.
    for (const track of stream.getVideoTracks()) track.onended = () => this.id && this.onOver();
    const upload = (this.upload = new RecordingUpload({
      send: async (piece, start) => this.id === id && this.sendPiece(piece, start),
      // When the backend refuses the recording, the live video goes on without it.
      onRefused: () => undefined,
    }));
    this.recorder = new PieceRecorder(stream, PIECE_MS, (piece) => {
      for (let start = 0; start < piece.size; start += LARGEST_PIECE) upload.add(piece.slice(start, start + LARGEST_PIECE));
    });
    await this.recorder.start();
    return id;
  }

  private onNews(news: LiveNews, stream: MediaStream): void {
    const { watcher, gone, from, signal, over } = news;
    if (watcher && (news.again || !this.links.has(watcher))) void this.link(watcher, stream);
    else if (gone) this.unlink(gone);
    else if (from && signal) void this.links.get(from)?.take(signal as LinkSignal);
    this.tell(news);
    if (!over || !this.id) return;
    this.id = undefined;
    this.starting = undefined;
    this.connection?.close();
    this.tell({ refused: '' });
    void this.recorder?.stop();
    this.endLinks();
    this.onOver();
  }

  private async link(name: string, stream: MediaStream): Promise<void> {
    if (this.isStopping) return;
    this.links.get(name)?.end();
    const link = new OutgoingStream({
      iceServers: this.place.iceServers,
      send: (signal) => this.connection?.send({ to: name, signal }),
      onLost: () => this.links.get(name) === link && this.unlink(name),
    });
    this.links.set(name, link);
    void this.limitWidths();
    await link.start(stream, 'VP8');
  }

  private unlink(name: string): void {
    this.links.get(name)?.end();
    this.links.delete(name);
    void this.limitWidths();
  }

  private async limitWidths(): Promise<void> {
    const { width = 0 } = WIDTHS.find(({ from }) => this.links.size >= from) ?? {};
    await Promise.all([...this.links.values()].map((link) => link.limitWidth(width)));
  }

  private endLinks(): void {
    for (const link of this.links.values()) link.end();
    this.links.clear();
  }

  private async sendPiece(piece: Blob, start: number): Promise<boolean> {
    const place = new ArrayBuffer(8);
    new DataView(place).setFloat64(0, start);
    const taken = this.next(({ size }) => (size === start + piece.size ? true : undefined));
    this.connection?.sendBytes(new Blob([place, piece]));
    return taken;
  }

  private tell(news: LiveNews): void {
    for (const hear of [...this.awaited]) hear(news);
  }

  /**
   * Waits for the next message of the backend that `read` understands. Fails when the backend refuses, when the connection
   * is lost, and after a while without an answer.
   */
  private next<Value>(read: (news: LiveNews) => Value | undefined): Promise<Value> {
    return new Promise((resolve, reject) => {
      const end = (act: () => void): void => {
        clearTimeout(timer);
        this.awaited.delete(hear);
        act();
      };
      const hear = (news: LiveNews): void => {
        const value = read(news);
        if (value !== undefined) end(() => resolve(value));
        else if (news.refused !== undefined) end(() => reject(new Error(news.refused)));
      };
      const timer = setTimeout(() => end(() => reject(new Error('The backend does not answer'))), PATIENCE_MS);
      this.awaited.add(hear);
    });
  }
}

const wait = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));

function endStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

/** The preview picture for cards. */
async function pictureOf(stream: MediaStream): Promise<string> {
  const video = document.createElement('video');
  Object.assign(video, { muted: true, playsInline: true, srcObject: stream });
  await video.play();
  const canvas = document.createElement('canvas');
  const scale = Math.min(1, PREVIEW_WIDTH / video.videoWidth);
  Object.assign(canvas, { width: video.videoWidth * scale, height: video.videoHeight * scale });
  canvas.getContext('2d')?.drawImage(video, 0, 0, canvas.width, canvas.height);
  video.srcObject = null;
  return canvas.toDataURL('image/jpeg', 0.7);
}
