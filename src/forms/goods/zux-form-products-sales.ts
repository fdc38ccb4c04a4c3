/** A field for how many units of each product were sold, with their total. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-icon';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import '@design-system/foundation/fields/zux-form-input';
import { type DateInput, formatDate } from '@helpers/dates';
import { formatIncentiveValue } from '@helpers/incentives';
import { translateKey, translateLabel } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import '@design-system/widgets/zux-img';
import { productIdsOf } from './basket';
import { notFound } from './product-requests';
import { MOST_LISTED, type SalesEntry, countOf, listedEntries, priceOf, soldEntries, totalOf, withCount } from './sales';
import type { ZuxFormCatalog } from './zux-form-catalog';
import { productsSalesStyles } from './zux-form-products-sales.styles';

/**
 * The answer is an array of entries, and this class doesn't mutate it: onSalesUpdate() and
 * choose() build a new array and pass it to setValue(). Which products are shown is separate state
 * in selectedProducts, so with a fixed list a change of the selection alone leaves the answer as
 * it is.
 */
@customElement('zux-form-products-sales')
export class ZuxFormProductsSales extends ZuxCompositeField<SalesEntry[]> {
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, productsSalesStyles];

  /** The unit of the total: a currency, or anything else that is counted. */
  @property() unit = '';
  @property({ type: Boolean }) isUnitCurrency = false;
  @property({ attribute: false }) startDate?: DateInput | null;
  @property({ attribute: false }) endDate?: DateInput | null;
  @property() dateFormat = 'D MMM';
  /** The user adds the products that he has sold. Otherwise the list of products is fixed. */
  @property({ type: Boolean }) allowAdd = false;
  /**
   * The ids that the user has picked for display out of a fixed list; they are not part of the
   * answer. With allowAdd the rows and the picker's ids come from the entries instead.
   */
  @state() private selectedProducts: string[] = [];
  /** Says that a scanned code or a chosen product is none of the products, or is not known. */
  @state() private notFoundError = '';
  /**
   * Matters only in the read-only view, where the heading button folds the rows away; the total
   * stays visible when they are folded.
   */
  @state() private showProducts = true;

  protected override componentWillLoad(): void | Promise<void> {
    const loading = super.componentWillLoad();
    // Starts the selection with the products that already have sales, so a saved answer shows its
    // rows at once. Entries without a productRef are skipped. This runs right after the base class
    // call returns and does not wait for its promise, which is handed on to the caller.
    this.selectedProducts = soldEntries(this.entries).flatMap(({ productRef }) => productRef ?? []);
    return loading;
  }

  /** Gives the picker a page of products. */
  async updateValues(values: readonly unknown[], opens?: boolean, total?: number): Promise<void> {
    // The picker is in the DOM only if renderSelector() has drawn it, so without a picker the page
    // of products is dropped silently.
    await this.renderRoot.querySelector<ZuxFormCatalog>('zux-form-catalog')?.updateValues(values, opens, total);
  }

  async failLoading(): Promise<void> {
    await this.renderRoot.querySelector<ZuxFormCatalog>('zux-form-catalog')?.failLoading();
  }

  /**
   * A missing answer, null or undefined, reads as an empty list, so callers can map and filter
   * without checks.
   */
  private get entries(): SalesEntry[] {
    return (this.localValue as SalesEntry[] | null | undefined) ?? [];
  }

  private amountOf(value: number): string {
    return formatIncentiveValue(value, this.unit, this.isUnitCurrency, false);
  }

  protected override renderEditable() {
    const { entries } = this;
    // Only the rows and their number depend on the selection. The total is taken from all entries,
    // which is why choose() has to reset the count of a product that leaves the selection.
    const listed = this.allowAdd ? entries : listedEntries(entries, this.selectedProducts);
    return html`
      <div
        class="outer-container"
        role="group"
        aria-label=${this.ariaLabel ?? nothing}
        aria-description=${this.ariaDescription || nothing}
      >
        ${this.allowAdd || entries.length > MOST_LISTED ? this.renderSelector() : nothing}
        <div class="label">${translateKey('PRODUCTS')}</div>
        <div class="count">${translateKey('ITEMSCOUNT', { smart_count: listed.length })}</div>
        ${listed.map((entry) => this.renderEntry(entry, this.renderSale(entry)))} ${this.renderTotal(totalOf(entries))}
      </div>
    `;
  }

  protected override renderReadonly() {
    // Heading, count, total and rows all use this one list, so they agree with each other. If it
    // is empty, the button is disabled, aria-expanded is left out and the count disappears.
    const sold = soldEntries(this.entries);
    const { startDate, endDate } = this;
    // There is no period when the question does not belong to a challenge.
    const period =
      startDate || endDate
        ? [startDate, endDate].map((date) => (date ? formatDate(date, this.dateFormat) : '')).join(' - ')
        : translateKey('PRODUCTS');
    return html`
      <div class="outer-container readonly">
        <button
          type="button"
          class="label"
          aria-expanded=${sold.length ? this.showProducts : nothing}
          ?disabled=${!sold.length}
          @click=${() => (this.showProducts = !this.showProducts)}
        >
          ${period}
          ${
            sold.length
              ? html`
                  <zux-icon name=${this.showProducts ? 'arrow-down' : 'arrow-up'} size="small"></zux-icon>
                `
              : nothing
          }
        </button>
        ${
          sold.length
            ? html`
                <div class="count">${translateKey('ITEMSCOUNT', { smart_count: countOf(sold) })}</div>
              `
            : nothing
        }
        ${this.renderTotal(totalOf(sold))}
        ${this.showProducts ? sold.map((entry) => this.renderEntry(entry, this.renderSold(entry))) : nothing}
      </div>
    `;
  }

  private renderTotal(total: number) {
    return html`
      <div class="total">
        <span>${translateKey('TOTAL')}</span>
        <strong>${this.amountOf(total)}</strong>
      </div>
    `;
  }

  /**
   * Both views share this row and pass in their own right-hand part as "sale": inputs from
   * renderSale() or plain text from renderSold(). An entry without a product still gives a row,
   * with an empty title and no tags.
   */
  private renderEntry(entry: SalesEntry, sale: unknown) {
    const { title = '', image, color, reference, tags = [] } = entry.product ?? {};
    // A colour such as "#ff0000" is drawn as a swatch, while one such as "red" is written out as
    // text.
    const isDrawn = color?.startsWith('#');
    return html`
      <section>
        <zux-img .src=${image?._downloadURL ?? ''} alt=""></zux-img>
        <div class="details">
          <strong>${title}</strong>
          ${
            this.isUnitCurrency
              ? html`
                  <span>${this.amountOf(priceOf(entry))}</span>
                `
              : nothing
          }
          ${
            color
              ? html`
                  <span>
                    ${translateLabel('COLOR')}
                    ${
                      isDrawn
                        ? html`
                            <i class="colour" style="background:${color}"></i>
                          `
                        : color
                    }
                  </span>
                `
              : nothing
          }
          ${
            reference
              ? html`
                  <span>${translateKey('REFLABEL')} ${reference}</span>
                `
              : nothing
          }
          ${
            tags.length
              ? html`
                  <span class="tags">
                    ${tags.map(
                      (tag) => html`
                        <span>${tag}</span>
                      `,
                    )}
                  </span>
                `
              : nothing
          }
        </div>
        ${sale}
      </section>
    `;
  }

  /**
   * A missing count or value is shown as 0. The weight appears as a factor, for example "x2", and
   * is left out if it is 0 or not set.
   */
  private renderSold({ weight, count = 0, value = 0 }: SalesEntry) {
    return html`
      <div class="sold">
        <span>${translateLabel('WEIGHTLABEL')} ${weight ? `x${weight}` : ''}</span>
        <span>${translateKey('SALESCOUNT', { smart_count: count })}</span>
        <strong>${this.amountOf(value)}</strong>
      </div>
    `;
  }

  /**
   * The buttons pass the new absolute count, not a difference: from 3, minus sends 2 and plus
   * sends 4. At 0 the minus button gets the class "hidden", because its click would send -1. A
   * cleared input reports null, which counts as 0. The unit text is skipped for a currency without
   * a weight; a unit "kg" with weight 2 gives "kg x2".
   */
  private renderSale(entry: SalesEntry) {
    const { count = 0, weight, product } = entry;
    const { disabled } = this;
    const title = product?.title ?? '';
    return html`
      <div class="sale">
        ${iconButton({
          icon: 'minus',
          label: `${translateKey('FEWER')} ${title}`,
          disabled,
          cssClass: count > 0 ? '' : 'hidden',
          action: () => this.onSalesUpdate(entry, count - 1),
        })}
        <zux-form-input
          type="number"
          size="medium"
          min="0"
          aria-label=${`${translateKey('QUANTITY')} ${title}`}
          .hasIconPrefix=${false}
          .clearable=${false}
          .uiValidation=${{ valid: false, invalid: true }}
          forceValueUpdate
          .value=${count}
          ?disabled=${disabled}
          @inputChanged=${({ detail }: CustomEvent<number | null>) => this.onSalesUpdate(entry, detail ?? 0)}
        ></zux-form-input>
        ${iconButton({
          icon: 'plus',
          label: `${translateKey('MORENUMBER')} ${title}`,
          disabled,
          action: () => this.onSalesUpdate(entry, count + 1),
        })}
        ${
          this.isUnitCurrency && !weight
            ? nothing
            : html`
                <span class="unit">${this.isUnitCurrency ? '' : this.unit} ${weight ? `x${weight}` : ''}</span>
              `
        }
      </div>
    `;
  }

  private onSalesUpdate(entry: SalesEntry, count: number): void {
    const { entries, isUnitCurrency } = this;
    // The entry is found by object identity, not by productRef, so it must be an object from the
    // current entries. An outdated object matches nothing and the list keeps its content. The
    // other entries are passed on unchanged.
    void this.setValue(entries.map((other) => (other === entry ? withCount(entry, count, isUnitCurrency) : other)));
  }

  /** The selector for products: it chooses which of many products are shown, or adds sold products to the list. */
  private renderSelector() {
    const { entries, allowAdd, notFoundError } = this;
    const products = entries.flatMap(({ product }) => product ?? []);
    // These ids tell the picker what is already chosen: the products in the answer when the user
    // adds them himself, otherwise the ones selected for display.
    const ids = allowAdd ? entries.map(({ productRef = '' }) => productRef) : this.selectedProducts;
    const inputChanged = (event: CustomEvent): void => {
      // The picker's event has the same name as the one fields report their answer with. Without
      // this stop, a listener further out could take the picker's detail for this field's sales
      // entries.
      event.stopPropagation();
      this.choose(event.currentTarget as ZuxFormCatalog, productIdsOf(event.detail));
    };
    const productNotFound = ({ currentTarget }: Event) => (this.notFoundError = (currentTarget as ZuxFormCatalog).notFoundError);
    // The picker takes its value as quantities by id, so each chosen product counts as 1: the ids
    // a and b become { a: 1, b: 1 }.
    const value = Object.fromEntries(ids.map((id) => [id, 1]));
    return html`
      ${lateElement(
        'zux-form-catalog',
        { selectorMode: true, isLocal: !allowAdd, products, value, disabled: this.disabled },
        { listeners: { inputChanged, productNotFound } },
      )}
      ${
        notFoundError
          ? html`
              <p class="invalid-message" role="alert">${notFoundError}</p>
            `
          : nothing
      }
    `;
  }

  /**
   * Takes over the picker's complete new choice, not just the difference. With a fixed list it
   * changes what is shown and resets what was dropped; with allowAdd it adds and removes entries
   * of the answer.
   */
  private choose(catalog: ZuxFormCatalog, ids: string[]): void {
    const { entries, allowAdd } = this;
    const isListed = (id: string): boolean => entries.some(({ productRef }) => productRef === id);
    // Only ids without an entry are looked up in the picker, so products that are already listed
    // keep their counts.
    const news = catalog.productsOf(ids.filter((id) => !isListed(id)));
    // With a fixed list, a product outside the entries cannot be shown, so the first such product
    // is named in the message. A later choice without one clears the message.
    this.notFoundError = allowAdd || !news[0]?.title ? '' : notFound(news[0].title);
    // Must be worked out before the next line overwrites the old selection. If a and b were
    // selected and the picker now reports b and c, then a is dropped.
    const dropped = this.selectedProducts.filter((id) => !ids.includes(id));
    this.selectedProducts = ids.filter(isListed);
    if (!allowAdd) {
      // What the list no longer shows must not count in the total.
      const isDropped = ({ productRef = '' }: SalesEntry): boolean => dropped.includes(productRef);
      const kept = entries.map((entry) => (isDropped(entry) ? withCount(entry, 0, this.isUnitCurrency) : entry));
      // Selecting a further product only shows another row, so the answer is set only if something
      // was dropped.
      if (dropped.length) void this.setValue(kept);
      return;
    }
    // A newly added product starts with one unit sold, and its record is kept in the entry so that
    // the row can show title, image and price.
    const added = news.map((product) => withCount({ productRef: product._id, product }, 1, this.isUnitCurrency));
    // Entries that are still chosen keep their order and counts, and new ones follow at the end.
    // With a sold 3 times and b twice, the choice of b and c gives b with 2 and c with 1.
    void this.setValue([...entries.filter(({ productRef = '' }) => ids.includes(productRef)), ...added]);
  }
}
