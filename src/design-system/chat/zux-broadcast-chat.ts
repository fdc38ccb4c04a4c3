/**
 * A live broadcast with its conversation over the picture: who films, who watches, what people write, hearts that rise, and
 * before and after the broadcast what can be done with it. This element draws the picture of somebody else, live or
 * recorded; the user's own camera is drawn behind it and shines through.
 *
 * @fires viewToggled
 * @fires videoEnded
 * @fires videoFailed
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { repeat } from 'lit/directives/repeat.js';
import { renderButtonFromConfig } from '../foundation/components/render-button';
import '../foundation/components/zux-button';
import '../foundation/components/zux-icon';
import '../foundation/components/zux-loader';
import { floatReactionIcon } from '@helpers/effects';
import { userDisplayName } from '@helpers/text';
import { words } from '@helpers/words';
import { translateKey } from '@helpers/texts';
import { animationsDisabled, getTimelineFactory } from '@helpers/timelines';
import { baseStyles } from '../foundation/theme/base-styles';
import { type Raising, ZuxElement } from '../foundation/zux-element';
import { formateTime } from '../widgets/audio/sound';
import '../widgets/zux-avatar';
import { type BroadcastAction, type BroadcastParams, BroadcastType } from './broadcast-params';
import { type ChatMessageDisplay, type ChatUser, keyOf } from './chat-message-display';
import { broadcastStyles } from './zux-broadcast-chat.styles';

/**
 * Pixels from the end of the list within which a reader still counts as being at the end.
 */
const NEAR_END = 48;
/**
 * How long a reaction stays, in milliseconds, when animations are off.
 */
const STILL_MS = 2_000;
/** The heart as a letter: the second character keeps systems from drawing it as an emoji. */
const HEART = '\u2665\ufe0e';

/**
 * Makes a new element for each reaction, since one element can't stand in two places when hearts
 * follow quickly.
 */
const filledHeart = (): HTMLElement => Object.assign(document.createElement('span'), { className: 'heart', textContent: HEART });

/**
 * Pages set `messages` and `broadcastParams`, and call the countdown and the reactions. `finished`
 * decides first what is drawn, then `isLive`, then the type of the user. After each render
 * `updated` hands the stream to the video element and scrolls the comments. The events of the
 * video write `isPlaying`, `time`, `duration` and `shownStream`, which draw the player and the
 * loader again.
 */
@customElement('zux-broadcast-chat')
export class ZuxBroadcastChat extends ZuxElement {
  /**
   * The order matters: at equal specificity, the later sheet wins over the base styles.
   */
  static override styles = [baseStyles, broadcastStyles];

  /** The oldest message comes first. */
  @property({ attribute: false }) messages: readonly ChatMessageDisplay[] = [];
  /**
   * Compared by identity: a page has to hand over a new object, as a change inside the old one
   * draws nothing.
   */
  @property({ attribute: false }) broadcastParams: BroadcastParams = { broadcastType: BroadcastType.watcher };

  /**
   * Hides the badges and the bottom part, but not the top bar, and has no effect once the
   * broadcast is finished.
   */
  @state() private hideControls = false;
  /**
   * Follows the `play` and `pause` events of a recording, so it is right even when the browser
   * stops the video. It stays false for a stream, whose element has no such listeners.
   */
  @state() private isPlaying = false;
  /**
   * True from the moment the browser refused sound until the user taps; meanwhile a button offers
   * the sound.
   */
  @state() private isSilenced = false;
  /** The user is writing. */
  @state() private inputFocused = false;
  /** The place in a recording, in seconds. */
  @state() private time = 0;
  /**
   * Zero until the length is known.
   */
  @state() private duration = 0;
  /**
   * Undefined while no numbers are to be seen; zero is a number that is shown.
   */
  @state() private countDownValue?: number;
  /**
   * Looked up anew at each access. There is at most one video, and none once the broadcast is
   * finished.
   */
  @query('video') private video?: HTMLVideoElement | null;
  @query('.comments') private comments?: HTMLElement | null;
  /**
   * Gone after the end of the broadcast, so calls on it have to allow for null.
   */
  @query('.hearts') private hearts?: HTMLElement | null;
  /**
   * The number at which the ring is full. It is never zero when the ring is drawn, because it is a
   * divisor.
   */
  private countDownStartValue = 1;
  private countDown?: ReturnType<typeof setInterval>;
  /** New comments scroll the list only while its end is in view, so that nobody loses an older comment that he reads. */
  private isAtEnd = true;
  /** The stream whose first frame has been drawn. */
  @state() private shownStream?: MediaStream;

  // What pages call

  /** `onEnd` runs two seconds after the last of `start` seconds. People see the numbers from `showAt` on. */
  startCountDown(start: number, showAt: number, onShow?: () => unknown, onEnd?: () => unknown): void {
    // A new countdown replaces a running one, whose remaining callbacks then don't run.
    this.stopCountDown();
    // The browser slows down timers while nobody sees the page, but not the clock.
    const begun = Date.now();
    let isShown = false;
    this.countDown = setInterval(() => {
      // Rounding evens out late ticks: one after 7.03 seconds counts as 7, so a start of 10 leaves
      // 3.
      const left = start - Math.round((Date.now() - begun) / 1000);
      // The first tick comes after one second. With `start` and `showAt` both 5, people first see
      // 4, and the ring is full at 4.
      if (left <= showAt && !isShown) {
        isShown = true;
        // A late tick may arrive when nothing is left; 1 then avoids a division by zero.
        this.countDownStartValue = left || 1;
        onShow?.();
      }
      // The number rests at 0 during the two extra seconds, in which `left` goes on to -1 and -2.
      if (isShown) this.countDownValue = Math.max(0, left);
      // A start of 10 ends at the tick where `left` is -2, about 12 seconds after the call.
      if (left >= -1) return;
      // Stops before the callback, so that `onEnd` can start another countdown without having it
      // cleared here.
      this.stopCountDown();
      onEnd?.();
    }, 1000);
  }

  /**
   * May be called at any time, also without a countdown. It runs neither `onShow` nor `onEnd`.
   */
  stopCountDown(): void {
    clearInterval(this.countDown);
    this.countDownValue = undefined;
  }

  /**
   * A heart is drawn as text, any other reaction as a `zux-icon`. The layer for it is looked up
   * only after the wait, because a render in the meantime may have removed or replaced it.
   */
  async showReaction(name = 'heart'): Promise<void> {
    await getTimelineFactory();
    const icon = name === 'heart' ? filledHeart() : document.createElement('zux-icon');
    if (!animationsDisabled()) return floatReactionIcon(this.hearts, name, icon);
    // Where nothing may move, the icon just appears for a moment.
    this.hearts?.append(icon);
    setTimeout(() => icon.remove(), STILL_MS);
  }

  /**
   * Without this, the interval would go on and call `onEnd` for an element that has left the page.
   * The video lets go of the stream, but its tracks are not stopped: they belong to whoever passed
   * the stream in. If the element comes back, the next update attaches the stream again.
   */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.stopCountDown();
    if (this.video) this.video.srcObject = null;
  }

  protected override hostClasses() {
    const { isLive, finished, broadcastType } = this.broadcastParams;
    return { live: isLive, finished, broadcaster: broadcastType === BroadcastType.broadcaster };
  }

  protected override updated(changed: PropertyValues<this>): void {
    super.updated(changed);
    const { video, comments } = this;
    const { stream } = this.broadcastParams;
    // This runs after every update, also for a mere tick of the countdown. The comparison keeps
    // the picture from starting over each time; a new video element has no stream yet and so gets
    // it. Recordings don't pass here: they have `src` and `autoplay`.
    if (video && stream && video.srcObject !== stream) {
      video.srcObject = stream;
      void this.play();
    }
    // `isAtEnd` dates from the last scroll event, before the new comments made the list longer.
    // Measured now, a tall comment would make a reader at the end look as if he had scrolled up.
    if (changed.has('messages') && comments && this.isAtEnd) comments.scrollTop = comments.scrollHeight;
  }

  // The picture

  /** Browsers may refuse to play sound until somebody has tapped: then the video plays without. */
  private async play(): Promise<void> {
    // Kept in a constant, because after the wait the query could find another element or none.
    const { video } = this;
    try {
      await video?.play();
    } catch (error) {
      // Other failures are left alone, such as the AbortError when a new stream interrupts the
      // start.
      if (!video || (error as Error).name !== 'NotAllowedError') return;
      // Has to come before the second attempt, since browsers allow muted videos to start by
      // themselves.
      video.muted = this.isSilenced = true;
      // If this fails too, the picture stands still, and the button for the sound stays.
      await video.play().catch(() => undefined);
    }
  }

  /**
   * Serves taps on the free area and on the button for the sound. The cases exclude each other in
   * this order: the first tap on a silenced video only brings the sound back, and the controls
   * stay as they are.
   */
  private onToggleView(): void {
    const { video, isSilenced } = this;
    if (video && isSilenced) {
      video.muted = this.isSilenced = false;
      return;
    }
    // While somebody writes, a tap only closes the keyboard.
    if (this.inputFocused) return;
    this.hideControls = !this.hideControls;
    // Sent after the change: true means that the controls are now hidden.
    this.emit('viewToggled', this.hideControls);
    // A recording pauses while the controls are hidden.
    if (this.broadcastParams.videoSrc) this.togglePlay();
  }

  /** Videos in landscape format are shown whole; others fill the screen. */
  private onMetadata({ target }: Event): void {
    // 1920 × 1080 becomes `wide`; 1080 × 1920 and a square don't. Only the element for recordings
    // calls this, so a stream always fills the screen.
    const { videoWidth, videoHeight, classList } = target as HTMLVideoElement;
    classList.toggle('wide', videoWidth > videoHeight);
  }

  /**
   * Doesn't touch `isPlaying` itself: the events of the video do that once it really plays or
   * pauses.
   */
  private togglePlay(): void {
    if (this.isPlaying) this.video?.pause();
    else void this.play();
  }

  private onSeek(event: Event): void {
    // Set at once, so that the slider and the time beside it don't wait for the next `timeupdate`.
    this.time = Number((event.target as HTMLInputElement).value);
    if (this.video) this.video.currentTime = this.time;
  }

  // What is drawn

  protected override render() {
    const { broadcastStatus, finished, isLive, isWaiting, statusActions = [], stream } = this.broadcastParams;
    // After the end the class is left out. Otherwise, somebody who had hidden the controls before
    // would not see the buttons for sharing, and the free area that brings the controls back is
    // gone by then.
    const hidden = this.hideControls && !finished ? 'hidden' : '';
    // The status line appears only before the broadcast; afterwards `renderEnd` shows the same
    // text as a heading. The loader compares streams by identity, so it returns for each new
    // stream until that one has its first frame.
    return html`
      ${this.renderVideo()} ${this.renderTopBar()}
      ${
        !finished && statusActions.length
          ? html`
              <div class="badges ${hidden}">
                ${statusActions.map((action) => this.renderAction(action))} ${this.renderTimer()}
              </div>
            `
          : nothing
      }
      ${
        broadcastStatus && !isLive && !finished
          ? html`
              <div class="status" role="status">${this.renderPeople(broadcastStatus.users)} ${broadcastStatus.text}</div>
            `
          : nothing
      }
      ${finished ? this.renderEnd() : this.renderStage()}
      ${
        isWaiting || (stream && !finished && this.shownStream !== stream)
          ? html`
              <zux-loader size="large"></zux-loader>
            `
          : nothing
      }
      <div class="bottom ${hidden} ${this.inputFocused ? 'writing' : ''}">${this.renderBottom()}</div>
    `;
  }

  private renderVideo() {
    const { stream, videoSrc, finished } = this.broadcastParams;
    // A stream goes before a recording if both are given.
    if (finished || !(stream || videoSrc)) return nothing;
    // Each has its own element: in a shared one, a recording would start at the place of the live picture.
    if (stream) {
      // The stream itself is attached in `updated`. The listener remembers the stream of this
      // render, which ends the loader for exactly that one.
      return html`
        <video autoplay playsinline @loadeddata=${() => (this.shownStream = stream)}></video>
      `;
    }
    // The events of this element feed the player below. `duration` is NaN as long as the length is
    // unknown, which `|| 0` turns into a usable end for the slider.
    return html`
      <video
        src=${videoSrc}
        autoplay
        playsinline
        @play=${() => (this.isPlaying = true)}
        @pause=${() => (this.isPlaying = false)}
        @timeupdate=${({ target }: Event) => (this.time = (target as HTMLVideoElement).currentTime)}
        @durationchange=${({ target }: Event) => (this.duration = (target as HTMLVideoElement).duration || 0)}
        @loadedmetadata=${this.onMetadata}
        @ended=${() => this.emit('videoEnded')}
        @error=${() => this.emit('videoFailed')}
      ></video>
    `;
  }

  private renderTopBar() {
    const { user, title, closeHandler, headerTopActions = [], isLive, finished, broadcastType } = this.broadcastParams;
    // Watchers see the host in every phase, broadcasters see themselves only while live. Before
    // that they get the badge, and after the end an empty heading, which still fills the row and
    // keeps the other buttons at the edge.
    const hasHost = isLive || broadcastType === BroadcastType.watcher;
    return html`
      <header>
        ${closeHandler ? this.renderAction({ actionType: 'icon', icon: 'close', text: 'CLOSE', handler: closeHandler }) : nothing}
        ${
          hasHost
            ? html`
                <zux-avatar .user=${user} size="medium"></zux-avatar>
              `
            : nothing
        }
        <b dir="auto">
          ${
            hasHost
              ? title
              : finished
                ? nothing
                : html`
                    <span class="badge energized">${translateKey('BETA')}</span>
                  `
          }
        </b>
        ${headerTopActions.map((action) => this.renderAction(action))}
      </header>
    `;
  }

  /**
   * For an icon, `text` is a key that is translated for screen readers; a badge shows its text as
   * it is. `color` becomes a class of the badge: the styles know `danger` and `energized`, others
   * such as `dark` keep the usual background. Without a handler no listener is added.
   */
  private renderAction({ actionType, text, icon, color, handler }: BroadcastAction) {
    if (actionType === 'icon') {
      return html`
        <button type="button" class="round" aria-label=${translateKey(text ?? '')} @click=${handler}>
          <zux-icon name=${icon ?? ''} color="light"></zux-icon>
        </button>
      `;
    }
    return html`
      <span class="badge ${color ?? ''}" @click=${handler}>
        ${
          icon
            ? html`
                <zux-icon name=${icon} size="small" color="light"></zux-icon>
              `
            : nothing
        }
        ${text}
      </span>
    `;
  }

  private renderTimer() {
    const { countDownValue: left, countDownStartValue: start } = this;
    // Compares with undefined, because 0 has to be drawn as well.
    if (left === undefined) return nothing;
    // With 3 seconds left of 4, the ring is filled to 75%.
    return html`
      <span class="left" role="timer">
        <i style="--left: ${(left / start) * 100}%"></i>
        ${formateTime(left)}
      </span>
    `;
  }

  private renderPeople(users: readonly ChatUser[] = []) {
    return users.length
      ? html`
          <span class="people">
            ${users.map(
              (user) => html`
                <zux-avatar .user=${user} size="small" title=${userDisplayName(user)}></zux-avatar>
              `,
            )}
          </span>
        `
      : nothing;
  }

  /**
   * The empty area between the bars takes the taps. The button for the sound stands beside it, not
   * inside, so one tap doesn't call `onToggleView` twice.
   */
  private renderStage() {
    const { isSilenced } = this;
    return html`
      <div class="stage" @click=${this.onToggleView}></div>
      ${
        isSilenced
          ? html`
              <zux-button color="light" @click=${this.onToggleView}>${translateKey('TURNSOUNDON')}</zux-button>
            `
          : nothing
      }
    `;
  }

  private renderEnd() {
    // The status may be missing; then the heading is empty and no pictures are drawn.
    const { text, users } = this.broadcastParams.broadcastStatus ?? {};
    return html`
      <div class="end" role="status">
        <h2>${text}</h2>
        ${this.renderPeople(users)}
      </div>
    `;
  }

  private renderBottom() {
    const { isLive, finished, broadcastType, shareOptions, footerAction, videoSrc } = this.broadcastParams;
    const isWatcher = broadcastType === BroadcastType.watcher;
    // Comes first, because the end replaces everything else here: comments, input, hearts and
    // player.
    if (finished) {
      return shareOptions
        ? html`
            <div class="share">
              <p>${shareOptions.text}</p>
              <div>${shareOptions.shareButtons.map((button) => renderButtonFromConfig(button))}</div>
            </div>
          `
        : nothing;
    }
    // While live, the page's own input bar fills the slot, and `footerAction` is not drawn. The
    // focus events of the bar pass through the slot, and `writing` then hides the comments. The
    // player is only for a recording that isn't live.
    return html`
      <div class="hearts"></div>
      ${isLive || isWatcher ? this.renderComments() : nothing}
      ${
        isLive
          ? html`
              <slot
                name="input-bar"
                @inputFocused=${() => (this.inputFocused = true)}
                @inputBlurred=${() => (this.inputFocused = false)}
              ></slot>
            `
          : footerAction
            ? renderButtonFromConfig(footerAction)
            : nothing
      }
      ${videoSrc && !isLive ? this.renderPlayer() : nothing}
    `;
  }

  private renderComments() {
    // Deleted messages and those without text are left out.
    const shown = this.messages.filter(({ content, deleted }) => content && !deleted);
    const scroll = ({ target }: Event): void => {
      const { scrollHeight, clientHeight, scrollTop } = target as HTMLElement;
      // With a list of 900 pixels in a window of 300, a position of 560 leaves 40 and counts as
      // the end; 500 leaves 100 and doesn't.
      this.isAtEnd = scrollHeight - clientHeight - scrollTop < NEAR_END;
    };
    // The list can be reached by keyboard, to scroll it, only when it has comments. The keys tie
    // each comment to its own elements when others before it are deleted.
    return html`
      <div class="comments" role="log" tabindex=${shown.length ? 0 : nothing} @scroll=${scroll}>
        ${repeat(
          shown,
          keyOf,
          ({ author, content }) => html`
            <div class="comment">
              <zux-avatar .user=${author} size="small"></zux-avatar>
              <div>
                <bdi>${userDisplayName(author)}</bdi>
                <span dir="auto">${words(content)}</span>
              </div>
            </div>
          `,
        )}
      </div>
    `;
  }

  private renderPlayer() {
    const { isPlaying, time, duration } = this;
    // `max` has to stand before `.value`: a range input cuts its value to the current maximum,
    // which is 100 by default, so second 250 would end up at 100. `live` compares with what the
    // input really holds, since dragging changes it without a render; it holds a string, hence
    // `String(time)`.
    return html`
      <div class="player">
        ${this.renderAction({
          actionType: 'icon',
          icon: isPlaying ? 'pause' : 'play',
          text: isPlaying ? 'PAUSE' : 'PLAY',
          handler: () => this.togglePlay(),
        })}
        <span>${formateTime(time)}</span>
        <input
          type="range"
          min="0"
          step="0.1"
          max=${duration}
          aria-label=${translateKey('PLACEINVIDEO')}
          aria-valuetext=${formateTime(time)}
          .value=${live(String(time))}
          @input=${this.onSeek}
        />
        <span>${formateTime(duration)}</span>
      </div>
    `;
  }
}

/**
 * Gives `querySelector` and `createElement` the right type for this tag; it has no effect at run
 * time.
 */
declare global {
  interface HTMLElementTagNameMap {
    'zux-broadcast-chat': Raising<
      ZuxBroadcastChat,
      {
        /**
         * `zux-input-bar` raises this event with the text; no method of this class does.
         */
        sendText: string;
      }
    >;
  }
}
