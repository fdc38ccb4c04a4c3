/** Texts for a variant of a product, wherever it is sold. */
import type { Sku } from '@contract/commerce';
import { designSystemPipes } from './format';

export const skuPicture = ({ albums }: Sku): string => albums.flatMap(({ media }) => media)[0]?.url ?? '';
/** "45 × 45 cm, Lilac" */
export const skuChoice = ({ variant_values: values }: Sku): string => values.map(({ value }) => value).join(', ');
/** Whole amounts have no decimals: "€22", but "€30.80". */
export const money = (cents: number, currency: string): string =>
  designSystemPipes.currency.transform(cents / 100, cents % 100 !== 0, currency, true);
export const skuPrice = ({ sale_price: price, currency }: Sku, quantity = 1): string => money(price * quantity, currency);
