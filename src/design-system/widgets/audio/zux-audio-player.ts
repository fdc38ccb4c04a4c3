/** Plays a sound: a recording, a file or a message. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-icon-button';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement, type Watchers } from '../../foundation/zux-element';
import { formateTime, getAudioDuration, isValidDuration, playableAddress, releaseAudio } from './sound';
import './zux-slider';

/**
 * @fires inputChanged
 * @fires validityChanged
 */
@customElement('zux-audio-player')
export class ZuxAudioPlayer extends ZuxElement {
  /**
   * Colours go through custom properties, so the dark and disabled looks only replace variables.
   * The failure text spans from the second column to the last, the place of the slider and the
   * time.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        grid-template-columns: auto minmax(0, 1fr) auto;
        align-items: center;
        gap: var(--spacing-08);
        width: 100%;
        --slider-trail-color: var(--line);
        --slider-color: var(--app-color);
        --play-icon-color: var(--app-color);
        --title-color: var(--ink);
        --time-color: var(--ink-soft);
      }
      :host(.dark) {
        --slider-trail-color: var(--light-20);
        --title-color: var(--light);
        --time-color: var(--light-80);
      }
      :host([disabled]) {
        --slider-color: var(--stable);
        --play-icon-color: var(--stable);
      }
      zux-icon-button {
        --ink: var(--play-icon-color);
      }
      .info {
        display: grid;
        min-width: 2.75rem;
        text-align: end;
        font-size: var(--font-size-12);
        color: var(--time-color);
        font-variant-numeric: tabular-nums;
      }
      b {
        font-size: var(--font-size-14);
        color: var(--title-color);
      }
      .failed {
        grid-column: 2 / -1;
        text-align: start;
      }
    `,
  ];
  /**
   * A new `src` builds the player anew. `preload` and `volumeGain` are not watched, so a change to
   * them counts from the next start of `initPlayer`.
   */
  static override watchers: Watchers<ZuxAudioPlayer> = {
    src: (player) => player.initPlayer(),
    isVisible: (player) => player.pause(),
  };

  /** The address of the sound, or the recording itself. */
  @property({ attribute: 'src' }) src?: string | Blob | null;
  /**
   * Reflected, because the styles select the host by this attribute.
   */
  @property({ type: Boolean, reflect: true }) disabled = false;
  @property() preload: HTMLMediaElement['preload'] = 'metadata';
  @property({ type: Boolean }) displayTimeOnly = false;
  /** Whether the player's card is on the screen. The sound pauses when that changes. */
  @property({ type: Boolean }) isVisible = false;
  @property({ type: Number }) volumeGain?: number;
  /**
   * Stays 0 until the sound has been measured; the slider takes it as its maximum.
   */
  @state() private duration = 0;
  @state() private currentTime = 0;
  @state() private isPlaying = false;
  @state() private hasFailed = false;

  /**
   * Also tells which sound is current: late callbacks compare their own element with this one and
   * give up when they differ.
   */
  private audio?: HTMLAudioElement;
  /** The address for a recording that was given itself. */
  private objectUrl?: string;
  /**
   * While this is set, the position comes from the slider and not from the sound.
   */
  private isDragging = false;
  /** Whether the sound was playing when the user took the slider. */
  private played = false;

  async getAudio(): Promise<HTMLAudioElement | undefined> {
    return this.audio;
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // The first time, `componentWillLoad` starts the player. When the element is put back into the
    // page, that hook is over and the old sound was released on removal, so it has to be built
    // again here.
    if (this.hasUpdated) void this.initPlayer();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.release();
  }

  protected override componentWillLoad(): void {
    void this.initPlayer();
  }

  /**
   * Replaces the current sound by one for the present `src`; without a `src` it just leaves the
   * player empty. It can be called repeatedly, since it begins with a release.
   */
  protected async initPlayer(): Promise<void> {
    this.release();
    const { src, preload } = this;
    if (!src) return;
    // Stored before the wait below, so that a later call or a removal can be noticed afterwards.
    const audio = (this.audio = new Audio());
    if (src instanceof Blob) this.objectUrl = URL.createObjectURL(src);
    const url = this.objectUrl ?? (await playableAddress(src as string, this.volumeGain));
    // Meanwhile another sound may have replaced this one, or the player may have been removed.
    if (this.audio !== audio) return;
    const listeners: Record<string, () => void> = {
      loadedmetadata: () => void this.measure(audio, url),
      // Without the check, the running sound would pull the knob away from the finger.
      timeupdate: () => !this.isDragging && (this.currentTime = audio.currentTime),
      play: () => (this.isPlaying = true),
      pause: () => (this.isPlaying = false),
      error: () => this.fail(),
    };
    for (const [event, listener] of Object.entries(listeners)) {
      // A released element can still deliver events, for instance the one for its pause. They must
      // not change the state of its successor.
      audio.addEventListener(event, () => this.audio === audio && listener());
    }
    // The address comes after the listeners, so that no early event is missed.
    Object.assign(audio, { preload, src: url });
  }

  /** Forms let people go on without a sound that was deleted, or is not on the device. */
  private fail(): void {
    // Swaps the slider for the message; the next press of the button tries again.
    this.hasFailed = true;
    this.isPlaying = false;
    this.emit('contentMissing', true);
  }

  private async measure(audio: HTMLAudioElement, url: string): Promise<void> {
    // Some recordings give no usable length. `getAudioDuration` finds it with a second audio
    // element, so the position of this one is not disturbed. That takes time, hence the comparison
    // afterwards.
    const duration = isValidDuration(audio.duration) ? audio.duration : await getAudioDuration(url, this.preload);
    if (this.audio === audio) this.duration = duration;
  }

  private release(): void {
    const { audio, objectUrl } = this;
    // Cleared before the sound is stopped, so events caused by stopping it are already ignored.
    // The object URL is revoked last, when the element no longer uses it. A second call finds
    // nothing and merely resets the state.
    this.audio = this.objectUrl = undefined;
    if (audio) releaseAudio(audio);
    if (objectUrl) URL.revokeObjectURL(objectUrl);
    this.isPlaying = this.hasFailed = this.isDragging = this.played = false;
    this.duration = this.currentTime = 0;
  }

  protected pause(): void {
    this.audio?.pause();
  }

  private play(): void {
    // `play` fails when the player is removed at once. For files that can't be played, there is an event.
    this.audio?.play().catch(() => undefined);
  }

  private readonly togglePlay = async (): Promise<void> => {
    if (this.disabled) return;
    // `initPlayer` clears the failure and builds a new element, which is why `audio` is read after
    // it.
    if (this.hasFailed) await this.initPlayer();
    const { audio } = this;
    if (!audio) return;
    // Pausing returns before the events, so only starting is reported to the form.
    if (!audio.paused && !audio.ended) return audio.pause();
    this.play();
    this.emit('inputChanged', true);
    this.emit('validityChanged', true);
  };

  private readonly onTouchStart = (): void => {
    // Has to be noted before the sound is paused, or it would not go on after the release.
    this.played = Boolean(this.audio && !this.audio.paused);
    this.isDragging = true;
  };

  private readonly onSliderClicked = (): void => {
    // A click may come without a touch start. During a drag, the note in `played` is kept; taking
    // it again after a pause would turn it to false.
    if (!this.isDragging) this.onTouchStart();
    this.pause();
  };

  private readonly onTouchEnded = ({ detail }: CustomEvent<number[]>): void => {
    // Ends the drag, moves the sound to the chosen second and resumes it if it was playing. For a
    // click in the middle of 60 seconds `detail` is [30], so the sound goes on from 30; a paused
    // one stays paused there.
    this.isDragging = false;
    this.currentTime = detail[0] ?? 0;
    if (this.audio) this.audio.currentTime = this.currentTime;
    if (this.played) this.play();
  };

  protected override render() {
    // Counts down: with 60 seconds and a position of 30 it shows 00:30.
    const time = html`
      <span class="time">${formateTime(this.duration - this.currentTime)}</span>
    `;
    // The button remains after a failure because it is the way to retry, while the slider and the
    // time give way to the message.
    return html`
      <zux-icon-button
        icon=${this.isPlaying ? 'pause-audio' : 'play-audio'}
        icon-size="large"
        size="large"
        ?animated=${isWebHost(this)}
        ?disabled=${this.disabled || !this.src}
        text=${this.isPlaying ? 'PAUSE' : 'PLAY'}
        @click=${this.togglePlay}
      ></zux-icon-button>
      ${
        this.hasFailed
          ? html`
              <div class="info failed" role="alert">${translateKey('AUDIOFAILED')}</div>
            `
          : html`
              <zux-slider
                class="audio-player"
                orientation="horizontal"
                knobSize="small"
                listenToHoldClickOnSlider
                aria-label=${translateKey('AUDIO')}
                .showThresholdLabels=${false}
                .maxValue=${this.duration}
                .value=${this.currentTime}
                ?disabled=${this.disabled}
                @sliderTouchStart=${this.onTouchStart}
                @sliderClicked=${this.onSliderClicked}
                @sliderValueChanged=${({ detail }: CustomEvent<number[]>) => (this.currentTime = detail[0] ?? 0)}
                @sliderTouchEnded=${this.onTouchEnded}
                @inputChanged=${stop}
                @validityChanged=${stop}
              ></zux-slider>
              <div class="info ${this.displayTimeOnly ? 'only-time' : ''}">
                ${
                  this.displayTimeOnly
                    ? nothing
                    : html`
                        <b>${translateKey('AUDIO')}</b>
                      `
                }
                ${time}
              </div>
            `
      }
    `;
  }
}

/** Events of the slider must not leave the player as if they were its own. */
const stop = (event: Event): void => event.stopPropagation();
