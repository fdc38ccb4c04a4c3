/** Asks the application for products that a field does not know. */
import { isAppOffline, sendHostRequest } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import type { Product } from './basket';

export async function findProducts(ids: readonly string[]): Promise<Product[]> {
  if (!ids.length || isAppOffline()) return [];
  const answer = await sendHostRequest<{ data?: Product[] }>({ type: 'products-search', params: ids }).catch(() => undefined);
  return answer?.data ?? [];
}

export const notFound = (what: string): string => `${what} ${translateKey('NOTFOUND')}`;

/** Finds a product by the content of its barcode. Otherwise a text says whether there is none, or whether that is not known. */
export async function findProduct(reference: string, catalog?: string): Promise<Product | string> {
  if (isAppOffline()) return `${notFound(reference)}. ${translateKey('NOTSENTOFFLINE')}`;
  try {
    return (
      (await sendHostRequest<Product | null>({ type: 'product-search', params: { reference, catalog } })) ?? notFound(reference)
    );
  } catch {
    return translateKey('UNKNOWN_ERROR');
  }
}
