/** How many units of each product were sold, and what they count for a challenge. */
import { roundTo } from '@helpers/format';
import type { Product } from './basket';

export interface SalesEntry {
  productRef?: string;
  product?: Partial<Product> | null;
  /** The number of units sold. */
  count?: number;
  /** The product's weight in the challenge. */
  weight?: number;
  price?: number;
  /** What the units are worth, in the unit of the challenge. */
  value?: number;
}

/** Longer lists of products have a selector, with which the user chooses the ones to show. */
export const MOST_LISTED = 10;

export const priceOf = ({ price, product }: SalesEntry): number => price ?? product?.price ?? 0;

export function withCount(entry: SalesEntry, count: number, isUnitCurrency: boolean): SalesEntry {
  const sold = Math.max(0, count);
  return { ...entry, count: sold, value: isUnitCurrency ? roundTo(sold * priceOf(entry), 2) : sold };
}

export const totalOf = (entries: readonly SalesEntry[]): number =>
  entries.reduce((sum, { value = 0, weight = 1 }) => sum + value * weight, 0);

export const countOf = (entries: readonly SalesEntry[]): number => entries.reduce((sum, { count = 0 }) => sum + count, 0);

export function listedEntries(entries: readonly SalesEntry[], selected: readonly string[]): SalesEntry[] {
  const isLong = entries.length > MOST_LISTED;
  return entries.filter(({ product, productRef }) => product && (!isLong || selected.includes(productRef ?? '')));
}

export const soldEntries = (entries: readonly SalesEntry[]): SalesEntry[] =>
  entries.filter(({ product, count }) => product && count);
