/** Pages side by side of which one is visible, to swipe through, with dots that show the current place. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { isTyping } from '@helpers/caret';
import { isWebHost } from '@helpers/device';
import { closestElement } from '@helpers/dom';
import { untilLoaded } from '@helpers/next-try';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../../foundation/theme/base-styles';
import { ZuxElement, type Watchers } from '../../foundation/zux-element';
import type { Swiper, SwiperOptions } from './slides-kit';
import './zux-ion-slide';
import type { ZuxIonSlide } from './zux-ion-slide';
import { slidesStyles } from './zux-ion-slides.styles';

/** From the library's events to those of this element. */
const EVENTS = {
  tap: 'ionSlideTap',
  doubleTap: 'ionSlideDoubleTap',
  slideChangeTransitionStart: 'ionSlideWillChange',
  slideChangeTransitionEnd: 'ionSlideDidChange',
  slideNextTransitionStart: 'ionSlideNextStart',
  slidePrevTransitionStart: 'ionSlidePrevStart',
  slideNextTransitionEnd: 'ionSlideNextEnd',
  slidePrevTransitionEnd: 'ionSlidePrevEnd',
  transitionStart: 'ionSlideTransitionStart',
  transitionEnd: 'ionSlideTransitionEnd',
  sliderMove: 'ionSlideDrag',
  reachBeginning: 'ionSlideReachStart',
  reachEnd: 'ionSlideReachEnd',
  touchStart: 'ionSlideTouchStart',
  touchEnd: 'ionSlideTouchEnd',
} as const;

/** Resolves when all slides within the element are ready to be shown. */
export async function waitForSlides(element: Element): Promise<void> {
  await Promise.all(Array.from(element.querySelectorAll<ZuxIonSlide>('zux-ion-slide'), (slide) => slide.updateComplete));
}

/**
 * @fires ionSlideTap
 * @fires ionSlideDoubleTap
 * @fires ionSlideWillChange
 * @fires ionSlideDidChange
 * @fires ionSlideNextStart
 * @fires ionSlidePrevStart
 * @fires ionSlideNextEnd
 * @fires ionSlidePrevEnd
 * @fires ionSlideTransitionStart
 * @fires ionSlideTransitionEnd
 * @fires ionSlideDrag
 * @fires ionSlideReachStart
 * @fires ionSlideReachEnd
 * @fires ionSlideTouchStart
 * @fires ionSlideTouchEnd
 */
@customElement('zux-ion-slides')
export class ZuxIonSlides extends ZuxElement {
  static override styles = [baseStyles, slidesStyles];
  static override watchers: Watchers<ZuxIonSlides> = { options: (slides) => slides.restart() };

  /** Settings of the library. */
  @property({ attribute: false }) options: SwiperOptions = {};
  @property({ type: Boolean }) pager = false;
  @property({ type: Boolean }) scrollbar = false;
  @property({ type: Number }) initialSlide = 0;
  /** Shows arrows at the sides on the desktop: always, or only while the pointer is over the slides. */
  @property({ type: Boolean }) navigation = false;
  @property({ type: Boolean, reflect: true }) hoverNavigation = false;
  /** Waits with the start until all slides are ready. */
  @property({ attribute: false }) waitForSlidesLoaded = true;

  /** Resolves with the library's object once it runs. */
  swiper = new Promise<Swiper>((resolve) => (this.resolveSwiper = resolve));

  @query('.swiper') private container!: HTMLElement;
  @query('.swiper-pagination') private dots?: HTMLElement;
  @query('.swiper-scrollbar') private bar?: HTMLElement;
  @state() private isAtStart = true;
  @state() private isAtEnd = false;
  private resolveSwiper!: (swiper: Swiper) => void;
  private running?: Swiper;
  private isLocked = false;
  /** The slide that was shown when the element left the page: it is shown again when the element comes back. */
  private lastIndex?: number;

  /** `speed` is in milliseconds. */
  async slideTo(index: number, speed?: number): Promise<void> {
    (await this.swiper).slideTo(index, this.speedOf(speed));
  }

  async slideNext(speed?: number): Promise<void> {
    (await this.swiper).slideNext(this.speedOf(speed));
  }

  async slidePrev(speed?: number): Promise<void> {
    (await this.swiper).slidePrev(this.speedOf(speed));
  }

  async getActiveIndex(): Promise<number> {
    return (await this.swiper).activeIndex;
  }

  async length(): Promise<number> {
    return (await this.swiper).slides.length;
  }

  async isBeginning(): Promise<boolean> {
    return (await this.swiper).isBeginning;
  }

  async isEnd(): Promise<boolean> {
    return (await this.swiper).isEnd;
  }

  /** Without arguments, measures the slides again after they have changed. Lit calls the method of the same name to draw the element. */
  override update(changed?: PropertyValues): Promise<void> {
    if (!changed) return this.swiper.then((swiper) => swiper.update());
    super.update(changed);
    return Promise.resolve();
  }

  async lockSwipes(lock: boolean): Promise<void> {
    const swiper = await this.swiper;
    this.isLocked = lock;
    swiper.allowSlideNext = swiper.allowSlidePrev = swiper.allowTouchMove = !lock;
  }

  async lockSwipeToNext(lock: boolean): Promise<void> {
    (await this.swiper).allowSlideNext = !lock;
  }

  override connectedCallback(): void {
    super.connectedCallback();
    document.addEventListener('keydown', this.onKey);
    if (this.hasUpdated && !this.running) void this.start(this.lastIndex);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    document.removeEventListener('keydown', this.onKey);
    this.stop();
  }

  protected override componentDidLoad(): void {
    void this.start();
  }

  protected restart(): void {
    this.stop();
    void this.start(this.lastIndex);
  }

  protected override render() {
    return html`
      <div class="swiper" @pointerdown=${this.onPress}>
        <div class="swiper-wrapper"><slot @slotchange=${this.onSlidesChange}></slot></div>
        ${
          this.scrollbar
            ? html`
                <div class="swiper-scrollbar"></div>
              `
            : nothing
        }
      </div>
      ${
        this.pager
          ? html`
              <div class="swiper-pagination"></div>
            `
          : nothing
      }
      ${(this.navigation || this.hoverNavigation) && isWebHost(this) ? this.renderArrows() : nothing}
    `;
  }

  private renderArrows() {
    const arrow = (side: 'left' | 'right', label: string, isOff: boolean, onClick: () => void) => html`
      <button class="arrow ${side}" aria-label=${translateKey(label)} ?disabled=${isOff} @click=${onClick}>
        <zux-icon name=${side}></zux-icon>
      </button>
    `;
    return html`
      ${arrow('left', 'PREVIOUSSLIDE', this.isAtStart, () => void this.slidePrev())}
      ${arrow('right', 'NEXTSLIDE', this.isAtEnd, () => void this.slideNext())}
    `;
  }

  private async start(initialSlide = this.initialSlide): Promise<void> {
    const loading = untilLoaded(() => import('./slides-kit'));
    const [{ startSlides }] = await Promise.all([loading, this.waitForSlidesLoaded && waitForSlides(this)]);
    if (!this.isConnected || this.running) return;
    const swiper = startSlides(this.container, {
      initialSlide,
      speed: animationsDisabled() ? 0 : 300,
      ...(this.dots && { pagination: { el: this.dots, clickable: true } }),
      ...(this.bar && { scrollbar: { el: this.bar, draggable: true } }),
      ...this.options,
    });
    this.running = swiper;
    this.showEnds();
    swiper.on('slideChange', () => this.showEnds());
    for (const [name, told] of Object.entries(EVENTS)) swiper.on(name as keyof typeof EVENTS, () => this.emit(told));
    this.resolveSwiper(swiper);
    this.emit('ionSlidesDidLoad');
  }

  private stop(): void {
    if (!this.running) return;
    this.lastIndex = this.running.activeIndex;
    this.running.destroy();
    this.running = undefined;
    this.swiper = new Promise((resolve) => (this.resolveSwiper = resolve));
  }

  /** The arrow keys turn visible slides, unless a field, a dialog or slides within these use the keys. */
  private readonly onKey = (event: KeyboardEvent): void => {
    const { key, altKey, ctrlKey, metaKey, shiftKey } = event;
    if (!/^Arrow(Left|Right)$/.test(key) || altKey || ctrlKey || metaKey || shiftKey) return;
    if (event.defaultPrevented || isTyping(event) || !isWebHost(this) || !this.isInView()) return;
    const focused = event.composedPath().find((target) => target instanceof ZuxIonSlides);
    if (focused && focused !== this) return;
    event.preventDefault();
    void ((key === 'ArrowRight') === (document.dir !== 'rtl') ? this.slideNext() : this.slidePrev());
  };

  /** A finger on such an element never turns the slides. The library itself overlooks elements that stand in a slot. */
  private readonly onPress = (event: Event): void => {
    const path = event.composedPath();
    const isKept = path
      .slice(0, path.indexOf(this))
      .some((target) => target instanceof Element && target.classList.contains('swiper-no-swiping'));
    if (this.running) this.running.allowTouchMove = !this.isLocked && !isKept;
  };

  private isInView(): boolean {
    const { left, right, top, bottom } = this.getBoundingClientRect();
    const isOnScreen = right > 0 && bottom > 0 && left < window.innerWidth && top < window.innerHeight;
    return isOnScreen && this.checkVisibility() && !closestElement(this, '[inert]');
  }

  private readonly onSlidesChange = async (): Promise<void> => {
    await waitForSlides(this);
    this.running?.update();
    this.showEnds();
  };

  private showEnds(): void {
    this.isAtStart = this.running?.isBeginning ?? true;
    this.isAtEnd = this.running?.isEnd ?? false;
  }

  private readonly speedOf = (speed?: number): number | undefined => (animationsDisabled() ? 0 : speed);
}
