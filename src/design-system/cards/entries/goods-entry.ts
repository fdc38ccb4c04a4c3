/** Rows of products, and of their batches on the shelf. */
import { designSystemPipes } from '@helpers/format';
import { compactList } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import type { CardEntry } from '../card-entry';
import { type BatchRecord, getProductBatchStatusTag } from '../tags/batch-tags';
import { type MaybeText, fallbackText, linesOf, pictureOf, textOf } from './record-parts';

interface Product {
  reference?: MaybeText;
  price?: number | null;
  image?: unknown;
  outofstock?: boolean | null;
}

/**
 * The price goes through the currency pipe without further arguments, unlike in commerceEntry,
 * which names a currency. The stock tag needs a truthy outofstock; otherwise the list of tags is
 * empty.
 */
export const productEntry = (product: Product): CardEntry => ({
  heading: fallbackText(product),
  subheadings: linesOf(product.reference, designSystemPipes.currency.transform(product.price)),
  imgSrc: pictureOf(product.image),
  icon: 'product',
  avatarFrame: 'square',
  tagElements: product.outofstock ? [{ innerHTML: translateKey('OUTOFSTOCK'), color: 'danger-to-danger-20' }] : [],
});

interface ProductOnSale {
  image?: unknown;
  /**
   * A fraction changes the second argument for the currency pipe: 12.5 % 1 is 0.5, which gives
   * true; 12 gives false, and so does a missing price, counted as 0.
   */
  price?: number | null;
  description?: MaybeText;
  /**
   * Only the first entry's currency is read, and 'EUR' stands in when there is none.
   */
  skus?: { currency: string }[];
}

/** A product that is sold in calls, with its price in its own currency. */
export const commerceEntry = (product: ProductOnSale): CardEntry => ({
  heading: fallbackText(product),
  subheadings: linesOf(
    designSystemPipes.currency.transform(
      product.price,
      (product.price ?? 0) % 1 !== 0,
      product.skus?.[0]?.currency ?? 'EUR',
      true,
    ),
    product.description,
  ),
  imgSrc: pictureOf(product.image),
  icon: 'product',
  avatarFrame: 'square',
});

export function batchEntry(
  batch: BatchRecord & {
    product?: Product | null;
    productTitle?: MaybeText;
    productReference?: MaybeText;
    aisleTitle?: MaybeText;
  },
) {
  const { product } = batch;
  // The heading prefers the product's own name, then the title kept on the batch, then what the
  // batch itself offers. An empty reference on the product still hides productReference, since ??
  // passes over only null and undefined.
  return {
    heading: (product && fallbackText(product)) || textOf(batch.productTitle) || fallbackText(batch),
    subheadings: linesOf(product?.reference ?? batch.productReference, batch.aisleTitle),
    imgSrc: pictureOf(product?.image),
    icon: 'product',
    avatarFrame: 'square',
    tagElements: compactList([getProductBatchStatusTag(batch)]),
  } satisfies CardEntry;
}
