/** Films a broadcast: on the phone behind the page, on the desktop in a frame of its own. Both use the same `LiveBroadcaster`. */
import { runtime } from '@core/platform/runtime';
import type { BroadcastsService } from '@core/services/live/broadcasts.service';
import { LiveBroadcaster } from '@core/services/live/live-broadcaster';

export interface Studio {
  /** Shows the picture of the camera. */
  open(): Promise<void>;
  /** Returns the id of the live video. */
  start(): Promise<string>;
  /** Resolves when the whole recording has arrived, and fails when its end is missing. */
  stop(): Promise<void>;
  /** Ends a broadcast whose recording nobody needs. */
  discard(): Promise<void>;
  /** Turns off camera and microphone, and ends a broadcast that is still live. */
  release(): void;
}

export class CameraRefused extends Error {
  override readonly name = 'CameraRefused';
}

/** The class that makes the page transparent, so that the camera's picture behind it is seen. */
const SEE_THROUGH = 'camera-preview';
const VIEWFINDER =
  'position:fixed;inset:0;z-index:-1;width:100%;height:100%;object-fit:cover;transform:scaleX(-1);background:#111';

export class PhoneStudio implements Studio {
  private readonly broadcaster: LiveBroadcaster;
  private readonly viewfinder = document.createElement('video');

  constructor(broadcasts: BroadcastsService, onOver: () => void) {
    this.broadcaster = new LiveBroadcaster(broadcasts.getPlace(), onOver);
    Object.assign(this.viewfinder, { autoplay: true, playsInline: true, muted: true });
    this.viewfinder.style.cssText = VIEWFINDER;
    document.body.classList.add(SEE_THROUGH);
    document.body.append(this.viewfinder);
  }

  async open(): Promise<void> {
    try {
      this.viewfinder.srcObject = await this.broadcaster.openCamera();
    } catch {
      throw new CameraRefused();
    }
  }

  async start(): Promise<string> {
    await this.open();
    return this.broadcaster.start();
  }

  stop(): Promise<void> {
    return this.broadcaster.stop();
  }

  discard(): Promise<void> {
    return this.broadcaster.stop(false);
  }

  release(): void {
    this.broadcaster.release();
    this.viewfinder.srcObject = null;
    this.viewfinder.remove();
    document.body.classList.remove(SEE_THROUGH);
  }
}

/** Milliseconds in which the frame has to start. After that it is told once more. */
const START_MS = 5_000;
const TRIES = 2;
/** The rest of a recording gets a minute. */
const STOP_MS = 75_000;
const DISCARD_MS = 12_000;
/** Milliseconds for which a frame can start: its token lasts an hour. */
const FRESH_MS = 50 * 60_000;

type FrameEvent = { name: string; data?: unknown };

export class FrameStudio implements Studio {
  private readonly events = new EventTarget();
  private isOnAir = false;
  private loadedAt = 0;

  /** `show` puts a new frame with this address into the page. */
  constructor(
    private readonly broadcasts: BroadcastsService,
    private readonly show: (address: string) => void,
    private readonly frame: () => HTMLIFrameElement | undefined,
    private readonly onOver: () => void,
  ) {
    addEventListener('message', this.hear);
  }

  /** Does nothing while the frame can still start. */
  async open(): Promise<void> {
    if (Date.now() - this.loadedAt < FRESH_MS) return;
    this.show(await this.broadcasts.getIframeKey());
    await this.next(['loaded'], START_MS);
  }

  async start(): Promise<string> {
    await this.open();
    for (let tries = 0; tries < TRIES; tries++) {
      const answer = this.next(['registeredBroadcastId', 'error'], START_MS);
      this.say('start');
      const { name, data } = (await answer) ?? {};
      if (name === 'error' && data === 'camera') throw new CameraRefused();
      if (name === 'registeredBroadcastId') {
        this.isOnAir = true;
        return String(data);
      }
    }
    throw new Error('The frame does not go on air');
  }

  async stop(): Promise<void> {
    this.isOnAir = false;
    const end = this.next(['stopped', 'cut'], STOP_MS);
    this.say('stop');
    if ((await end)?.name !== 'stopped') throw new Error('The end of the recording is missing');
  }

  async discard(): Promise<void> {
    this.isOnAir = false;
    const end = this.next(['stopped'], DISCARD_MS);
    this.say('discard');
    await end;
  }

  /** Removing the frame also turns off its camera. */
  release(): void {
    removeEventListener('message', this.hear);
    this.frame()?.remove();
  }

  private get origin(): string {
    return new URL(this.frame()?.src ?? location.href).origin;
  }

  private say(word: 'start' | 'stop' | 'discard'): void {
    this.frame()?.contentWindow?.postMessage(word, this.origin);
  }

  private readonly hear = ({ source, origin, data }: MessageEvent<{ broadcasterEvent?: FrameEvent } | null>): void => {
    const frame = this.frame()?.contentWindow;
    if (!frame || source !== frame || origin !== this.origin || !data?.broadcasterEvent) return;
    const { name } = data.broadcasterEvent;
    this.events.dispatchEvent(new CustomEvent(name, { detail: data.broadcasterEvent }));
    if (name === 'loaded') this.loadedAt = Date.now();
    if (name !== 'over' || !this.isOnAir) return;
    this.isOnAir = false;
    this.onOver();
  };

  /** Waits for the next of these events. Nothing if none comes in time. */
  private next(names: string[], patience: number): Promise<FrameEvent | undefined> {
    return new Promise((resolve) => {
      const ending = new AbortController();
      const end = (event?: Event): void => {
        clearTimeout(timer);
        ending.abort();
        resolve((event as CustomEvent<FrameEvent> | undefined)?.detail);
      };
      const timer = setTimeout(() => end(), patience);
      for (const name of names) this.events.addEventListener(name, end, { signal: ending.signal });
    });
  }
}

export const filmsInFrame = (): boolean => runtime.layout === 'web';
