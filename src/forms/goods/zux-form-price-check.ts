/**
 * A field for the prices of products in a store. Each product is scanned and its price entered; both are compared with the
 * catalogue.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { designSystemPipes, formatNumber, readersCurrency, roundTo } from '@helpers/format';
import { translateKey } from '@helpers/texts';
import { scanBarcode } from '@design-system/foundation/overlays/media-viewers';
import { presentInTurn, presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { confirmRemoval } from '../records/edited-list';
import { type Product, productWithCode } from './basket';
import { type PriceReading, getDelta } from './price-check';
import { findProduct, findProducts } from './product-requests';
import { priceCheckStyles } from './zux-form-price-check.styles';

type Prices = Record<string, number>;
/**
 * What belongs to the prices, under the same product ids: how each was read, and the title.
 */
interface ExtraData {
  perfs?: Record<string, PriceReading>;
  /** Whoever reads the answer may not have the products in his own catalogue. */
  titles?: Record<string, string | undefined>;
}

/** @fires extraDataChanged */
@customElement('zux-form-price-check')
export class ZuxFormPriceCheckComponent extends ZuxField<Prices> {
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, priceCheckStyles];

  /** The products whose prices can be recorded. Without them the application looks products up. */
  @property({ attribute: false }) products?: readonly Product[] | null;
  @property() catalog?: string;
  @property({ attribute: false }) extraData?: ExtraData | null;
  /** Products that were loaded or scanned since. */
  @state() private found: readonly Product[] = [];
  /** Says why the code that was scanned last gave no product. */
  @state() private notFoundError = '';
  /**
   * Products by id, rebuilt in willUpdate from products and found. Between a change to found and
   * the next update it still holds the old set.
   */
  private known = new Map<string, Product>();

  /** Takes prices that were recognised on a photo, by the short descriptions of their products. */
  async updateValues(recognised: Record<string, { price?: number } | undefined>): Promise<void> {
    // Each entry is awaited before the next, because addProduct copies the current prices and
    // extraData and adds one product. Started together, the calls could copy the same state and
    // lose each other's entries. Descriptions without a match in products are skipped.
    for (const [shortdescription, entry] of Object.entries(recognised)) {
      const product = this.products?.find((each) => each.shortdescription === shortdescription);
      // An entry without a price counts as 0. Times and retry are 0 too, as no scanner or dialog
      // took part.
      const reading = { price: entry?.price ?? 0, edited: false, barcodeTime: 0, priceTime: 0, retry: 0 };
      if (product) await this.addProduct({ product, ...reading });
    }
  }

  /**
   * For a product listed at 5 and found at 4.5, the value gets 4.5 under its id, and perfs gets
   * the reading with catalogPrice 5. An earlier reading of the same product is replaced.
   */
  async addProduct({ product, ...reading }: PriceReading & { product: Product }): Promise<void> {
    this.learn(product);
    await this.setValue({ ...this.prices, [product._id]: reading.price });
    // Keeps the catalogue price of this moment. The row prefers it, so a later change in the
    // catalogue doesn't alter the comparison.
    const perfs = { ...this.extraData?.perfs, [product._id]: { ...reading, catalogPrice: product.price } };
    const titles = { ...this.extraData?.titles, [product._id]: product.title };
    this.extraData = { ...this.extraData, perfs, titles };
    this.emit('extraDataChanged', this.extraData);
  }

  async clearProduct({ _id }: Product): Promise<void> {
    if (!(await confirmRemoval(translateKey('DELETEPRODUCTPRICECONFIRM')))) return;
    // Copies the prices without this one. Rows are rendered from the ids in the prices, so the row
    // goes too, whatever extraData holds.
    const { [_id]: _, ...prices } = this.prices;
    await this.setValue(prices);
  }

  editProduct(product: Product): Promise<void> {
    return this.onOpenScanner(product);
  }

  getProductRefs(): string[] {
    return Object.keys(this.prices);
  }

  /** Asks for the price of a product. Without one, the user scans product after product until he closes the scanner. */
  async onOpenScanner(product?: Product): Promise<void> {
    // The Enter key that ends a typed code also presses the focused button again, which must not open another scanner.
    if (this.isAsking) return;
    await this.askInDialog(async () => {
      // A given product makes this a single round. Otherwise it goes on until scanProduct gives
      // nothing, as for an unknown code, or the price dialog closes without a price. Earlier
      // rounds are already recorded by then.
      do {
        const since = performance.now();
        const scanned = product ?? (await this.scanProduct());
        if (!scanned) return;
        // Covers the scan and the product lookup, but not the price dialog, in whole milliseconds:
        // 2340.6 becomes 2341.
        const barcodeTime = product ? 0 : Math.round(performance.now() - since);
        const reading = await this.askPrice(scanned);
        if (!reading) return;
        await this.addProduct({ product: scanned, barcodeTime, ...reading });
      } while (!product);
    });
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // The network may have come, and with it the products that were missing.
    if (!changed.size) void this.fetchMissing();
    // Happens before the render, so that the rows of this update already find the new products.
    if (!changed.has('products') && !changed.has('found')) return;
    this.known = new Map([...(this.products ?? []), ...this.found].map((product) => [product._id, product]));
  }

  protected override componentDidLoad(): void {
    void this.fetchMissing();
  }

  protected override onValueSet(value: unknown): void {
    super.onValueSet(value);
    void this.fetchMissing();
  }

  /**
   * Gives an empty record for null and other unfit values, so callers can spread it and read its
   * keys. Arrays need their own check: typeof calls them objects, and their indexes would pass for
   * product ids.
   */
  private get prices(): Prices {
    const value = this.localValue;
    return value && typeof value === 'object' && !Array.isArray(value) ? (value as Prices) : {};
  }

  /**
   * Assigns a new array, since Lit compares by identity and wouldn't notice a push. If all
   * products are known, found stays untouched and causes no render.
   */
  private learn(...products: Product[]): void {
    const news = products.filter(({ _id }) => !this.known.has(_id));
    if (news.length) this.found = [...this.found, ...news];
  }

  /**
   * Looks up products that have a price but aren't known. Those that come back cause a render
   * through found; an id that doesn't is asked for again at the next call.
   */
  private async fetchMissing(): Promise<void> {
    const missing = this.getProductRefs().filter((id) => !this.known.has(id));
    if (missing.length) this.learn(...(await findProducts(missing)));
  }

  private async scanProduct(): Promise<Product | undefined> {
    this.notFoundError = '';
    const code = await scanBarcode();
    if (!code) return undefined;
    // Known products are tried first, which saves a lookup. findProduct may answer with a string,
    // which is then shown as the error.
    const product = productWithCode(this.known, code) ?? (await findProduct(code, this.catalog));
    if (typeof product !== 'string') return product;
    this.notFoundError = product;
    return undefined;
  }

  private async askPrice(product: Product): Promise<Omit<PriceReading, 'barcodeTime'> | undefined> {
    // Loads the dialog when it is first needed, and defines its element before it is presented.
    await import('./zux-form-price-dialog');
    const { sign, rate } = readersCurrency();
    const before = this.prices[product._id];
    // With a rate of 4, a stored 2.4975 is shown as 9.99, and typing 9.99 stores 2.4975 again; a
    // stored 2.5 would come back as 10. A missing price stays undefined, while a recorded 0 is
    // shown.
    const price = before === undefined ? undefined : roundTo(before * rate, 2);
    const properties = { product, price, sign, height: 'small', half: true, coeffHalf: 0.6 };
    const present = () =>
      presentModal<Omit<PriceReading, 'barcodeTime'>>(
        'zux-form-price-dialog',
        properties,
        null,
        undefined,
        undefined,
        true,
        false,
      );
    // Takes a function, so that nothing opens before presentInTurn calls it. A price of 0 still
    // counts as an answer, because data is an object.
    const { data } = await presentInTurn(present);
    // Amounts are stored in the company's currency. Not rounded, so that they come back as they were typed.
    return data ? { ...data, price: data.price / rate } : undefined;
  }

  protected override renderReadonly() {
    return this.renderInnerProducts(true);
  }

  /**
   * The click goes through an arrow function, because onOpenScanner would otherwise take the event
   * for its product.
   */
  protected override renderEditable() {
    return html`
      <button
        type="button"
        class="scan input-container"
        aria-haspopup="dialog"
        aria-label=${[this.ariaLabel, translateKey('SCANPRODUCTPRICE')].filter(Boolean).join(': ')}
        aria-description=${this.ariaDescription || nothing}
        aria-describedby="error"
        ?disabled=${this.disabled}
        @click=${() => this.onOpenScanner()}
        @focus=${this.onFocus}
        @blur=${this.onBlur}
      >
        <zux-icon name="scan" size="large" color="app-color"></zux-icon>
        ${translateKey('SCANPRODUCTPRICE')}
      </button>
      ${
        this.notFoundError
          ? html`
              <div class="invalid-message" role="status">
                <zux-icon name="error" size="small"></zux-icon>
                ${this.notFoundError}
              </div>
            `
          : nothing
      }
      ${this.renderInnerProducts(this.disabled)}
    `;
  }

  private renderInnerProducts(isFixed: boolean) {
    return this.getProductRefs().map((id) => {
      const { titles, perfs } = this.extraData ?? {};
      const title = titles?.[id];
      // While the product isn't known, title and catalogue price from extraData stand in. Without
      // a title the row is left out, though its price stays in the value.
      const product = this.known.get(id) ?? (title ? { _id: id, title, price: perfs?.[id]?.catalogPrice } : undefined);
      return product ? this.renderProduct(product, isFixed) : nothing;
    });
  }

  private renderProduct(product: Product, isFixed: boolean) {
    const { _id, title = '' } = product;
    const catalogPrice = this.extraData?.perfs?.[_id]?.catalogPrice ?? product.price;
    const price = this.prices[_id] ?? 0;
    const item = { ...product, price: catalogPrice };
    const card = { item, className: 'catalog-display simple', displayType: 'card-list', entityType: 'products' };
    const button = (icon: string, label: string, cssClass: string, action: () => unknown) =>
      iconButton({ icon, cssClass, label: `${translateKey(label)} ${title}`, size: 'medium', action: () => void action() });
    return html`
      <article>
        <div class="card">${lateElement('zux-entity', card, { placeholder: title })}</div>
        ${
          isFixed
            ? nothing
            : [
                button('scan', 'ZUVEXAEDIT', 'edit', () => this.editProduct(product)),
                button('cross', 'REMOVE', 'remove', () => this.clearProduct(product)),
              ]
        }
        <div class=${this.isHistory ? 'toolbar history' : 'toolbar'}>
          <b>${designSystemPipes.currency.transform(price)}</b>
          ${this.getDeltaDisplay(getDelta(catalogPrice, price))}
        </div>
      </article>
    `;
  }

  private getDeltaDisplay(delta: number) {
    return html`
      <div class=${delta > 0 ? 'success' : 'danger'}>${formatNumber(delta)} %</div>
    `;
  }
}
