/** The goods of the commerce service, as its customers search for them: its own, else what the company has a price for. */
import type { BodyOf } from '@contract/routes';
import type { CommerceProduct, Sku, commerceRoutes } from '@contract/commerce';
import type { EntityBase } from '@contract/wire';
import { unescapeMarkup } from '@design-system/foundation/helpers/escape-markup';
import type { Database } from '../../backend';
import { notFound } from '../../http/errors';
import { checkShape } from '../../http/shapes';

export const COMMERCE_PRODUCTS = 'commerceproducts';
const PRODUCTS = 'products';
const MOST_AT_ONCE = 200;

export class Catalogue {
  private readonly skus = new Map<string, Map<string, { sku: Sku; productId: string }>>();

  constructor(private readonly database: Database) {
    for (const name of [COMMERCE_PRODUCTS, PRODUCTS]) database.onChange(name, () => this.skus.clear());
  }

  find(tenantId: string, asked: BodyOf<typeof commerceRoutes.getProducts>): { count: number; data: CommerceProduct[] } {
    checkShape(asked, { search: 'name?', skip: 'number?', limit: 'number?', tags: 'texts?', ids: 'texts?' });
    const { skip = 0, limit = 20, tags } = asked;
    const ids = asked.ids && new Set(asked.ids);
    const words = (asked.search ?? '').toLowerCase().split(/\s+/).filter(Boolean);
    const found = this.all(tenantId).filter((product) => {
      const text = `${product.title} ${product.tags.join(' ')}`.toLowerCase();
      const isTagged = !tags?.length || tags.some((tag) => product.tags.includes(tag));
      return isTagged && (!ids || ids.has(product._id)) && words.every((word) => text.includes(word));
    });
    const from = Math.max(0, skip);
    return { count: found.length, data: found.slice(from, from + Math.min(Math.max(1, limit), MOST_AT_ONCE)) };
  }

  tags(tenantId: string): { _id: string; tag: string; count: number }[] {
    const counts = new Map<string, number>();
    for (const tag of this.all(tenantId).flatMap(({ tags }) => tags)) counts.set(tag, (counts.get(tag) ?? 0) + 1);
    return [...counts].map(([tag, count]) => ({ _id: tag, tag, count }));
  }

  product(tenantId: string, id: unknown): CommerceProduct {
    const product = this.all(tenantId).find(({ _id }) => _id === id);
    if (!product) throw notFound('There is no such product');
    return product;
  }

  sku(tenantId: string, id: unknown): { sku: Sku; productId: string } {
    let known = this.skus.get(tenantId);
    if (!known?.size) {
      const all = this.all(tenantId).flatMap(({ _id, skus }) => skus.map((sku) => [sku.id, { sku, productId: _id }] as const));
      this.skus.set(tenantId, (known = new Map(all)));
    }
    const found = known.get(String(id));
    if (!found) throw notFound('There is no such product');
    return found;
  }

  private all(tenantId: string): CommerceProduct[] {
    const goods = this.database.collection(COMMERCE_PRODUCTS).all(tenantId) as CommerceProduct[];
    if (goods.length) return goods.sort((one, other) => Number(one.skus[0]?.id) - Number(other.skus[0]?.id));
    const currency = String(this.database.collection('tenants').get(tenantId)?.['currency'] ?? 'EUR');
    const products = this.database.collection(PRODUCTS).all(tenantId) as Product[];
    return products
      .flatMap((product) =>
        product.title && product.price && !product.outofstock
          ? onSale({ ...product, title: product.title, price: product.price }, currency)
          : [],
      )
      .sort((one, other) => one.title.localeCompare(other.title));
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

const LONGEST_DESCRIPTION = 2000;
const INLINE = /^(a|b|em|font|i|s|small|span|strong|sub|sup|u)$/i;

/** The plain text of a description, which companies write with formats. The service describes its own goods in plain text. */
function textOf(description: string): string {
  const text = description
    .slice(0, LONGEST_DESCRIPTION)
    .replace(/<\/?([a-z][\w-]*)(?![\w-])[^<>]*>/gi, (_, tag: string) => (INLINE.test(tag) ? '' : ' '))
    .replaceAll('&nbsp;', ' ');
  return unescapeMarkup(text).replace(/\s+/g, ' ').trim();
}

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
  const sku: Sku = { id: _id, reference, name: title, sale_price: Math.round(100 * price), currency, albums, variant_values: [] };
  return {
    _id,
    _tenantRef,
    title,
    description: textOf(description),
    image,
    price,
    tags,
    variants: [],
    skus: [sku],
  } satisfies CommerceProduct;
}
