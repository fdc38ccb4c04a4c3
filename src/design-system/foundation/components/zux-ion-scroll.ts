/** The scrolling area of pages and lists. It fills its parent and reports where and how fast it is scrolled. */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { isFirefoxBrowser, isScrollbarForced } from '@helpers/device';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../theme/base-styles';
import { ZuxElement } from '../zux-element';
import { createScrollDetail, tabbarChange, updateScrollDetail } from './scroll-detail';
import { scrollStyles } from './zux-ion-scroll.styles';

/** Movements that take fewer milliseconds jump, as they would last only one or two frames. */
const SHORTEST_MOVE = 32;
/** A gesture counts as ended when nothing has moved for so many milliseconds. */
const QUIET = 120;

@customElement('zux-ion-scroll')
export class ZuxIonScroll extends ZuxElement {
  static override styles = [baseStyles, scrollStyles];
  static override follows = [];

  @property({ type: Boolean }) scrollEvents = false;
  /** On the phone, content that is too short to scroll can be pulled, too. */
  @property({ type: Boolean }) forceOverscroll = false;
  @property({ type: Boolean }) horizontalMode = false;
  @property() slotName?: string;
  @property({ type: Boolean }) showScrollbar?: boolean;
  @property() height?: string;
  @state() private scrollBarActive = false;

  isScrolling = false;
  lastScroll = 0;
  private lastDeltaY = 0;
  private queued = false;
  private isGestureStart = false;
  private endTimer?: ReturnType<typeof setTimeout>;
  private readonly detail = createScrollDetail();

  constructor() {
    super();
    this.addEventListener('scroll', (event) => this.onScroll(event), { passive: true });
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    clearTimeout(this.endTimer);
    this.isScrolling = false;
  }

  /** Moves to a point, smoothly when a duration in milliseconds is given. A null coordinate stays as it is. */
  scrollToPoint(x: number | null | undefined, y: number | null | undefined, duration = 0): Promise<void> {
    const from = { left: this.scrollLeft, top: this.scrollTop };
    const moveTo = (progress: number): void => {
      if (y != null) this.scrollTop = progress === 1 ? y : Math.floor(from.top + progress * (y - from.top));
      if (x != null) this.scrollLeft = progress === 1 ? x : Math.floor(from.left + progress * (x - from.left));
    };
    // The browser draws no frames of a hidden page.
    if (duration < SHORTEST_MOVE || animationsDisabled() || document.hidden) {
      moveTo(1);
      return Promise.resolve();
    }
    return new Promise((resolve) => {
      let start: number | undefined;
      const step = (now: number): void => {
        start ??= now;
        const progress = (Math.min(1, (now - start) / duration) - 1) ** 3 + 1;
        moveTo(progress);
        if (progress === 1) resolve();
        else requestAnimationFrame(step);
      };
      requestAnimationFrame(step);
    });
  }

  scrollByPoint(x: number, y: number, duration?: number): Promise<void> {
    return this.scrollToPoint(this.scrollLeft + x, this.scrollTop + y, duration);
  }

  scrollToTop(duration?: number): Promise<void> {
    return this.scrollToPoint(null, 0, duration);
  }

  scrollToBottom(duration?: number): Promise<void> {
    return this.scrollToPoint(null, this.scrollHeight - this.clientHeight, duration);
  }

  /** Whether scrolling down by this distance would go past the end. */
  isScrollDistanceBiggerThanScroll(distance: number): boolean {
    return distance + this.scrollTop > this.scrollHeight - this.clientHeight;
  }

  protected override hostClasses() {
    const forced = isScrollbarForced();
    return {
      overscroll: this.forceOverscroll,
      isFirefox: isFirefoxBrowser(),
      'no-scrollbar': !this.showScrollbar && !forced,
      horizontal: this.horizontalMode,
      'force-scrollbar': forced,
      'scrollbar-active': this.scrollBarActive,
    };
  }

  protected override render() {
    this.style.height = this.height ?? '';
    return this.slotName
      ? html`
          <slot name=${this.slotName}></slot>
        `
      : html`
          <slot></slot>
        `;
  }

  private onScroll(event: Event): void {
    if (event.target !== this) return;
    this.lastScroll = Date.now();
    if (!this.isScrolling) this.onScrollStart();
    clearTimeout(this.endTimer);
    this.endTimer = setTimeout(() => this.onScrollEnd(), QUIET);
    if (!this.scrollEvents || this.queued) return;
    this.queued = true;
    requestAnimationFrame((now) => {
      this.queued = false;
      this.detail.event = event;
      this.report(now);
    });
  }

  private onScrollStart(): void {
    this.isScrolling = this.isGestureStart = this.scrollBarActive = true;
    this.detail.isScrolling = true;
    this.emit('ionScrollStart');
  }

  private onScrollEnd(): void {
    this.isScrolling = this.scrollBarActive = this.detail.isScrolling = false;
    this.emit('ionScrollEnd');
  }

  private report(now: number): void {
    updateScrollDetail(this.detail, this.scrollLeft, this.scrollTop, now, this.isGestureStart);
    if (this.isGestureStart) this.lastDeltaY = 0;
    this.isGestureStart = false;
    this.emit('ionScroll', this.detail);
    // Where the page is zoomed, scroll positions are fractions of pixels.
    const isAtEnd = this.scrollTop + this.offsetHeight >= this.scrollHeight - 1;
    const hide = tabbarChange(this.detail.deltaY, this.lastDeltaY, isAtEnd);
    if (hide !== undefined) this.emit('hideTabbar', hide);
    this.lastDeltaY = this.detail.deltaY;
  }
}
