/** The goods of the commerce service, as its customers search for them: its own, else what the company has a price for. */
import type { BodyOf } from '@contract/routes';
import type { CommerceProduct, Sku, commerceRoutes } from '@contract/commerce';
import type { EntityBase } from '@contract/wire';
import { plainText } from '@helpers/plain-text';
import { words } from '@helpers/words';
import type { Caller, Database } from '../../backend';
import { notFound } from '../../http/errors';
import { checkShape } from '../../http/shapes';
import { offeredIn } from '../../rights/public-links';
import { readTest } from '../../rights/rights';
import { atOnce, eachOf, inTurns, type Work } from '../../work/turns';

/**
 * Builds for each tenant a list of goods with their search texts and a map of their variants, and
 * keeps both until one of the watched collections changes. The building is done by goods, from the
 * source that all chooses; find, tags, product and sku read the result. The work is written as
 * generators, and their yields are the places where other requests get a turn. As sku runs that
 * work in one go, its callers await ready first and then usually find the goods already built.
 */
export const COMMERCE_PRODUCTS = 'commerceproducts';
const PRODUCTS = 'products';
const MOST_AT_ONCE = 200;

/** The goods of a company in their order, the words by which each is found, and all variants by their ids. */
interface Goods {
  products: { product: CommerceProduct; text: string }[];
  /**
   * If two products list the same variant id, the later one in the list wins.
   */
  skus: Map<string, { sku: Sku; productId: string }>;
}

export class Catalogue {
  private readonly known = new Map<string, Goods>();
  /**
   * Goes up with each change, so that goods notices one that came while it was building.
   */
  private changes = 0;

  constructor(private readonly database: Database) {
    const forget = (): void => {
      this.changes++;
      this.known.clear();
    };
    // The tenants are watched because the currency of the company's own goods comes from there. A
    // change in one tenant forgets the goods of all.
    for (const name of [COMMERCE_PRODUCTS, PRODUCTS, 'tenants']) database.onChange(name, forget);
  }

  *find(caller: Caller, asked: BodyOf<typeof commerceRoutes.getProducts>): Work<{ count: number; data: CommerceProduct[] }> {
    checkShape(asked, { search: 'name?', skip: 'number?', limit: 'number?', tags: 'texts?', ids: 'texts?' });
    const { skip = 0, limit = 20 } = asked;
    // An empty list of ids finds nothing, while an empty list of tags is the same as none. One
    // matching tag is enough.
    const [ids, tags] = [asked.ids && new Set(asked.ids), asked.tags?.length ? new Set(asked.tags) : undefined];
    // The search goes through the same plainText as the texts in goods, so that both are compared
    // in one form. Each word has to occur, in any order and even inside a longer word; without
    // words, nothing is left out.
    const wanted = plainText(asked.search ?? '')
      .split(/\s+/)
      .filter(Boolean);
    const found: CommerceProduct[] = [];
    const isFor = this.offeredTo(caller);
    for (const { product, text } of (yield* this.goods(caller.tenantId)).products) {
      const isMeant = (!ids || ids.has(product._id)) && (!tags || product.tags.some((tag) => tags.has(tag))) && isFor(product);
      if (isMeant && wanted.every((word) => text.includes(word))) found.push(product);
      yield;
    }
    const from = Math.max(0, skip);
    // The count is that of all matches, not of the page. The limit is held between 1 and 200: skip
    // 40 with limit 500 gives the matches from index 40 to 239.
    return { count: found.length, data: found.slice(from, from + Math.min(Math.max(1, limit), MOST_AT_ONCE)) };
  }

  *tags(caller: Caller): Work<{ _id: string; tag: string; count: number }[]> {
    const counts = new Map<string, number>();
    const isFor = this.offeredTo(caller);
    for (const { product } of (yield* this.goods(caller.tenantId)).products) {
      // Goods that are not offered to the caller add nothing, so a tag that only they carry is
      // missing from the answer.
      for (const tag of isFor(product) ? product.tags : []) counts.set(tag, (counts.get(tag) ?? 0) + 1);
      yield;
    }
    return [...counts].map(([tag, count]) => ({ _id: tag, tag, count }));
  }

  /**
   * Which goods somebody finds. The company's own are for some groups: customers find those of the store that they visit, and people who
   * serve them what they read themselves. What one of them has found, both can buy.
   */
  private offeredTo(caller: Caller): (product: CommerceProduct) => boolean {
    const { database } = this;
    const visit = caller.link && database.collection(caller.link.collectionName).get(caller.link.id);
    const isOffered = caller.link
      ? offeredIn(database, database.collection('locations').get(String(visit?.['locationRef'])))
      : readTest(database, caller, PRODUCTS);
    return ({ _id }) => {
      // The goods made by onSale keep the _id of the company's product, so its record is found
      // again here and tested. Goods without such a record are offered to everybody.
      const own = database.collection(PRODUCTS).get(_id);
      return !own || isOffered(own);
    };
  }

  *product(tenantId: string, id: unknown): Work<CommerceProduct> {
    const found = (yield* this.goods(tenantId)).products.find(({ product }) => product._id === id);
    if (!found) throw notFound('There is no such product');
    return found.product;
  }

  /** Before `sku` is asked for: thousands of goods take a moment, in which others are answered. */
  async ready(tenantId: string): Promise<void> {
    await inTurns(this.goods(tenantId));
  }

  /**
   * Answers without waiting. If no goods are kept, it builds them all in one go and holds up every
   * other request meanwhile. The caller may hand in its own refusal for a variant that is not
   * there.
   */
  sku(tenantId: string, id: unknown, refusal = notFound('There is no such product')): { sku: Sku; productId: string } {
    const found = atOnce(this.goods(tenantId)).skus.get(String(id));
    if (!found) throw refusal;
    return found;
  }

  private *goods(tenantId: string): Work<Goods> {
    const known = this.known.get(tenantId);
    if (known) return known;
    const { changes } = this;
    const goods: Goods = { products: [], skus: new Map() };
    for (const product of yield* this.all(tenantId)) {
      goods.products.push({ product, text: plainText(`${product.title} ${product.tags.join(' ')}`) });
      for (const sku of product.skus) goods.skus.set(sku.id, { sku, productId: product._id });
      yield;
    }
    // If something changed during one of the yields, these goods may mix old and new. This caller
    // still gets them, but they are not kept, so the next one builds afresh.
    if (changes === this.changes) this.known.set(tenantId, goods);
    return goods;
  }

  private *all(tenantId: string): Work<CommerceProduct[]> {
    const goods = this.database.collection(COMMERCE_PRODUCTS).all(tenantId) as CommerceProduct[];
    // A single product here is enough to leave the company's own list aside. The ids are compared
    // as numbers, so 9 comes before 10.
    if (goods.length) return goods.sort((one, other) => Number(one.skus[0]?.id) - Number(other.skus[0]?.id));
    const currency = String(this.database.collection('tenants').get(tenantId)?.['currency'] ?? 'EUR');
    const products = this.database.collection(PRODUCTS).all(tenantId) as Product[];
    // A product without a title, without a price, with a price of 0 or out of stock is left out.
    // Each one gives a list of one or none, which flat joins.
    const onOffer = yield* eachOf(products, (product) =>
      product.title && product.price && !product.outofstock
        ? [onSale({ ...product, title: product.title, price: product.price }, currency)]
        : [],
    );
    return onOffer.flat().sort((one, other) => one.title.localeCompare(other.title));
  }
}

type Product = EntityBase & {
  title?: string;
  price?: number;
  tags?: string[];
  description?: string;
  outofstock?: boolean;
  reference?: string;
  image?: { _downloadURL: string };
};

/** The service describes its own goods in plain text. */
const LONGEST_DESCRIPTION = 2000;
/** A product of the company as the service sells its goods: in one variant. */
function onSale(
  {
    _id,
    _tenantRef,
    title,
    price,
    tags = [],
    description = '',
    image,
    reference = '',
  }: Product & { title: string; price: number },
  currency: string,
) {
  const albums = image ? [{ media: [{ url: image._downloadURL }] }] : [];
  // The only variant shares the id of its product. The rounding is needed: 100 * 19.99 gives
  // 1998.9999999999998, which becomes 1999.
  const sku: Sku = { id: _id, reference, name: title, sale_price: Math.round(100 * price), currency, albums, variant_values: [] };
  // The description is cut before words gets it, so a very long text costs no more work than its
  // first 2000 characters.
  return {
    _id,
    _tenantRef,
    title,
    description: words(description.slice(0, LONGEST_DESCRIPTION)).replace(/\s+/g, ' ').trim(),
    image,
    price,
    tags,
    variants: [],
    skus: [sku],
  } satisfies CommerceProduct;
}
