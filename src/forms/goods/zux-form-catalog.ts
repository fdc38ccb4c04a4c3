/**
 * A field for products and their quantities, which are chosen from a list or scanned. As a check it asks for a single
 * product, and in selector mode only which products are meant.
 *
 * @fires productScanned
 * @fires productNotFound
 * @fires extraDataChanged
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { repeat } from 'lit/directives/repeat.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-icon';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { chainValidators } from '@design-system/foundation/fields/field-validators';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { isWebHost } from '@helpers/device';
import { designSystemPipes } from '@helpers/format';
import { isEmptyValue } from '@helpers/objects';
import { translateKey, translateLabel } from '@helpers/texts';
import { modalAnimationName } from '@helpers/modal-animation';
import { presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import '../choosing/zux-form-number-picker';
import '../picking/zux-form-autocomplete';
import type { ZuxFormAutocomplete } from '../picking/zux-form-autocomplete';
import {
  type Basket,
  type Product,
  isWhole,
  productIdsOf,
  productWithCode,
  soldQuantity,
  sumsOf,
  withProduct,
  withQuantity,
  withoutProduct,
} from './basket';
import { catalogStyles } from './catalog.styles';
import { findProduct, findProducts } from './product-requests';
import './zux-form-barcode';

const money = (amount: number): string => designSystemPipes.currency.transform(amount);

/**
 * A basket holds quantities by product id and two sums, so the products to draw and to count with
 * come from the map of known products. That map is built from the given products, those added
 * since and the stored titles. Changes to an ordinary basket all pass through setBasket, which
 * also records prices and titles. As a check the value is the product itself, and in selector mode
 * the picker stores 1 for each id.
 */
@customElement('zux-form-catalog')
export class ZuxFormCatalog extends ZuxCompositeField<unknown> {
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, catalogStyles];

  /** The products of the catalogue that are known from the start. */
  @property({ attribute: false }) products?: readonly Product[] | null;
  /**
   * Sent along when a scanned code is not among the known products and has to be searched for.
   */
  @property() catalog?: string;
  @property() size = 'large';
  /**
   * The value is then one product or null, so nothing that works on a basket may touch it: loading
   * by id, adding and the summary are skipped.
   */
  @property({ type: Boolean }) isCheck = false;
  /** Only asks whether products are there, not how many. */
  @property({ type: Boolean }) isPresence = false;
  /**
   * A quantity of 0 is an answer here. Prices are neither shown nor recorded.
   */
  @property({ type: Boolean }) isInventory = false;
  /**
   * Leaves out the rows of the products and shows only the sums.
   */
  @property({ type: Boolean }) isGridCell = false;
  /**
   * There is no summary, and products that are out of stock can be chosen as well.
   */
  @property({ type: Boolean }) selectorMode = false;
  @property({ type: Boolean }) disableScanner = false;
  /** Only the given `products` can be chosen; no others are loaded. */
  @property({ type: Boolean }) isLocal = false;

  /**
   * The price and name of each product when it was chosen: the catalogue's price may have changed since, and whoever reads the answer may
   * not have the product in his own catalogue.
   */
  @property({ attribute: false }) extraData?: { prices?: Record<string, number>; titles?: Record<string, string> } | null;

  /**
   * Also set when everything that was to be added is out of stock. The next scan clears it.
   */
  @state() notFoundError = '';
  /** Products that were chosen, scanned or loaded since. */
  @state() private added: readonly Product[] = [];
  /** What was ticked since the list was opened. On the desktop it reports each tick, and what was ticked by mistake goes again. */
  private ticked: readonly string[] = [];
  @query('zux-form-autocomplete') private picker?: ZuxFormAutocomplete;
  /**
   * Also contains entries made from a stored title and price alone. They are enough to draw a row,
   * but do not count as loaded.
   */
  private known = new Map<string, Product>();
  /** Those of which more is known than what stands in the answer. */
  private loaded = new Set<string>();

  /** Gives the picker a page of products. */
  async updateValues(values: readonly unknown[], opens?: boolean, total?: number): Promise<void> {
    // Does nothing while the field is read-only, as no picker is drawn then.
    await this.picker?.updateValues(values, opens, total);
  }

  async failLoading(): Promise<void> {
    await this.picker?.failLoading();
  }

  /** The known products among these ids. */
  productsOf(ids: readonly string[]): Product[] {
    // Unknown ids drop out, so the result can be shorter than the list of ids. It keeps their
    // order.
    return ids.flatMap((id) => this.known.get(id) ?? []);
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (!['products', 'added', 'extraData'].some((name) => changed.has(name))) return;
    // Each product gets the price at which it was chosen, so that rows and sums agree with the
    // stored answer.
    const products = [...(this.products ?? []), ...this.added].map(this.asChosen);
    const { prices, titles = {} } = this.extraData ?? {};
    const named = Object.entries(titles).map(([_id, title]): Product => ({ _id, title, price: prices?.[_id] }));
    // Products known by their title alone are left out on purpose, so that fetchProducts still
    // asks for them.
    this.loaded = new Set(products.map(({ _id }) => _id));
    // In a map the later entry for an id wins, so the stored names have to come first. If "mug"
    // has a stored title and is loaded too, the loaded product stays, with its step and colour.
    this.known = new Map([...named, ...products].map((product) => [product._id, product]));
  }

  /**
   * The form may get another basket later, for example from a colleague who fills in the same mission. Products that were
   * missing for want of a network come with it: then nothing else has changed.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    // An update without any changed property comes from a bare call of requestUpdate and serves as
    // another attempt at loading. Loaded products change only the list of added ones, so they do
    // not start a further round.
    if (changed.has('value') || !changed.size) void this.fetchProducts();
  }

  /** A required field needs at least one product. In an inventory its quantity may be 0. */
  protected override prepareValidation(): void {
    super.prepareValidation();
    // Read after the call to super, so that what was prepared there is extended and not replaced.
    const validator = this._validator;
    if (!this.required || this.isCheck || !validator) return;
    // The map of known products is looked up when the check runs, not when it is prepared, because
    // willUpdate replaces the map. In an inventory one id is enough, otherwise the total must be
    // above 0.
    const isFilled = (value: unknown): boolean =>
      this.isInventory ? productIdsOf(value).length > 0 : sumsOf(value, this.known).total > 0;
    this._validator = chainValidators(isFilled, validator);
  }

  /** Loads the products of the basket, which only contains their ids. */
  private async fetchProducts(): Promise<void> {
    if (this.isCheck) return;
    // Compares with the loaded products, not the known ones, as a name from the stored answer does
    // not replace the full product.
    const missing = productIdsOf(this.value).filter((id) => !this.loaded.has(id));
    // Offline or after a failed request the answer is an empty list. Nothing changes then, and the
    // ids remain missing for the next attempt.
    if (missing.length) this.learn(...(await findProducts(missing)));
  }

  private learn(...products: Product[]): void {
    // What is loaded already is passed over, so learning a product again in a later call neither
    // duplicates it nor causes an update.
    const news = products.filter(({ _id }) => !this.loaded.has(_id));
    if (!news.length) return;
    // Lit compares by identity, so a new array is needed to bring about an update.
    this.added = [...this.added, ...news];
    // Both collections are also filled at once, since add and setBasket look products up right
    // after this call, before willUpdate has had a chance to run.
    for (const product of news) {
      this.loaded.add(product._id);
      this.known.set(product._id, this.asChosen(product));
    }
  }

  /**
   * Works on a copy, so the catalogue's own product keeps its price. A mug that costs 12 today but
   * was chosen at 10 comes out as a copy at 10. Without a stored price, or with the same one, the
   * product itself is returned.
   */
  private readonly asChosen = (product: Product): Product => {
    const price = this.extraData?.prices?.[product._id];
    return price === undefined || price === product.price ? product : { ...product, price };
  };

  /**
   * Records prices and titles for the ids of the new basket alone, so a product that was taken out
   * loses both.
   */
  private async setBasket(basket: Basket): Promise<void> {
    // Products that could not be loaded keep the price at which they were chosen.
    const prices = productIdsOf(basket).flatMap((id) => {
      // Known products already carry the price at which they were chosen, so a later change in the
      // catalogue does not slip in here. A product without any price is left out.
      const price = this.known.get(id)?.price ?? this.extraData?.prices?.[id];
      return price === undefined ? [] : [[id, price]];
    });
    // Stored titles of products that were not loaded are not lost, as willUpdate made known
    // entries of them.
    const titles = this.productsOf(productIdsOf(basket)).flatMap(({ _id, title }) => (title ? [[_id, title]] : []));
    // Sums of 0 would count as an answer.
    await this.setValue(productIdsOf(basket).length ? basket : null);
    if (this.selectorMode || this.isInventory) return;
    // A new object, so that Lit notices the change. The spread keeps whatever else was stored
    // there.
    this.extraData = {
      ...this.extraData,
      prices: Object.fromEntries(prices) as Record<string, number>,
      titles: Object.fromEntries(titles) as Record<string, string>,
    };
    this.emit('extraDataChanged', this.extraData);
  }

  private readonly onScanned = async (event: CustomEvent<string | null>): Promise<void> => {
    event.stopPropagation();
    this.notFoundError = '';
    const code = event.detail;
    if (!code) return;
    // Looking among the known products first saves a request and works without a network. A text
    // in place of a product is the message to show.
    const product = productWithCode(this.known, code) ?? (await findProduct(code, this.catalog));
    if (typeof product === 'string') {
      this.notFoundError = product;
      this.emit('productNotFound', code);
      return;
    }
    // Comes before the event, so that a listener to "productScanned" already finds the product
    // through productsOf.
    this.learn(product);
    if (this.selectorMode) this.emit('productScanned', code);
    // A check has room for one product, so a scan replaces it. Otherwise the product joins the
    // basket.
    if (!this.isCheck) await this.add(product);
    else await this.setValue(product);
  };

  private async add(...products: Product[]): Promise<void> {
    const available = products.filter(({ outofstock }) => !outofstock || this.selectorMode);
    // Has to come before the loop, which hands the known products to withProduct.
    this.learn(...available);
    let value = this.localValue as Basket;
    // Each step starts from the basket of the one before, so several products lead to a single
    // setBasket and not to one for each.
    for (const product of available) value = withProduct(value, product, this.known);
    // The message appears only if none of the products could be added, and names the first. Of a
    // mixed choice the available ones go in. An empty call does nothing.
    if (available.length) await this.setBasket(value);
    else if (products.length) this.notFoundError = `${products[0].title ?? ''} ${translateKey('OUTOFSTOCK')}`;
  }

  private readonly onChosen = async (event: CustomEvent<Product | Product[] | null>): Promise<void> => {
    event.stopPropagation();
    if (this.isCheck) return this.setValue(event.detail);
    // A single product, a list and null all become a list.
    const chosen = [event.detail ?? []].flat() as Product[];
    // Taken before anything changes, since the steps below need to know what was in the basket
    // before this event.
    const before = productIdsOf(this.localValue);
    if (this.selectorMode) {
      // The picker shows all chosen products, so removing one there removes it from the answer.
      this.learn(...chosen);
      return this.setValue(Object.fromEntries(chosen.map(({ _id }) => [_id, 1])));
    }
    // The desktop list can report several times while it is open. Say the basket holds the mug and
    // the user ticks the blend: the blend is new, so it is noted as ticked and added. When the
    // tick is removed, the next event lacks the blend, which is taken out again. The mug stays,
    // even if it was ticked and unticked, because it was there before and so was not noted.
    const ids = chosen.map(({ _id }) => _id);
    const unticked = this.ticked.filter((id) => !ids.includes(id));
    const without = (basket: Basket, id: string): Basket => withoutProduct(basket, id, this.known);
    // Awaited, because add starts from the local value and must not find the removed products
    // still in it.
    if (unticked.length) await this.setBasket(unticked.reduce(without, this.localValue as Basket));
    // An id stays noted if it already was, or if the basket did not have it. Outside the web host
    // nothing is noted, so an event from the list takes nothing out.
    if (isWebHost(this)) this.ticked = ids.filter((id) => this.ticked.includes(id) || !before.includes(id));
    // Products that are in the basket already are passed over, so choosing one again leaves its
    // quantity alone.
    await this.add(...chosen.filter(({ _id }) => !before.includes(_id)));
  };

  /**
   * A mere redraw is enough to restore the quantity, because renderProduct binds it with live,
   * which compares with what the number field holds now and not with what was rendered last.
   */
  private setQuantity(product: Product, quantity: unknown): void {
    // An emptied field gets its quantity back.
    if (typeof quantity !== 'number' || (product.outofstock && !this.selectorMode)) return this.requestUpdate();
    void this.setBasket(withQuantity(this.localValue, product, this.isPresence ? 1 : quantity, this.known));
  }

  protected override renderReadonly() {
    // The value is the whole product here, so its card needs no lookup and also appears without a
    // network.
    if (this.isCheck) return isEmptyValue(this.localValue) ? nothing : this.renderCard(this.localValue as Product);
    return this.renderSummary(true);
  }

  protected override renderEditable() {
    const { isCheck, selectorMode, disableScanner, notFoundError } = this;
    const showsChoice = isCheck || selectorMode;
    // A check hands over its product as it is. Otherwise the ids are looked up, so the picker does
    // not get those that are unknown.
    const chosen = isCheck ? this.localValue : this.productsOf(productIdsOf(this.localValue));
    // The picker hides what was chosen when the summary below lists it anyway. Its list starts
    // empty unless the field is local, and is then filled through updateValues. Each opening on
    // the desktop forgets the earlier ticks, so products from a former visit to the list are not
    // taken out by a later one.
    return html`
      <zux-form-autocomplete
        entityType="products"
        displayType="card-list"
        iconPrefix="catalogue"
        placeholder="ADDPRODUCTTOBASKET"
        aria-label=${translateKey('ADDPRODUCTTOBASKET')}
        size=${this.size}
        ?multiple=${!isCheck}
        ?hideSelectionFromInput=${!showsChoice}
        ?disabled=${this.disabled}
        .isLocal=${this.isLocal}
        .values=${this.isLocal ? (this.products ?? []) : []}
        .value=${chosen}
        @webAutocompleteOpened=${() => (this.ticked = [])}
        @inputChanged=${this.onChosen}
      ></zux-form-autocomplete>
      ${
        disableScanner
          ? nothing
          : html`
              <div class="or">${translateKey('ZUVEXAOR')}</div>
              <zux-form-barcode
                hideValue
                placeholder=${translateKey('SCANPRODUCTTOBASKET')}
                ?disabled=${this.disabled}
                @inputChanged=${this.onScanned}
              ></zux-form-barcode>
            `
      }
      ${
        notFoundError && !selectorMode
          ? html`
              <div class="invalid-message" role="alert">
                <zux-icon name="error" size="small"></zux-icon>
                ${notFoundError}
              </div>
            `
          : nothing
      }
      ${isCheck || selectorMode ? nothing : this.renderSummary(false)}
    `;
  }

  private renderSummary(isFixed: boolean) {
    if (this.selectorMode) return nothing;
    const { isGridCell, isInventory, isPresence } = this;
    const stored = (this.localValue ?? {}) as { total?: number; price?: number };
    // If some products are unknown, for example without a network, show the sums that were stored with the answer.
    const isCounted = isFixed || !isWhole(this.localValue, this.known);
    // If isCounted is true, the sums stored in the answer are shown. They are worked out anew only
    // while editing, so a read-only answer keeps the sums it was saved with.
    const { total, price } = isCounted
      ? { total: stored.total ?? 0, price: stored.price ?? 0 }
      : sumsOf(this.localValue, this.known);
    // Puts the last id of the basket at the top. A grid cell gets no rows, while its sums remain.
    const ids = isGridCell ? [] : productIdsOf(this.localValue).reverse();
    const products = this.productsOf(ids);
    // While editing, the section disappears only if there is neither a row to draw nor a total. A
    // stored total of 3 still shows when none of its products is known. The read-only view is
    // drawn even with 0 items.
    if (!isFixed && !products.length && !total) return nothing;
    // The rows are keyed by id, so that removing one product does not hand its number field on to
    // the next.
    return html`
      <section>
        <header>
          <b>${translateKey('PRODUCTS')}</b>
          <span>${total} ${translateKey('ITEMS', { smart_count: total })}</span>
        </header>
        ${repeat(
          products,
          ({ _id }) => _id,
          (product) => this.renderProduct(product, isFixed),
        )}
        ${
          isInventory || isPresence || !(price > 0)
            ? nothing
            : html`
                <footer>
                  ${translateLabel('TOTAL')}
                  <b>${money(price)}</b>
                </footer>
              `
        }
      </section>
    `;
  }

  private renderProduct(product: Product, isFixed: boolean) {
    const { _id, price = 0, step, title = '' } = product;
    // A missing or unreadable quantity becomes 0 before it is fitted to the product.
    const quantity = soldQuantity(Number((this.localValue as Record<string, number>)[_id]) || 0, product);
    // Uses the price at which the product was chosen: 2 units at 7.5 cost 15. A cost of 0 is not
    // shown.
    const cost = price * quantity;
    // A product that is out of stock has its number field disabled outside selector mode, but
    // keeps its delete button, so the user can still take it out of the basket.
    return html`
      <article>
        <div class="card">
          <button type="button" aria-haspopup="dialog" aria-label=${title} @click=${() => this.showProduct(product)}></button>
          ${this.renderCard(product)}
        </div>
        ${
          isFixed || this.disabled
            ? nothing
            : iconButton({
                icon: 'cross',
                label: `${translateKey('DELETE')} ${title}`,
                action: () => void this.setBasket(withoutProduct(this.localValue, _id, this.known)),
              })
        }
        ${
          this.isPresence
            ? nothing
            : html`
                <div class="quantity ${this.isHistory ? 'history' : ''}">
                  <span>${translateLabel('QUANTITY')}</span>
                  ${
                    isFixed
                      ? html`
                          <b>${quantity}</b>
                        `
                      : html`
                          <zux-form-number-picker
                            use-buttons
                            size="medium"
                            required
                            min="0"
                            aria-label="${translateKey('QUANTITY')} ${title}"
                            .clearable=${false}
                            .stepAmount=${step ?? 1}
                            .invalidMessage=${step ? 'MIN_AND_STEP_VALUES' : undefined}
                            .value=${live(quantity)}
                            ?disabled=${this.disabled || (product.outofstock && !this.selectorMode)}
                            @inputChanged=${({ detail }: CustomEvent) => this.setQuantity(product, detail)}
                          ></zux-form-number-picker>
                        `
                  }
                  ${
                    this.isInventory || !(cost > 0)
                      ? nothing
                      : html`
                          <b class="cost">${money(cost)}</b>
                        `
                  }
                </div>
              `
        }
      </article>
    `;
  }

  /**
   * Shared by the read-only check and the rows of the summary, so that a product looks the same in
   * both.
   */
  private renderCard(item: Product) {
    const card = { item, entityType: 'products', displayType: 'card-list', isHistory: this.isHistory };
    return lateElement('zux-entity', card, { placeholder: item.title });
  }

  private async showProduct(product: Product): Promise<void> {
    // Loads the dialog when it is first needed. It has to be defined before createElement runs: on
    // an element that is not yet defined, the assigned product would be a plain property that
    // hides Lit's accessor, and the dialog would stay empty.
    await import('./zux-form-catalog-dialog');
    const dialog = Object.assign(document.createElement('zux-form-catalog-dialog'), { product });
    const animations = [modalAnimationName('Enter', 'X'), modalAnimationName('Leave', 'X')] as const;
    await this.askInDialog(() => presentModal(dialog, { half: false }, null, ...animations, true));
  }
}
