/** The way from a basket to its order. Only the customer himself orders, and pays once. */
import {
  type CheckoutAddress,
  type CheckoutCustomer,
  REFUSALS,
  REFUSED_TEST_CARD,
  type ShippingMethod,
  TEST_CARD,
  type Transaction,
  mostOf,
} from '@contract/commerce';
import type { Visit } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller } from '../../backend';
import { newId } from '../../database/ids';
import { forbidden, invalid } from '../../http/errors';
import { isMailAddress } from '../../outbox/mail-address';
import { checkShape } from '../../http/shapes';
import { type Allowance, currentUsage, usageOf } from '../../work/usage';
import { Limits } from '../waitlist/limits';
import { BASKETS, type Baskets, isQuantity } from './baskets';
import type { Catalogue } from './catalogue';
import { type Shipping, mailOrder, namedFor } from './order-mails';

/**
 * Takes a customer in steps from an empty cart to a placed order. The setters work on the cart
 * that open gives them, replace one part and save the whole cart; their order is mostly free, but
 * a shipping method needs an address first. Then submit compares the cart with the basket of the
 * visit, prices it from the catalogue and stores the transaction on the cart together with the
 * reduced basket. From then on open refuses the cart, while own still finds it, so a repeated
 * submit gets the same transaction.
 */
const CARTS = 'commercecarts';
/**
 * Counts different variants, not pieces: a line with a quantity of 5 is still one line.
 */
const MOST_LINES = 100;
const HOUR = 3_600_000;
/** Each order is mailed to the store, and to an address that may be anybody’s. So many are made in a visit, and in a network. */
const OF_VISIT: Allowance = { name: 'orders of a visit', most: 10, every: HOUR };
/**
 * Six visits in one network with ten orders each use this up within the hour.
 */
const IN_NETWORK: Allowance = { name: 'orders in a network', most: 60, every: HOUR };
/** The most mails that an address gets in a day, by whoever enters it. */
const MOST_TOLD = 10;
/** A postal code to which nothing can be brought. */
const NOWHERE = '00000';
/**
 * Prices are in hundredths, like the sale_price that onSale makes, because transactionOf adds them
 * up.
 */
const METHODS: Shipping[] = [
  { bag_id: 'parcel', shipping_method_id: 'standard', price: 490 },
  { bag_id: 'parcel', shipping_method_id: 'express', price: 990 },
  { bag_id: 'parcel', shipping_method_id: 'store', price: 0 },
];

/**
 * A missing field is a step not yet taken, which submit looks for. The lines map variant ids to
 * quantities, shipping is the chosen entry of METHODS with its price, and a transaction means that
 * the cart has been ordered.
 */
interface Cart extends EntityBase {
  visitRef: string;
  lines: Record<string, number>;
  customer?: CheckoutCustomer;
  shippingAddress?: CheckoutAddress;
  billingAddress?: CheckoutAddress;
  cardId?: string;
  shipping?: Shipping;
  transaction?: Transaction;
}

export class Carts {
  private readonly limits = new Limits();

  constructor(
    private readonly backend: Backend,
    private readonly catalogue: Catalogue,
    private readonly baskets: Baskets,
  ) {}

  async create(caller: Caller, visit: Visit): Promise<{ id: string }> {
    const cart: Cart = { _id: newId(), _tenantRef: caller.tenantId, visitRef: visit._id, lines: {} };
    await this.save(cart);
    return { id: cart._id };
  }

  /**
   * Sets the quantity of a variant and does not add to it: 2 and then 3 leaves 3. Unlike in the
   * basket, too many are refused and not cut down.
   */
  async add(caller: Caller, cartId: string, skuId: string, quantity: number): Promise<object> {
    await this.catalogue.ready(caller.tenantId);
    const cart = this.open(caller, cartId);
    // Zero takes the line out and asks nothing of the catalogue, so a product that is no longer
    // sold can still be removed.
    const most = quantity === 0 ? 0 : mostOf(this.catalogue.sku(caller.tenantId, skuId).sku);
    if (!isQuantity(quantity, 0) || quantity > most) throw invalid('This is no quantity');
    const { [skuId]: _, ...others } = cart.lines;
    const lines = quantity ? { ...others, [skuId]: quantity } : others;
    if (Object.keys(lines).length > MOST_LINES) throw invalid('BASKETFULL');
    return this.save({ ...cart, lines });
  }

  async setCustomer(caller: Caller, cartId: string, customer: CheckoutCustomer): Promise<object> {
    checkShape(customer, { first_name: 'name', last_name: 'name', email: 'name' });
    // Copying these three by name keeps whatever else the request holds out of the cart.
    const { first_name, last_name, email } = customer;
    if (!first_name.trim() || !last_name.trim() || !isMailAddress(email)) throw invalid('EMAILINVALID');
    return this.save({ ...this.open(caller, cartId), customer: { first_name, last_name, email } });
  }

  /** Sets the address and forgets the way of shipping: what went to the former address may not go to the new one. */
  async setShippingAddress(caller: Caller, cartId: string, address: CheckoutAddress): Promise<object> {
    const cart = this.open(caller, cartId);
    const { shipping: _, shippingAddress: __, ...rest } = cart;
    // The former address is forgotten even if the new one is refused.
    await this.save(rest as Cart);
    // The cart is read once more, as it may have been changed or ordered during the save. If
    // checkedAddress throws here, the former address is already gone and submit finds the cart
    // incomplete.
    return this.save({ ...this.open(caller, cartId), shippingAddress: checkedAddress(address) });
  }

  async setBillingAddress(caller: Caller, cartId: string, address: CheckoutAddress): Promise<object> {
    return this.save({ ...this.open(caller, cartId), billingAddress: checkedAddress(address) });
  }

  async setCard(caller: Caller, cartId: string, cardId: string): Promise<object> {
    const { cardId: _, ...rest } = this.open(caller, cartId);
    if (cardId !== TEST_CARD) {
      // A refused card also takes away the one set before, so an order cannot go through on the
      // former card after a refusal.
      await this.save(rest as Cart);
      throw invalid(cardId === REFUSED_TEST_CARD ? REFUSALS.card : 'There is no such card');
    }
    return this.save({ ...rest, cardId } as Cart);
  }

  methods(caller: Caller, cartId: string, languages?: string): ShippingMethod[] {
    this.open(caller, cartId);
    return namedFor(this.backend, languages, METHODS);
  }

  async setMethod(caller: Caller, cartId: string, bagId: string, methodId: string): Promise<object> {
    const cart = this.open(caller, cartId);
    // Both ids have to match one entry, and the price is taken from that entry, not from the
    // request.
    const shipping = METHODS.find(({ bag_id, shipping_method_id: id }) => bag_id === bagId && id === methodId);
    if (!shipping || !cart.shippingAddress) throw invalid(REFUSALS.incomplete);
    return this.save({ ...cart, shipping });
  }

  async price(caller: Caller, cartId: string): Promise<{ total: number; currency_symbol: string }> {
    await this.catalogue.ready(caller.tenantId);
    // Through own and not open, so that a cart already ordered is not refused here. Until a method
    // is chosen, shipping counts as 0.
    const { total, currency } = this.transactionOf(caller, this.own(caller, cartId));
    const symbol = this.backend.database.collection('currencies').get(currency)?.['symbol'];
    return { total, currency_symbol: String(symbol ?? currency) };
  }

  /**
   * Places the order, once: a lost answer is asked for again, and two clicks may come at once. So the check and the saving are one step.
   */
  async submit(caller: Caller, visit: Visit, cartId: string): Promise<Transaction> {
    await this.catalogue.ready(caller.tenantId);
    const cart = this.own(caller, cartId);
    // A repeated submit ends here, before the allowances, the payment and the mails, so none of
    // them is used or sent again.
    if (cart.transaction) return cart.transaction;
    const { customer, shippingAddress, billingAddress, cardId, shipping, lines } = cart;
    const isComplete = customer && shippingAddress && billingAddress && cardId && shipping && Object.keys(lines).length;
    if (!isComplete) throw invalid(REFUSALS.incomplete);
    const basket = this.baskets.of(visit);
    // The basket may have changed since the lines were put into the cart. It may hold more than is
    // ordered; the rest stays in it.
    if (!this.baskets.holds(basket, lines)) throw invalid(REFUSALS.changed);
    const transaction = this.transactionOf(caller, cart);
    const after = this.baskets.afterOrder(basket, transaction);
    // Taken after the checks above, so an incomplete cart or a changed basket uses up none of the
    // allowed orders.
    usageOf(caller).take(OF_VISIT);
    currentUsage().take(IN_NETWORK);
    // Nothing has been awaited since the cart was read. An await in between would let a second
    // click pass the test for a transaction as well. Cart and basket go into one call, so that
    // what was ordered also leaves the basket.
    await this.backend.database.putTogether(
      { [CARTS]: [{ ...cart, transaction }], [BASKETS]: [after] },
      { userId: caller.userId, operation: 'order' },
    );
    this.baskets.tell(after);
    await this.backend.outbox.send({
      kind: 'payment',
      to: [customer.email],
      subject: `Order ${transaction.id}`,
      links: [],
      content: { ...transaction, customer, shippingAddress, billingAddress, shipping, cardId, visitRef: visit._id },
    });
    // The order stands, whatever becomes of its mails.
    const isTold = this.limits.take([[`${caller.tenantId} ${customer.email.toLowerCase()}`, MOST_TOLD, 24 * HOUR]]);
    // The count above is kept by tenant and by the address in lower case, so two spellings of one
    // address share the same ten mails in 24 hours.
    await mailOrder(this.backend, visit, { transaction, customer, shippingAddress, shipping }, isTold).catch((error: unknown) =>
      this.backend.app.log.error(error),
    );
    return transaction;
  }

  /**
   * Prices the lines by the catalogue of this moment, not by a price answered earlier. Two pieces
   * at 1250 with standard shipping at 490 make 2 × 1250 + 490 = 2990. The transaction takes the id
   * of its cart.
   */
  private transactionOf({ tenantId }: Caller, { _id, lines, shipping }: Cart): Transaction {
    // A variant that is gone is refused as a changed basket, not as a missing product. Object.keys
    // and Object.entries go in the same order, so skus[at] below belongs to its line.
    const skus = Object.keys(lines).map((skuId) => this.catalogue.sku(tenantId, skuId, invalid(REFUSALS.changed)).sku);
    const bought = Object.entries(lines).map(([skuId, quantity], at) => {
      const { name, sale_price: price, variant_values: values, reference = skuId } = skus[at]!;
      return { skuId, name, quantity, price, choice: values.map(({ value }) => value), reference };
    });
    const total = bought.reduce((sum, { price, quantity }) => sum + price * quantity, shipping?.price ?? 0);
    return { id: _id, total, currency: skus[0]?.currency ?? 'EUR', lines: bought };
  }

  /**
   * A cart belongs to the visit in the caller's link. Without a link there is nothing that
   * matches, and an unknown cart gets the same refusal as somebody else's.
   */
  private own({ link }: Caller, id: unknown): Cart {
    const cart = this.backend.database.collection(CARTS).get(String(id)) as Cart | undefined;
    if (!cart || cart.visitRef !== link?.id) throw forbidden('This is the order of somebody else');
    return cart;
  }

  private open(caller: Caller, id: unknown): Cart {
    const cart = this.own(caller, id);
    if (cart.transaction) throw invalid(REFUSALS.changed);
    return cart;
  }

  /**
   * Expects the whole cart: setCard and setShippingAddress forget a field by leaving it out.
   */
  private async save(cart: Cart): Promise<object> {
    await this.backend.database.collection(CARTS).put([cart]);
    return {};
  }
}

function checkedAddress(given: CheckoutAddress): CheckoutAddress {
  const shape = {
    address: 'name',
    address_1: 'name?',
    city: 'name',
    postal_code: 'name',
    country: 'name?',
    state: 'name?',
  } as const;
  checkShape(given, shape);
  const { address, address_1 = '', city, postal_code, country = 'UNKNOWN', state = 'UNKNOWN' } = given;
  // Spaces alone count as empty. The trimming serves the test only; the text is stored as it came.
  const isFilled = [address, city, postal_code].every((text) => text.trim());
  if (!isFilled || postal_code.trim() === NOWHERE) throw invalid(REFUSALS.address);
  return { address, address_1, city, postal_code, country, state };
}
