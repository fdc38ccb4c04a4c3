/** The content of a page between header and footer, or under them in full-screen mode. */
import { PropertyValues, html } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import type { ScrollDetail } from '../foundation/components/scroll-detail';
import '../foundation/components/zux-ion-scroll';
import type { ZuxIonScroll } from '../foundation/components/zux-ion-scroll';
import { closestElement } from '@helpers/dom';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { type Raising, ZuxElement } from '../foundation/zux-element';

/**
 * Selectors of the elements that count as the page; readDimensions() measures against the nearest
 * one around the content.
 */
const PAGES = 'zux-ion-app,ion-page,.ion-page,page-inner';

@customElement('zux-ion-content')
export class ZuxIonContent extends ZuxElement {
  /**
   * With size containment the content inside does not stretch the host, so the height has to come
   * from the parent, by flex or by the full height.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        position: relative;
        flex: 1;
        min-height: 0;
        width: 100%;
        height: 100%;
        contain: size style;
      }
      /* The content of a whole page: in the page's colour, and no wider than people can read. */
      :host(.page-body) {
        background: var(--page);
        /* Rows can adapt to their width, also at 200 %. */
        container-type: inline-size;
      }
      /* Sticky elements stop at the edge, not below the padding. */
      :host(.page-body) zux-ion-scroll {
        --sticky-top: calc(var(--spacing-16) * -1);
        padding: var(--spacing-16) var(--spacing-16) calc(var(--spacing-16) + var(--page-end, 0px));
      }
      :host(.page-body.web) zux-ion-scroll {
        --sticky-top: calc(var(--spacing-24) * -1);
        padding: var(--spacing-24) max(var(--spacing-24), (100% - var(--page-width, var(--col-max-width-extra-large))) / 2)
          calc(var(--spacing-24) + var(--page-end, 0px));
      }
      /* Lists that scroll by themselves reach down to the page's edge. */
      :host(.filled) {
        --end-of-list: var(--page-end, 0px);
      }
      :host(.page-body.filled) zux-ion-scroll {
        padding-bottom: 0;
      }
      :host(.filled) zux-ion-scroll slot {
        --page-end: calc(var(--end-of-list) + var(--spacing-16));
      }
    `,
  ];
  static override follows = [];

  /**
   * Lets the scroll area reach under header and footer; without it both offsets are set to 0.
   */
  @property({ type: Boolean }) fullscreen = false;
  /**
   * On by default, so a template switches it off through the property, as in
   * .scrollEnabled=${false}; a Boolean attribute that is present counts as true, whatever its
   * text.
   */
  @property({ type: Boolean }) scrollEnabled = true;
  @property({ type: Boolean }) scrollEvents = false;
  @property({ type: Boolean }) forceOverscroll = false;
  /** By how many pixels the page's header and footer cover the content. */
  private cTop = -1;
  /**
   * Both start at -1 for "not measured yet"; render() and setOffsets() treat that as 0.
   */
  private cBottom = -1;
  @query('zux-ion-scroll') private scrollElement?: ZuxIonScroll;

  /** The header can change its height at any time. */
  private readonly sizes = new ResizeObserver(() => this.resize());

  override connectedCallback(): void {
    super.connectedCallback();
    // Observing also reports the first size, so resize() runs after each insertion into the
    // document, not only after later changes.
    this.sizes.observe(this);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.sizes.disconnect();
  }

  /** The scroll area; undefined while scrolling is off. */
  async getScrollElement(): Promise<ZuxIonScroll | undefined> {
    // Before the first rendering there is no scroll area to find, so this waits for the pending
    // update.
    await this.updateComplete;
    return this.scrollElement ?? undefined;
  }

  /**
   * Runs after each rendering, so a change of fullscreen or scrollEnabled takes effect here. This
   * does not go round in circles, as setOffsets() asks for another update only if a number
   * differs.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    this.resize();
  }

  protected override hostClasses() {
    return { 'scroll-disabled': !this.scrollEnabled };
  }

  protected override render() {
    // With 56 pixels covered above and 50 below, the scroll area gets top:-56px and bottom:-50px
    // and so extends under both bars, while --offset-top and --offset-bottom hand the same numbers
    // on as 56px and 50px.
    const [top, bottom] = [Math.max(this.cTop, 0), Math.max(this.cBottom, 0)];
    const content = this.scrollEnabled
      ? html`
          <zux-ion-scroll
            style="top:${-top}px;bottom:${-bottom}px;--offset-top:${top}px;--offset-bottom:${bottom}px"
            .scrollEvents=${this.scrollEvents}
            .forceOverscroll=${this.forceOverscroll}
            .showScrollbar=${!this.classList.contains('no-scrollbar')}
            @ionScroll=${this.passOn}
            @ionScrollEnd=${this.passOn}
          >
            <slot></slot>
          </zux-ion-scroll>
        `
      : html`
          <slot></slot>
        `;
    // The fixed slot stands beside the scroll area, not in it, so its elements stay in place while
    // the content scrolls.
    return html`
      ${content}
      <slot name="fixed"></slot>
    `;
  }

  /** Sends the events of the own scroll area as those of this element; events of areas within the content just bubble. */
  private passOn(event: CustomEvent<ScrollDetail>): void {
    if (event.target !== event.currentTarget) return;
    // Without this, the original event could travel on beside the one sent below, and a listener
    // would hear both.
    event.stopPropagation();
    this.emit(event.type, event.type === 'ionScroll' ? event.detail : true);
  }

  /**
   * Does nothing while scrolling is off. In full-screen mode measuring waits for the next
   * animation frame; otherwise the offsets go back to 0 at once.
   */
  private resize(): void {
    if (!this.scrollElement) return;
    if (this.fullscreen) requestAnimationFrame(() => this.readDimensions());
    else this.setOffsets(0, 0);
  }

  /**
   * Compares with the clamped old values: a first call with 0 and 0 replaces the -1 but causes no
   * further rendering, as the result would look the same.
   */
  private setOffsets(top: number, bottom: number): void {
    const isMoved = top !== Math.max(this.cTop, 0) || bottom !== Math.max(this.cBottom, 0);
    this.cTop = top;
    this.cBottom = bottom;
    if (isMoved) this.requestUpdate();
  }

  private readDimensions(): void {
    // Directly within a shadow root there is no parentElement, so the host of that root serves as
    // the page.
    const page = closestElement(this.parentElement, PAGES) ?? this.parentElement ?? (this.parentNode as ShadowRoot | null)?.host;
    if (!page) return;
    const top = Math.max(this.offsetTop, 0);
    // What remains of the page below this element is the footer's share: with a page 800 high, a
    // top of 56 and an own height of 694, that is 50. The sum needs the page to be the positioned
    // ancestor from which offsetTop counts.
    this.setOffsets(top, Math.max(page.clientHeight - top - this.offsetHeight, 0));
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-ion-content': Raising<
      ZuxIonContent,
      {
        ionScroll?: ScrollDetail;
      }
    >;
  }
}
