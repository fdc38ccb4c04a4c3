/** Prices that were seen in a store, compared with those of the catalogue. */

/**
 * How a price was recorded. The two times say how many milliseconds the barcode and the price took, `retry` how often the
 * price was read again.
 */
export interface PriceReading {
  price: number;
  /** The user has corrected the recognised price. */
  edited: boolean;
  barcodeTime: number;
  priceTime: number;
  retry: number;
  /** The price in the catalogue at that time. */
  catalogPrice?: number;
}

/** The difference from the catalogue's price in whole percent; 0 when one of the prices is missing. */
export const getDelta = (catalogPrice: number | undefined, price: number | undefined): number =>
  catalogPrice && price && catalogPrice > 0 && price > 0 ? Math.round(((price - catalogPrice) / catalogPrice) * 100) : 0;

/** Reads a printed price, such as "1 299,90 €" or "12.90". */
export function readPrice(text: string): number | undefined {
  const digits = text.replace(/[^\d.,]/g, '').replace(/[.,](?=.*[.,])/g, '');
  const price = Number(digits.replace(',', '.'));
  return digits && Number.isFinite(price) ? price : undefined;
}
