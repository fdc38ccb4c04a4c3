/** How many units of each product were sold, with their total. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-icon';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import '@design-system/foundation/fields/zux-form-input';
import { type DateInput, formatDate } from '@design-system/foundation/helpers/dates';
import { formatIncentiveValue } from '@design-system/foundation/helpers/incentives';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import '@design-system/widgets/zux-img';
import { productIdsOf } from './basket';
import { MOST_LISTED, type SalesEntry, countOf, listedEntries, priceOf, soldEntries, totalOf, withCount } from './sales';
import { productsSalesStyles } from './zux-form-products-sales.styles';

@customElement('zux-form-products-sales')
export class ZuxFormProductsSales extends ZuxCompositeField<SalesEntry[]> {
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, productsSalesStyles];

  /** A currency, or anything else that is counted. */
  @property() unit = '';
  @property({ type: Boolean }) isUnitCurrency = false;
  @property({ attribute: false }) startDate?: DateInput | null;
  @property({ attribute: false }) endDate?: DateInput | null;
  @property() dateFormat = 'D MMM';
  @state() private selectedProducts: string[] = [];
  @state() private showProducts = true;

  private get entries(): SalesEntry[] {
    return (this.localValue as SalesEntry[] | null | undefined) ?? [];
  }

  private amountOf(value: number): string {
    return formatIncentiveValue(value, this.unit, this.isUnitCurrency, false);
  }

  protected override renderEditable() {
    const { entries } = this;
    const listed = listedEntries(entries, this.selectedProducts);
    return html`
      <div class="outer-container" role="group" aria-label=${this.ariaLabel ?? nothing}>
        ${entries.length > MOST_LISTED ? this.renderSelector() : nothing}
        <div class="label">${translateKey('PRODUCTS')}</div>
        <div class="count">${translateKey('ITEMSCOUNT', { n: listed.length })}</div>
        ${listed.map((entry) => this.renderEntry(entry, this.renderSale(entry)))} ${this.renderTotal(totalOf(entries))}
      </div>
    `;
  }

  protected override renderReadonly() {
    const sold = soldEntries(this.entries);
    const period = [this.startDate, this.endDate].map((date) => (date ? formatDate(date, this.dateFormat) : '')).join(' - ');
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
                <div class="count">${translateKey('ITEMSCOUNT', { n: countOf(sold) })}</div>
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

  private renderEntry(entry: SalesEntry, sale: unknown) {
    const { title = '', image, color, reference, tags = [] } = entry.product ?? {};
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
                  <span>${translateKey('COLOR')}: ${color}</span>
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
          ${sale}
        </div>
      </section>
    `;
  }

  private renderSold({ weight, count = 0, value = 0 }: SalesEntry) {
    return html`
      <span>${translateKey('WEIGHTLABEL')}: ${weight ? `x${weight}` : ''}</span>
      <span class="sale">
        ${translateKey('SALESCOUNT', { n: count })}
        <strong>${this.amountOf(value)}</strong>
      </span>
    `;
  }

  private renderSale(entry: SalesEntry) {
    const { count = 0, weight, product } = entry;
    const { disabled } = this;
    const title = product?.title ?? '';
    return html`
      <div class="sale">
        <span class="label">${translateKey('QUANTITY')}</span>
        ${iconButton({
          ...{ icon: 'minus', label: `${translateKey('FEWER')} ${title}`, disabled, cssClass: count > 0 ? '' : 'hidden' },
          action: () => this.onSalesUpdate(entry, count - 1),
        })}
        <zux-form-input
          type="number"
          size="medium"
          min="0"
          aria-label=${`${translateKey('QUANTITY')} ${title}`}
          .hasIconPrefix=${false}
          .clearable=${false}
          forceValueUpdate
          .value=${count}
          ?disabled=${disabled}
          @inputChanged=${({ detail }: CustomEvent<number | null>) => this.onSalesUpdate(entry, detail ?? 0)}
        ></zux-form-input>
        ${iconButton({
          ...{ icon: 'plus', label: `${translateKey('MORENUMBER')} ${title}`, disabled },
          action: () => this.onSalesUpdate(entry, count + 1),
        })}
        <span>${this.isUnitCurrency ? this.amountOf(priceOf(entry)) : this.unit}</span>
        ${
          weight
            ? html`
                <span>x${weight}</span>
              `
            : nothing
        }
      </div>
    `;
  }

  private onSalesUpdate(entry: SalesEntry, count: number): void {
    const { entries, isUnitCurrency } = this;
    void this.setValue(entries.map((other) => (other === entry ? withCount(entry, count, isUnitCurrency) : other)));
  }

  /** Which of many products are shown. */
  private renderSelector() {
    const products = this.entries.flatMap(({ product }) => product ?? []);
    const value = Object.fromEntries(this.selectedProducts.map((id) => [id, 1]));
    const inputChanged = (event: CustomEvent): void => {
      event.stopPropagation();
      this.selectedProducts = productIdsOf(event.detail);
    };
    return lateElement(
      'zux-form-catalog',
      { selectorMode: true, products, value, disabled: this.disabled },
      { listeners: { inputChanged } },
    );
  }
}
