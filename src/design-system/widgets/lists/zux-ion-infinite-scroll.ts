/**
 * Asks for further rows when the reader comes near the end of a list, or near its top. It stands after the rows, or
 * before them.
 *
 * @fires ionInfinite
 */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { closestElement } from '../../foundation/helpers/dom';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import { scrollAreaOf } from './scroll-area';

/** Until a reader who stays near the end is served again. */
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
  static override watchers = { disabled: ['onDisabledChange'] };

  /** The way to the end at which it asks: pixels, or a share of what is seen. */
  @property() threshold = '15%';
  @property() position: 'top' | 'bottom' = 'bottom';
  @property({ type: Boolean }) disabled = false;

  @state() private isLoading = false;
  private isBusy = false;
  private didFire = false;
  private scrollEl?: HTMLElement;
  /** How far the end is, kept while older rows come above. */
  private wayToEnd = 0;
  /** The height of the rows when they last left the area unfilled. */
  private heightSeen = -1;
  private readonly sizes = new ResizeObserver((entries) => {
    // A taller area holds more rows, whatever became of the last request.
    if (entries.some(({ target }) => target === this.scrollEl)) this.heightSeen = -1;
    this.fillArea();
  });

  /** The rows have come. */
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
    // The rows stand beside this element: in what holds them all, or within what holds it, too.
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
    // First what is there already is drawn.
    requestAnimationFrame(() => setTimeout(() => this.isLoading && this.emit('ionInfinite')));
  }

  /** The new rows may have moved the end out of reach. */
  private rearm(): void {
    if (this.scrollEl && this.wayLeft(this.scrollEl, this.offsetHeight) >= 0) this.didFire = false;
    this.fillArea();
  }

  /** Rows that leave nothing to scroll would be the last for ever. Those that did not come are not asked for again. */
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

  /** The reader goes on reading what was on the screen, with the older rows above it. */
  private keepPlace(): void {
    this.isBusy = true;
    const place = (): void => {
      if (this.scrollEl) this.scrollEl.scrollTop = this.scrollEl.scrollHeight - this.wayToEnd;
    };
    requestAnimationFrame(() => {
      place();
      // Some rows take their height only when they are drawn.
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
