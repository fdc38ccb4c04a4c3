/** The score of a mission, compared with other stores. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateStoredText } from '@helpers/text';
import { onPressKey } from '@helpers/press-key';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { Scoring } from '@models/form-definition/definition';

/**
 * The scoring settings and the measured value travel together here, so the helpers below can turn
 * an entry into a figure, a bar width and a colour without looking anything up. An entry whose
 * `value` is not a number is not drawn.
 */
export interface ScoreEntry {
  score: Pick<Scoring, 'title' | 'description' | 'isActive' | 'isLive' | 'isPercentage' | 'minValue' | 'percentageBasis'> & {
    value?: number;
    /** The highest possible score. Null if it is not known; missing if the score is a percentage. */
    total?: number | null;
  };
  /**
   * Opaque to this element: it is handed on unchanged in the `scoreSelected` event, and its
   * presence alone makes an entry pressable.
   */
  chart?: unknown;
}

@customElement('zux-mission-score')
export class ZuxMissionScoreComponent extends ZuxElement {
  /**
   * The bars are sized by `--share` and the mark is placed by `--at`, both percentages that the
   * templates set inline on each render. For right-to-left text the whole bar is mirrored, so the
   * fill and the mark inside it turn round together.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        padding: var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      h3 {
        margin: 0 0 var(--spacing-12-deprecated);
        font-size: var(--font-size-14);
      }
      .row {
        display: grid;
        grid-template-columns: minmax(5rem, 8rem) 1fr 3.5rem;
        align-items: center;
        gap: var(--spacing-12-deprecated);
        min-height: var(--spacing-24);
      }
      .bar {
        height: 4px;
        border-radius: 2px;
        background: var(--line);
      }
      /* No gradient: some viewers of PDFs draw it in other colours. */
      .bar::before {
        content: '';
        display: block;
        width: var(--share);
        height: 100%;
        border-radius: inherit;
        background: var(--color);
      }
      :host(.rtl) .bar {
        scale: -1 1;
      }
      .row b {
        text-align: end;
        font-variant-numeric: tabular-nums;
      }
      .network {
        color: var(--ink-soft);
      }
      .main {
        display: grid;
        grid-template-columns: auto 1fr;
        align-items: center;
        gap: var(--spacing-04) var(--spacing-24);
      }
      .main + .row {
        margin-top: var(--spacing-12-deprecated);
      }
      .main > b {
        grid-row: span 2;
        font-size: var(--font-size-28);
        font-weight: var(--font-weight-900);
        font-variant-numeric: tabular-nums;
      }
      .main .bar {
        position: relative;
        height: var(--spacing-08);
        border-radius: var(--spacing-04);
      }
      .bar.endless {
        visibility: hidden;
      }
      .mark {
        position: absolute;
        inset: -4px auto -4px var(--at);
        width: 2px;
        background: var(--ink);
      }
      [role='button'] {
        cursor: pointer;
      }
    `,
  ];

  @property({ attribute: false }) charts?: ScoreEntry[] | null;
  /**
   * Missing and null both hide the average, while 0 is a real average and is shown.
   */
  @property({ attribute: false }) networkScore?: number | null;
  /**
   * A text key, used only by the "rows" display; without it the heading is `SCORE`.
   */
  @property() header?: string;
  /** "large" shows the main score first, with a mark for the average of other stores. */
  @property() display: 'rows' | 'large' = 'rows';
  @property({ type: Boolean }) isPdf = false;

  /** Called when the element is a field of a form: shows the scores from the form's data. */
  setScoring(scorings?: ScoreEntry['score'][] | null): void {
    // Entries made this way have no `chart`, so their rows cannot be pressed. A missing list
    // leaves `charts` undefined, and the element then renders nothing.
    this.charts = scorings?.map((score) => ({ score }));
  }

  protected override render() {
    // The test is on the type and not on truthiness, so that a score of 0 stays in the list.
    const known = (this.charts ?? []).filter(({ score }) => typeof score.value === 'number');
    if (!known.length) return nothing;
    // False for "rows". For "large" it is the first active score that has a value, or simply the
    // first with a value if none is active.
    const main = this.display === 'large' && (known.find(({ score }) => score.isActive) ?? known[0]);
    // The main entry is left out by identity, so each other score follows once as a plain row. The
    // average is not repeated as a row, since the main bar carries its mark.
    if (main) return [this.renderMain(main), known.filter((entry) => entry !== main).map((entry) => this.renderEntry(entry))];
    // A lone score is labelled as this store instead of by its own title. The average has no scale
    // of its own and borrows that of the first known score.
    return html`
      <h3>${translateKey(this.header ?? 'SCORE')}</h3>
      ${known.map((entry) => this.renderEntry(entry, known.length === 1))} ${this.renderNetwork(known[0])}
    `;
  }

  private renderMain(entry: ScoreEntry) {
    const { score } = entry;
    const { networkScore } = this;
    // Without a chart this is undefined, and the template then adds no role, tab stop or listener,
    // so the block is not announced as a button.
    const open = entry.chart ? () => this.select(entry) : undefined;
    // Copying the score keeps its maximum, so the mark and the bar share one scale: with a total
    // of 40, a score of 30 fills 75% and an average of 20 puts the mark at 50%.
    const average = typeof networkScore === 'number' && { ...score, value: networkScore };
    const title = translateStoredText(score.title ?? '') || translateKey('SCORE');
    return html`
      <div
        class="main"
        role=${open ? 'button' : nothing}
        tabindex=${open ? 0 : nothing}
        @click=${open}
        @keydown=${open && onPressKey(open)}
      >
        <b>${figureOf(score)}</b>
        <span>
          <strong dir="auto">${title}</strong>
          ${average ? ` · ${translateKey('NETWORKAVERAGE', { score: figureOf(alone(average)) })}` : nothing}
        </span>
        <div class=${barClass(score)} style="--share:${shareOf(score)}%;--color:${colorOf(score)}">
          ${
            average
              ? html`
                  <span class="mark" style="--at:${shareOf(average)}%"></span>
                `
              : nothing
          }
        </div>
      </div>
    `;
  }

  private renderEntry(entry: ScoreEntry, isOnly = false) {
    const title = isOnly ? translateKey('THISSTORE') : translateStoredText(entry.score.title ?? '');
    return renderRow(title, entry.score, 'var(--app-color)', entry.chart ? () => this.select(entry) : undefined);
  }

  private renderNetwork({ score }: ScoreEntry) {
    const { networkScore: value } = this;
    return typeof value === 'number'
      ? renderRow(translateKey('NETWORK'), { ...score, value }, 'var(--stable)', undefined, 'network')
      : nothing;
  }

  private select({ chart }: ScoreEntry): void {
    if (chart) this.emit('scoreSelected', chart);
  }
}

type Score = ScoreEntry['score'];

/**
 * A missing total and a null total differ here: undefined means a percentage, null means points
 * with no known maximum. Turning one into the other changes both the figure and the bar.
 */
const isOutOf100 = ({ isPercentage, total }: Score): boolean => isPercentage === true || total === undefined;
/**
 * Gives 0 when the maximum is unknown, which the functions below take as "no scale".
 */
const mostOf = (score: Score): number => (isOutOf100(score) ? 100 : (score.total ?? 0));
/**
 * Clamped so the bar cannot leave its track: 30 of 40 gives 75, 50 of 40 gives 100 and -5 gives 0.
 * The `|| 1` avoids dividing by zero when there is no maximum.
 */
const shareOf = (score: Score): number => Math.min(100, Math.max(0, (100 * (score.value ?? 0)) / (mostOf(score) || 1)));
/**
 * Without a maximum the bar is hidden but keeps its place, so the figures stay aligned in the
 * grid's last column.
 */
const barClass = (score: Score): string => (mostOf(score) > 0 ? 'bar' : 'bar endless');
/**
 * Only the value is rounded. A value of 30.4 reads "30 %" as a percentage, "30 / 40" with a total
 * of 40, and "30" when the total is null.
 */
function figureOf(score: Score): string {
  const value = Math.round(score.value ?? 0);
  if (isOutOf100(score)) return `${value} %`;
  return mostOf(score) > 0 ? `${value} / ${score.total}` : String(value);
}
/** An average is shown without the highest possible score, which may have differed between stores. */
const alone = (score: Score): Score => ({ ...score, total: isOutOf100(score) ? undefined : null });
/** Scores below the minimum that a mission needs are red. */
const colorOf = ({ value = 0, minValue }: Score): string => (minValue && value < minValue ? 'var(--danger)' : 'var(--success)');

/**
 * A non-empty `cssClass` does more than style the row: it also drops the maximum from the figure.
 * The bar still uses the full score, so its width stays comparable with the other rows.
 */
function renderRow(title: string, score: Score, color: string, open?: () => unknown, cssClass = '') {
  return html`
    <div
      class="row ${cssClass}"
      role=${open ? 'button' : nothing}
      tabindex=${open ? 0 : nothing}
      @click=${open}
      @keydown=${open && onPressKey(open)}
    >
      <span dir="auto">${title}</span>
      <div class=${barClass(score)} style="--share:${shareOf(score)}%;--color:${color}"></div>
      <b>${figureOf(cssClass ? alone(score) : score)}</b>
    </div>
  `;
}
