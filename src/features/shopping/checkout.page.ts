/** The five steps to an order. Each keeps its answers and shows its own errors, independently of the others. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, signal } from '@angular/core';
import { type BasketItem, type PaymentCard, REFUSALS, type ShippingMethod, type Transaction } from '@contract/commerce';
import type { BasketSync } from '@core/services/commerce/basket-sync';
import { VioletService, refusalOf } from '@core/services/commerce/violet.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import '@design-system/foundation/fields/zux-form-input';
import { standardLanguageTag } from '@helpers/locales';
import { money, skuPhoto, skuPrice, skuReference, skuTitle } from '@helpers/sku-texts';
import '@design-system/widgets/zux-ion-content';
import '@forms/goods/zux-form-stripecard';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { serverErrorOf, textOf } from '@shell/utils/outcome.flows';
import {
  type Answers,
  PERSONAL,
  addressFields,
  countriesIn,
  countryName,
  getAddressFields,
  toCheckoutAddress,
} from './checkout-steps';

/**
 * These names are the keys of the errors, the valid steps and the open step.
 */
type StepName = 'personal' | 'shippingAddress' | 'billingAddress' | 'payment' | 'shipping';
interface Step {
  name: StepName;
  title: string;
  /** The question that the step asks. */
  prompt: string;
}
/**
 * The order matters: `apply` looks for the next open question along this list. `isComplete`
 * compares the number of valid steps with its length, so a step added here must also be handled in
 * `onNext`, or no order can be placed.
 */
const STEPS: readonly Step[] = [
  { name: 'personal', title: 'PERSONALINFORMATION', prompt: 'PERSONALPROMPT' },
  { name: 'shippingAddress', title: 'SHIPPINGADDRESS', prompt: 'SHIPPINGADDRESSPROMPT' },
  { name: 'billingAddress', title: 'BILLINGADDRESS', prompt: 'BILLINGADDRESSPROMPT' },
  { name: 'payment', title: 'PAYMENT', prompt: 'PAYMENTPROMPT' },
  { name: 'shipping', title: 'SHIPPING', prompt: 'SHIPPINGPROMPT' },
];
/**
 * What `isFilled` needs from the form elements. `finishInput` has to be awaited before `check`.
 */
interface Checked extends HTMLElement {
  finishInput(): Promise<void>;
  check(): Promise<boolean>;
}

/**
 * The page creates a cart, fills it from the bag and then sends the answers step by step. Each
 * step goes through `onNext` and `apply`, which records the outcome and opens the next one. It
 * closes itself with true after an order, and with false if the cart cannot be created or nothing
 * is left to order.
 */
@Component({
  selector: 'app-shopping-checkout',
  host: { class: 'page' },
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './checkout.page.html',
  styleUrls: ['./shopping.css', './checkout.page.css'],
})
export class AppShoppingCheckoutComponent extends BasePage {
  readonly sync = input.required<BasketSync>();

  protected readonly steps = STEPS;
  /**
   * The products as `fillCart` last put them into the cart, not the live bag. The next `fillCart`
   * needs them to find out what has gone since.
   */
  protected readonly lines = signal<readonly BasketItem[]>([]);
  protected readonly isInit = signal(false);
  protected readonly open = signal<StepName | undefined>('personal');
  /**
   * Steps that the service has accepted and that have not been changed since. The sets are
   * replaced and never altered in place, so that the signal reports the change.
   */
  protected readonly valid = signal<ReadonlySet<StepName>>(new Set());
  protected readonly errors = signal<Partial<Record<StepName, string>>>({});
  /**
   * The answers and the choice of billing address are kept in the `sync` that the caller passes
   * in. The card and the shipping method belong to this page alone.
   */
  protected readonly answers = computed<Answers>(() => this.sync().customer());
  protected readonly isSame = computed(() => this.sync().isBilledAsShipped());
  protected readonly card = signal<PaymentCard | null>(null);
  /**
   * An empty list also means that the methods have yet to be loaded, see `loadMethods`.
   */
  protected readonly methods = signal<readonly ShippingMethod[]>([]);
  protected readonly method = signal<ShippingMethod | undefined>(undefined);

  protected readonly quantity = computed(() => this.lines().reduce((sum, { quantity }) => sum + quantity, 0));
  /**
   * At least two digits: 3 is shown as '03' and 12 as '12'.
   */
  protected readonly count = computed(() => String(this.quantity()).padStart(2, '0'));
  /** In cents. The commerce service calculates the final price. */
  private readonly subtotalCents = computed(() =>
    this.lines().reduce((sum, { sku, quantity }) => sum + sku.sale_price * quantity, 0),
  );
  /**
   * Taken from the last line, with EUR while there are no lines.
   */
  private readonly currency = computed(() => this.lines().at(-1)?.sku.currency ?? 'EUR');
  protected readonly subtotal = computed(() => money(this.subtotalCents(), this.currency()));
  /**
   * Two pieces at 1999 cents with shipping at 500 give 4498 cents. Until a method is chosen,
   * shipping counts as 0.
   */
  protected readonly total = computed(() => money(this.subtotalCents() + (this.method()?.price ?? 0), this.currency()));
  protected readonly shippingText = computed(() => {
    const price = this.method()?.price;
    return price ? `${this.translate.get('SHIPPINGTOTAL')} - ${money(price, this.currency())}` : '';
  });
  protected readonly isComplete = computed(() => this.valid().size === STEPS.length);

  protected readonly language = standardLanguageTag(this.translate.getCurrentLanguage());
  protected readonly countries = countriesIn(this.language);
  protected readonly picture = skuPhoto;
  protected readonly title = skuTitle;
  protected readonly reference = skuReference;
  protected readonly price = skuPrice;
  protected readonly money = (cents: number): string => money(cents, this.currency());
  private readonly violet = inject(VioletService);
  /**
   * Set by `createCart` before anything else is sent. The calls that fill, change, price and
   * submit the cart all name it.
   */
  private cartId = '';

  override ngOnInit(): void {
    super.ngOnInit();
    void this.createCart();
  }

  private async createCart(): Promise<void> {
    this.isLoading.set(true);
    try {
      this.cartId = (await this.violet.call('createCart', {})).id;
      await this.fillCart();
      // Reached only if the cart was both created and filled. A failure in either shows its
      // message first and then closes the page.
      this.isInit.set(true);
    } catch (error) {
      await this.tell(error);
      await this.modalElement?.dismiss(false);
    } finally {
      this.isLoading.set(false);
    }
  }

  /**
   * Runs at the start and again when the basket has changed under the order. It brings the
   * existing cart into line with the bag and does not create a new one.
   */
  private async fillCart(): Promise<void> {
    const { cartId } = this;
    const lines = this.sync().bag();
    // Products of the previous filling start with 0, and the bag then overwrites those that it
    // still holds. If the cart had A and B and the bag now has two of A, the map holds A with 2
    // and B with 0. On the first run there are none.
    const gone = this.lines().map(({ sku }) => [sku.id, 0] as const);
    const quantities = new Map([...gone, ...lines.map(({ sku, quantity }) => [sku.id, quantity] as const)]);
    const missing: Record<string, 0> = {};
    // All products are sent at once. A 404 is noted for its product and does not disturb the
    // others. Any other error rejects the whole filling and reaches the caller.
    const adding = [...quantities].map(([skuId, quantity]) =>
      this.violet.call('addProductToCart', { cartId, skuId, quantity }).catch((error: unknown) => {
        if ((error as { status?: number }).status !== 404) throw error;
        missing[skuId] = 0;
      }),
    );
    await Promise.all(adding);
    this.lines.set(lines.filter(({ sku }) => !(sku.id in missing)));
    // Equal lengths mean that no product of the bag was refused, so there is nothing to report.
    if (this.lines().length === lines.length) return;
    // The store sells these no more. The customer can order the rest.
    this.sync().send({ type: 'QUANTITY_UPDATE', quantityData: missing });
    const names = lines.flatMap(({ sku }) => (sku.id in missing ? skuTitle(sku) : [])).join(', ');
    await this.dialog.alert('BASKET', [this.translate.get('SOLDNOMORE', { names })]);
    // Nothing is left to order. The alert is awaited first, so the customer learns the reason
    // before the page closes.
    if (!this.lines().length) await this.modalElement?.dismiss(false);
  }

  // The steps

  protected fieldsOf(step: StepName) {
    // Payment and shipping have no plain fields and get an empty list. So does the billing address
    // while it is the same as the shipping address.
    if (step === 'personal') return PERSONAL;
    if (step === 'shippingAddress') return this.shippingFields;
    return step === 'billingAddress' && !this.isSame() ? this.billingFields : [];
  }
  private readonly shippingFields = addressFields(false);
  private readonly billingFields = addressFields(true);

  protected isDisabled(step: StepName): boolean {
    // The methods and their prices depend on the address, so it has to be accepted first.
    return step === 'shipping' && !this.valid().has('shippingAddress');
  }

  protected async onStep(step: StepName): Promise<void> {
    if (this.isDisabled(step) || this.isLoading()) return;
    // A click on the open step closes it, and a click on another one replaces it.
    this.open.set(this.open() === step ? undefined : step);
    if (this.open() === 'shipping') await this.loadMethods();
  }

  protected answer(name: string, value: unknown): void {
    const text = typeof value === 'string' ? value : '';
    // A field may report the value that it already has. Without this test, that would make an
    // accepted step invalid.
    if (text === (this.answers()[name] ?? '')) return;
    this.sync().customer.update((answers) => ({ ...answers, [name]: text }));
    this.reopen();
  }

  protected setSame(isSame: boolean): void {
    this.sync().isBilledAsShipped.set(isSame);
    this.reopen();
  }

  protected setCard(card: PaymentCard | null): void {
    this.card.set(card);
    this.reopen();
  }

  /** A step that was changed is no longer valid until it has been sent. */
  private reopen(): void {
    // A change is put down to the step that is open, whatever field it came from.
    this.valid.update((valid) => new Set([...valid].filter((name) => name !== this.open())));
  }

  protected async onNext(step: StepName): Promise<void> {
    // The input is completed and checked before the answers are read below, so late input is
    // included. If a field fails, nothing is sent.
    if (this.isLoading() || !(await this.isFilled())) return;
    const answers = this.answers();
    const { cartId, violet } = this;
    switch (step) {
      case 'personal': {
        const { first_name = '', last_name = '', email = '' } = answers;
        const customer = { first_name, last_name, email };
        return this.apply(step, () => violet.call('applyCustomerToCart', { cartId, customer }));
      }
      case 'shippingAddress': {
        // What can be sent there, and for how much, depends on the address.
        this.methods.set([]);
        this.method.set(undefined);
        // This also clears an old error of the shipping step, and the order stays blocked until a
        // method has been accepted for the new address.
        this.mark('shipping', false);
        const address = toCheckoutAddress(answers, false);
        // If the billing address was already accepted as the same one, it has to follow the new
        // address, or the cart would keep the old one. If it is not yet accepted, its own step
        // will send it.
        const isBilled = this.isSame() && this.valid().has('billingAddress');
        return this.apply(step, async () => {
          await violet.call('applyShippingAddressToCart', { cartId, address });
          if (isBilled) await violet.call('applyBillingAddressToCart', { cartId, address });
        });
      }
      case 'billingAddress': {
        // The shipping answers are copied to the billing names, so that one conversion below
        // serves both cases.
        const billed = this.isSame() ? getAddressFields(answers, true, true) : answers;
        return this.apply(step, () =>
          violet.call('applyBillingAddressToCart', { cartId, address: toCheckoutAddress(billed, true) }),
        );
      }
      case 'payment': {
        const card = this.card();
        // Without a card nothing is sent and the step stays open.
        return card ? this.apply(step, () => violet.call('applyPaymentMethod', { cartId, cardId: card.id })) : undefined;
      }
      case 'shipping': {
        const method = this.method();
        if (!method) return undefined;
        const { bag_id: bagId, shipping_method_id: shippingMethodId } = method;
        return this.apply(step, () => violet.call('applyShippingMethod', { cartId, bagId, shippingMethodId }));
      }
    }
  }

  protected chooseMethod(method: ShippingMethod): void {
    this.method.set(method);
    // The choice is sent at once. The method has to be set before this call, because `onNext`
    // reads it from the signal.
    void this.onNext('shipping');
  }

  /** If a step is refused, its row shows the reason, and the next step opens all the same. */
  private async apply(step: StepName, send: () => Promise<unknown>): Promise<void> {
    this.isLoading.set(true);
    let refusal: string | undefined;
    try {
      await send();
    } catch (error) {
      refusal = refusalOf(error);
      // An error without a refusal does not count as an answer from the service. The step then
      // stays open with the offline message, so that the customer can send it again.
      if (!refusal) {
        this.isLoading.set(false);
        this.mark(step, false, 'NOTSENTOFFLINE');
        return;
      }
    }
    this.isLoading.set(false);
    this.mark(step, !refusal, refusal);
    const at = STEPS.findIndex(({ name }) => name === step);
    // Searches the steps after this one, then those from the start, and this one last. After
    // payment the order is shipping, personal, shipping address, billing address, payment. A
    // refused step therefore comes up again only when no other one is waiting.
    const next = [...STEPS.slice(at + 1), ...STEPS.slice(0, at + 1)].find(
      ({ name }) => !this.valid().has(name) && !this.isDisabled(name),
    );
    // Undefined when all steps are valid, which closes them all.
    this.open.set(next?.name);
    if (next?.name === 'shipping') await this.loadMethods();
  }

  private mark(step: StepName, isValid: boolean, error?: string): void {
    // The name is taken out first and put back only if the step is valid. Without an error
    // argument, the next line overwrites the old message with undefined.
    this.valid.update((valid) => new Set([...valid].filter((name) => name !== step).concat(isValid ? step : [])));
    this.errors.update((errors) => ({ ...errors, [step]: error }));
  }

  private async isFilled(): Promise<boolean> {
    const fields = [...this.el.nativeElement.querySelectorAll<Checked>('.form zux-form-input, .form zux-form-stripecard')];
    // All fields finish before the first one is checked, and all are checked even if one fails.
    await Promise.all(fields.map((field) => field.finishInput()));
    const results = await Promise.all(fields.map((field) => field.check()));
    return results.every(Boolean);
  }

  private async loadMethods(): Promise<void> {
    // The list is loaded once per address: sending a shipping address empties it, and otherwise it
    // is kept.
    if (this.methods().length) return;
    this.isLoading.set(true);
    try {
      this.methods.set(await this.violet.call('getShippingMethods', { cartId: this.cartId }));
    } catch (error) {
      await this.tell(error);
      // Closing the step lets the customer try again by opening it.
      this.open.set(undefined);
    } finally {
      this.isLoading.set(false);
    }
  }

  protected detailsOf(step: StepName): string[] {
    const answers = this.answers();
    if (step === 'personal') return [`${answers['first_name']} ${answers['last_name']}`, answers['email'] ?? ''];
    if (step === 'payment') return [`${this.card()?.card.brand} ***********${this.card()?.card.last4}`];
    if (step === 'shipping') return [this.method()?.label ?? ''];
    // When both addresses are the same, the billing step shows the answers under the plain names.
    const isOther = step === 'billingAddress' && !this.isSame();
    const { address, city, state, postal_code: code, country } = toCheckoutAddress(answers, isOther);
    // UNKNOWN is meant for the service and is not shown. With the postcode 69002, the city Lyon,
    // the country FR and no state, the English line is '69002 Lyon, France'.
    const place = [state === 'UNKNOWN' ? '' : state, countryName(country, this.language)].filter(Boolean);
    return [address, [`${code} ${city}`, ...place].join(', ')];
  }

  // The order

  protected async onPlaceOrder(): Promise<void> {
    if (!this.isComplete() || this.isLoading()) return;
    this.isLoading.set(true);
    const { cartId } = this;
    try {
      // The customer confirms the total that the service has calculated, not the one that this
      // page has added up. Only after his consent is the cart submitted.
      const { total } = await this.violet.call('priceCart', { cartId });
      const message = this.money(total);
      const isSure = await this.dialog.confirm({ header: 'CONFIRM', message, acceptText: 'ZUVEXAOK', cancelText: 'CANCEL' });
      if (isSure) await this.finish(await this.violet.call('submitCart', { cartId }));
    } catch (error) {
      await this.tell(error);
      // The basket was changed in the meantime. The customer is told first, and then sees the new
      // contents.
      if (refusalOf(error) === REFUSALS.changed) await this.showChangedBasket();
    } finally {
      this.isLoading.set(false);
    }
  }

  /** Loads the changed basket. What the customer has filled in stays. */
  private async showChangedBasket(): Promise<void> {
    await this.sync().refresh();
    try {
      // The `await` is needed for the catch below to see a failed filling. On success the page
      // stays open. After a failure, or with an empty basket, it closes.
      if (this.sync().count()) return await this.fillCart();
    } catch (error) {
      await this.tell(error);
    }
    await this.modalElement?.dismiss(false);
  }

  private async finish(transaction: Transaction): Promise<void> {
    // Not awaited, so a slow refresh does not hold up the confirmation, which uses the lines of
    // this page.
    void this.sync().refresh();
    await this.utils.showCheckoutComplete(this.lines(), transaction);
    await this.modalElement?.dismiss(true);
  }

  private async tell(error: unknown): Promise<void> {
    const text = textOf(serverErrorOf(error), this.translate);
    // The text from the server comes first, then the reason of the refusal. Without either, the
    // message is that nothing was sent.
    await this.dialog.alert('ERROR', text ?? refusalOf(error) ?? 'NOTSENTOFFLINE');
  }
}
