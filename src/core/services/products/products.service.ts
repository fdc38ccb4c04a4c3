import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import type { Product } from '@models/product.model';
import { type Observable, map } from 'rxjs';
import { oneOf } from '@models/filters';

/** Products with the few fields that other records show of them. */
@Injectable({ providedIn: 'root' })
export class ProductsService {
  static readonly simplifiedFields = ['_id', 'title', 'price', 'image', 'tags', 'reference', 'color', 'description'];

  private readonly broker = inject(BrokerService);

  getProductsByIds(ids: readonly string[], skip: number, limit: number): Observable<Product[]> {
    const filters = [[oneOf('_id', ids)]];
    const fields = ProductsService.simplifiedFields;
    return this.broker
      .getAll<Product>({ collectionName: 'products', fields, include: [], filters, skip, limit, noCount: false })
      .pipe(map(({ data }) => data));
  }

  getProductsByIdsMap(ids: readonly string[], skip: number, limit: number): Observable<Map<string, Product>> {
    return this.getProductsByIds(ids, skip, limit).pipe(
      map((products) => new Map(products.map((product) => [product._id, product]))),
    );
  }
}
