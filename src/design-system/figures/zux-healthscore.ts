/**
 * Shows a score, the figures beside it, and the parts of which it consists.
 *
 * @fires viewDetailsAction `viewDetailsConfig`
 * @fires cardProgressAction what the pressed part carries
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import type { ProgressCardEntry } from '../cards/small/zux-card-progress';
import '../cards/small/zux-card-progress';
import '../foundation/components/zux-button';
import '../foundation/components/zux-icon';
import { isWebHost } from '@helpers/device';
import { onPressKey } from '@helpers/press-key';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { ListEntranceTimeline } from '@helpers/timeline-orchestrator';
import { animationsDisabled, getTimelineFactory } from '@helpers/timelines';
import { baseStyles } from '../foundation/theme/base-styles';
import { colorValue } from '../foundation/theme/color-value';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-display-increment';
import '../widgets/overlays/zux-progress-bar';
import type { ProgressExtras } from '../widgets/overlays/zux-progress-bar';
import '../widgets/zux-tooltip';
import { healthscoreStyles } from './zux-healthscore.styles';
import './zux-numbers-display';
import type { NumbersDisplayEntry } from './zux-numbers-display';

/**
 * What the gauge and the lines around it are drawn from. Whatever is left out falls back to a
 * default in the render methods or drops its piece of the markup.
 */
export interface HealthscoreOverviewConfig {
  /**
   * Null or undefined means no score yet, and the header then shows "-". Zero is a real score and
   * is written as 0.
   */
  globalScore?: number | null;
  /** "none", "percentage" or "points". */
  globalScoreUnit?: string;
  /**
   * Counts for the ends of the gauge only with the unit "points"; the gauge itself receives it
   * with the other units too.
   */
  globalMaxScore?: number | null;
  numberDecimalAfterComa?: number;
  /** In seconds. */
  progressAnimationDelay?: number;
  /** A second figure beside the score: what others have reached, or how much is done. */
  subScore?: number | string | null;
  /** A text key. */
  subScoreTitleTK?: string;
  /**
   * Together with `subScoreTitleTK`, this applies to the large form only; the compact one keeps
   * "NETWORK" and size 12.
   */
  subScoreFontSize?: number;
  /**
   * When true, the figure comes before its caption instead of after it.
   */
  flipScoreDisplay?: boolean;
  subTitle?: string;
  subTitleColor?: string;
  helpDescriptionTK?: string;
  /**
   * Shown in the large form only. Zero counts as a change, as the test is for a number and not for
   * a truthy value.
   */
  change?: number | null;
}

export interface HealthscoreCardEntry extends ProgressCardEntry {
  /**
   * Makes the card pressable and is sent along with `cardProgressAction`. A falsy value such as 0
   * or an empty string leaves the card inert.
   */
  emitDataFromCardClick?: unknown;
}

/**
 * The large form shows gauge, numbers, button and cards; the compact one shows a header, gauge and
 * cards, and leaves out numbers and button even when they are configured. Rendering depends on the
 * properties alone; the entrance of the cards runs afterwards from `updated`.
 */
@customElement('zux-healthscore')
export class ZuxHealthscoreComponent extends ZuxElement {
  static override styles = [baseStyles, healthscoreStyles];

  /**
   * Anything but exactly "large" gives the compact form.
   */
  @property() displayMode = 'large';
  /**
   * A Boolean attribute counts as true whenever it is present, even as `animated="false"`, so
   * switch this off through the property.
   */
  @property({ type: Boolean }) animated = true;
  @property({ attribute: false }) overviewProgressConfig?: HealthscoreOverviewConfig | null;
  @property({ attribute: false }) numbersDisplayConfig: NumbersDisplayEntry[] = [];
  /**
   * Assign a new array to change the cards. Pushing into the present one neither renders again nor
   * starts the entrance, because Lit compares by identity.
   */
  @property({ attribute: false }) cardsProgressConfig: HealthscoreCardEntry[] = [];
  @property({ type: Boolean }) showViewDetails = false;
  @property({ attribute: false }) viewDetailsConfig?: unknown;

  /**
   * Exactly one of the two is true. `compact` is the class that the `:host(.compact)` rules of the
   * style sheet depend on.
   */
  protected override hostClasses() {
    return { large: this.isLarge, compact: !this.isLarge };
  }

  /**
   * Lit calls this after the render, so the new cards are already in the shadow root when
   * `bringInCards` looks for them. The promise is dropped on purpose with `void`, as nothing waits
   * for the animation.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    if (changed.has('cardsProgressConfig')) void this.bringInCards();
  }

  /**
   * The order of the pieces matters to the styles: the button is written before the cards and
   * moved behind them by CSS. Without a valid array of cards, their container is left out
   * altogether.
   */
  protected override render() {
    const { isLarge, overviewProgressConfig: overview, numbersDisplayConfig: numbers, cardsProgressConfig: cards } = this;
    return html`
      ${isLarge ? nothing : this.renderHeader()}
      <div class="content">
        ${overview ? this.renderOverview(overview) : nothing}
        ${
          isLarge && numbers?.length
            ? html`
                <zux-numbers-display .entry=${numbers}></zux-numbers-display>
              `
            : nothing
        }
        ${isLarge && this.showViewDetails ? this.renderDetailsButton() : nothing}
        ${
          Array.isArray(cards)
            ? html`
                <div class="cards-progress">${cards.map((card) => this.renderCard(card))}</div>
              `
            : nothing
        }
      </div>
    `;
  }

  private get isLarge(): boolean {
    return this.displayMode === 'large';
  }

  private renderHeader() {
    const { overviewProgressConfig: overview } = this;
    // Without an overview this stays null or undefined, and the paragraph is dropped. A score of
    // 72 gives the text of RATED, then 72, then the text of OUTOF100.
    const rated = overview && `${translateKey('RATED')} ${overview.globalScore ?? '-'} ${translateKey('OUTOF100')}`;
    return html`
      <div class="header-container small">
        <h2>${translateKey('HEALTHSCORE')}</h2>
        ${
          rated
            ? html`
                <p>${rated}</p>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderOverview(overview: HealthscoreOverviewConfig) {
    const { change, globalMaxScore, globalScoreUnit, helpDescriptionTK, subTitle, subTitleColor = 'ink-soft' } = overview;
    // The change takes precedence over the maximum. With a change of 3 and a maximum of 50 points,
    // the large form labels the ends with the texts for low and high; the compact form ignores the
    // change and writes 0 and 50.
    const showChange = typeof change === 'number' && this.isLarge;
    const showMax = typeof globalMaxScore === 'number' && globalScoreUnit === 'points';
    // If neither applies, all three spans are left out, and so is the help, which appears only
    // beside a change.
    const hasEnds = showChange || showMax;
    return html`
      <div class="overview">
        <div class="progress-overview ${helpDescriptionTK ? 'with-help' : ''}">
          ${this.renderGauge(overview)}
          ${
            hasEnds
              ? html`
                  <span class="end low ${showChange ? 'danger' : ''}">${showChange ? translateKey('ZUVEXALOW') : 0}</span>
                  <span class="change">
                    ${showChange && helpDescriptionTK ? renderHelp(helpDescriptionTK) : nothing}
                    ${
                      showChange
                        ? html`
                            <zux-display-increment .changeValue=${change}></zux-display-increment>
                          `
                        : nothing
                    }
                  </span>
                  <span class="end high ${showChange ? 'success' : ''}">
                    ${showChange ? translateKey('ZUVEXAHIGH') : globalMaxScore}
                  </span>
                `
              : nothing
          }
        </div>
        ${
          subTitle
            ? html`
                <p class=${subTitleColor} style="color:${colorValue(subTitleColor)}">${subTitle}</p>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * Hands the score on to the progress bar, a half circle in the large form and a full one in the
   * compact. Null becomes undefined, so that the bar meets one kind of absence only.
   * `progressAnimationDelay` is passed on as the duration, with 1.25 as default.
   */
  private renderGauge(overview: HealthscoreOverviewConfig) {
    const { isLarge } = this;
    const { globalScore, globalScoreUnit: unit = 'percentage', globalMaxScore } = overview;
    // Points without a maximum have no share that could be drawn, so both bars are hidden.
    const isBare = unit === 'points' && typeof globalMaxScore !== 'number';
    return html`
      <zux-progress-bar
        shape=${isLarge ? 'semi-circle' : 'circle'}
        aria-label=${translateKey('SCORE')}
        .progressValue=${globalScore ?? undefined}
        .progressUnit=${unit}
        .maxValue=${globalMaxScore ?? undefined}
        .numberDecimalAfterComaProgressValue=${overview.numberDecimalAfterComa ?? 0}
        .progressAnimationDuration=${overview.progressAnimationDelay ?? 1.25}
        .animated=${this.animated}
        horizontalAlign="center"
        allowNonAvailableValue
        ?hideProgressBar=${isBare}
        ?hideTrailBar=${isBare}
        progressValueFontWeight="font-weight-900"
        progressValueFontSize=${isLarge ? 'font-size-54' : 'font-size-36'}
        .progressExtras=${this.getExtras(overview)}
      ></zux-progress-bar>
    `;
  }

  /**
   * Builds the two extra lines for the gauge. The three arrays are parallel: position 0 describes
   * the first line, position 1 the second.
   */
  private getExtras({
    subScore,
    subScoreTitleTK = 'NETWORK',
    subScoreFontSize = 14,
    flipScoreDisplay,
  }: HealthscoreOverviewConfig): ProgressExtras | undefined {
    // A number is rounded and made a string here, 71.6 becoming "72". This has to come before the
    // next test: 0 turns into "0", which is truthy and stays visible, while null and an empty
    // string end without extras.
    const text = typeof subScore === 'number' ? String(Math.round(subScore)) : subScore;
    if (!text) return undefined;
    const caption = translateKey(this.isLarge ? subScoreTitleTK : 'NETWORK');
    const size = `font-size-${this.isLarge ? subScoreFontSize : 12}`;
    return {
      extraValues: flipScoreDisplay ? [text, caption] : [caption, text],
      extraFontColors: ['text-color', 'text-color'],
      extraFontSizes: [size, size],
    };
  }

  private renderDetailsButton() {
    return html`
      <zux-button
        class="details"
        size="large"
        color="app-color"
        @click=${() => this.emit('viewDetailsAction', this.viewDetailsConfig)}
      >
        ${translateStoredText(translateKey('SHOWDETAILS'))}
      </zux-button>
    `;
  }

  private renderCard(entry: HealthscoreCardEntry) {
    const { emitDataFromCardClick: data } = entry;
    // Without data there is no handler, and with it role, tabindex and both listeners fall away,
    // so the card is no stop for the keyboard. With data, a click and the key handler run the same
    // function.
    const press = data ? () => this.emit('cardProgressAction', data) : undefined;
    return html`
      <zux-card-progress
        role=${press ? 'button' : nothing}
        tabindex=${press ? 0 : nothing}
        .entry=${entry}
        .displayMode=${this.isLarge ? 'large' : 'compact'}
        .animated=${this.animated}
        @click=${press}
        @keydown=${press && onPressKey(press)}
      ></zux-card-progress>
    `;
  }

  /** On a phone the parts of the score rise to their places one after the other. */
  private async bringInCards(): Promise<void> {
    // The web host, switched-off animations and an empty or missing list end here, before the
    // factory is asked for. The first update with the default empty array also stops at this
    // point.
    if (isWebHost(this) || animationsDisabled() || !this.cardsProgressConfig?.length) return;
    // The timeline below is created only once this promise has settled.
    await getTimelineFactory();
    // Looked up after the wait, since another render may have replaced the cards in the meantime.
    const cards = [...this.renderRoot.querySelectorAll<HTMLElement>('zux-card-progress')];
    // The element may have left the document during the wait; then nothing is played.
    if (this.isConnected && cards.length) new ListEntranceTimeline().addContainerElements(cards, true).play();
  }
}

/**
 * Takes a text key, not a finished text. The constant may stand below the class because it is read
 * only while rendering, and Lit puts off the first render until the module has been evaluated.
 */
const renderHelp = (text: string) => html`
  <zux-tooltip .content=${translateKey(text)} placement="right" hoverable clickable>
    <zux-icon name="help" size="small" color="text-color-to-light-60"></zux-icon>
  </zux-tooltip>
`;
