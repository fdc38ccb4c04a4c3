/** Finds products by what was scanned, and the batches of them that lie in the stores. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { SessionService } from '@core/session/session.service';
import { escapeRegExp } from '@design-system/foundation/helpers/text';
import type { FilterField, Filters } from '@models';
import type { ProductBatch } from '@models/product-batch.model';
import type { Product } from '@models/product.model';
import { type Observable, firstValueFrom, map } from 'rxjs';

export interface NewBatch {
  product: Pick<Product, '_id' | 'title' | 'reference'>;
  location?: { _id?: string } | null;
  aisleRef?: string;
  date?: string | Date | null;
  inventoryOrder?: number | null;
  isOutOfStock: boolean;
  outOfStockInitialDate?: Date | null;
}

const COLLECTION = 'productbatch';
const LONG_CODE = 12;
/** Begins the codes that hold another one; the longest that fits is taken off. */
const OUTER = ['4000', '400', '40'];
/** Of codes with a weight only so many characters name the product. */
const WEIGHTED = 5;

const is = (field: string, operator: string, value: unknown): FilterField => ({ field, operator: { _id: operator }, value });

@Injectable({ providedIn: 'root' })
export class ProductBatchesService {
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);

  findProductByReference(code: string, catalogRef?: string): Observable<Product | null> {
    const own = catalogRef ? [is('catalogRef', 'inq', [catalogRef])] : [];
    const filters = this.productFilters(code).map((group) => [...group, ...own]);
    return this.broker
      .getAll<Product>({ collectionName: 'products', filters, limit: 1, noCount: true })
      .pipe(map(([product]) => product ?? null));
  }

  private productFilters(code: string): Filters {
    const { tenant } = this.session;
    const isComplex = tenant?.['allowProductBatchComplexReference'] === true;
    const isWeighted = tenant?.['allowProductBatchWeightedReference'] === true;
    const isLong = code.length === LONG_CODE;
    const outer = isLong ? OUTER.find((start) => code.startsWith(start)) : undefined;
    // Its last character is a check digit.
    const codes = [code, ...(isComplex && outer ? [code.slice(outer.length, -1)] : [])];
    const start = `^${escapeRegExp(code.slice(0, WEIGHTED))}`;
    return ['reference', 'extraReferences'].flatMap((field) => [
      [is(field, 'inq', codes)],
      ...(isWeighted && isLong && !outer ? [[is(field, 'regex', start), is('tags', 'inq', ['weighted'])]] : []),
    ]);
  }

  /** Those that expire first come first. */
  findProductBatchByReference(productId: string, storeId?: string | null, withArchived = false): Observable<ProductBatch[]> {
    const filters = [
      [
        is('productRef', 'inq', [productId]),
        ...(storeId ? [is('locationRef', 'inq', [storeId])] : []),
        ...(withArchived ? [] : [is('archived', 'neq', true)]),
      ],
    ];
    const sorts = [{ colId: 'date', sort: 'asc' as const }];
    return this.broker.getAll<ProductBatch>({ collectionName: COLLECTION, filters, sorts, limit: -1, noCount: true });
  }

  async addNewProductBatch({ product, location, aisleRef, date, inventoryOrder, ...stock }: NewBatch): Promise<ProductBatch> {
    const { isOutOfStock, outOfStockInitialDate } = stock;
    const record = {
      aisleRef,
      productRef: product._id,
      productTitle: product.title,
      productReference: product.reference,
      date: date ?? null,
      locationRef: location?._id,
      isOutOfStock,
      userRef: this.session.user?._id,
      inventoryOrder: inventoryOrder && inventoryOrder > 0 ? inventoryOrder : await this.getInventoryOrder(aisleRef),
      ...(outOfStockInitialDate && { outOfStockInitialDate }),
    };
    return firstValueFrom(this.broker.upsert(COLLECTION, record)) as Promise<ProductBatch>;
  }

  /** The place behind all others of the aisle. */
  private async getInventoryOrder(aisleRef?: string): Promise<number> {
    if (!aisleRef) return 1;
    const sorts = [{ colId: 'inventoryOrder', sort: 'desc' as const }];
    const filters = [[is('aisleRef', 'inq', [aisleRef])]];
    const options = { collectionName: COLLECTION, filters, sorts, fields: ['inventoryOrder'], limit: 1, noCount: true as const };
    const [last] = await firstValueFrom(this.broker.getAll<ProductBatch>(options));
    return Number((last as ProductBatch | undefined)?.inventoryOrder ?? 0) + 1;
  }
}
