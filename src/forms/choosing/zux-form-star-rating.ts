/** A rating with stars (from 1) or numbered buttons (from 0). Tapping the chosen one again removes the rating. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { underWords, wordsOn } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * The number of entries where max is missing, 0 or negative.
 */
const ENTRIES = 5;

/**
 * Behaves as one slider rather than as a row of separate buttons, so there is a single tab stop
 * and the entries are plain spans. Clicks go through rate and keys through onKeyDown, and both
 * store with setValue. Every drawing starts from the rating getter, which turns an empty value
 * into undefined.
 */
@customElement('zux-form-star-rating')
export class ZuxFormStarRating extends ZuxField<number> {
  /**
   * The class solid comes from renderEntries and marks a filled entry. The invalid colour leaves
   * solid entries alone, so a given rating keeps its own colour.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .input-container {
        gap: 0;
        min-height: 0;
        padding: 0;
        border: 0;
        background: none !important;
        box-shadow: none !important;
      }
      .input-container.scrollable {
        overflow-x: auto;
        overscroll-behavior-x: contain;
        scrollbar-width: none;
      }
      .entry {
        flex: none;
        display: grid;
        place-items: center;
        min-width: 2.5rem;
        min-height: 2.5rem;
        color: var(--ink-faint);
        cursor: pointer;
        -webkit-tap-highlight-color: transparent;
      }
      /* The first star stands in line with the title. */
      .input-container.roomy {
        margin-inline-start: -0.5rem;
      }
      .entry.solid {
        color: var(--star-color, var(--light-orange));
        --icon-fill: currentColor;
      }
      :host([disabled]) .entry,
      .static .entry {
        cursor: default;
      }
      /* In a readonly answer all buttons are visible, as only the last one is filled. */
      .static {
        flex-wrap: wrap;
        row-gap: var(--spacing-04);
      }
      .static .entry {
        min-width: 0;
        min-height: 0;
      }
      :host([disabled]) .input-container {
        opacity: 0.5;
      }
      .input-container:focus-visible {
        border-radius: var(--border-radius-04);
      }
      :host([invalid]) .entry:not(.solid) {
        color: var(--danger);
      }
      .number {
        display: grid;
        place-items: center;
        width: 2.25rem;
        height: 2.25rem;
        border: var(--border-width-01) solid var(--line);
        border-radius: 50%;
        background: var(--surface);
        color: var(--ink);
        font-size: var(--font-size-14);
        font-variant-numeric: tabular-nums;
      }
      :host(.button) .entry {
        min-width: 2.75rem;
      }
      .solid .number {
        --ground: ${underWords('var(--app-color)')};
        border-color: var(--ground);
        background: var(--ground);
        color: ${wordsOn('var(--ground)')};
        font-weight: var(--font-weight-700);
      }
      .history {
        display: inline-flex;
        align-items: center;
        gap: var(--spacing-04);
      }
    `,
  ];

  @property() type: 'star' | 'button' = 'star';
  /**
   * This is the number of entries and not the highest rating: with buttons, the highest rating is
   * one less.
   */
  @property({ type: Number }) max?: number | null;
  @property({ attribute: false }) scrollable = true;
  @property() starSize = 'medium';

  /**
   * The selector asks for a tabindex, which only the enabled slider has. In a disabled or readonly
   * field the result is therefore null.
   */
  override get inputElement(): HTMLElement | null {
    return this.renderRoot.querySelector<HTMLElement>('.input-container[tabindex]');
  }

  /**
   * The class button on the host is what the :host(.button) rule in the styles waits for.
   */
  protected override hostClasses() {
    return { 'swiper-no-swiping': true, button: this.type === 'button' };
  }

  /**
   * The bounds told to assistive technology follow from lowest and count: five stars give 1 to 5,
   * eleven buttons give 0 to 10. Without a rating there is no aria-valuenow, and the value text
   * says that nothing was answered.
   */
  protected override renderEditable() {
    const { lowest, count, disabled, rating } = this;
    const isRoomy = this.type === 'star' && ['small', 'medium'].includes(this.starSize);
    return html`
      <div
        class="input-container ${this.scrollable ? 'scrollable' : ''} ${isRoomy ? 'roomy' : ''}"
        role="slider"
        tabindex=${disabled ? nothing : '0'}
        aria-label=${this.ariaLabel ?? nothing}
        aria-description=${this.ariaDescription || nothing}
        aria-valuemin=${lowest}
        aria-valuemax=${lowest + count - 1}
        aria-valuenow=${rating ?? nothing}
        aria-valuetext=${rating ?? translateKey('NOTANSWERED')}
        aria-disabled=${disabled}
        aria-required=${this.required}
        aria-invalid=${this.showsError}
        aria-describedby="error"
        @keydown=${this.onKeyDown}
        @focus=${this.onFocus}
        @blur=${this.onBlur}
      >
        ${this.renderEntries()}
      </div>
    `;
  }

  /**
   * History shows the number with a single star, whatever the type. Otherwise the entries are
   * drawn as one image with a label such as "4 / 5", since there is nothing to operate.
   */
  protected override renderReadonly() {
    const { rating } = this;
    if (this.isHistory) {
      return html`
        <span class="history">
          ${rating}
          <span class="entry solid">${this.renderStar()}</span>
        </span>
      `;
    }
    return html`
      <div
        class="input-container static"
        role="img"
        aria-label=${`${rating ?? translateKey('NOTANSWERED')} / ${this.lowest + this.count - 1}`}
      >
        ${this.renderEntries()}
      </div>
    `;
  }

  /**
   * A fraction is rounded down, so a max of 4.7 draws four entries.
   */
  private get count(): number {
    return this.max && this.max > 0 ? Math.floor(this.max) : ENTRIES;
  }

  private get lowest(): number {
    return this.type === 'star' ? 1 : 0;
  }

  /**
   * Undefined rather than null matters here, because the defaults in renderEntries and onKeyDown
   * apply to undefined alone.
   */
  private get rating(): number | undefined {
    return isEmptyValue(this.localValue) ? undefined : Number(this.localValue);
  }

  /**
   * Without a rating, -1 lies below both possible lowest values, so no entry is filled.
   */
  private renderEntries() {
    const { lowest, rating = -1, type } = this;
    return Array.from({ length: this.count }, (_, index) => {
      // Everything up to the rating is filled. A rating of 3 fills three stars (1 to 3), but four
      // buttons (0 to 3).
      const isFilled = rating >= index + lowest;
      return html`
        <span class="entry ${isFilled ? 'solid' : 'border'}" @click=${() => this.rate(index + lowest)}>
          ${
            type === 'star'
              ? this.renderStar()
              : html`
                  <span class="number">${index}</span>
                `
          }
        </span>
      `;
    });
  }

  private renderStar() {
    return html`
      <zux-icon name="star" size=${this.starSize}></zux-icon>
    `;
  }

  /**
   * Choosing the current rating again stores null, which makes a tap on it the way to clear the
   * field.
   */
  private rate(value: number): void {
    if (!this.disabled && !this.isFixed) void this.setValue(this.rating === value ? null : value);
  }

  /**
   * Arrows move the rating by one, digits set it directly, and Backspace or Delete clears it.
   * Without a rating it starts one below the lowest, so the first step forward lands on 1 for
   * stars and on 0 for buttons.
   */
  private onKeyDown(event: KeyboardEvent): void {
    const { lowest, count, rating = lowest - 1 } = this;
    const highest = lowest + count - 1;
    // Left and right follow the reading direction of the document, while up and down keep their
    // meaning.
    const forward = document.dir === 'rtl' ? -1 : 1;
    const steps: Record<string, number> = { ArrowRight: forward, ArrowLeft: -forward, ArrowUp: 1, ArrowDown: -1 };
    const typed = /^\d$/.test(event.key) ? Number(event.key) : undefined;
    // Arrow steps are held within the bounds, so ArrowRight on five of five stars stays at 5.
    // Typed digits are not clamped but refused below: 7 does nothing when there are five stars.
    const target = event.key in steps ? Math.min(highest, Math.max(lowest, rating + (steps[event.key] ?? 0))) : typed;
    const isCleared = event.key === 'Backspace' || event.key === 'Delete';
    // Leaving before preventDefault keeps Tab and other keys working as the browser intends.
    if (!isCleared && (target === undefined || target < lowest || target > highest)) return;
    event.preventDefault();
    // Unlike a tap, typing the current rating changes nothing, so a repeated digit does not clear
    // it.
    if (isCleared || target !== this.rating) void this.setValue(isCleared ? null : (target ?? null));
  }
}
