/** A list of product variants with their quantities. The answer contains the quantities by the ids of the variants. */
import type { Raising } from '@design-system/foundation/zux-element';
import type { Sku } from '@contract/commerce';
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { skuChoice, skuPhoto, skuPrice, skuReference } from '@helpers/sku-texts';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';
import '../choosing/zux-form-number-picker';

/**
 * Quantities by variant id. An id that is absent means the same as 0 wherever this class reads it.
 */
type Quantities = Record<string, number>;

/**
 * The rows come from the products and the numbers from the answer. A quantity whose id is not
 * among the products is therefore not shown, and a product without a quantity is shown with 0.
 */
@customElement('zux-form-shopping')
export class ZuxFormShopping extends ZuxCompositeField<Quantities> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      article {
        display: grid;
        grid-template-columns: auto minmax(0, 1fr) auto auto;
        align-items: start;
        gap: var(--spacing-04) var(--spacing-16);
        padding: var(--spacing-16) 0;
        border-bottom: var(--border-width-01) solid var(--line);
      }
      img {
        grid-row: span 2;
        width: 5.5rem;
        aspect-ratio: 1;
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        object-fit: cover;
      }
      article > div {
        grid-column: 2 / 4;
      }
      article > b {
        justify-self: end;
      }
      article.bought {
        border: 0;
      }
      .bought img {
        width: 3.5rem;
      }
      p {
        margin: var(--spacing-04) 0 0;
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      .edit {
        all: unset;
        padding: var(--spacing-08) 0;
        color: ${legible('var(--app-color)')};
        font-weight: var(--font-weight-700);
        cursor: pointer;
      }
      .edit:focus-visible {
        outline: 2px solid var(--accent);
      }
      footer {
        grid-column: 2 / -1;
        display: flex;
        flex-wrap: wrap;
        align-items: center;
        column-gap: var(--spacing-16);
      }
      zux-form-number-picker {
        margin-inline-start: auto;
      }
    `,
  ];

  /**
   * Decides which rows there are and in what order. The ids must be unique, because they are the
   * keys of the rows and of the quantities.
   */
  @property({ attribute: false }) products: readonly Sku[] = [];
  /** "checkout-complete" shows what was bought. */
  @property() shoppingView?: string;
  /** The ids of variants that the store proposes and that the customer has not taken yet. */
  @property({ attribute: false }) proposed: readonly string[] = [];
  /** A row can be opened to choose another variant; the event `editClicked` says which. */
  @property({ type: Boolean }) hasEdit = false;

  protected override renderEditable() {
    return this.renderRows(false);
  }
  protected override renderReadonly() {
    return this.renderRows(true);
  }

  /**
   * Both views go through here, so they differ only in isFixed. The view "checkout-complete" fixes
   * the rows even while the field itself is editable.
   */
  private renderRows(isFixed: boolean) {
    const quantities = (this.localValue ?? {}) as Quantities;
    // Keyed by id, so that a row keeps its DOM, including its number picker, when products are
    // reordered or one is removed. By position alone, a picker could be reused for another
    // variant.
    return repeat(
      this.products,
      ({ id }) => id,
      (sku) => this.renderRow(sku, quantities[sku.id] ?? 0, isFixed || this.shoppingView === 'checkout-complete'),
    );
  }

  private renderRow(sku: Sku, quantity: number, isFixed: boolean) {
    // A variant that is not proposed gives false here, and filter(Boolean) removes it along with
    // an empty choice text, so no stray separator is left.
    const choice = [this.proposed.includes(sku.id) && translateKey('PROPOSED'), skuChoice(sku)].filter(Boolean).join(' · ');
    // Used only in fixed rows, where the quantity can no longer be read from a picker. With
    // quantity 2 the last part is "2 × " and the price of one piece.
    const bought = [choice, skuReference(sku), `${quantity} × ${skuPrice(sku)}`].filter(Boolean).join(' · ');
    // The bold price on the right is for one piece while the row can be edited, and for the whole
    // quantity once it is fixed. A fixed row also has no footer, so neither the edit button nor
    // the picker is there.
    return html`
      <article class=${isFixed ? 'bought' : ''}>
        <img src=${skuPhoto(sku)} alt="" loading="lazy" />
        <div>
          <b>${sku.name}</b>
          <p>${isFixed ? bought : choice}</p>
        </div>
        <b>${skuPrice(sku, isFixed ? quantity : 1)}</b>
        ${
          isFixed
            ? nothing
            : html`
                <footer>
                  ${
                    this.hasEdit
                      ? html`
                          <button
                            type="button"
                            class="edit"
                            aria-label="${translateKey('EDIT')} ${sku.name}"
                            @click=${() => this.emit('editClicked', sku.id)}
                          >
                            ${translateKey('EDIT')}
                          </button>
                        `
                      : nothing
                  }
                  <zux-form-number-picker
                    use-buttons
                    size="medium"
                    min="0"
                    max="99"
                    aria-label="${translateKey('QUANTITY')} ${sku.name}"
                    .clearable=${false}
                    .value=${quantity}
                    ?disabled=${this.disabled}
                    @inputChanged=${({ detail }: CustomEvent) => this.setQuantity(sku.id, detail)}
                  ></zux-form-number-picker>
                </footer>
              `
        }
      </article>
    `;
  }

  /**
   * Receives the detail of the picker's event, which is untyped, so anything that is not a number,
   * such as null from an emptied picker, is ignored and the former quantity stays.
   */
  private setQuantity(id: string, quantity: unknown): void {
    // Read from the current answer at the time of the event rather than from the rendered row, so
    // that the comparison is not made with an outdated quantity.
    const before = ((this.localValue ?? {}) as Quantities)[id] ?? 0;
    // An unchanged number is not reported again. If the answer has 2, then 2 does nothing and 3
    // passes { [id]: 3 } to change(). For an id without a quantity, 0 does nothing either. Only
    // the one changed id is passed, not the whole record.
    if (typeof quantity === 'number' && quantity !== before) void this.change({ [id]: quantity });
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-shopping': Raising<
      ZuxFormShopping,
      {
        /**
         * The detail is the id of the variant whose edit button was clicked. The field itself
         * changes nothing then; the listener has to react.
         */
        editClicked?: string;
        inputChanged?: Quantities;
      }
    >;
  }
}
