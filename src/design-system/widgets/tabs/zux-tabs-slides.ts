/** A row of titles with the chosen one in the middle, to swipe or to click. */
import { html } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { onPressKey } from '@helpers/press-key';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import '../slides/zux-ion-slide';
import '../slides/zux-ion-slides';
import type { ZuxIonSlides } from '../slides/zux-ion-slides';

/**
 * Kept outside `render`, so that each render passes the same object. A new literal would count as
 * a changed property every time.
 */
const OPTIONS = { centeredSlides: true, slidesPerView: 'auto' } as const;

@customElement('zux-tabs-slides')
export class ZuxTabsSlides extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        position: relative;
        height: 6.25rem;
        overflow: hidden;
        background: var(--surface);
      }
      /* An arrow to the content below. */
      :host::after {
        content: '';
        position: absolute;
        inset: auto auto -0.5rem calc(50% - 0.5rem);
        width: 1rem;
        height: 1rem;
        background: var(--app-color);
        rotate: 45deg;
      }
      zux-ion-slide {
        width: auto;
        max-width: 17.5rem;
        padding: 0 var(--spacing-16);
        color: var(--ink-soft);
        cursor: pointer;
      }
      .title {
        max-height: max(3rem, 2lh);
        overflow: hidden;
        text-align: center;
      }
      .active {
        color: var(--ink);
        font-weight: var(--font-weight-700);
        cursor: default;
      }
    `,
  ];

  @property({ attribute: false }) tabs: { title: string }[] = [];
  @property({ type: Number }) initialIndex = 0;
  @state() private currentIndex = 0;
  @query('zux-ion-slides') private slides!: ZuxIonSlides;

  /**
   * Waits for the first render, because `select` needs the slides element. The starting tab is
   * reported as well: `initialIndex` 1 raises `tabSelected` with 0 and 1 and slides there, while 0
   * raises it with 0 and 0 and doesn't slide.
   */
  protected override componentDidLoad(): void {
    this.select(this.initialIndex);
  }

  protected override render() {
    // During the first render `currentIndex` is still 0, so the starting tab is taken from
    // `initialIndex`. Otherwise the first title would be marked for a moment.
    const active = this.hasUpdated ? this.currentIndex : this.initialIndex;
    return html`
      <zux-ion-slides .options=${OPTIONS} .initialSlide=${this.initialIndex} @ionSlideWillChange=${this.onSlide}>
        ${(this.tabs ?? []).map(
          ({ title }, index) => html`
            <zux-ion-slide
              class=${index === active ? 'active' : ''}
              role="button"
              tabindex="0"
              aria-current=${index === active}
              @click=${() => this.onClick(index)}
              @keydown=${onPressKey(() => this.onClick(index))}
            >
              <div class="title">${title}</div>
            </zux-ion-slide>
          `,
        )}
      </zux-ion-slides>
    `;
  }

  /**
   * Clicks, keys and slide changes all pass through this check. It also ends the circle in which
   * `select` moves the slides and the slides report that move back.
   */
  private onClick(index: number): void {
    if (index !== this.currentIndex) this.select(index);
  }

  /**
   * Covers swipes, where the slides move first and the tab has to follow.
   */
  private readonly onSlide = async (): Promise<void> => {
    this.onClick(await this.slides.getActiveIndex());
  };

  private select(index: number): void {
    // Without tabs, or with an index outside the list, nothing is raised and the current tab
    // stays.
    if (index < 0 || index >= (this.tabs?.length ?? 0)) return;
    // Goes out before `currentIndex` changes, since `prevIndex` is read from it.
    this.emit('tabSelected', { prevIndex: this.currentIndex, nextIndex: index });
    // A slide change raised by this call is compared only after the await in `onSlide`. By then
    // the line below has run, so the indexes are equal and no second event follows.
    if (index !== this.currentIndex) void this.slides.slideTo(index);
    this.currentIndex = index;
  }
}
