/**
 * The base of players for videos on other platforms, which are shown in a frame of that platform. When the platform can't
 * be reached, the player says so. Each subclass only knows how to talk to its platform's frame.
 *
 * @fires playerStateChanges
 * @fires played
 */
import { html, nothing } from 'lit';
import { property, query, state } from 'lit/decorators.js';
import { inTime } from '@core/platform/in-time';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { isAppOffline } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import { presentVideoModal } from '@design-system/foundation/overlays/media-viewers';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement, type Watchers } from '@design-system/foundation/zux-element';
import { PlayerState, type VideoModalOptions, type VideoPlayer, type VideoPlayerType } from './player-state';

/** The functions of the platform's own player. */
export interface Platform {
  play(): unknown;
  pause(): unknown;
  getTime(): number | Promise<number>;
  seek(seconds: number): unknown;
  destroy(): unknown;
}

/** Milliseconds after which a platform counts as unreachable. */
const PATIENCE = 10_000;

export abstract class EmbedPlayer extends ZuxElement implements VideoPlayer {
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: block;
        width: 100%;
        aspect-ratio: 16 / 9;
        background: var(--dark);
        color: var(--light);
      }
      :host(.modal-mode) {
        height: 100%;
        aspect-ratio: auto;
      }
      .frame,
      .frame > *,
      iframe,
      .cover,
      img {
        position: absolute;
        inset: 0;
        width: 100%;
        height: 100%;
        border: 0;
      }
      img {
        object-fit: cover;
        opacity: 0.5;
      }
      .frame.error {
        pointer-events: none;
      }
      .cover {
        display: grid;
        place-content: center;
        justify-items: center;
        gap: var(--spacing-16);
        padding: var(--spacing-16);
        background: none;
        color: inherit;
        font: inherit;
        text-align: center;
        cursor: pointer;
      }
      .cover > * {
        position: relative;
      }
    `,
  ];
  static override watchers: Watchers<EmbedPlayer> = { source: (player) => player.restart() };

  @property() source = '';
  @property() poster?: string;
  @property({ attribute: false }) controls = true;
  /** Allows the frame to fill the whole screen. */
  @property({ attribute: false }) fullscreen = false;
  @property({ attribute: false }) startTime?: number;
  @property({ attribute: false }) modalOptions?: VideoModalOptions;
  @state() private phase: 'waiting' | 'loading' | 'ready' | 'unreachable' = 'waiting';
  @query('.frame') private frame!: HTMLElement;

  protected abstract readonly type: VideoPlayerType;
  /** Creates the platform's player in the box, and resolves when it can play. */
  protected abstract connect(box: HTMLElement): Promise<Platform>;

  private platform?: Promise<Platform | undefined>;
  private round = 0;

  async playVideo(): Promise<void> {
    await (await this.reach())?.play();
  }

  /** Who closes or enlarges a video does not wait for a platform that has not answered yet. */
  async pauseVideo(): Promise<void> {
    const pausing = this.platform?.then((platform) => platform?.pause());
    if (this.phase === 'ready') await pausing;
  }

  async getCurrentTime(): Promise<number> {
    return this.phase === 'ready' ? ((await (await this.platform)?.getTime()) ?? 0) : (this.startTime ?? 0);
  }

  async updateCurrentTime(seconds: number): Promise<void> {
    await (await this.platform)?.seek(seconds);
  }

  async onTriggerFullscreen(modalOptions = this.modalOptions) {
    const startTime = await this.getCurrentTime();
    await this.pauseVideo();
    return presentVideoModal(this.type, { source: this.source, startTime, poster: this.poster }, modalOptions);
  }

  override connectedCallback(): void {
    super.connectedCallback();
    if (this.hasUpdated) this.begin();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.end();
  }

  protected override componentDidLoad(): void {
    this.begin();
  }

  /** Over the whole screen, the user has already asked for the video. Within a page, the platform is not contacted before a tap. */
  protected begin(): void {
    if (this.classList.contains('modal-mode')) void this.reach();
  }

  protected restart(): void {
    this.end();
    this.begin();
  }

  private end(): void {
    this.round++;
    void this.platform?.then((platform) => platform?.destroy()).catch(() => undefined);
    this.platform = undefined;
    this.phase = 'waiting';
    this.frame.replaceChildren();
  }

  protected tell(playerState: PlayerState): void {
    if (this.isConnected) this.emit('playerStateChanges', playerState);
  }

  protected reach(): Promise<Platform | undefined> {
    this.platform ??= this.open(++this.round);
    return this.platform;
  }

  private async open(round: number): Promise<Platform | undefined> {
    if (!this.source) return undefined;
    this.phase = 'loading';
    try {
      if (isAppOffline()) throw new Error('There is no network');
      const box = document.createElement('div');
      this.frame.replaceChildren(box);
      const platform = await inTime(this.connect(box), PATIENCE);
      if (round !== this.round) return undefined;
      this.phase = 'ready';
      this.tell(PlayerState.PLAYER_READY);
      return platform;
    } catch {
      if (round !== this.round) return undefined;
      this.phase = 'unreachable';
      // Removes the frame, as it would show the browser's own error page.
      this.frame.replaceChildren();
      this.platform = undefined;
      return undefined;
    }
  }

  protected override render() {
    return html`
      <div class="frame ${this.phase === 'unreachable' ? 'error' : ''}"></div>
      ${this.phase === 'ready' ? nothing : this.renderCover()}
    `;
  }

  /** The cover with the play button. A tap on it counts as playing the video, even if the platform does not answer. */
  private renderCover() {
    const { phase, poster } = this;
    return html`
      <button
        class="cover"
        aria-label=${phase === 'unreachable' ? nothing : translateKey('PLAYVIDEO')}
        @click=${() => {
          this.emit('played', true);
          void this.playVideo();
        }}
      >
        ${
          poster
            ? html`
                <img src=${poster} alt="" />
              `
            : nothing
        }
        ${
          phase === 'loading'
            ? html`
                <zux-loader size="large"></zux-loader>
              `
            : html`
                <zux-icon name="play" size="extra-large"></zux-icon>
              `
        }
        ${
          phase === 'unreachable'
            ? html`
                <span role="alert">${translateKey('VIDEOPLATFORMFAILED')}</span>
              `
            : nothing
        }
      </button>
    `;
  }
}
