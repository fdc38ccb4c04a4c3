/** The one basket of a visit. People send what they did, not how their basket looks, so all of it counts, even when one had no network. */
import {
  type BasketItem,
  MOST_LINES,
  MOST_OF_ONE,
  SHARED_BASKET,
  type SharedBasket,
  type SharedBasketMessage,
  type Transaction,
  bagOf,
  changeBasket,
  mostOf,
} from '@contract/commerce';
import { VISITS, type Visit } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller } from '../../backend';
import { stableId } from '../../database/ids';
import { invalid } from '../../http/errors';
import { checkShape } from '../../http/shapes';
import type { Catalogue } from './catalogue';

/**
 * Applies one reported change at a time to the basket record of a visit and publishes the result.
 * A message passes through checked, then the tests for repeats and lateness, then changeBasket;
 * save stores the record before tell publishes it. Ordering takes another path: submit asks holds,
 * gets the reduced record from afterOrder, stores it with its cart and calls tell itself. Both
 * paths raise the revision by one. The catalogue has to be ready first, because checked looks
 * products up in it without waiting.
 */
export const BASKETS = 'violet';
const MOST_REMEMBERED = 200;
const LONGEST_ID = 60;
const TYPES: readonly string[] = [
  ...['ADD_TO_BASKET', 'ADD_TO_BAG', 'HIDE_BASKET_ITEM', 'REMOVE_FROM_BASKET', 'UPDATE_BASKET_ITEM', 'QUANTITY_UPDATE'],
];

export interface BasketRecord extends EntityBase, SharedBasket {
  visitRef: string;
  /** The ids of the last changes, so that none is made twice. */
  known: string[];
  /** For each variant, the number of the order in which it was last bought. */
  bought: Record<string, number>;
  transaction?: Transaction;
}

/**
 * Picks the fields that go to callers and listeners; known, bought, the transaction and the access
 * fields stay behind.
 */
export const basketOf = ({ revision, basket, orders }: SharedBasket): SharedBasket => ({ revision, basket, orders });

export class Baskets {
  constructor(
    private readonly backend: Backend,
    private readonly catalogue: Catalogue,
  ) {}

  /**
   * Looks the record up under an id derived from the visit, so each visit has one place for its
   * basket. If there is none yet, it makes an empty one at revision 0 with the tenant and access
   * of the visit, but does not store it.
   */
  of(visit: Visit): BasketRecord {
    const _id = stableId(visit._id, 'basket');
    const record = this.backend.database.collection(BASKETS).get(_id) as BasketRecord | undefined;
    const access = { _tenantRef: visit._tenantRef, _acl: visit._acl };
    return record ?? { _id, ...access, visitRef: visit._id, revision: 0, basket: [], orders: 0, known: [], bought: {} };
  }

  async change(caller: Caller, visit: Visit, given: SharedBasketMessage): Promise<SharedBasket> {
    await this.catalogue.ready(caller.tenantId);
    const message = this.checked(caller, given);
    // Nothing may be awaited between this read and the put that save calls. Otherwise another
    // change could read the same record, and the later put would drop the earlier change.
    const before = this.of(visit);
    // A repeat gets the basket as it is now, without a new revision. The id has already been cut
    // by checked, so it is compared in the form in which it was stored.
    if (message.id !== undefined && before.known.includes(message.id)) return basketOf(before);
    // A change that comes too late still gets a revision and has its id remembered; only the lines
    // stay as they were.
    const basket = this.isTooLate(before, message) ? before.basket : changeBasket(before.basket, message);
    if (basket.length > MOST_LINES) throw invalid('BASKETFULL');
    const known = message.id === undefined ? before.known : [...before.known, message.id].slice(-MOST_REMEMBERED);
    const saving = this.save(caller, { ...before, basket, known, revision: before.revision + 1 });
    if (visit.violetId !== before._id) {
      // The visit was read before the wait for the catalogue, so it is read again: writing the
      // older copy back could undo what was saved since.
      const now = this.backend.database.collection(VISITS).get(visit._id);
      await this.backend.database
        .collection(VISITS)
        .put([{ ...now, _id: visit._id, violetId: before._id }], { userId: caller.userId, isSilent: true });
    }
    return saving;
  }

  /** Whether somebody changed a line before he knew that it had been bought. */
  private isTooLate({ bought, basket }: BasketRecord, message: SharedBasketMessage): boolean {
    if (message.type !== 'UPDATE_BASKET_ITEM' || basket.some(({ sku }) => sku.id === message.skuId)) return false;
    // If X was bought in the second order, bought[X] is 2: a change sent with orders 1 is dropped,
    // one with orders 2 goes through. A message without orders counts as 0.
    return (bought[message.skuId] ?? 0) > (message.orders ?? 0);
  }

  /** The record without what the order contains; saved together with the order. */
  afterOrder(record: BasketRecord, transaction: Transaction): BasketRecord {
    const orders = record.orders + 1;
    const bought = new Map(transaction.lines.map(({ skuId, quantity }) => [skuId, quantity]));
    const basket = record.basket.flatMap((line) => {
      // Shared lines keep their full quantity. Of 3 in another line with 2 bought, 1 stays; with 3
      // bought, nothing is left and the line goes.
      const quantity = line.quantity - (line.shared ? 0 : (bought.get(line.sku.id) ?? 0));
      return quantity > 0 ? { ...line, quantity } : [];
    });
    const marks = Object.fromEntries([...bought.keys()].map((id) => [id, orders]));
    return { ...record, basket, orders, transaction, bought: { ...record.bought, ...marks }, revision: record.revision + 1 };
  }

  holds(record: BasketRecord, lines: Record<string, number>): boolean {
    const bag = new Map(bagOf(record.basket).map(({ sku, quantity }) => [sku.id, quantity]));
    // The bag may hold more than the lines ask for, but not less, and a variant missing from it
    // counts as 0. No lines at all give true, so submit tests for that itself.
    return Object.entries(lines).every(([id, quantity]) => (bag.get(id) ?? 0) >= quantity);
  }

  tell(record: BasketRecord): void {
    this.backend.realtime.publish(String(record._tenantRef), SHARED_BASKET + record.visitRef, basketOf(record));
  }

  private async save({ userId }: Caller, record: BasketRecord): Promise<SharedBasket> {
    // Stored first: if the put fails, nobody is told of a basket that was not saved.
    await this.backend.database.collection(BASKETS).put([record], { userId });
    this.tell(record);
    return basketOf(record);
  }

  /** The change with the catalogue's name and price, whatever the request says of the product. */
  private checked({ tenantId }: Caller, message: SharedBasketMessage): SharedBasketMessage {
    checkShape(message, { type: 'text', id: 'text?', orders: 'number?' });
    const { type, orders } = message;
    if (!TYPES.includes(type)) throw invalid('There is no such change');
    const id = message.id?.slice(0, LONGEST_ID);
    if (type === 'QUANTITY_UPDATE') {
      checkShape(message, { quantityData: 'record' });
      if (Object.values(message.quantityData).some((quantity) => !isQuantity(quantity, 0))) throw invalid('This is no quantity');
      return { id, orders, type, quantityData: message.quantityData };
    }
    checkShape(message, { item: 'record' });
    checkShape(message.item, { sku: 'record' });
    // These only name a line of the basket: its product may be sold no more.
    if (type === 'HIDE_BASKET_ITEM' || type === 'REMOVE_FROM_BASKET') return { id, orders, type, item: message.item };
    const { quantity, shared, hide } = message.item;
    // Less than one, a fraction or more than MOST_OF_ONE is refused. A valid quantity above what
    // mostOf gives for this variant is only cut down to it.
    if (!isQuantity(quantity, 1)) throw invalid('This is no quantity');
    const known = this.catalogue.sku(tenantId, message.item.sku.id);
    const item: BasketItem = {
      ...known,
      quantity: Math.min(quantity, mostOf(known.sku)),
      shared: shared === true,
      hide: hide === true,
    };
    if (type !== 'UPDATE_BASKET_ITEM') return { id, orders, type, item };
    checkShape(message, { skuId: 'name' });
    return { id, orders, type, item, skuId: message.skuId };
  }
}

/**
 * Both ends count: with least 0, both 0 and MOST_OF_ONE pass, while -1, 1.5 and the text "2" do
 * not.
 */
export const isQuantity = (value: unknown, least: number): value is number =>
  Number.isInteger(value) && (value as number) >= least && (value as number) <= MOST_OF_ONE;
