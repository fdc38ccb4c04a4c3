/** An introduction for new users: some slides with a picture or an animation, which can be left at any time. */
import { html, nothing } from 'lit';
import { customElement, property, query, queryAll } from 'lit/decorators.js';
import { assetUrl } from '../../foundation/asset-url';
import '../../foundation/components/zux-button';
import { type SvgOptions, themeSvgColors } from '@helpers/svg-injector';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../../foundation/theme/base-styles';
import { ZuxElement } from '../../foundation/zux-element';
import '../zux-img';
import './zux-ion-slide';
import './zux-ion-slides';
import type { ZuxIonSlides } from './zux-ion-slides';
import './zux-lottie';
import type { ZuxLottie } from './zux-lottie';
import { walkthroughStyles } from './zux-walkthrough.styles';

/**
 * The content of one slide. `image` and `lottie` are independent: with both, the picture stands
 * above the animation, and with neither there are only the texts.
 */
export interface WalkthroughEntry {
  title: string;
  subtitle: string;
  /** The name of a picture, or of an animation. */
  image?: string;
  lottie?: string;
}

/**
 * In milliseconds; `zux-ion-slides` uses 0 instead where animations are disabled.
 */
const SLIDE_TIME = 300;
/** Replaces white in a logo by a colour that can be seen in both themes. */
const LOGO_COLORS: SvgOptions = { afterLoad: (_, text) => text.replace(/#ffffff/gi, 'var(--dark-to-light)') };
const PICTURE_COLORS: SvgOptions = { afterLoad: (_, text) => themeSvgColors(text) };

/** Makes the element as wide as its logo, so that the rounded corners fit a square one. */
function fitLogo({ currentTarget, detail }: CustomEvent<{ width: number; height: number }>): void {
  // A logo of 200 by 50 gives 4, so it becomes four times as wide as it is high. If either size is
  // 0, the width of the styles stays, which also avoids a division by zero.
  const { width, height } = detail;
  if (width && height) (currentTarget as HTMLElement).style.width = `calc(var(--spacing-32) * ${width / height})`;
}

/**
 * `activeEntry` decides which slide can be used and which buttons are shown. The button for the
 * next slide only moves the slides; the new index comes back through `onSlideChange`, the same way
 * as after a swipe. The element does not close itself: `skip` and `finish` leave that to the
 * listener.
 */
@customElement('zux-walkthrough')
export class ZuxWalkthrough extends ZuxElement {
  static override styles = [baseStyles, walkthroughStyles];
  static override follows = ['texts', 'theme'] as const;

  @property({ attribute: false }) entries: WalkthroughEntry[] = [];
  @property() logo?: string;
  /**
   * Counts from 0. The slides read it when they start; from then on it follows them.
   */
  @property({ type: Number }) activeEntry = 0;
  /**
   * The default is taken once, when the element is created.
   */
  @property({ attribute: false }) animated = !animationsDisabled();

  @query('zux-ion-slides') private slides!: ZuxIonSlides;
  @queryAll('zux-ion-slide') private slideElements!: NodeListOf<HTMLElement>;

  protected override render() {
    // The event at the start of the transition is used, so that buttons and animations change
    // while the new slide is still coming in.
    return html`
      <zux-ion-slides pager .initialSlide=${this.activeEntry} @ionSlideWillChange=${this.onSlideChange}>
        ${this.entries.map((entry, index) => this.renderEntry(entry, index))}
      </zux-ion-slides>
      <div class="buttons">${this.renderButtons()}</div>
    `;
  }

  private renderEntry({ title, subtitle, image, lottie }: WalkthroughEntry, index: number) {
    // `inert` keeps focus and clicks away from the slides that are out of view.
    return html`
      <zux-ion-slide ?inert=${index !== this.activeEntry}>
        <div class="slide">
          ${
            this.logo
              ? html`
                  <zux-img
                    class="logo"
                    src=${this.logo}
                    contained
                    ignoreWidth
                    .svgOptions=${LOGO_COLORS}
                    @loaded=${fitLogo}
                  ></zux-img>
                `
              : nothing
          }
          ${
            image
              ? html`
                  <zux-img
                    class="picture"
                    src=${assetUrl(`./assets/walkthrough/${image}.svg`)}
                    contained
                    .svgOptions=${PICTURE_COLORS}
                  ></zux-img>
                `
              : nothing
          }
          ${
            lottie
              ? html`
                  <zux-lottie
                    class="picture"
                    type=${lottie}
                    @loaded=${(event: Event) => this.onAnimationLoaded(event, index)}
                  ></zux-lottie>
                `
              : nothing
          }
          <h2>${title}</h2>
          <p>${subtitle}</p>
        </div>
      </zux-ion-slide>
    `;
  }

  private renderButtons() {
    // `>=` also covers an empty list: 0 is not below -1, so the button to finish is shown. Of
    // three entries, index 2 is the last.
    if (this.activeEntry >= this.entries.length - 1) {
      return html`
        <zux-button size="large" color="app-color" @click=${() => this.emit('finish')}>${translateKey('GETSTARTED')}</zux-button>
      `;
    }
    return html`
      <zux-button size="large" fill="transparent" color="stable" @click=${() => this.emit('skip')}>
        ${translateKey('ZUVEXASKIP').toUpperCase()}
      </zux-button>
      <zux-button size="large" fill="transparent" color="app-color" @click=${() => this.slides.slideNext(SLIDE_TIME)}>
        ${translateKey('ZUVEXANEXT').toUpperCase()}
      </zux-button>
    `;
  }

  /**
   * The slides stand in the order of `entries`, so one index serves both. Gives null where there
   * is no such slide or it has no animation.
   */
  private animationOf(index: number): ZuxLottie | null {
    return this.slideElements[index]?.querySelector('zux-lottie') ?? null;
  }

  private onAnimationLoaded(event: Event, index: number): void {
    // Keeps the animation's event from going further up, where it could be taken for one of the
    // walkthrough.
    event.stopPropagation();
    const animation = event.currentTarget as ZuxLottie;
    // The template sets no `autoplay`, so playing begins here: the active slide starts, and the
    // others wait until `onSlideChange` reaches them. Without animation the last frame is shown.
    if (!this.animated) void animation.goToLastFrameAndStop();
    else if (index === this.activeEntry) void animation.play();
  }

  private async onSlideChange(): Promise<void> {
    const index = await this.slides.getActiveIndex();
    // Without this check, an event for the same slide would restart its animation and send `step`
    // again.
    if (index === this.activeEntry) return;
    if (this.animated) {
      // `activeEntry` still names the slide that is being left, so this must come before it is
      // set. If the new animation has not loaded yet, `play` does nothing, and `onAnimationLoaded`
      // starts it later.
      void this.animationOf(this.activeEntry)?.stop();
      void this.animationOf(index)?.play();
    }
    this.activeEntry = index;
    this.emit('step', index);
  }
}
