/** Plays a video of YouTube. Its script loads when the first such video is tapped. */
import { customElement } from 'lit/decorators.js';
import { loadScript } from '@core/platform/load-script';
import { settings } from '@core/platform/settings';
import { EmbedPlayer, type Platform } from './embed-player';
import { youtubeId } from './platform-addresses';
import { PlayerState } from './player-state';

/**
 * Just the part of the library's player that is used here.
 */
interface YoutubePlayer {
  playVideo(): void;
  pauseVideo(): void;
  getCurrentTime(): number;
  seekTo(seconds: number, allowSeekAhead: boolean): void;
  destroy(): void;
}

interface YoutubeLibrary {
  ready(callback: () => void): void;
  Player: new (
    box: HTMLElement,
    options: {
      videoId: string;
      width: string;
      height: string;
      playerVars: Record<string, string | number>;
      events: { onReady(): void; onStateChange(event: { data: number }): void; onError(event: { data: number }): void };
    },
  ) => YoutubePlayer;
}

/**
 * Other numbers have no entry, and `connect` passes on nothing for them.
 */
const STATES: Partial<Record<number, PlayerState>> = { 0: PlayerState.ENDED, 1: PlayerState.PLAYING, 2: PlayerState.PAUSED };

@customElement('zux-videoplayer-youtube')
export class ZuxVideoplayerYoutubeComponent extends EmbedPlayer {
  protected readonly type = 'youtube';

  protected async connect(box: HTMLElement): Promise<Platform> {
    const library = await loadLibrary();
    // Turns the callbacks into a promise: `onReady` hands over the player, and an error before
    // that rejects, so `connect` fails with the number in its message.
    const player = await new Promise<YoutubePlayer>((resolve, reject) => {
      // The library replaces the box with its own frame. `made` may be used in `onReady`, as this
      // is called only after the constructor has returned.
      const made: YoutubePlayer = new library.Player(box, {
        videoId: youtubeId(this.source),
        width: '100%',
        height: '100%',
        playerVars: { controls: Number(this.controls), fs: Number(this.fullscreen), playsinline: 1, rel: 0 },
        events: {
          onReady: () => resolve(made),
          onStateChange: ({ data }) => STATES[data] && this.tell(STATES[data]),
          onError: ({ data }) => reject(new Error(`YouTube answers ${data}`)),
        },
      });
    });
    return {
      play: () => player.playVideo(),
      pause: () => player.pauseVideo(),
      getTime: () => player.getCurrentTime(),
      // `true` lets the player fetch parts that it has not loaded yet.
      seek: (seconds) => player.seekTo(seconds, true),
      destroy: () => player.destroy(),
    };
  }
}

async function loadLibrary(): Promise<YoutubeLibrary> {
  // An address in the settings takes precedence over the public one.
  await loadScript(settings.addresses['youtubePlayer'] ?? 'https://www.youtube.com/iframe_api');
  // The script offers its library as the global `YT`, so it can be read only after loading.
  const { YT: library } = globalThis as unknown as { YT: YoutubeLibrary };
  // The script loads further ones; then the player can be used.
  await new Promise<void>((resolve) => library.ready(resolve));
  return library;
}
