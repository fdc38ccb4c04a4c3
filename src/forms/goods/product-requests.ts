/** Asks the application for products that a field does not know. */
import { isAppOffline, sendHostRequest } from '@helpers/host-bridge';
import type { Product } from './basket';

export async function findProducts(ids: readonly string[]): Promise<Product[]> {
  if (!ids.length || isAppOffline()) return [];
  const answer = await sendHostRequest<{ data?: Product[] }>({ type: 'products-search', params: ids }).catch(() => undefined);
  return answer?.data ?? [];
}

/** Finds a product by the content of its barcode. */
export async function findProduct(reference: string, catalog?: string): Promise<Product | undefined> {
  if (isAppOffline()) return undefined;
  const request = { type: 'product-search', params: { reference, catalog } };
  return (await sendHostRequest<Product | null>(request).catch(() => null)) ?? undefined;
}
