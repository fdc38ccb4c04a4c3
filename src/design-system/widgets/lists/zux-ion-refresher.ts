/**
 * Reloads a page that is pulled down at its top. The element stands in the slot "fixed" of the page's `zux-ion-content`, or
 * of a list that scrolls by itself. On `ionRefresh` the page reloads its data, and then calls `complete`. What the pull uncovers
 * can be replaced by a child.
 *
 * @fires ionStart
 * @fires ionPull
 * @fires ionRefresh
 */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { closestElement } from '@helpers/dom';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { type Raising, ZuxElement } from '../../foundation/zux-element';
import { scrollAreaOf } from './scroll-area';
import './zux-ion-refresher-content';

type RefresherState = 'inactive' | 'pulling' | 'ready' | 'refreshing' | 'cancelling' | 'completing';

/** Pixels of movement below which there is no pull yet. */
const START = 5;

@customElement('zux-ion-refresher')
export class ZuxIonRefresher extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        --pulled: 0px;
        display: none;
        position: absolute;
        inset: 0 0 auto;
        height: 60px;
        background: var(--page);
        /* Shows only the part that the content has uncovered. */
        clip-path: inset(0 0 calc(60px - var(--pulled)) 0);
      }
      :host(.refresher-active) {
        display: block;
      }
      :host(.transparent) {
        background: none;
      }
      :host(:is(.refresher-pulling, .refresher-ready, .refresher-cancelling)) {
        --refresher-pulling: flex;
      }
      :host(:is(.refresher-refreshing, .refresher-completing)) {
        --refresher-refreshing: flex;
      }
      :host(.refresher-ready) {
        --refresher-turn: 180deg;
      }
      :host(.refresher-cancelling) {
        --refresher-pulling-scale: 0;
      }
      :host(.refresher-completing) {
        --refresher-refreshing-scale: 0;
      }
    `,
  ];

  /** From this distance on (in pixels), releasing the finger reloads the page. */
  @property({ type: Number }) pullMin = 60;
  /** From this distance on, the page reloads without a release. By default 60 pixels more than `pullMin`. */
  @property({ type: Number }) pullMax?: number;
  @property() closeDuration = '280ms';
  @property() snapbackDuration = '280ms';
  @property({ type: Boolean }) disabled = false;

  @state() private state: RefresherState = 'inactive';
  private progress = 0;
  private didStart = false;
  private appliedStyles = false;
  private scrollEl?: HTMLElement;
  private listening?: AbortController;
  /** Where the finger touched the screen; undefined while no pull is possible. */
  private start?: { x: number; y: number };
  private closing?: ReturnType<typeof setTimeout>;

  /** Called when the page has reloaded its data. */
  complete(): void {
    if (this.state !== 'refreshing') return;
    this.close('completing', this.closeDuration, 120);
    // At the very top, the next pull would move the whole page on some phones.
    if (this.scrollEl) this.scrollEl.scrollTop = 1;
  }

  getProgress(): Promise<number> {
    return Promise.resolve(this.progress);
  }

  override connectedCallback(): void {
    super.connectedCallback();
    void this.listen();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.listening?.abort();
    this.reset();
    this.scrollEl = undefined;
  }

  protected override hostClasses() {
    return { 'refresher-active': this.state !== 'inactive', [`refresher-${this.state}`]: this.state !== 'inactive' };
  }

  protected override render() {
    return html`
      <slot><zux-ion-refresher-content .pullingText=${translateKey('PULLTOREFRESH')}></zux-ion-refresher-content></slot>
    `;
  }

  private async listen(): Promise<void> {
    if (this.slot !== 'fixed') return;
    // Before the element around it is drawn, this element stands in no slot.
    await (this.parentElement as Partial<ZuxElement> | null)?.updateComplete;
    const beside = this.assignedSlot?.parentElement?.querySelector<HTMLElement>(':scope > zux-ion-scroll');
    const area = beside ?? (await scrollAreaOf(this));
    if (!area || !this.isConnected || this.scrollEl) return;
    this.scrollEl = area;
    this.listening = new AbortController();
    const { signal } = this.listening;
    const page: HTMLElement = beside ?? closestElement(this, 'zux-ion-content') ?? area;
    page.addEventListener('touchstart', (event) => this.onStart(event), { passive: true, signal });
    // Not passive, so that the browser can be kept from scrolling the page along.
    page.addEventListener('touchmove', (event) => this.onMove(event), { passive: false, signal });
    for (const type of ['touchend', 'touchcancel'] as const) page.addEventListener(type, () => this.onEnd(), { signal });
  }

  private onStart(event: TouchEvent): void {
    const { touches } = event;
    const isAtTop = (this.scrollEl?.scrollTop ?? 1) <= 1 && !isScrolledWithin(event);
    const canStart = !this.disabled && this.state === 'inactive' && touches.length === 1 && isAtTop;
    this.start = canStart ? { x: touches[0].clientX, y: touches[0].clientY } : undefined;
  }

  private onMove(event: TouchEvent): void {
    const { start, scrollEl } = this;
    if (!start || !scrollEl || event.touches.length > 1 || !['inactive', 'pulling', 'ready'].includes(this.state)) return;
    // The finger drags something else.
    if (event.defaultPrevented) {
      this.start = undefined;
      return this.reset();
    }
    const distance = event.touches[0].clientY - start.y;
    if (this.state === 'inactive') {
      const across = Math.abs(event.touches[0].clientX - start.x);
      // A sideways movement is meant for something else.
      if (across > START && across > Math.abs(distance)) this.start = undefined;
      if (distance < START || across > distance || scrollEl.scrollTop > 1) return;
    }
    if (distance <= 0) return this.reset();
    if (event.cancelable) event.preventDefault();
    this.setCss(distance, '0ms');
    this.progress = distance / this.pullMin;
    this.state = distance < this.pullMin ? 'pulling' : 'ready';
    if (!this.didStart) {
      this.didStart = true;
      this.emit('ionStart');
    }
    this.emit('ionPull', this.progress);
    if (distance > (this.pullMax ?? this.pullMin + 60)) this.refresh();
  }

  private onEnd(): void {
    this.start = undefined;
    if (this.state === 'ready') this.refresh();
    else if (this.state === 'pulling') this.close('cancelling', this.snapbackDuration);
  }

  private refresh(): void {
    this.start = undefined;
    this.state = 'refreshing';
    this.setCss(this.pullMin, this.snapbackDuration);
    this.emit('ionRefresh');
  }

  /** Moves the content back to its place, after `wait` milliseconds. */
  private close(state: 'cancelling' | 'completing', duration: string, wait = 0): void {
    if (state === 'cancelling') this.emit('ionPull', 0);
    this.state = state;
    this.setCss(0, duration, wait);
    this.closing = setTimeout(() => this.reset(), animationsDisabled() ? 0 : parseFloat(duration) + wait);
  }

  private reset(): void {
    clearTimeout(this.closing);
    // Pages that grow a picture along with the pull make it small again.
    if (this.state === 'pulling' || this.state === 'ready') this.emit('ionPull', 0);
    this.state = 'inactive';
    this.progress = 0;
    this.didStart = false;
    if (this.appliedStyles) this.setCss(0);
  }

  /** Moves the content, and uncovers this element above it. Without a duration, all inline styles are removed. */
  private setCss(distance: number, duration?: string, wait = 0): void {
    this.appliedStyles = duration !== undefined;
    const time = duration && !animationsDisabled() ? `${duration} ease ${wait}ms` : '';
    const content = this.scrollEl?.style;
    content?.setProperty('transition', time && `translate ${time}`);
    content?.setProperty('translate', duration ? `0 ${distance}px` : '');
    this.style.setProperty('transition', time && `clip-path ${time}`);
    this.style.setProperty('--pulled', `${Math.min(distance, 60)}px`);
  }
}

/** Whether the finger is on an area that scrolls by itself, and is not at its own top yet. */
function isScrolledWithin(event: TouchEvent): boolean {
  const path = event.composedPath();
  const within = path.slice(0, path.indexOf(event.currentTarget as EventTarget));
  return within.some((part) => part instanceof Element && part.scrollTop > 1);
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-ion-refresher': Raising<ZuxIonRefresher, { ionRefresh: null; ionPull?: number }>;
  }
}
