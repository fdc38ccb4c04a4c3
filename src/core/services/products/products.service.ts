/*
 * Reads products by their ids, first from `products` and then, for the ids that gave nothing
 * there, from `products_archive`. The paged methods cut their page out of the id list before
 * anything is read, and both end in `findProducts`. Archived products stand behind the others, so
 * callers that need the order of their ids must sort again.
 */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import type { Product } from '@models/product.model';
import { type Observable, defer, firstValueFrom, map } from 'rxjs';
import { oneOf } from '@models/filters';

@Injectable({ providedIn: 'root' })
export class ProductsService {
  /** The few fields that other records show of a product. */
  static readonly simplifiedFields = ['_id', 'title', 'price', 'image', 'tags', 'reference', 'color', 'description'];

  private readonly broker = inject(BrokerService);

  /** Products by their ids. Those that were deleted since come from the archive: answers and orders still name them. */
  async findProducts(ids: readonly string[], shown: { fields?: string[]; include?: [] } = {}): Promise<Product[]> {
    const read = (collectionName: string, wanted: readonly string[], orNone = false): Promise<Product[]> => {
      const filters = [[oneOf('_id', wanted)]];
      return firstValueFrom(
        this.broker.getAll<Product>({ ...shown, collectionName, filters, limit: wanted.length, noCount: true, orNone }),
      );
    };
    const found = ids.length ? await read('products', ids) : [];
    const known = new Set(found.map(({ _id }) => _id));
    // Of the ids a, b, b, c with only a found, b and c are left, each once.
    const missing = [...new Set(ids)].filter((id) => !known.has(id));
    return missing.length ? [...found, ...(await read('products_archive', missing, true))] : found;
  }

  getProductsByIds(ids: readonly string[], skip: number, limit: number): Observable<Product[]> {
    const wanted = ids.slice(skip, skip + limit);
    // The read starts on subscription, and anew for each subscriber.
    return defer(() => this.findProducts(wanted, { fields: ProductsService.simplifiedFields, include: [] }));
  }

  /**
   * Ids found in neither collection have no entry, so a page can be smaller than `limit`.
   */
  getProductsByIdsMap(ids: readonly string[], skip: number, limit: number): Observable<Map<string, Product>> {
    return this.getProductsByIds(ids, skip, limit).pipe(
      map((products) => new Map(products.map((product) => [product._id, product]))),
    );
  }
}
