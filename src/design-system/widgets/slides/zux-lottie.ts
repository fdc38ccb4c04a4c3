/** Plays one of the client's small animations. Pages can control it by its methods. */
import { html } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import type { AnimationItem, RendererType } from 'lottie-web';
import { assetUrl } from '../../foundation/asset-url';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement, type Watchers } from '../../foundation/zux-element';

/** The index of the layer in "thankyou" that contains the words. */
const THANK_YOU_LAYER = 9;
/**
 * Both methods are called as optional, so a layer that lacks them is left as it is.
 */
interface TextLayer {
  canResizeFont(allow: boolean): void;
  updateDocumentData(data: { t: string }, index: number): void;
}

/**
 * A new `type`, the first rendering and a return to the page lead to `load`; leaving the page
 * destroys the animation, which therefore begins anew afterwards. The methods for control act on
 * the current animation and do nothing while there is none.
 */
@customElement('zux-lottie')
export class ZuxLottie extends ZuxElement {
  /**
   * The colours reach only the elements of an SVG; a canvas has no `path` to match. `!important`
   * is needed because the rules with a class are more specific than `text` alone.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        width: 100%;
        height: 100%;
      }
      #container {
        width: 100%;
        height: 100%;
      }
      .app-color :is(path, text) {
        fill: var(--app-color);
        stroke: var(--app-color);
      }
      .dark-to-light :is(path, text) {
        fill: var(--dark-to-light);
        stroke: var(--dark-to-light);
      }
      .light-to-dark :is(path, text) {
        fill: var(--light-to-dark);
        stroke: var(--light-to-dark);
      }
      /* Only shapes have an outline. */
      text {
        stroke: none !important;
      }
    `,
  ];
  static override follows = [];
  /**
   * `loop` and `renderer` have no watcher: they are read when an animation is loaded, so a change
   * counts from the next load.
   */
  static override watchers: Watchers<ZuxLottie> = { type: (lottie) => lottie.load() };

  /** The name of the animation's file. */
  @property() type?: string;
  @property({ type: Boolean }) autoplay = false;
  @property({ type: Boolean }) loop = false;
  @property() renderer: RendererType = 'svg';

  animation?: AnimationItem;
  @query('#container') private container!: HTMLElement;
  /**
   * The `type` of the latest call of `load`, by which an older call notices that it has been
   * overtaken.
   */
  private asked?: string;

  /** Loads the player and the animation, which replaces the one before. */
  async load(): Promise<void> {
    const { type } = this;
    this.asked = type;
    // Comes before the check of `type`, so that clearing `type` also removes the animation.
    this.unload();
    if (!type) return;
    // Without a network the animation is left out, as it is only decoration.
    const { default: player } = (await import('lottie-web/build/player/esm/lottie_light.min.js').catch(() => undefined)) ?? {};
    if (!player || this.asked !== type || !this.isConnected || this.animation) return;
    this.animation = player.loadAnimation({
      container: this.container,
      path: assetUrl(`./assets/lottie/${type}.json`),
      renderer: this.renderer,
      loop: this.loop,
      autoplay: this.autoplay && !animationsDisabled(),
    });
    this.animation.addEventListener('DOMLoaded', () => this.onDOMLoaded());
  }

  async play(): Promise<void> {
    this.animation?.play();
  }

  async pause(): Promise<void> {
    this.animation?.pause();
  }

  async stop(): Promise<void> {
    this.animation?.stop();
  }

  async isPaused(): Promise<boolean | undefined> {
    return this.animation?.isPaused;
  }

  /** The duration in seconds, or in frames. */
  async getDuration(inFrames?: boolean): Promise<number | undefined> {
    return this.animation?.getDuration(inFrames);
  }

  /**
   * Without `isFrame`, `value` is in milliseconds, unlike the seconds of `getDuration`.
   */
  async goToAndPlay(value: number, isFrame?: boolean): Promise<void> {
    this.animation?.goToAndPlay(value, isFrame);
  }

  async goToAndStop(value: number, isFrame?: boolean): Promise<void> {
    this.animation?.goToAndStop(value, isFrame);
  }

  async goToLastFrameAndStop(): Promise<void> {
    // Frames count from 0: of 60 frames the last is 59.
    if (this.animation) await this.goToAndStop(this.animation.totalFrames - 1, true);
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // On the first connection there is no container yet; `componentDidLoad` loads then.
    if (this.hasUpdated) void this.load();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.unload();
  }

  protected override componentDidLoad(): void {
    void this.load();
  }

  protected override render() {
    return html`
      <div id="container" aria-hidden="true"></div>
    `;
  }

  /**
   * Waits for the player's elements, as `sayThankYou` needs the layers. `loaded` is sent last, so
   * that listeners find the words and the frame already set.
   */
  private onDOMLoaded(): void {
    if (this.type === 'thankyou') this.sayThankYou();
    // Where animations are off, the last frame is shown.
    if (this.autoplay && animationsDisabled()) void this.goToLastFrameAndStop();
    this.emit('loaded');
  }

  private sayThankYou(): void {
    // This is the player's object that draws, not the element's own `renderer`, which is only a
    // name.
    const { renderer } = this.animation as { renderer: { elements: Partial<TextLayer>[] } };
    const layer = renderer.elements[THANK_YOU_LAYER];
    // Lets longer words become smaller.
    layer?.canResizeFont?.(true);
    layer?.updateDocumentData?.({ t: translateKey('THANKYOU') }, 0);
  }

  /**
   * The field must be cleared too, since `load` gives up while it finds an animation there.
   */
  private unload(): void {
    this.animation?.destroy();
    this.animation = undefined;
  }
}
