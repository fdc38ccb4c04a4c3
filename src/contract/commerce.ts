/**
 * Selling during a call: the catalogue, the basket that customer and store share, and the order. The backend sets the
 * prices, in cents.
 */
import type { Access, Route } from './routes';
import type { EntityBase } from './wire';

export interface Sku {
  id: string;
  /** What people call it by, where that is not the id; empty for goods without any. */
  reference?: string;
  name: string;
  sale_price: number;
  currency: string;
  albums: { media: { url: string }[] }[];
  variant_values: { variant: string; value: string }[];
  /** How many pieces can be had; without it, as many as anybody wants. */
  qty_available?: number;
}
export interface CommerceProduct extends EntityBase {
  title: string;
  description: string;
  image?: { _downloadURL: string };
  /** The price of the cheapest variant. */
  price: number;
  tags: string[];
  variants: { id: string; name: string; values: { name: string }[] }[];
  skus: Sku[];
}

export interface BasketItem {
  productId: string;
  sku: Sku;
  quantity: number;
  /** True while the store only proposes the item; false once it is in the customer's bag. */
  shared: boolean;
  /** The customer has declined this proposal. */
  hide: boolean;
}

export type SharedBasketMessage = { id?: string; orders?: number } & (
  | { type: 'ADD_TO_BASKET' | 'ADD_TO_BAG' | 'HIDE_BASKET_ITEM' | 'REMOVE_FROM_BASKET'; item: BasketItem }
  /** `skuId` names the line that `item` replaces. */
  | { type: 'UPDATE_BASKET_ITEM'; item: BasketItem; skuId: string }
  | { type: 'QUANTITY_UPDATE'; quantityData: Record<string, number> }
);

export interface SharedBasket {
  /** Grows with every change of the basket. */
  revision: number;
  basket: BasketItem[];
  /** How many orders were made from this basket. */
  orders: number;
}

export const MOST_OF_ONE = 99;
/** The most pieces of a variant that fit into a basket: never more than there are in stock. */
export const mostOf = (sku?: Sku): number => Math.min(sku?.qty_available ?? MOST_OF_ONE, MOST_OF_ONE);
export const MOST_LINES = 60;

/** The channel of a shared basket is named by this and the id of the visit. Only the backend writes into it. */
export const SHARED_BASKET = 'WAITLIST_SHARED_BASKET_';

const isOf =
  (id: string) =>
  ({ sku }: BasketItem): boolean =>
    sku.id === id;

/** Adds an item, so that each variant has one line. Two items in the bag add up; an item in the bag wins over a proposal. */
export function addItemToBasket(basket: readonly BasketItem[], item: BasketItem): BasketItem[] {
  const line = basket.find(isOf(item.sku.id));
  if (!line) return [...basket, item];
  if (item.shared && !line.shared) return [...basket];
  const quantity = item.shared || line.shared ? item.quantity : Math.min(line.quantity + item.quantity, mostOf(item.sku));
  return basket.map((other) => (other === line ? { ...item, quantity, hide: false } : other));
}

/** Applies a change to the basket. The client uses it to show the change at once, the backend to decide what the basket becomes. */
export function changeBasket(basket: readonly BasketItem[], message: SharedBasketMessage): BasketItem[] {
  const change = (id: string, news: Partial<BasketItem>): BasketItem[] =>
    basket.map((line) => (isOf(id)(line) ? { ...line, ...news } : line));
  switch (message.type) {
    case 'ADD_TO_BASKET':
      return addItemToBasket(basket, message.item);
    case 'ADD_TO_BAG':
      return change(message.item.sku.id, { shared: false, hide: false });
    case 'HIDE_BASKET_ITEM':
      // If the customer has put the proposal into the bag meanwhile, it stays visible.
      return basket.map((line) => (isOf(message.item.sku.id)(line) && line.shared ? { ...line, hide: true } : line));
    case 'REMOVE_FROM_BASKET':
      return basket.filter((line) => !isOf(message.item.sku.id)(line));
    case 'QUANTITY_UPDATE':
      return basket.flatMap((line) => {
        const quantity = message.quantityData[line.sku.id];
        if (quantity === undefined) return line;
        return quantity > 0 ? { ...line, quantity: Math.min(quantity, mostOf(line.sku)) } : [];
      });
    case 'UPDATE_BASKET_ITEM': {
      const { item, skuId } = message;
      const isEdited = basket.some(isOf(skuId));
      const isElsewhere = skuId !== item.sku.id && basket.some(isOf(item.sku.id));
      if (!isEdited || isElsewhere)
        return addItemToBasket(
          basket.filter((line) => !isOf(skuId)(line)),
          item,
        );
      return basket.map((line) => (isOf(skuId)(line) ? item : line));
    }
  }
}

export const bagOf = (basket: readonly BasketItem[]): BasketItem[] => basket.filter(({ shared }) => !shared);
export const proposalsOf = (basket: readonly BasketItem[]): BasketItem[] => basket.filter(({ shared, hide }) => shared && !hide);

export interface CheckoutAddress {
  address: string;
  address_1: string;
  city: string;
  postal_code: string;
  country: string;
  state: string;
}
export interface CheckoutCustomer {
  first_name: string;
  last_name: string;
  email: string;
}
/** A payment card as the checkout's card field hands it on: only the field itself knows the full number. */
export interface PaymentCard {
  id: string;
  card: { brand: string; last4: string };
}
export const TEST_CARD = 'card_test_accepted';
export const REFUSED_TEST_CARD = 'card_test_refused';

export interface ShippingMethod {
  bag_id: string;
  shipping_method_id: string;
  label: string;
  price: number;
}
export interface Transaction {
  id: string;
  total: number;
  currency: string;
  /** With the size, colour or whatever else was chosen, and what people call the goods by. Older orders lack these. */
  lines: { skuId: string; name: string; quantity: number; price: number; choice?: string[]; reference?: string }[];
}

/** Why a step of the checkout is refused, as keys of texts. */
export const REFUSALS = {
  card: 'CARDREFUSED',
  address: 'ADDRESSREFUSED',
  incomplete: 'CHECKOUTINCOMPLETE',
  changed: 'BASKETHASCHANGED',
} as const;

const route = <Body, Answer>(name: string, access: Access = 'external'): Route<Body, Answer> => ({
  method: 'POST',
  path: `external/api/violet/${name}`,
  access,
});
interface OfCart {
  cartId: string;
}

export const commerceRoutes = {
  getProducts: route<
    { search?: string | null; skip?: number; limit?: number; tags?: string[] | null; ids?: string[] | null },
    { count: number; data: CommerceProduct[] }
  >('getProducts'),
  /** Answers each tag with the number of products that have it. */
  getProductTags: route<object, { _id: string; tag: string; count: number }[]>('getProductTags'),
  getProductById: route<{ productId: string }, CommerceProduct>('getProductById'),
  getBasket: route<{ visitRef: string }, SharedBasket>('getBasket'),
  /** A message that is sent again with the same `id` changes the basket only once. */
  changeBasket: route<{ visitRef: string; message: SharedBasketMessage }, SharedBasket>('changeBasket'),
  createCart: route<object, { id: string }>('createCart'),
  /** Sets how many pieces of a variant are in the cart; a quantity of 0 removes it. */
  addProductToCart: route<OfCart & { skuId: string; quantity: number }, object>('addProductToCart'),
  applyCustomerToCart: route<OfCart & { customer: CheckoutCustomer }, object>('applyCustomerToCart'),
  applyShippingAddressToCart: route<OfCart & { address: CheckoutAddress }, object>('applyShippingAddressToCart'),
  applyBillingAddressToCart: route<OfCart & { address: CheckoutAddress }, object>('applyBillingAddressToCart'),
  applyPaymentMethod: route<OfCart & { cardId: string }, object>('applyPaymentMethod'),
  getShippingMethods: route<OfCart, ShippingMethod[]>('getShippingMethods'),
  applyShippingMethod: route<OfCart & { bagId: string; shippingMethodId: string }, object>('applyShippingMethod'),
  priceCart: route<OfCart, { total: number; currency_symbol: string }>('priceCart'),
  /** Orders the cart. When the call is sent again, it answers the first order. */
  submitCart: route<OfCart, Transaction>('submitCart'),
} as const;
