/**
 * The video player that pages use. It chooses the right player for the kind of video, and gives all of them the same
 * functions: playing, pausing and moving to a time, a tap that opens the whole screen, and the header there.
 *
 * @fires played
 * @fires isPlaying
 * @fires playerStateChanges
 * @fires videoHeaderChanges
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { nativeBridge } from '@core/platform/native-bridge';
import { namedElement } from '@design-system/cards/late-element';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import { isAndroidDevice, isIOSDevice, isIpadProModel, isNativeShell, isSafariBrowser, isTablet } from '@helpers/device';
import { closestElement } from '@helpers/dom';
import { generateUniqueId } from '@helpers/ids';
import { convertLocalFileUrl, isCloudinaryUrl } from '@helpers/media-hosts';
import { ImageUrlBuilder, videoPosterUrl } from '@helpers/media-url';
import { observeIntersection } from '@helpers/observers';
import { securedDocumentUrl } from '@helpers/secured-media';
import { translateKey } from '@helpers/texts';
import type { Overlay } from '@design-system/foundation/overlays/overlay';
import { dismissTopModal, openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { coreStyles } from './core.styles';
import {
  PlayerState,
  type VideoModalOptions,
  type VideoPlayer,
  type VideoPlayerCoreParameters,
  type VideoPlayerType,
} from './player-state';
import './zux-videoplayer-videojs';

/** Milliseconds for which the header stays visible over a playing video. */
const HEADER_TIME = 3000;

/**
 * Calls from the page go to the inner player, and the states that it reports come back through
 * onState. Much here depends on whether the video has played before: until then a new time is only
 * kept in pendingSeek and playback is started, because the move is made once the video plays.
 */
@customElement('zux-videoplayer-core')
export class ZuxVideoPlayerCoreComponent extends ZuxElement {
  static override styles = [baseStyles, coreStyles];

  @property() type: VideoPlayerType = 'videojs';
  @property({ attribute: false }) videoPlayerCoreParameters: VideoPlayerCoreParameters = {};
  @property({ attribute: false }) modalOptions?: VideoModalOptions;
  /** A tap opens the video over the whole screen. Within the page, it is only a picture. */
  @property({ type: Boolean }) blockControlAndAutoPlayOnTap = false;
  @property({ type: Boolean }) preventAutoResume = false;
  /** The media host delivers the video as it is stored, without converting it. */
  @property({ attribute: false }) preventVcAuto = true;
  /**
   * Switched by turnHeader while the player is a modal, so a value set from outside lasts only
   * until the next change there.
   */
  @property({ attribute: false }) showHeader = true;
  /** The player ignores taps and keys, which are meant for the elements around it. */
  @property({ type: Boolean }) readonly = false;
  @property({ type: Boolean }) preventAutoPauseOnBlur = false;
  @state() private isLandscape = false;

  /**
   * Sent with "isPlaying", so that listeners can tell which player has started.
   */
  private readonly playerId = generateUniqueId();
  /**
   * The last state reported. It is undefined before the first report and again after removal.
   */
  private playerState?: PlayerState;
  /**
   * True until the video plays for the first time; putting the element back into the page does not
   * reset it.
   */
  private initialPlay = true;
  private initialClick = true;
  private hasStarted = false;
  /** The time in seconds to which the video moves once it plays. */
  private pendingSeek?: number;
  /**
   * The last play and pause requests wait for each other, so that play, pause, play reach the
   * player in that order.
   */
  private lastPlay?: Promise<unknown>;
  private lastPause?: Promise<unknown>;
  private headerTimer?: ReturnType<typeof setTimeout>;
  private sight?: IntersectionObserver;

  // What others ask for

  /** Resolves at once. When a pause follows, it is done after the video has started. */
  async playVideo(): Promise<false> {
    const { playerInstance: player } = this;
    if (!player) return false;
    // A refused play is caught, so a pause that waits for it can still run. A time that was asked
    // for is then set without playing.
    const play = (): Promise<unknown> => player.playVideo().catch(() => this.seekWithoutPlaying());
    this.lastPlay = this.lastPause ? this.lastPause.then(play) : play();
    return false;
  }

  async pauseVideo(): Promise<false> {
    const { playerInstance: player } = this;
    if (!player) return false;
    const pause = (): Promise<unknown> => player.pauseVideo().catch(() => undefined);
    this.lastPause = this.lastPlay ? this.lastPlay.then(pause) : pause();
    return false;
  }

  async getCurrentTime(): Promise<number> {
    // The value -1 means that there is no player to ask; beforeDismiss turns it into 0.
    return this.playerInstance?.getCurrentTime() ?? -1;
  }

  /** Moves to a time. A video that has not been played yet starts there. */
  async updateCurrentTime(seconds: number): Promise<void> {
    const { playerInstance: player } = this;
    if (!player) return;
    // When a page that was put aside comes back, its player starts anew.
    if (this.initialPlay || !this.playerState) {
      // Must be set before playing starts, as onState looks for it when the video plays. If
      // playing is refused, seekWithoutPlaying uses it instead. Both clear it, so the time is
      // applied once.
      this.pendingSeek = seconds;
      await this.playVideo();
      return;
    }
    await player.updateCurrentTime(seconds);
    // True for everything that the videojs player shows, not only for adaptive streams.
    const isStream = this.type === 'videojs';
    // After a move, the two kinds of player are treated in opposite ways. Players of other
    // platforms are paused if the video must stay paused, while the videojs player is told to play
    // if it need not.
    if (this.staysPaused && !isStream) await this.pauseVideo();
    if (!this.staysPaused && isStream) await this.playVideo();
  }

  async togglePlay(): Promise<void> {
    this.notePlayed();
    if (this.playerState === PlayerState.PLAYING) {
      await this.pauseVideo();
      return;
    }
    if (!this.staysPaused) await this.playVideo();
    // Without the blocked controls, the tap is finished here. Otherwise the player's element must
    // be loaded before it can open the whole screen.
    if (!this.blockControlAndAutoPlayOnTap || !(await loadElement(this.tag))) return;
    // The player in the page must be silent while the same video is open over the whole screen.
    await this.pauseVideo();
    const outcome = await this.playerInstance?.onTriggerFullscreen(this.modalOptions);
    // The video goes on in the page from the time reached there. A result of 0 or none leaves the
    // page's player where it is.
    if (outcome?.data) await this.updateCurrentTime(outcome.data);
  }

  /** The modal calls this when the user closes it in any way. */
  async beforeDismiss(): Promise<void> {
    const hasEnded = this.playerState === PlayerState.ENDED;
    // The modal closes with the time reached: 0 after the end, and also 0 when getCurrentTime
    // gives -1.
    await dismissTopModal(hasEnded ? 0 : Math.max(0, await this.getCurrentTime()), this);
  }

  // Events of the player

  private get tag(): string {
    // The same name serves to load, draw and find the player: the type "youtube" gives
    // "zux-videoplayer-youtube".
    return `zux-videoplayer-${this.type}`;
  }

  private get playerInstance(): VideoPlayer | null {
    // Looked up anew each time, since the element changes with the type. It is null before the
    // first drawing, so callers must check.
    return this.renderRoot.querySelector<VideoPlayer>(this.tag);
  }

  private get staysPaused(): boolean {
    return this.preventAutoResume || Boolean(this.videoPlayerCoreParameters.preventAutoResume);
  }

  /** A tap on the cover of another platform's video counts only once, like any other. */
  private onPlayed(event: Event): void {
    // The inner event ends here, and notePlayed sends the component's own one instead.
    event.stopPropagation();
    this.notePlayed();
  }

  private notePlayed(): void {
    // A tap, the inner player's event and the first playing state all lead here, but "played" is
    // sent once in the life of the element.
    if (!this.initialClick) return;
    this.initialClick = false;
    this.emit('played', true);
  }

  private onState({ detail }: CustomEvent<PlayerState>): void {
    this.playerState = detail;
    if (detail === PlayerState.PLAYING) {
      this.initialPlay = false;
      this.emit('isPlaying', this.playerId);
      this.notePlayed();
      if (this.pendingSeek !== undefined) {
        const isSlow = this.type === 'videojs' && (isSafariBrowser() || isIOSDevice());
        // Safari and iOS get 200 ms before the move. Elsewhere the timer of 0 ms still lets this
        // handler finish first.
        setTimeout(() => void this.seekWhilePlaying(), isSlow ? 200 : 0);
      }
    }
    const { startTime } = this.videoPlayerCoreParameters;
    // The start time counts only at the first readiness, so a later one does not jump back. With
    // 12, updateCurrentTime keeps 12 as the pending time and starts the video, which moves there
    // once it plays. A start time of 0 is handled in the same way.
    if (detail === PlayerState.PLAYER_READY && startTime !== undefined && !this.hasStarted) {
      this.hasStarted = true;
      void this.updateCurrentTime(startTime);
    }
    if (!this.isModal) return;
    this.revealHeader();
    if (detail === PlayerState.ENDED && this.modalOptions?.closeModalOnEnd) void dismissTopModal(0, this);
  }

  private async seekWhilePlaying(): Promise<void> {
    const { pendingSeek } = this;
    this.pendingSeek = undefined;
    if (pendingSeek !== undefined) await this.playerInstance?.updateCurrentTime(pendingSeek);
    // Playing was needed only to reach the time, so a video that must stay paused stops again.
    if (this.staysPaused) await this.pauseVideo();
  }

  /** Called when the browser waits for a tap before it plays: moves the video without playing it. */
  private async seekWithoutPlaying(): Promise<void> {
    const { pendingSeek } = this;
    this.pendingSeek = undefined;
    if (pendingSeek !== undefined) await this.playerInstance?.updateCurrentTime(pendingSeek);
  }

  // From creation to removal

  override connectedCallback(): void {
    super.connectedCallback();
    document.addEventListener('visibilitychange', this.onVisibility);
    // At the first insertion nothing is drawn yet, and componentDidLoad does this. When the
    // element is put back, it has to be set up again here.
    if (this.hasUpdated) this.watch();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    document.removeEventListener('visibilitychange', this.onVisibility);
    this.sight?.disconnect();
    clearTimeout(this.headerTimer);
    if (this.isModal) this.leaveModal();
    // Requests to a new player must not wait for those of the old one. Without a state,
    // updateCurrentTime starts the video anew before it moves.
    this.lastPlay = this.lastPause = this.playerState = undefined;
  }

  protected override componentDidLoad(): void {
    this.watch();
  }

  private watch(): void {
    if (this.isModal) this.enterModal();
    // A video that has already played does not start by itself when its element is put back.
    if (!this.videoPlayerCoreParameters.autoPlayOnEnteringViewPort || !this.initialPlay) return;
    // The lower edge of the visible area counts as 200 pixels further down, and the whole video
    // must lie within it.
    const options = { rootMargin: '0px 0px 200px 0px', threshold: 1 };
    const isGenerous = (isNativeShell() && isIOSDevice()) || isSafariBrowser();
    this.sight = observeIntersection(
      this,
      (entries) => {
        // Safari and the iOS app may also start when the reported visible share is 0.
        if (!entries.some((entry) => entry.isIntersecting && (entry.intersectionRatio > 0 || isGenerous))) return;
        // Stops watching, so that scrolling past again does not restart a video that the user has
        // paused.
        this.sight?.disconnect();
        void this.playVideo();
      },
      options,
    );
  }

  /**
   * A field rather than a method, so that adding and removing the listener use the same function.
   * The video is only paused here; nothing resumes it when the page is visible again.
   */
  private readonly onVisibility = (): void => {
    if (document.hidden && !this.preventAutoPauseOnBlur && this.playerState === PlayerState.PLAYING) void this.pauseVideo();
  };

  // Over the whole screen

  private get isModal(): boolean {
    // Blocked controls win over the modal mode, so a picture that waits for a tap never hides the
    // status bar or shows the header.
    return Boolean(this.modalOptions?.modalMode) && !this.blockControlAndAutoPlayOnTap;
  }

  /** Whether the player is the only content of a modal: then the player must close it. */
  private get isModalContent(): boolean {
    return closestElement<HTMLElement & Overlay>(this, 'zux-ion-modal')?.dialogContentElement === this;
  }

  private enterModal(): void {
    // Read once at the start, as the change event comes only when the device is turned.
    this.onTurn();
    if (!isNativeShell()) return;
    const { orientation, statusBar } = nativeBridge();
    void orientation.unlock();
    void statusBar.hide();
    screen.orientation.addEventListener('change', this.onTurn);
  }

  /** Runs whenever the modal closes, also before the end of the video. */
  private leaveModal(): void {
    if (!isNativeShell()) return;
    screen.orientation.removeEventListener('change', this.onTurn);
    const { orientation, statusBar } = nativeBridge();
    const isPhone = !isIpadProModel() && !isTablet();
    // Tablets stay free to turn, as only phones are locked upright again.
    if (isPhone) void orientation.lock(isAndroidDevice() ? 'portrait-primary' : 'portrait');
    void statusBar.show();
  }

  private readonly onTurn = (): void => {
    // In a browser this is false, whatever the shape of the window.
    this.isLandscape = isNativeShell() && nativeBridge().orientation.type.startsWith('landscape');
  };

  /**
   * Each state change, mouse move or touch in a modal starts the time again: a move after 2
   * seconds hides the header 5 seconds after the start. If the video is not playing, the header
   * stays.
   */
  private readonly revealHeader = (): void => {
    clearTimeout(this.headerTimer);
    this.turnHeader(true);
    if (this.playerState !== PlayerState.PLAYING) return;
    this.headerTimer = setTimeout(() => this.turnHeader(false), HEADER_TIME);
  };

  private turnHeader(isShown: boolean): void {
    // Repeated mouse moves over a visible header send no further events.
    if (this.showHeader === isShown) return;
    this.showHeader = isShown;
    this.emit('videoHeaderChanges', isShown);
  }

  // What is drawn

  protected override hostClasses() {
    return {
      'modal-mode': this.isModal,
      'scale-up-width': this.videoPlayerCoreParameters.scaledUpInWidth,
    };
  }

  protected override render() {
    const { isModal, blockControlAndAutoPlayOnTap, readonly } = this;
    return html`
      <div
        class="outer-container"
        ?inert=${readonly}
        @playerStateChanges=${this.onState}
        @played=${this.onPlayed}
        @mousemove=${isModal ? this.revealHeader : nothing}
        @touchstart=${isModal ? this.revealHeader : nothing}
      >
        ${
          blockControlAndAutoPlayOnTap
            ? html`
                <button
                  class="overlay"
                  aria-label=${translateKey('PLAYVIDEO')}
                  @click=${(event: Event) => {
                    event.stopPropagation();
                    void this.togglePlay();
                  }}
                ></button>
              `
            : nothing
        }
        ${namedElement(this.tag, this.playerProperties)} ${isModal ? this.renderHeader() : nothing}
      </div>
    `;
  }

  private get playerProperties(): Record<string, unknown> {
    const { extraClass = '', ...parameters } = this.videoPlayerCoreParameters;
    const { isModal, isLandscape, modalOptions } = this;
    let { source = '', poster } = parameters;
    if (isCloudinaryUrl(source)) {
      // For this media host, the poster made from the video replaces one given in the parameters.
      poster = videoPosterUrl(source);
      if (!this.preventVcAuto && !source.includes('vc_auto')) source = new ImageUrlBuilder(source).videoCodec().getUrl();
    }
    const secured = securedDocumentUrl(source);
    // Only the address of a local file is replaced here; other sources are handed on without the
    // change made for this check.
    if (secured.includes('file://')) source = convertLocalFileUrl(secured);
    const className = [isLandscape && 'landscape', isModal && 'modal-mode', extraClass].filter(Boolean).join(' ');
    // What follows the parameters overrides them. A modal already fills the screen, so its player
    // gets no button for it.
    return { ...parameters, source, poster, className, modalOptions, ...(isModal && { fullscreen: false }) };
  }

  private renderHeader() {
    const { disableHeader, header = 'VIDEO', modalSecondaryActions, showSendOnly, document: sent } = this.modalOptions ?? {};
    // A header that is turned off still appears when the player is all that the modal holds, since
    // the user needs its close button. The title is then left empty.
    if (disableHeader && !this.isModalContent) return nothing;
    return html`
      <header class=${this.showHeader ? '' : 'away'}>
        <zux-icon-button icon="close" color="light" text="CLOSE" @click=${() => this.close()}></zux-icon-button>
        <h2>${disableHeader ? nothing : translateKey(header)}</h2>
        ${
          showSendOnly
            ? html`
                <zux-button fill="transparent" color="light" @click=${() => dismissTopModal(sent, this)}>
                  ${translateKey('ZUVEXASEND')}
                </zux-button>
              `
            : modalSecondaryActions?.length && !this.isLandscape
              ? html`
                  <zux-icon-button
                    icon="more"
                    color="light"
                    text="MORE"
                    @click=${(event: Event) =>
                      openActionSheet(modalSecondaryActions, undefined, {}, event.currentTarget as Element, event)}
                  ></zux-icon-button>
                `
              : nothing
        }
      </header>
    `;
  }

  private close(): Promise<void> {
    return this.beforeDismiss();
  }
}
