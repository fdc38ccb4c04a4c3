/** Texts for a variant of a product, wherever it is sold. */
import type { Sku } from '@contract/commerce';
import { designSystemPipes } from './format';

export const skuPicture = ({ albums }: Sku): string => albums.flatMap(({ media }) => media)[0]?.url ?? '';
/** A drawn box on a soft ground, for goods without a photo. */
const NO_PHOTO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="#8a8a8f" stroke-linejoin="round">' +
    '<path d="M0 0h24v24H0z" fill="#8a8a8f" fill-opacity=".15" stroke="none"/>' +
    '<path d="M7 9.5 12 7l5 2.5v5L12 17l-5-2.5zm0 0 5 2.5 5-2.5M12 12v5"/></svg>',
)}`;
/** For elements that show whatever address they get. */
export const skuPhoto = (sku: Sku): string => skuPicture(sku) || NO_PHOTO;
export const skuReference = ({ id, reference = id }: Sku): string => reference;
/** "45 × 45 cm, Lilac" */
export const skuChoice = ({ variant_values: values }: Sku): string => values.map(({ value }) => value).join(', ');
/** "Cushion, indigo, 45 × 45 cm" */
export const skuTitle = (sku: Sku): string => [sku.name, skuChoice(sku)].filter(Boolean).join(', ');
/** Whole amounts have no decimals: "€22", but "€30.80". */
export const money = (cents: number, currency: string): string =>
  designSystemPipes.currency.transform(cents / 100, cents % 100 !== 0, currency, true);
export const skuPrice = ({ sale_price: price, currency }: Sku, quantity = 1): string => money(price * quantity, currency);
