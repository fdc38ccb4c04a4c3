import { LiveBroadcaster } from './live-broadcaster';

/** A backend that takes its time to begin a video. */
class SlowBackend {
  static readonly heard: object[] = [];
  onopen?: () => void;
  onmessage?: (event: { data: string }) => void;
  private size = 0;

  constructor() {
    setTimeout(() => this.onopen?.());
  }

  send(data: string | Blob): void {
    if (data instanceof Blob) return this.answer({ size: (this.size += data.size - 8) });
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
  it('ends a video that begins only after the user has given up', async () => {
    vi.stubGlobal('WebSocket', SlowBackend);
    const canvas = document.createElement('canvas');
    const pen = canvas.getContext('2d');
    // Nothing is recorded of a picture that does not change.
    const painting = setInterval(() => pen?.fillRect(0, 0, Math.random() * 100, 9), 20);
    vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(canvas.captureStream(5));
    const broadcaster = new LiveBroadcaster(
      { serverUrl: 'http://shop.example/', token: 'token', iceServers: [] },
      () => undefined,
    );
    void broadcaster.start();
    await broadcaster.stop();
    expect(SlowBackend.heard.at(-1)).toEqual({ stop: true });
    broadcaster.release();
    clearInterval(painting);
    vi.unstubAllGlobals();
  });
});
