/** Prices that were seen in a store, beside those of the catalogue. */

/** How a price was recorded: how long the scan and the price took, in milliseconds, and how often it was read again. */
export interface PriceReading {
  price: number;
  /** Somebody has put right what was recognised. */
  edited: boolean;
  barcodeTime: number;
  priceTime: number;
  retry: number;
  /** What the catalogue said then. */
  catalogPrice?: number;
}

/** In percent of the catalogue's, whole. Without one of the two there is no difference. */
export const getDelta = (catalogPrice: number | undefined, price: number | undefined): number =>
  catalogPrice && price && catalogPrice > 0 && price > 0 ? Math.round(((price - catalogPrice) / catalogPrice) * 100) : 0;

/** A price as it is printed, such as "1 299,90 €" or "12.90". */
export function readPrice(text: string): number | undefined {
  const digits = text.replace(/[^\d.,]/g, '').replace(/[.,](?=.*[.,])/g, '');
  const price = Number(digits.replace(',', '.'));
  return digits && Number.isFinite(price) ? price : undefined;
}
