/** What a mission has scored, beside the other stores. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateStoredText } from '@design-system/foundation/helpers/text';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';

export interface ScoreEntry {
  score: { title?: string; value?: number; isActive?: boolean; isPercentage?: boolean; total?: number | null };
  chart?: unknown;
}

@customElement('zux-mission-score')
export class ZuxMissionScoreComponent extends ZuxElement {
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
        background: linear-gradient(to right, var(--color) var(--share), transparent 0) var(--line);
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
    `,
  ];

  @property({ attribute: false }) charts?: ScoreEntry[] | null;
  @property({ attribute: false }) networkScore?: number | null;
  @property() header?: string;
  @property({ type: Boolean }) isPdf = false;

  protected override render() {
    const known = (this.charts ?? []).filter(({ score }) => typeof score.value === 'number');
    if (!known.length) return nothing;
    const isOnly = known.length === 1;
    return html`
      <h3>${translateKey(this.header ?? 'SCORE')}</h3>
      ${known.map(({ score, ...entry }) => {
        const title = isOnly ? translateKey('THISSTORE') : translateStoredText(score.title ?? '');
        return renderRow(title, score, 'var(--app-color)', () => entry.chart && this.emit('scoreSelected', entry.chart));
      })}
      ${
        typeof this.networkScore === 'number'
          ? renderRow(translateKey('NETWORK'), { ...known[0].score, value: this.networkScore }, 'var(--stable)')
          : nothing
      }
    `;
  }
}

function renderRow(title: string, { value = 0, total, isPercentage }: ScoreEntry['score'], color: string, open?: () => unknown) {
  const most = isPercentage || !total ? 100 : total;
  const share = Math.min(100, Math.max(0, (100 * value) / most));
  return html`
    <div class="row ${open ? '' : 'network'}" @click=${open}>
      <span dir="auto">${title}</span>
      <div class="bar" style="--share:${share}%;--color:${color}"></div>
      <b>${Math.round(value)}${isPercentage || !total ? ' %' : ''}</b>
    </div>
  `;
}
