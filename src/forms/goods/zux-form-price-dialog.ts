/** Asks for the price of a product in the store. Closes with a `PriceReading`, without the time for the barcode. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/fields/zux-form-input';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import { readSession } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import { scanPrice } from '@design-system/foundation/overlays/media-viewers';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-modal';
import type { Product } from './basket';
import { type PriceReading, readPrice } from './price-check';

/**
 * The price property holds the earlier price at first, then what is typed or read. Saving hands it
 * over in a reading; closing the dialog hands over undefined, so the caller records nothing.
 */
@customElement('zux-form-price-dialog')
export class ZuxFormPriceDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        height: 100%;
        background: var(--surface);
      }
      .price {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        margin-top: var(--spacing-16);
      }
      zux-form-input {
        flex: 1;
        min-width: 0;
      }
    `,
  ];

  @property({ attribute: false }) product!: Product;
  /** The price that was recorded before, in the currency with this sign. */
  @property({ type: Number }) price?: number | null;
  @property() sign?: string;
  /** The price that the camera has read last. */
  @state() private recognised?: number;
  /**
   * Counts the camera readings that gave a price. It isn't reactive, as nothing on screen shows
   * it.
   */
  private readings = 0;
  /**
   * Set when the element is created, so priceTime covers the whole stay in the dialog.
   */
  private readonly since = performance.now();

  /**
   * A price of 0 is allowed; null, undefined and NaN are not.
   */
  private get isGood(): boolean {
    return typeof this.price === 'number' && this.price >= 0;
  }

  protected override render() {
    const card = { item: this.product, entityType: 'products', displayType: 'card-list' };
    // Without a session the camera button is left out, and the price can only be typed.
    const canRead = Boolean(readSession<{ hasScandit?: boolean }>()?.hasScandit);
    return html`
      <zux-modal
        heading=${translateKey('PRICEINSTORE')}
        has-footer
        scroll-enabled
        @closed=${() => dismissTopModal(undefined, this)}
      >
        <div>
          ${lateElement('zux-entity', card, { placeholder: this.product.title })}
          <div class="price">
            <zux-form-input
              type="number"
              min="0"
              step="0.01"
              focusOnRendered
              inputmode="decimal"
              enterkeyhint="done"
              aria-label=${translateKey('PRICEINSTORE')}
              .textSuffix=${this.sign}
              .hasIconPrefix=${false}
              .value=${this.price}
              @inputChanged=${({ detail }: CustomEvent<number | null>) => (this.price = detail)}
              @enterPressed=${this.save}
            ></zux-form-input>
            ${
              canRead
                ? html`
                    <zux-button size="large" aria-label=${translateKey('SCANPRICE')} @click=${this.read}>
                      <zux-icon name="scan"></zux-icon>
                    </zux-button>
                  `
                : nothing
            }
          </div>
        </div>
        <div>
          <zux-button color="app-color" ?disabled=${!this.isGood} @click=${this.save}>${translateKey('ZUVEXASAVE')}</zux-button>
        </div>
      </zux-modal>
    `;
  }

  /**
   * Without a readable price nothing changes, neither the input nor the count. Otherwise price and
   * recognised get the same number, which later lets save tell whether the user changed it.
   */
  private async read(): Promise<void> {
    const price = readPrice((await scanPrice(this.product)) ?? '');
    if (price === undefined) return;
    this.readings++;
    this.price = this.recognised = price;
  }

  private readonly save = async (): Promise<void> => {
    // Comes before price is read, so that an inputChanged event sent meanwhile still counts.
    await this.renderRoot.querySelector<ZuxFormInput>('zux-form-input')?.finishInput();
    const { price, recognised, since, readings } = this;
    // The Enter key gets here even while the save button is disabled, so the price is checked
    // again.
    if (!this.isGood || typeof price !== 'number') return;
    // After camera readings of 4.5, 4.99 and 4.99, typing 4.95 gives price 4.95, edited true and
    // retry 2. A price that was only typed has edited false, because recognised is undefined, and
    // retry 0, because -1 is raised to 0.
    const reading: Omit<PriceReading, 'barcodeTime'> = {
      price,
      edited: recognised !== undefined && recognised !== price,
      priceTime: Math.round(performance.now() - since),
      retry: Math.max(0, readings - 1),
    };
    await dismissTopModal(reading, this);
  };
}
