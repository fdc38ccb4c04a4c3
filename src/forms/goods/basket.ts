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

export function withQuantity(value: unknown, { _id }: Product, quantity: number, products: KnownProducts): Basket {
  const basket = { ...asBasket(value), [_id]: Math.max(quantity, 0) };
  return { ...basket, ...sumsOf(basket, products) };
}

/** One step more of it. */
export function withProduct(value: unknown, product: Product, products: KnownProducts): Basket {
  return withQuantity(value, product, (asBasket(value)[product._id] ?? 0) + (product.step || 1), products);
}

export function withoutProduct(value: unknown, id: string, products: KnownProducts): Basket {
  const { [id]: _, ...basket } = asBasket(value);
  return { ...basket, ...sumsOf(basket, products) };
}
