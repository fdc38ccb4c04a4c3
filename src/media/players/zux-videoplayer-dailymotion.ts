/** Plays a video of Dailymotion. Its script loads when the first such video is tapped. */
import { customElement } from 'lit/decorators.js';
import { loadScript } from '@core/platform/load-script';
import { settings } from '@core/platform/settings';
import { EmbedPlayer, type Platform } from './embed-player';
import { dailymotionId } from './platform-addresses';
import { PlayerState } from './player-state';

interface DailymotionPlayer extends HTMLElement {
  currentTime: number;
  play(): void;
  pause(): void;
  seek(seconds: number): void;
}

interface DailymotionLibrary {
  player(box: HTMLElement, options: { video: string; width: string; height: string; params: object }): DailymotionPlayer;
}

/**
 * The keys are the library's event names; connect listens to just these and passes on the matching
 * state.
 */
const STATES = { play: PlayerState.PLAYING, pause: PlayerState.PAUSED, end: PlayerState.ENDED };

@customElement('zux-videoplayer-dailymotion')
export class ZuxVideoplayerDailymotionComponent extends EmbedPlayer {
  protected readonly type = 'dailymotion';

  /**
   * Resolves only when the player can take commands. The script must load first, because it
   * provides the global DM that creates the player in the box.
   */
  protected async connect(box: HTMLElement): Promise<Platform> {
    // An address in the settings takes precedence over the library's usual one.
    await loadScript(settings.addresses['dailymotionPlayer'] ?? 'https://api.dmcdn.net/all.js');
    const { DM: library } = globalThis as unknown as { DM: DailymotionLibrary };
    const params = { controls: this.controls, 'queue-enable': false, 'endscreen-enable': false };
    const player = library.player(box, { video: dailymotionId(this.source), width: '100%', height: '100%', params });
    // Added before the wait below, so that a state reported before "apiready" is not missed.
    for (const [name, state] of Object.entries(STATES)) player.addEventListener(name, () => this.tell(state));
    // Without this wait, the caller could send play or seek to a player that is not ready for
    // them.
    await new Promise((resolve) => player.addEventListener('apiready', resolve, { once: true }));
    return {
      play: () => player.play(),
      pause: () => player.pause(),
      // Read from the player at each call, so the time is current and not the one at connection.
      getTime: () => player.currentTime,
      seek: (seconds) => player.seek(seconds),
      destroy: () => player.remove(),
    };
  }
}
