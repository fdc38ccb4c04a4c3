/**
 * A figure that can be chosen: several in a row are the tab bar for the content below them.
 *
 * @fires selected
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { roundTo, withDecimalSign } from '@helpers/format';
import { standardLanguageTag } from '@helpers/locales';
import { onPressKey } from '@helpers/press-key';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { legible, underWords, wordsOn } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-progress-bar';
import '../widgets/zux-tooltip';

/**
 * The ground of the active tab. Its words are derived from this same value through `cssText`, so
 * the two colours stay matched.
 */
const ACTIVE = underWords('var(--app-color)');

@customElement('zux-widget-tab')
export class ZuxWidgetTabComponent extends ZuxElement {
  /**
   * The states work mainly through the variables for ground, words, trail and arrow, which the
   * other rules read. The arrow hangs below the host's edge and takes no room in the row.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        --ground: var(--app-color-20);
        --words: ${legible('var(--app-color)')};
        --trail: var(--app-color-20);
        --arrow: transparent;
        display: flex;
        flex: 1 0 9rem;
        position: relative;
        min-width: 9rem;
        border-radius: var(--border-radius-08);
        color: var(--words);
        background: var(--ground);
        cursor: pointer;
      }
      :host(.active) {
        --ground: ${ACTIVE};
        --words: ${wordsOn(ACTIVE.cssText)};
        --trail: var(--light-20);
        --arrow: var(--ground);
        box-shadow: var(--card-shadow);
      }
      :host(.disabled) {
        --ground: var(--sunken);
        --words: var(--ink-soft);
        cursor: no-drop;
        user-select: none;
      }
      .tile {
        display: flex;
        flex: 1;
        flex-direction: column;
        align-items: center;
        justify-content: center;
        gap: var(--spacing-04);
        min-width: 0;
        padding: 0.75rem var(--spacing-08);
        border-radius: inherit;
        text-align: center;
      }
      zux-progress-bar {
        flex: none;
        width: 6rem;
        height: 6rem;
      }
      :host(.active) zux-progress-bar {
        /* The colour of words for the tab's own ground. */
        --legible-from: 0;
        --legible-to: 1;
      }
      .plain {
        font-size: var(--font-size-36);
        font-weight: var(--font-weight-900);
        font-variant-numeric: tabular-nums;
        line-height: 1.2;
      }
      .header {
        font-size: var(--font-size-14);
        font-weight: var(--font-weight-700);
      }
      zux-tooltip {
        position: absolute;
        inset-block-start: var(--spacing-04);
        inset-inline-end: var(--spacing-04);
      }
      .arrow {
        position: absolute;
        inset-block-start: 100%;
        inset-inline-start: calc(50% - 0.75rem);
        width: 1.5rem;
        height: 0.625rem;
        background: var(--arrow);
        clip-path: polygon(0 0, 100% 0, 50% 100%);
      }
    `,
  ];

  /** `header` and `help` are text keys. */
  @property() header = '';
  @property() help?: string;
  /** A text that is no number has no ring around it. */
  @property({ attribute: false }) value?: number | string | null;
  /**
   * Adds a percent sign but doesn't scale: 75 means 75%, and 0.5 is half a percent, not half.
   */
  @property({ type: Boolean }) isPercentage = false;
  /** Only `false` removes the ring. */
  @property({ attribute: false }) useProgress?: boolean;
  /** Written behind a figure that is no percentage. */
  @property() currency?: string;
  /**
   * When missing, the ring shows no decimals; plain text shows none either, except two for
   * percentages up to 1.
   */
  @property({ attribute: false }) numberDecimalAfterComaProgressValue?: number;
  /**
   * A property only: a boolean attribute that is true by default could not be switched off in
   * markup.
   */
  @property({ attribute: false }) animated = true;
  @property({ type: Boolean }) disabled = false;
  @property({ type: Boolean }) isActive = false;
  /**
   * Inactive tabs have the arrow too, but transparent; this leaves the element out altogether.
   */
  @property({ type: Boolean }) removeArrow = false;

  /**
   * Disabled wins over active, so a tab that is both looks disabled.
   */
  protected override hostClasses() {
    return { active: this.isActive && !this.disabled, disabled: this.disabled };
  }

  /**
   * The tile is a `div` with the role of a button, so focus, state and keys are set by hand. The
   * tooltip stands beside it, not inside, so clicks on the help icon don't reach the tile's click
   * handler.
   */
  protected override render() {
    const { header, help, disabled, isActive, removeArrow, value } = this;
    // Missing values and text that is no number count as 0, so the translation gets a usable
    // count: 60 gives 60, 'n/a' gives 0.
    const title = translateKey(header, { smart_count: Number(value) || 0 });
    return html`
      <div
        class="tile"
        role="button"
        aria-label=${value === undefined || value === null ? title : `${this.plainText(value)} ${title}`}
        tabindex=${disabled ? -1 : 0}
        aria-disabled=${disabled}
        aria-pressed=${isActive}
        @click=${(event: Event) => this.select(event)}
        @keydown=${onPressKey(() => this.select())}
      >
        ${this.renderFigure()}
        <span class="header">${title}</span>
      </div>
      ${
        help
          ? html`
              <zux-tooltip hoverable clickable placement="bottom" content=${translateKey(help)}>
                <zux-icon name="info" size="small"></zux-icon>
              </zux-tooltip>
            `
          : nothing
      }
      ${
        removeArrow
          ? nothing
          : html`
              <span class="arrow"></span>
            `
      }
    `;
  }

  /**
   * Clicks pass their event to stop its default action; key presses come without one. The disabled
   * check is here because a `div` with `aria-disabled` still receives clicks.
   */
  private select(event?: Event): void {
    event?.preventDefault();
    if (!this.disabled) this.emit('selected');
  }

  /**
   * Chooses between plain text and ring. Figures that are no percentage also go to the ring
   * component, with bar and trail hidden and a larger font.
   */
  private renderFigure() {
    const { value, isPercentage, useProgress } = this;
    if (useProgress === false) {
      return value === undefined || value === null
        ? nothing
        : html`
            <span class="plain">${this.plainText(value)}</span>
          `;
    }
    // `Number` turns null and an empty text into 0, so they are ruled out first, or a missing
    // figure would show as 0. '12' passes as 12; 'n/a' becomes NaN and draws nothing.
    if (value === null || value === undefined || value === '' || !Number.isFinite(Number(value))) return nothing;
    return html`
      <zux-progress-bar
        shape="circle"
        aria-label=${translateKey(this.header)}
        .progressValue=${Number(value)}
        progressUnit=${isPercentage ? 'percentage' : 'none'}
        .percentProgressColorScheme=${false}
        progressBarCustomColor="words"
        trailBarCustomColor="trail"
        progressValueColor="words"
        progressValueFontWeight="font-weight-900"
        progressValueFontSize=${isPercentage ? 'font-size-36' : 'font-size-54'}
        .numberDecimalAfterComaProgressValue=${this.numberDecimalAfterComaProgressValue ?? 0}
        .animated=${this.animated}
        ?hideProgressBar=${!isPercentage}
        ?hideTrailBar=${!isPercentage}
      ></zux-progress-bar>
    `;
  }

  /**
   * Used for the plain figure and, with or without a ring, for the spoken label. Text stays as it
   * is and just gets the unit.
   */
  private plainText(value: number | string): string {
    const { isPercentage, currency, numberDecimalAfterComaProgressValue: decimals } = this;
    const unit = isPercentage ? '%' : currency ? ` ${currency}` : '';
    if (typeof value === 'string') return `${value}${unit}`;
    // Rounded to whole numbers, shares below one percent would all be 0 or 1.
    const rounded = roundTo(value, decimals ?? (isPercentage && value <= 1 ? 2 : 0));
    // Percentages are not grouped. Other figures go through `toLocaleString`, which by default
    // writes at most three decimals, whatever `decimals` asks for.
    return `${isPercentage ? withDecimalSign(String(rounded)) : grouped(rounded)}${unit}`;
  }
}

/**
 * Reads the language on each call, so the next drawing follows a change of language. In English
 * 1240 becomes 1,240.
 */
const grouped = (value: number): string => value.toLocaleString(standardLanguageTag(currentLanguageCode()));
