/** One part of a score: a circle that fills, its name, and how it has changed. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { colorValue } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import '../../widgets/overlays/zux-display-increment';
import '../../widgets/overlays/zux-progress-bar';
import '../../widgets/zux-tooltip';
import { ZuxCard } from '../zux-card';

/**
 * What the card is given to draw. Each field may be left out; the defaults are filled in where the
 * entry is rendered, not here.
 */
export interface ProgressCardEntry {
  score?: number | null;
  /**
   * Goes to the progress bar as its maximum and, with `showScoreInTitle`, is also written after
   * the slash beside the title.
   */
  maxScore?: number | null;
  /** "percentage", "points", "none" or the unit itself. */
  scoreUnit?: string;
  /** What the score counts, below it or, with `showScoreInTitle`, beside the title. */
  scoreTitle?: string;
  showScoreInTitle?: boolean;
  /** The name of a font size: "font-size-28". */
  scoreFontSize?: string;
  title?: string;
  /** The name of a font size, or "small", "medium", "large". */
  titleFontSize?: string;
  /** Shows "–" for a score that nobody knows. */
  allowNAProgressValue?: boolean;
  /** The title stands before the circle. */
  textBeforeLine?: boolean;
  verticalAlignProgress?: 'top' | 'middle' | 'bottom';
  horizontalAlignProgress?: 'left' | 'center' | 'right';
  /** The key of a help text. */
  helpDescriptionTK?: string;
  /**
   * Zero and null both show no increment, since the value is tested for truth; -8 is shown.
   */
  change?: number | null;
  extraClasses?: string;
}

/**
 * Short names for title sizes. A name that is not a key here is taken for the name of a font size.
 */
const TITLE_SIZES: Partial<Record<string, string>> = { small: 'font-size-14', medium: 'font-size-16', large: 'font-size-20' };
/**
 * These values feed `align-items`, `justify-content` and `text-align` through one custom property,
 * so each must be valid for all three. `flex-start`, for example, would not work for the text.
 */
const JUSTIFY = { left: 'start', center: 'center', right: 'end' };
const ALIGN = { top: 'start', middle: 'center', bottom: 'end' };

@customElement('zux-card-progress')
export class ZuxCardProgress extends ZuxCard<ProgressCardEntry> {
  /**
   * `text-first` moves the circle by `order` alone: in the markup it still comes before the title,
   * which is also the order a screen reader follows. `--justify` places things in the large
   * column, while `--align` is used only by the compact row, where the title row is fixed to the
   * start.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
        color: var(--ink);
        font-size: var(--font-size-14);
      }
      .outer-container {
        display: flex;
        flex-direction: column;
        align-items: var(--justify);
        gap: var(--spacing-08);
      }
      .compact {
        flex-direction: row;
        align-items: var(--align);
        gap: var(--spacing-12-deprecated);
      }
      .text-first .circle {
        order: 1;
      }
      .circle {
        position: relative;
        flex: none;
        width: 6rem;
        height: 6rem;
      }
      .compact .circle {
        width: 3.5rem;
        height: 3.5rem;
      }
      zux-progress-bar {
        width: 100%;
        height: 100%;
      }
      .not-available {
        position: absolute;
        inset: 0;
        display: flex;
        align-items: center;
        justify-content: center;
        font-weight: var(--font-weight-700);
      }
      .title-row {
        display: flex;
        flex-wrap: wrap;
        align-items: center;
        justify-content: var(--justify);
        gap: 0 var(--spacing-08);
        min-width: 0;
        text-align: var(--justify);
      }
      .compact .title-row {
        justify-content: start;
        text-align: start;
      }
      .title {
        font-weight: var(--font-weight-700);
        overflow-wrap: anywhere;
      }
      /* In a row of tiles each name has a line of its own. */
      .tile .title {
        flex-basis: 100%;
      }
      .score-title {
        color: var(--ink-soft);
        font-variant-numeric: tabular-nums;
      }
      zux-display-increment {
        float: none;
      }
    `,
  ];

  @property() displayMode: 'large' | 'compact' = 'large';
  /**
   * Starts as true, so leaving the attribute out does not switch the animation off. A template has
   * to set the property itself to false.
   */
  @property({ type: Boolean }) animated = true;

  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    const { extraClasses = '', textBeforeLine, horizontalAlignProgress = 'center', verticalAlignProgress = 'middle' } = entry;
    // `extraClasses` lands on the container inside the shadow root, so only styles of this
    // component can reach it. `tile`, for one, gives the title a line of its own.
    const classes = `${this.displayMode === 'compact' ? 'compact' : ''} ${textBeforeLine ? 'text-first' : ''} ${extraClasses}`;
    // The two custom properties are set here, on the container, because the alignment comes from
    // the entry. The rules for the container and the title row read them from there.
    return html`
      <div
        class="outer-container ${classes}"
        style="--justify:${JUSTIFY[horizontalAlignProgress]};--align:${ALIGN[verticalAlignProgress]}"
      >
        ${this.renderCircle(entry)}
        <div class="title-row">
          ${this.renderTitle(entry)}
          ${
            entry.change
              ? html`
                  <zux-display-increment .changeValue=${entry.change}></zux-display-increment>
                `
              : nothing
          }
          ${
            entry.helpDescriptionTK
              ? html`
                  <zux-tooltip .content=${translateKey(entry.helpDescriptionTK)} placement="right" hoverable clickable>
                    <zux-icon name="help" size="small" color="text-color-to-light-60"></zux-icon>
                  </zux-tooltip>
                `
              : nothing
          }
        </div>
      </div>
    `;
  }

  private renderCircle({ score, maxScore, scoreUnit, scoreFontSize, title, allowNAProgressValue }: ProgressCardEntry) {
    // Both conditions are needed: an empty score without `allowNAProgressValue` gets no dash and
    // is left to the progress bar.
    const isUnknown = isEmptyValue(score) && Boolean(allowNAProgressValue);
    // One size serves both the bar's own number and the dash, so an unknown score looks as large
    // as a known one.
    const size = scoreFontSize ?? (this.displayMode === 'compact' ? 'font-size-14' : 'font-size-24');
    // `??` turns null into undefined but keeps a score of 0, which `||` would lose. For an unknown
    // score the bar hides its value, because the dash is laid over the middle of the circle and
    // the two would overlap.
    return html`
      <div class="circle">
        <zux-progress-bar
          shape="circle"
          aria-label=${title ?? nothing}
          .progressValue=${score ?? undefined}
          .maxValue=${maxScore ?? undefined}
          .progressUnit=${scoreUnit ?? 'percentage'}
          .animated=${this.animated}
          .hideProgressValue=${isUnknown}
          progressValueFontSize=${size}
          progressValueFontWeight="font-weight-700"
        ></zux-progress-bar>
        ${
          isUnknown
            ? html`
                <span class="not-available" style="font-size:${colorValue(size)}">–</span>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * Gives the title and the count as two separate pieces, which become neighbours in the wrapping
   * title row. Either may be missing.
   */
  private renderTitle({ title, titleFontSize = 'medium', scoreTitle, showScoreInTitle, maxScore }: ProgressCardEntry) {
    // "large" becomes "font-size-20" through the table, while "font-size-28" is not in it and
    // passes through as it is. If no value comes back, the style attribute is left out.
    const size = colorValue(TITLE_SIZES[titleFontSize] ?? titleFontSize);
    // With `scoreTitle` "12" and `maxScore` 31 this gives "12/31"; with a maximum of 0 or null it
    // stays "12". An absent `scoreTitle` would give "undefined/31" here, but the check on
    // `scoreTitle` below keeps that from being drawn.
    const counted = showScoreInTitle && maxScore ? `${scoreTitle}/${maxScore}` : scoreTitle;
    return html`
      ${
        title
          ? html`
              <span class="title" dir="auto" style=${size ? `font-size:${size}` : nothing}>${title}</span>
            `
          : nothing
      }
      ${
        scoreTitle
          ? html`
              <bdi class="score-title">${counted}</bdi>
            `
          : nothing
      }
    `;
  }
}
