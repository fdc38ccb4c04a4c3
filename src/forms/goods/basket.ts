/** What is in a basket: quantities by product, and beside them the number of items and their price. */
import { isEmptyValue } from '@design-system/foundation/helpers/objects';

export interface Product {
  _id: string;
  /** What its barcode says. */
  reference?: string;
  title?: string;
  price?: number;
  /** It is sold by so many, and at least so many. */
  step?: number;
  outofstock?: boolean;
  image?: { _downloadURL?: string; _filename?: string } | null;
  color?: string;
  shortdescription?: string;
  description?: string;
  tags?: string[];
}

export type Basket = Record<string, number>;
export type KnownProducts = ReadonlyMap<string, Product>;

const SUMS = ['total', 'price'];

const asBasket = (value: unknown): Basket => (isEmptyValue(value) || typeof value !== 'object' ? {} : { ...(value as Basket) });

export const productIdsOf = (value: unknown): string[] => Object.keys(asBasket(value)).filter((key) => !SUMS.includes(key));

/** Less than one step is shown and paid as a whole one. */
export const soldQuantity = (quantity: number, { step = 1 }: Pick<Product, 'step'> = {}): number =>
  quantity > 0 ? Math.max(quantity, step) : 0;

export function sumsOf(value: unknown, products: KnownProducts): { total: number; price: number } {
  const basket = asBasket(value);
  const sums = { total: 0, price: 0 };
  for (const id of productIdsOf(basket)) {
    const quantity = Number(basket[id]) || 0;
    if (quantity <= 0) continue;
    sums.total += quantity;
    sums.price += (products.get(id)?.price ?? 0) * soldQuantity(quantity, products.get(id));
  }
  return sums;
}

/** Without a network some products may not be known here: their part of the price stays. */
function withSums(basket: Basket, before: unknown, products: KnownProducts): Basket {
  const isKnown = isWhole(before, products);
  const rest = isKnown ? 0 : Math.max(0, (asBasket(before)['price'] ?? 0) - sumsOf(before, products).price);
  const { total, price } = sumsOf(basket, products);
  return { ...basket, total, price: price + rest };
}

/** Whether each product of the basket is known. */
export const isWhole = (value: unknown, products: KnownProducts): boolean => productIdsOf(value).every((id) => products.has(id));

export function withQuantity(value: unknown, { _id }: Product, quantity: number, products: KnownProducts): Basket {
  return withSums({ ...asBasket(value), [_id]: Math.max(quantity, 0) }, value, products);
}

/** One step more of it. */
export function withProduct(value: unknown, product: Product, products: KnownProducts): Basket {
  return withQuantity(value, product, (asBasket(value)[product._id] ?? 0) + (product.step || 1), products);
}

export function withoutProduct(value: unknown, id: string, products: KnownProducts): Basket {
  const { [id]: _, ...basket } = asBasket(value);
  return withSums(basket, value, products);
}
