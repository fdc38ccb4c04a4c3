/*
 * Runs the broadcaster against a fake `WebSocket`, with a painted canvas in place of the camera.
 * Connections share static state: `heard` collects the JSON requests that arrive, and `isAway`
 * cuts the network for the present socket and for later ones.
 */
import { LiveBroadcaster } from './live-broadcaster';

/** A backend that takes its time to begin a video, and to which the network can be lost. */
class SlowBackend {
  static heard: object[] = [];
  static isAway = false;
  static current?: SlowBackend;
  onopen?: () => void;
  onclose?: (event: { code: number }) => void;
  onmessage?: (event: { data: string }) => void;

  constructor() {
    SlowBackend.current = this;
    // Waits one turn, because `bySocket` sets its handlers only after the constructor has
    // returned.
    setTimeout(() => (SlowBackend.isAway ? this.onclose?.({ code: 1006 }) : this.onopen?.()));
  }

  static lose(): void {
    this.isAway = true;
    this.current?.onclose?.({ code: 1006 });
  }

  send(data: string | Blob): void {
    if (SlowBackend.isAway) return;
    if (data instanceof Blob) {
      // The first 8 bytes hold where the piece starts, so they don't count: 1,008 bytes with start
      // 4,000 give 5,000, the sum `sendPiece` waits for.
      const size = (start: ArrayBuffer) => new DataView(start).getFloat64(0) + data.size - 8;
      return void data
        .slice(0, 8)
        .arrayBuffer()
        .then((start) => this.answer({ size: size(start) }));
    }
    const request = JSON.parse(data) as object;
    SlowBackend.heard.push(request);
    if ('token' in request) this.answer({ ready: true });
    if ('start' in request) this.answer({ started: 'video' }, 100);
    if ('stop' in request) this.answer({ over: true });
  }

  close(): void {
    this.onmessage = undefined;
  }

  private answer(news: object, after = 0): void {
    setTimeout(() => this.onmessage?.({ data: JSON.stringify(news) }), after);
  }
}

describe('LiveBroadcaster', () => {
  let painting: ReturnType<typeof setInterval>;
  let broadcaster: LiveBroadcaster;
  beforeEach(() => {
    Object.assign(SlowBackend, { heard: [], isAway: false });
    vi.stubGlobal('WebSocket', SlowBackend);
    const canvas = document.createElement('canvas');
    const pen = canvas.getContext('2d');
    // Nothing is recorded of a picture that does not change.
    painting = setInterval(() => pen?.fillRect(0, 0, Math.random() * 100, 9), 20);
    vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(canvas.captureStream(5));
    broadcaster = new LiveBroadcaster({ serverUrl: 'http://shop.example/', token: 'token', iceServers: [] }, () => undefined);
  });
  afterEach(() => {
    broadcaster.release();
    clearInterval(painting);
    vi.unstubAllGlobals();
  });

  it('ends a video that begins only after the user has given up', async () => {
    void broadcaster.start();
    // No id is known yet, so `stop` waits for the start to finish; otherwise the video would begin
    // after it.
    await broadcaster.stop(false);
    expect(SlowBackend.heard.at(-1)).toEqual({ stop: true });
  });

  it('sends the rest of a recording that was finished in a dead spot', async () => {
    await broadcaster.start();
    SlowBackend.lose();
    const stopping = broadcaster.stop();
    // Shorter than the second that `LiveConnection` waits before it reconnects, so its first new
    // attempt finds the backend again.
    await new Promise((resolve) => setTimeout(resolve, 300));
    SlowBackend.isAway = false;
    await stopping;
    // Pieces are blobs and never enter `heard`, so these two requests are neighbours.
    expect(SlowBackend.heard.slice(-2)).toEqual([{ resume: 'video' }, { stop: true }]);
  });
});
