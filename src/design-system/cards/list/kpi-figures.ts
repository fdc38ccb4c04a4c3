/** The figures of a store: value, change and name of each. */
import { html, nothing } from 'lit';
import '../../foundation/components/zux-icon';
import { titleOfChoice } from '../../foundation/fields/choices';
import { formatFigure, roundTo, unitOfChange } from '@helpers/format';
import { css } from '../../foundation/theme/css';
import type { LocationKpiValue } from '../card-entry';

/**
 * Whoever renders the figures has to include these styles, as the templates carry just the class
 * names. The category comes first in the markup but has `order: 1` and a full-width basis, so it
 * is read first and shown below value and change.
 */
export const kpiStyles = css`
  .kpis {
    display: grid;
    grid-template-columns: repeat(auto-fit, minmax(5.5rem, 1fr));
    gap: 0 var(--spacing-24);
    overflow: hidden;
  }
  .kpi {
    position: relative;
    display: flex;
    flex-wrap: wrap;
    align-items: baseline;
    align-content: start;
    gap: 0 var(--spacing-04);
    padding-top: var(--spacing-12-deprecated);
    font-variant-numeric: tabular-nums;
  }
  .category {
    flex: 1 1 100%;
    order: 1;
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
  .value {
    color: var(--ink);
    font-size: var(--font-size-20);
    font-weight: var(--font-weight-900);
    line-height: 1.3;
  }
  .variation {
    display: inline-flex;
    align-items: center;
    font-size: var(--font-size-12);
    font-weight: var(--font-weight-700);
  }
  .positive {
    color: var(--success-ink);
  }
  .negative {
    color: var(--danger-ink);
  }
  /* The line between figures is cut off at the end of a row. */
  .separator {
    position: absolute;
    inset-block: var(--spacing-16) 0;
    inset-inline-end: calc(var(--spacing-12-deprecated) * -1);
    width: 1px;
    background: var(--line);
  }
`;

/**
 * Compares by index to find the last figure, which gets no separator: three figures have two lines
 * between them.
 */
export const renderKpis = (kpis: readonly LocationKpiValue[]) =>
  kpis.map((kpi, index) => renderKpi(kpi, index === kpis.length - 1));

/**
 * An empty title falls back to the category. A change of 0 counts like a missing one: its
 * container stays but is empty, so the 'negative' class it then has colours nothing.
 */
function renderKpi({ category, title, value, variation, extraSymbol }: LocationKpiValue, isLast: boolean) {
  return html`
    <div class="kpi">
      <div class="category">${titleOfChoice(title || category, true)}</div>
      <bdi class="value">${formatFigure(value, extraSymbol)}</bdi>
      <div class="variation ${(variation ?? 0) > 0 ? 'positive' : 'negative'}">
        ${variation ? renderChange(variation, unitOfChange(category)) : nothing}
      </div>
      ${
        isLast
          ? nothing
          : html`
              <i class="separator"></i>
            `
      }
    </div>
  `;
}

/**
 * Expects a change other than 0, which renderKpi makes sure of; a 0 would get the downward arrow.
 * The arrow and colour carry the sign, so -3 shows as 3 with an arrow down.
 */
const renderChange = (variation: number, unit: string) => html`
  <zux-icon
    name=${variation > 0 ? 'big-arrow-up' : 'big-arrow-down'}
    size="small"
    color=${variation > 0 ? 'success' : 'danger'}
  ></zux-icon>
  ${roundTo(Math.abs(variation), 2)}${unit}
`;
