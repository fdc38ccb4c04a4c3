/**
 * Asks for further rows when the reader comes near the end of a list, or near its top for older ones. The element stands
 * behind the rows, or before them.
 *
 * @fires ionInfinite
 */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { closestElement } from '@helpers/dom';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement, type Watchers } from '../../foundation/zux-element';
import { scrollAreaOf } from './scroll-area';

/** Milliseconds until the next request, for a reader who stays near the end. */
const PAUSE = 100;

@customElement('zux-ion-infinite-scroll')
export class ZuxIonInfiniteScroll extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: none;
      }
      :host(.infinite-scroll-enabled) {
        display: block;
      }
      :host(.infinite-scroll-loading) {
        --infinite-loading: flex;
      }
    `,
  ];
  static override follows = [];
  static override watchers: Watchers<ZuxIonInfiniteScroll> = { disabled: (scroll) => scroll.onDisabledChange() };

  /** The distance from the end at which rows are requested: in pixels, or as a share of the visible height. */
  @property() threshold = '15%';
  @property() position: 'top' | 'bottom' = 'bottom';
  @property({ type: Boolean }) disabled = false;

  @state() private isLoading = false;
  private isBusy = false;
  private didFire = false;
  private scrollEl?: HTMLElement;
  /** The distance from the end of the list, which must stay the same while older rows are added above. */
  private wayToEnd = 0;
  /** The height of the rows when they last did not fill the area. */
  private heightSeen = -1;
  private readonly sizes = new ResizeObserver((entries) => {
    // When the area has become taller, rows are requested again, even if the last request brought none.
    if (entries.some(({ target }) => target === this.scrollEl)) this.heightSeen = -1;
    this.fillArea();
  });

  /** Called when the requested rows have arrived. */
  complete(): void {
    if (!this.isLoading || !this.scrollEl) return;
    this.isLoading = false;
    if (this.position === 'top') this.keepPlace();
    else this.whenDrawn(() => this.rearm());
  }

  waitFor(rows: Promise<unknown>): void {
    rows.then(
      () => this.complete(),
      () => this.complete(),
    );
  }

  override connectedCallback(): void {
    super.connectedCallback();
    void this.enableScrollEvents(true);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    void this.enableScrollEvents(false);
  }

  onDisabledChange(): void {
    this.heightSeen = -1;
    this.whenDrawn(() => this.fillArea());
  }

  protected override hostClasses() {
    return { 'infinite-scroll-enabled': !this.disabled, 'infinite-scroll-loading': this.isLoading };
  }

  protected override render() {
    return html`
      <slot></slot>
    `;
  }

  private async enableScrollEvents(listen: boolean): Promise<void> {
    if (!listen) {
      this.scrollEl?.removeEventListener('scroll', this.onScroll);
      this.sizes.disconnect();
      this.scrollEl = undefined;
      this.isLoading = this.isBusy = false;
      return;
    }
    await this.updateComplete;
    const area = (await scrollAreaOf(this)) ?? closestElement<HTMLElement>(this, '.content');
    if (!area || !this.isConnected || this.scrollEl) return;
    this.scrollEl = area;
    area.addEventListener('scroll', this.onScroll, { passive: true });
    if (this.position === 'top') area.scrollTop = area.scrollHeight - area.clientHeight;
    // The height of the rows is observed on the elements that may contain them: the parent, and the one beside this element.
    const beside = this.position === 'top' ? this.nextElementSibling : this.previousElementSibling;
    for (const element of [area, this.rowsFrame(), beside]) if (element) this.sizes.observe(element);
  }

  private readonly onScroll = (): void => {
    const area = this.scrollEl;
    if (!area) return;
    if (this.isLoading) this.wayToEnd = area.scrollHeight - area.scrollTop;
    const height = this.offsetHeight;
    if (!this.canStart() || !height) return;
    if (this.wayLeft(area, height) >= 0) this.didFire = false;
    else if (!this.didFire) this.ask(area);
    else setTimeout(() => (this.didFire = false), PAUSE);
  };

  private canStart(): boolean {
    return !this.disabled && !this.isLoading && !this.isBusy;
  }

  private wayLeft({ scrollTop, scrollHeight, clientHeight }: HTMLElement, height: number): number {
    const threshold = this.threshold.trim().endsWith('%')
      ? (clientHeight * parseFloat(this.threshold)) / 100
      : parseFloat(this.threshold);
    return (this.position === 'top' ? scrollTop : scrollHeight - scrollTop - clientHeight) - height - (threshold || 0);
  }

  private ask(area: HTMLElement): void {
    this.isLoading = this.didFire = true;
    this.wayToEnd = area.scrollHeight - area.scrollTop;
    // Rows that have arrived already are drawn first.
    requestAnimationFrame(() => setTimeout(() => this.isLoading && this.emit('ionInfinite')));
  }

  /** With the new rows, the end may be far away again: then the next approach counts. */
  private rearm(): void {
    if (this.scrollEl && this.wayLeft(this.scrollEl, this.offsetHeight) >= 0) this.didFire = false;
    this.fillArea();
  }

  /** Rows that don't fill the area can't be scrolled, so this requests more. If that brings no rows, it is not repeated. */
  private fillArea(): void {
    const area = this.scrollEl;
    if (!area || !this.canStart() || !this.offsetHeight) return;
    const height = area.scrollHeight > area.clientHeight ? -1 : this.rowsHeight();
    const isNews = height !== this.heightSeen;
    this.heightSeen = height;
    if (height >= 0 && isNews) this.ask(area);
  }

  private rowsFrame(): Element | null {
    const root = this.getRootNode();
    return this.parentElement ?? (root instanceof ShadowRoot ? root.host : null);
  }

  private rowsHeight(): number {
    const rows = document.createRange();
    rows.selectNodeContents(this.parentNode as Node);
    return Math.round(rows.getBoundingClientRect().height);
  }

  /** Keeps the rows that the reader sees in their place when older ones are added above them. */
  private keepPlace(): void {
    this.isBusy = true;
    const place = (): void => {
      if (this.scrollEl) this.scrollEl.scrollTop = this.scrollEl.scrollHeight - this.wayToEnd;
    };
    requestAnimationFrame(() => {
      place();
      // Some rows get their height only when they are drawn, so the place is set twice.
      requestAnimationFrame(() => {
        place();
        this.isBusy = false;
        this.rearm();
      });
    });
  }

  private whenDrawn(work: () => void): void {
    requestAnimationFrame(() => requestAnimationFrame(work));
  }
}
