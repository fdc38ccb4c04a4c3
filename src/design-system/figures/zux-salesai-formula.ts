/** A rule about sales as a sentence: where these products sell well, another one does too, but not in this store. */
import type { SalesRule } from '@contract/sales';
import { type TemplateResult, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { getDemandTag } from '../cards/tags/batch-tags';
import { imageUrlOptions } from '@helpers/media-url';
import { storeNameOf } from '@helpers/sales-labels';
import { translateKey, translateLabel } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { legible } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import { renderTag } from '../widgets/render-tag';

/**
 * One product of the rule with its quantity, taken from the contract's array type so that both
 * change together.
 */
type Condition = SalesRule['pattern_without_underperforming_stores_sales_quantities'][number];
/**
 * The product and its pattern are required, store and quantity are optional: without a store, the
 * closing exception is left out.
 */
export type SalesFormula = Pick<SalesRule, 'underperforming_sku' | 'pattern_without_underperforming_stores_sales_quantities'> &
  Partial<Pick<SalesRule, 'underperforming_store' | 'underperforming_quantity'>>;

/**
 * Pictures are asked for at 64 by 64, although the style sheet draws them at 2rem, which is 32
 * pixels with a root font size of 16.
 */
const PICTURE = { width: 64, height: 64 };

@customElement('zux-salesai-formula')
export class ZuxSalesaiFormulaComponent extends ZuxElement {
  /**
   * The line numbers come from a CSS counter that each `ol` resets, so the list after THEN starts
   * at 1 again. The negative side margins of `.except` cancel the host's padding, which lets its
   * top border run from edge to edge; change both spacings together.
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
        color: var(--ink);
        font-size: var(--font-size-14);
      }
      p {
        margin: 0;
        color: var(--ink-soft);
      }
      ol {
        display: grid;
        gap: var(--spacing-08);
        margin: var(--spacing-08) 0;
        padding: 0;
        list-style: none;
        counter-reset: line;
      }
      li,
      .except {
        display: flex;
        flex-wrap: wrap;
        align-items: center;
        gap: var(--spacing-04) var(--spacing-08);
        min-height: 2rem;
      }
      li::before {
        counter-increment: line;
        content: counter(line);
        width: var(--spacing-16);
        color: var(--ink-soft);
      }
      img {
        width: 2rem;
        height: 2rem;
        border-radius: var(--border-radius-04);
        object-fit: cover;
      }
      b {
        color: ${legible('var(--app-color)')};
      }
      .except {
        margin: var(--spacing-16) calc(-1 * var(--spacing-16)) 0;
        padding: var(--spacing-16) var(--spacing-16) 0;
        border-top: var(--border-width-01) solid var(--line);
      }
      .except b {
        color: var(--ink);
      }
    `,
  ];

  /**
   * Null and undefined draw nothing at all, not even the sentence's fixed words.
   */
  @property({ attribute: false }) item?: SalesFormula | null;
  /** Pictures of products, by the products' names. */
  @property({ attribute: false }) pictures: Readonly<Record<string, string>> = {};

  /**
   * Splits the pattern in two: the other products become the numbered conditions, the
   * underperforming one the conclusion.
   */
  protected override render() {
    const { item } = this;
    if (!item) return nothing;
    const { underperforming_sku: sku, underperforming_store: store, underperforming_quantity: quantity } = item;
    const all = item.pattern_without_underperforming_stores_sales_quantities;
    // `filter` makes a new array, so `sort` doesn't reorder the one inside `item`. The largest
    // quantity comes first: 1, 3, 2 become 3, 2, 1, and equal ones keep their order.
    const patterns = all
      .filter((condition) => condition.sku !== sku)
      .sort((one, other) => (one.quantity < other.quantity ? 1 : one.quantity > other.quantity ? -1 : 0));
    // Searched in `all`, since `patterns` has just lost this product. With several entries for it
    // the first is shown; with none, THEN stands without a list.
    const findPattern = all.find((condition) => condition.sku === sku);
    return html`
      <p>${translateLabel('AIINSTORESWHERE')}</p>
      ${this.renderLines(patterns)}
      <p>${translateLabel('THEN')}</p>
      ${findPattern ? this.renderLines([findPattern]) : nothing}
      ${
        store
          ? html`
              <div class="except">
                ${translateKey('AIBUTNOTIN')}
                <b>${storeNameOf(store)}</b>
                ${renderTag(getDemandTag(quantity))}
              </div>
            `
          : nothing
      }
    `;
  }

  /**
   * Draws one list per call, an empty one for no conditions. A product without an entry in
   * `pictures` keeps its name and tag and just has no image.
   */
  private renderLines(conditions: Condition[]): TemplateResult {
    return html`
      <ol>
        ${conditions.map(
          ({ sku, quantity }) => html`
            <li>
              ${
                this.pictures[sku]
                  ? html`
                      <img src=${imageUrlOptions(this.pictures[sku], PICTURE)} alt="" />
                    `
                  : nothing
              }
              <b>${sku}</b>
              ${translateKey('AIHAS')} ${renderTag(getDemandTag(quantity))}
            </li>
          `,
        )}
      </ol>
    `;
  }
}
