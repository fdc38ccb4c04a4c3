/** A basket: the quantities of products by their ids, with the number of items (`total`) and their `price`. */
import { isEmptyValue } from '@helpers/objects';
import { sameCodes } from '@helpers/product-codes';

export interface Product {
  _id: string;
  /** The content of the product's barcode. */
  reference?: string;
  /** Further barcodes. */
  extraReferences?: string[];
  title?: string;
  price?: number;
  /** The quantity by which the product is sold, which is also the least quantity. */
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

/** A product's own barcode counts more than a further barcode of another one. */
export function productWithCode(products: KnownProducts, code: string): Product | undefined {
  const [all, codes] = [[...products.values()], sameCodes(code)];
  return (
    all.find(({ reference = '' }) => codes.includes(reference)) ??
    all.find(({ extraReferences }) => extraReferences?.some((other) => codes.includes(other)))
  );
}

const SUMS = ['total', 'price'];

const asBasket = (value: unknown): Basket => (isEmptyValue(value) || typeof value !== 'object' ? {} : { ...(value as Basket) });

export const productIdsOf = (value: unknown): string[] => Object.keys(asBasket(value)).filter((key) => !SUMS.includes(key));

/** The quantity that is sold and paid: at least one step. */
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

/** Computes the sums anew. Without a network some products may be unknown; their share of the price stays as it was. */
function withSums(basket: Basket, before: unknown, products: KnownProducts): Basket {
  const isKnown = isWhole(before, products);
  const rest = isKnown ? 0 : Math.max(0, (asBasket(before)['price'] ?? 0) - sumsOf(before, products).price);
  const { total, price } = sumsOf(basket, products);
  return { ...basket, total, price: price + rest };
}

/** Whether all products of the basket are known. */
export const isWhole = (value: unknown, products: KnownProducts): boolean => productIdsOf(value).every((id) => products.has(id));

export function withQuantity(value: unknown, { _id }: Product, quantity: number, products: KnownProducts): Basket {
  return withSums({ ...asBasket(value), [_id]: Math.max(quantity, 0) }, value, products);
}

/** Adds one step of a product. */
export function withProduct(value: unknown, product: Product, products: KnownProducts): Basket {
  return withQuantity(value, product, (asBasket(value)[product._id] ?? 0) + (product.step || 1), products);
}

export function withoutProduct(value: unknown, id: string, products: KnownProducts): Basket {
  const { [id]: _, ...basket } = asBasket(value);
  return withSums(basket, value, products);
}
