/**
 * Plays a video file within the page. The browser's own video element starts at once, and gets its controls when these have
 * loaded. Used only by `zux-videoplayer-core`.
 *
 * @fires playerStateChanges
 * @fires playerClicked
 * @fires videoWidthSet
 */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { closestAspectRatio } from '@helpers/image-size';
import '@design-system/foundation/components/zux-icon';
import { isWebHost } from '@helpers/device';
import { isAppOffline } from '@helpers/host-bridge';
import { isCloudinaryUrl } from '@helpers/media-hosts';
import { videoPosterUrl } from '@helpers/media-url';
import { observeIntersection } from '@helpers/observers';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { whenOnline } from '@helpers/when-online';
import { presentVideoModal } from '@design-system/foundation/overlays/media-viewers';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement, type Watchers } from '@design-system/foundation/zux-element';
import { formateTime, isValidDuration } from '@design-system/widgets/audio/sound';
import { playerSize } from './player-size';
import { PlayerState, type VideoModalOptions, type VideoPlayer, type VideoSubtitle } from './player-state';
import { streamStyles } from './stream.styles';
import { loadTracks } from './subtitle-tracks';
import { type Kit, equipVideo } from './video-kit';
import { fallbackSources, firstSource, playableSource, videoTypeOf } from './video-sources';

/**
 * With 1, these are the ratios of width to height that `preserveAspectRatio` offers for a
 * scaled-up player.
 */
const PORTRAIT = 0.75;
const LANDSCAPE = 1.33;
/** "screenSizeWillChange" is sent when the page changes its layout. */
const RESIZES = ['resize', 'screenSizeWillChange'];

/**
 * The work runs in rounds. `begin` opens a video and `end` clears it away, and both raise `round`,
 * so an asynchronous step of an earlier round finds `isCurrent` false and stops. Any step added
 * after an `await` has to ask this again before it touches the container or the player.
 */
@customElement('zux-videoplayer-videojs')
export class ZuxVideoplayerVideojsComponent extends ZuxElement implements VideoPlayer {
  static override styles = [baseStyles, streamStyles];
  /**
   * Only these two act on a change by themselves. `poster`, `preload`, `muted` and `autoplay` are
   * read in `open`, so a new value counts from the next round.
   */
  static override watchers: Watchers<ZuxVideoplayerVideojsComponent> = {
    source: (videojs) => videojs.restart(),
    playerCommand: (videojs, value) => videojs.obey(value),
  };

  @property() source = '';
  @property() poster?: string;
  @property({ attribute: false }) subtitles?: VideoSubtitle[];
  @property({ attribute: false }) modalOptions?: VideoModalOptions;
  @property({ attribute: false }) fullscreen = true;
  @property({ attribute: false }) controls = true;
  @property({ type: Boolean }) autoplay = false;
  @property() preload = 'auto';
  @property({ type: Boolean }) muted = false;
  @property({ type: Boolean }) lightBackground = false;
  @property({ type: Boolean }) simpleMode = false;
  @property({ type: Boolean }) showDuration = false;
  @property({ type: Boolean }) scaledUp = false;
  @property({ type: Boolean }) scaledUpInWidth = false;
  @property({ type: Boolean }) cover = false;
  @property({ type: Boolean }) noSwiping = false;
  @property({ type: Boolean }) autoPauseOnLeavingViewPort = false;
  /**
   * When given, the player is sized from this in `updated`, before the video has loaded, and
   * `onMetadata` leaves the size alone.
   */
  @property({ attribute: false }) mediaDimension?: { width?: number; height?: number };
  @property() extension?: string;
  @property() iconSize?: string;
  @property() playerCommand?: string;
  /** The width of the picture that is shown before the video. */
  @property({ type: Number }) videoWidth?: number;
  @property({ type: Number }) videoHeight?: number;

  @state() private isPlaying = false;
  @state() private ended = false;
  @state() private showErrorFallback = false;
  @state() private videoDuration = '';
  @query('.video-container') private container!: HTMLElement;

  /**
   * The video of the current round. The public methods wait for it, so a call that comes before
   * the element exists still takes effect. Undefined after `end`, when they do nothing or answer
   * 0.
   */
  private opening?: Promise<HTMLVideoElement | undefined>;
  /**
   * Undefined until the controls have loaded, and for the whole round if they could not be loaded.
   */
  private player?: Kit;
  private fallbacks: string[] = [];
  private currentFallbackSrcIndex = 0;
  /** Whether the video should be playing. */
  private isWanted = false;
  /** Where the video goes on after another format, or another page, has replaced it. */
  private lastTime = 0;
  private round = 0;
  private containerWidth?: number;
  private shownSize = '';
  /**
   * Object URLs of the loaded subtitles, which hold memory until `end` revokes them.
   */
  private tracks: string[] = [];
  private sight?: IntersectionObserver;
  private resizeTimer?: ReturnType<typeof setTimeout>;

  // Called by `zux-videoplayer-core`

  async playVideo(): Promise<void> {
    // Set before waiting, so that a failure in the meantime knows that the video should go on.
    this.isWanted = true;
    const video = await this.opening;
    await video?.play().catch((error: DOMException) => {
      // All other errors come from a change of the source, after which the video plays on.
      if (error.name !== 'NotAllowedError') return;
      // The browser refuses to play without a tap. The wish is dropped, and the caller gets the
      // error; the calls within this class ignore it.
      this.isWanted = false;
      throw error;
    });
  }

  async pauseVideo(): Promise<void> {
    this.isWanted = false;
    (await this.opening)?.pause();
  }

  async getCurrentTime(): Promise<number> {
    return (await this.opening)?.currentTime ?? 0;
  }

  async updateCurrentTime(seconds: number): Promise<void> {
    const video = await this.opening;
    // Before the metadata has loaded, the element can't seek yet. The time is kept here, and
    // `onMetadata` applies it: 42 set too early becomes the position as soon as the metadata is
    // there.
    this.lastTime = seconds;
    if (video?.readyState) video.currentTime = seconds;
  }

  async onTriggerFullscreen(modalOptions = this.modalOptions) {
    const startTime = await this.getCurrentTime();
    // Otherwise the sound would be heard twice.
    await this.pauseVideo();
    const { source, subtitles, extension } = this;
    return presentVideoModal('videojs', { source, startTime, subtitles, extension }, modalOptions);
  }

  /** When the user leaves the whole screen, the video goes on at the same time here. */
  private async showFullscreen(): Promise<void> {
    // Read first, because `onTriggerFullscreen` pauses the video. If it played at 12 and the modal
    // closes at 30, it goes on from 30; without a time in the outcome it stays paused.
    const { isPlaying } = this;
    const outcome = await this.onTriggerFullscreen();
    if (outcome?.data) await this.updateCurrentTime(outcome.data);
    if (isPlaying && outcome?.data) await this.playVideo().catch(() => undefined);
  }

  onGetFallbackSrc(source: string): string[] {
    return fallbackSources(source);
  }

  // From creation to removal

  override connectedCallback(): void {
    super.connectedCallback();
    // An element that is put back into the page already has its container. At the first connection
    // nothing is rendered yet, so `componentDidLoad` begins instead.
    if (this.hasUpdated) this.begin();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.end();
  }

  protected override componentDidLoad(): void {
    this.begin();
  }

  private begin(): void {
    const round = ++this.round;
    const isCurrent = (): boolean => round === this.round && this.isConnected;
    this.opening = this.open(isCurrent);
    // The controls are added apart from `opening`, so that playing, pausing and seeking need not
    // wait for them.
    void this.opening.then((video) => video && this.equip(video, isCurrent));
    if (this.autoPauseOnLeavingViewPort) {
      // Leaving the view pauses the video, but coming back does not start it again.
      this.sight = observeIntersection(this, ([{ isIntersecting }]) => !isIntersecting && void this.pauseVideo());
    }
    if (this.scaledUp && isWebHost(this)) {
      for (const name of RESIZES) window.addEventListener(name, this.onResize);
    }
  }

  private end(): void {
    // Raised first, so that steps still waiting find their round over. `lastTime` is left as it
    // is, which lets a reload go on at the same place.
    this.round++;
    this.opening = undefined;
    this.isWanted = this.isPlaying = false;
    this.sight?.disconnect();
    clearTimeout(this.resizeTimer);
    for (const name of RESIZES) window.removeEventListener(name, this.onResize);
    this.player?.dispose();
    this.player = undefined;
    // Removes the source, as browsers otherwise go on loading the video.
    const video = this.container.querySelector('video');
    // There is no element if the round had no source or ended before `open` was done.
    video?.pause();
    video?.replaceChildren();
    video?.removeAttribute('src');
    video?.load();
    this.container.replaceChildren();
    // Emptying the list while walking it makes sure that each URL is revoked once.
    for (const track of this.tracks.splice(0)) URL.revokeObjectURL(track);
  }

  protected restart(): void {
    // A new source starts at the beginning, whereas `reload` alone keeps the time for another
    // attempt with the same one.
    this.lastTime = 0;
    this.reload();
  }

  private reload(): void {
    // This also clears `isWanted`, so whoever wants the video to play on has to call `playVideo`
    // after the reload.
    this.end();
    this.showErrorFallback = this.ended = false;
    this.begin();
  }

  protected obey(command?: string): void {
    // An empty command does nothing, and each one other than "play" pauses.
    if (command === 'play') void this.playVideo().catch(() => undefined);
    else if (command) void this.pauseVideo();
  }

  // The video

  private async open(isCurrent: () => boolean): Promise<HTMLVideoElement | undefined> {
    if (!this.source) return undefined;
    const source = await playableSource(this.source);
    // The source or the page may have changed while the address was worked out; going on would put
    // an old video into the container.
    if (!isCurrent()) return undefined;
    this.fallbacks = this.onGetFallbackSrc(source);
    this.currentFallbackSrcIndex = 0;
    const video = document.createElement('video');
    const { preload, poster, videoWidth, videoHeight } = this;
    Object.assign(video, { className: 'video-js', playsInline: true, preload, muted: this.muted, autoplay: this.autoplay });
    // Posters on other hosts are not shown.
    if (isCloudinaryUrl(poster)) video.poster = videoPosterUrl(poster, videoWidth, videoHeight);
    // Only the media host allows this: videos on other hosts would not play at all.
    if (isCloudinaryUrl(source)) video.crossOrigin = 'anonymous';
    const src = firstSource(source);
    // Adding the source makes the browser start to load, so the attributes above have to be set
    // before. Its events come in later tasks, so the listeners added next miss none.
    video.append(Object.assign(document.createElement('source'), { src, type: videoTypeOf(src, this.extension) }));
    this.follow(video);
    const box = document.createElement('div');
    // video.js takes a parent with this attribute as its own element instead of wrapping the video
    // in a new one. The video thus stays where it is in the page and does not stop.
    box.dataset['vjsPlayer'] = '';
    box.append(video);
    this.container.replaceChildren(box);
    return video;
  }

  private follow(video: HTMLVideoElement): void {
    const listeners: Record<string, () => void> = {
      play: () => {
        this.ended = false;
        // `isWanted` is set here too, as autoplay and the controls start the video without
        // `playVideo`.
        this.isPlaying = this.isWanted = true;
        this.tell(PlayerState.PLAYING);
      },
      pause: () => {
        // While the user moves along the video it pauses for a moment, which does not count.
        if (!this.player?.scrubbing()) this.isPlaying = false;
        // A pause that comes with an error is not the user's wish. Keeping `isWanted` lets
        // `onError` play the next format.
        if (!video.error) this.isWanted = false;
        this.tell(PlayerState.PAUSED);
      },
      // Browsers send `pause` just before this, so listeners hear PAUSED and then ENDED.
      ended: () => {
        this.isPlaying = this.isWanted = false;
        this.ended = true;
        this.tell(PlayerState.ENDED);
      },
      timeupdate: () => (this.lastTime = video.currentTime),
      loadedmetadata: () => this.onMetadata(video),
      // The first frame of the video replaces the poster.
      loadeddata: () => video.removeAttribute('poster'),
    };
    for (const [name, listener] of Object.entries(listeners)) {
      // `end` pauses and unloads the video, but the events of this arrive after the element has
      // left the page. Without the check, the reset to 0 would overwrite `lastTime`, and the late
      // pause would change the state of the next round.
      video.addEventListener(name, () => video.isConnected && listener());
    }
  }

  private onMetadata(video: HTMLVideoElement): void {
    const { duration, videoWidth, videoHeight } = video;
    if (isValidDuration(duration)) this.videoDuration = formateTime(duration);
    // Runs for each source that the element loads, so a replaced format also continues at the kept
    // time.
    if (this.lastTime) video.currentTime = this.lastTime;
    // A video of 1920 by 1080 gives about 1.78. Files without a picture report 0 and set no ratio.
    if (videoWidth && videoHeight) this.style.setProperty('--video-ratio', `${videoWidth / videoHeight}`);
    this.tell(PlayerState.PLAYER_READY);
    if (this.scaledUp && !this.mediaDimension) this.preserveAspectRatio(videoWidth, videoHeight);
  }

  private tell(state: PlayerState): void {
    this.emit('playerStateChanges', state);
  }

  private async equip(video: HTMLVideoElement, isCurrent: () => boolean): Promise<void> {
    await firstPicture(video);
    if (!isCurrent()) return;
    const { controls } = this;
    // The type comes from the source element that `open` has made, so both describe the same
    // format.
    const type = video.querySelector('source')?.type ?? '';
    const onFullscreen = this.fullscreen ? () => void this.showFullscreen() : undefined;
    try {
      this.player = await equipVideo(video, { controls, type, onFullscreen }, isCurrent);
    } catch {
      // Without a network, the browser's own controls are used, but they don't show errors.
      if (!isCurrent()) return;
      video.controls = controls;
      const fail = (): unknown => isCurrent() && this.fail();
      // The source may have failed while the controls were loading, in which case no further error
      // event would come.
      if (video.networkState === HTMLMediaElement.NETWORK_NO_SOURCE) fail();
      video.addEventListener('error', fail, { once: true, capture: true });
    }
    const { player } = this;
    // Without the player, the other formats and the subtitles below are left out.
    if (!player || !isCurrent()) return;
    player.on('error', () => this.onError());
    // The video may have failed before the listeners were added.
    if (player.error()) this.onError();
    if (this.noSwiping) player.getChild('ControlBar')?.addClass('swiper-no-swiping');
    if (!this.subtitles?.length) return;
    const tracks = await loadTracks(this.subtitles);
    // Noted before the check, so that URLs arriving after the end of their round are still revoked
    // by the next `end`.
    this.tracks.push(...tracks.map(({ src }) => src));
    if (!isCurrent()) return;
    // With `true`, video.js keeps the track when the source changes, so the subtitles outlast a
    // switch to another format.
    for (const track of tracks) player.addRemoteTextTrack(track, true);
    const own = [currentLanguageCode(), 'en'];
    const known = Array.from(player.textTracks() as unknown as ArrayLike<TextTrack>);
    // A single file without a language is meant for everybody.
    const shown =
      known.find(({ language }) => own.includes(language)) ?? (known.length === 1 && !known[0].language ? known[0] : undefined);
    // If no track fits, none is switched on here.
    if (shown) shown.mode = 'showing';
  }

  /** Tries the next format of the video. After the last one, the user can try again. */
  private onError(): void {
    const { player, fallbacks } = this;
    if (!player || this.showErrorFallback) return;
    // The first entry is only worth trying if it is the economical variant. For two entries
    // without it, the first error goes straight to entry 1; the next error finds no entry 2 and
    // shows the failure.
    if (this.currentFallbackSrcIndex === 0 && !fallbacks[0]?.includes('q_auto:eco')) this.currentFallbackSrcIndex = 1;
    const src = fallbacks.at(this.currentFallbackSrcIndex);
    if (src && this.currentFallbackSrcIndex < fallbacks.length) {
      this.currentFallbackSrcIndex++;
      const { isWanted } = this;
      player.src({ src, type: videoTypeOf(src, this.extension) });
      // Setting a source does not continue playback by itself.
      if (isWanted) void this.playVideo().catch(() => undefined);
      return;
    }
    this.currentFallbackSrcIndex = 0;
    this.fail();
  }

  /** Shows the failure, and reports it, so that forms let people go on. */
  private fail(): void {
    const { round } = this;
    this.showErrorFallback = true;
    this.emit('contentMissing', true);
    whenOnline(() => {
      // Whoever has gone on meanwhile does not want to hear it any more.
      const { isWanted } = this;
      // A tap on the button of the error message has raised the round as well, so the video is not
      // loaded a second time.
      if (round !== this.round) return;
      this.reload();
      // `reload` clears `isWanted`, so the value read before it decides.
      if (isWanted) void this.playVideo().catch(() => undefined);
    });
  }

  // Its size

  async preserveAspectRatio(width: number, height: number): Promise<void> {
    // Measured once and kept until the page is resized. An element without a layout has no width,
    // and 375 stands in.
    this.containerWidth ??= this.clientWidth || this.getBoundingClientRect().width || 375;
    const size = playerSize(closestAspectRatio(width, height, [1, LANDSCAPE, PORTRAIT]), {
      room: this.containerWidth,
      baseRatio: this.modalOptions?.baseRatio,
      isWeb: isWebHost(this),
      scaledUpInWidth: this.scaledUpInWidth,
    });
    // `updated` comes here after every rendering with known dimensions; without this, each one
    // would send the events again.
    if (size.join() === this.shownSize) return;
    this.shownSize = size.join();
    this.style.setProperty('--video-width', size[0]);
    this.style.setProperty('--video-height', size[1]);
    this.style.setProperty('--video-min-height', 'initial');
    if (!this.isConnected) return;
    this.emit('videoWidthSet', true);
    this.emit('itemHeightUpdated');
  }

  /**
   * An arrow function in a field, so that adding and removing the listener use the same function.
   */
  private readonly onResize = (): void => {
    clearTimeout(this.resizeTimer);
    // Waits until no resize has come for half a second. The old size is taken off first, since
    // otherwise the measured width could be the one set here before.
    this.resizeTimer = setTimeout(() => {
      for (const name of ['--video-width', '--video-height']) this.style.removeProperty(name);
      this.containerWidth = undefined;
      this.shownSize = '';
      this.fitToMedia();
    }, 500);
  };

  private fitToMedia(): void {
    const video = this.container.querySelector('video');
    // Each missing side is taken from the video. Before its metadata the video reports 0, and
    // nothing is sized.
    const { width = video?.videoWidth, height = video?.videoHeight } = this.mediaDimension ?? {};
    if (width && height) void this.preserveAspectRatio(width, height);
  }

  protected override updated(): void {
    if (this.mediaDimension) this.fitToMedia();
  }

  // What is drawn

  protected override hostClasses() {
    return {
      light: this.lightBackground,
      'simple-mode': this.simpleMode,
      'scale-up': this.scaledUp,
      'scale-up-width': this.scaledUpInWidth,
      cover: this.cover,
    };
  }

  protected override render() {
    const { showErrorFallback, showDuration, videoDuration } = this;
    // After the end the large button stays away too; after a failure the message brings its own,
    // which reloads.
    const isHidden = this.isPlaying || this.ended || showErrorFallback;
    // The container is empty in the template, because `open` fills it by hand. Lit leaves these
    // children alone when it renders again, so nothing may be bound inside it.
    return html`
      <div class="video-container" @touchstart=${this.onTouch}></div>
      <div class="overlay ${isHidden ? 'hidden' : ''}">
        ${
          showDuration && videoDuration
            ? html`
                <span class="duration">${videoDuration}</span>
              `
            : nothing
        }
        ${this.renderPlay(() => void this.playVideo().catch(() => undefined))}
      </div>
      ${
        showErrorFallback
          ? html`
              <div class="error-overlay" role="alert">
                ${this.renderPlay(() => this.reload())}
                <span>${translateKey(isAppOffline() ? 'VIDEONOTOFFLINE' : 'VIDEOFAILED')}</span>
              </div>
            `
          : nothing
      }
    `;
  }

  private renderPlay(onClick: () => void) {
    return html`
      <button class="play" aria-label=${translateKey('PLAY')} @click=${onClick}>
        <zux-icon name="play" size=${this.iconSize ?? 'extra-large'}></zux-icon>
      </button>
    `;
  }

  private onTouch(event: TouchEvent): void {
    // The path also holds the document and the window, which have no `matches`.
    const isControl = event.composedPath().some((part) => part instanceof Element && part.matches('.vjs-control-bar'));
    if (isControl) event.stopPropagation();
    else this.emit('playerClicked', true);
  }
}

/** Milliseconds that the controls wait at most for the first frame of the video. */
const PATIENCE = 500;

/** Waits for the first frame, as creating the controls keeps the browser busy for a moment. */
function firstPicture(video: HTMLVideoElement): Promise<unknown> {
  // Whichever comes first counts: the frame, an error or the end of the patience. It never
  // rejects, so the controls are also added to a video that loads nothing in advance.
  return new Promise((resolve) => {
    // The callback of an animation frame runs before the browser paints; the timeout after it lets
    // the picture appear first.
    video.addEventListener('loadeddata', () => requestAnimationFrame(() => setTimeout(resolve)), { once: true });
    // The error belongs to the source element, from which it does not bubble.
    video.addEventListener('error', resolve, { once: true, capture: true });
    setTimeout(resolve, PATIENCE);
  });
}
