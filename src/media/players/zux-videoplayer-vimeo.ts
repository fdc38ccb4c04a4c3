/** Plays a video from Vimeo. People can't skip what they have not seen yet. */
import { customElement } from 'lit/decorators.js';
import { EmbedPlayer, type Platform } from './embed-player';
import { PlayerState } from './player-state';
import { vimeoFrame } from './platform-addresses';

@customElement('zux-videoplayer-vimeo')
export class ZuxVideoplayerVimeoComponent extends EmbedPlayer {
  protected readonly type = 'vimeo';
  /** The furthest second that the user has seen. */
  private furthest = 0;

  override async updateCurrentTime(seconds: number): Promise<void> {
    // Seeking ends at the furthest second seen, or at the start time if that is later. With 40
    // seen and no start time, 90 becomes 40, while 20 stays 20.
    await super.updateCurrentTime(Math.min(seconds, Math.max(this.furthest, this.startTime ?? 0)));
  }

  override async onTriggerFullscreen(modalOptions = this.modalOptions) {
    const outcome = await super.onTriggerFullscreen(modalOptions);
    // What was seen in the modal counts here too; otherwise going on at its time would be cut back
    // to the old limit.
    this.furthest = Math.max(this.furthest, outcome?.data ?? 0);
    return outcome;
  }

  /** Contacts the platform at once, without waiting for a tap. */
  protected override begin(): void {
    if (this.source) void this.reach();
  }

  protected async connect(box: HTMLElement): Promise<Platform> {
    // Loaded on demand, so pages without such a video don't fetch the library.
    const { default: Player } = await import('@vimeo/player');
    const frame = document.createElement('iframe');
    Object.assign(frame, { src: vimeoFrame(this.source, this.controls), allow: 'autoplay; fullscreen', title: 'Vimeo' });
    frame.allowFullscreen = this.fullscreen;
    box.append(frame);
    const player = new Player(frame);
    const follow = (name: 'play' | 'pause' | 'ended', state: PlayerState): void => player.on(name, () => this.tell(state));
    follow('play', PlayerState.PLAYING);
    follow('pause', PlayerState.PAUSED);
    follow('ended', PlayerState.ENDED);
    // Going back reports smaller times, which must not lower the limit.
    player.on('timeupdate', ({ seconds }) => (this.furthest = Math.max(this.furthest, seconds)));
    // The platform is handed over only when the frame answers, so its methods can be used at once.
    await player.ready();
    return {
      play: () => player.play(),
      pause: () => player.pause(),
      getTime: () => player.getCurrentTime(),
      seek: (seconds) => player.setCurrentTime(seconds),
      destroy: () => player.destroy(),
    };
  }
}
