/**
 * Which variants of a product can be chosen: all values of the first property, then only those that exist together with the choices before.
 */
import type { CommerceProduct, Sku } from '@contract/commerce';

export type Choice = Record<string, string>;
type Product = Pick<CommerceProduct, 'skus' | 'variants'>;

/** The variants that match all choices. */
export const getCompatibleSkus = ({ skus }: Pick<Product, 'skus'>, choice: Choice): Sku[] =>
  skus.filter(({ variant_values: values }) =>
    values.every(({ variant, value }) => !choice[variant] || choice[variant] === value),
  );

export const choiceOf = (sku?: Sku): Choice =>
  Object.fromEntries((sku?.variant_values ?? []).map(({ variant, value }) => [variant, value]));

function choiceBefore({ variants }: Product, choice: Choice, variant: string): Choice {
  const at = variants.findIndex(({ name }) => name === variant);
  return Object.fromEntries(variants.slice(0, at).map(({ name }) => [name, choice[name] ?? '']));
}

export function offeredValues(product: Product, choice: Choice, { name, values }: Product['variants'][number]): string[] {
  const existing = getCompatibleSkus(product, choiceBefore(product, choice, name)).map((sku) => choiceOf(sku)[name]);
  return values.map((value) => value.name).filter((value) => existing.includes(value));
}

/** Changes one choice. Later choices stay if they exist together with the new value. */
export function withValue(product: Product, choice: Choice, variant: string, value: string): Choice {
  const [sku] = [choice, choiceBefore(product, choice, variant)].flatMap((kept) =>
    getCompatibleSkus(product, { ...kept, [variant]: value }),
  );
  return choiceOf(sku);
}
