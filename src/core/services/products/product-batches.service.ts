/** Finds products by scanned codes, and their batches in the stores; says what is to be done with these today. */
import { Injectable, inject } from '@angular/core';
import { is, oneOf } from '@models/filters';
import type { PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import type { SortModel } from '@core/data/broker-options';
import { orWithoutNetwork } from '@core/data/failures';
import { LocationsService } from '@core/services/locations/locations.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { enteredId, followerId } from '@helpers/batch-ids';
import type { Shelf } from '@helpers/batch-rules';
import { sameCodes } from '@helpers/product-codes';
import { escapeRegExp } from '@helpers/text';
import type { Filters, FormField } from '@models';
import type { Aisle } from '@models/aisle.model';
import type { ChartDefinition } from '@models/chart-definition.model';
import type { Location } from '@models/location.model';
import type { ProductBatch } from '@models/product-batch.model';
import type { Product } from '@models/product.model';
import { type Observable, firstValueFrom, map, switchMap } from 'rxjs';
import {
  type BatchChartOptions,
  type DailyStatus,
  type TreatedChartOptions,
  ofToday,
  timeSpentPerDay,
  treatedPerDay,
} from './batch-charts';
import { type AisleActivity, activityPipeline, dueFilters } from './batch-queries';

/** The work of a store for today, done and left. */
export interface ProductBatchTodayActivity extends Omit<AisleActivity, '_id' | 'title'> {
  aisles: AisleActivity[];
  /** In per cent. */
  progress: number;
}

export interface NewBatch {
  /**
   * An id that is set before sending. A batch that is sent twice, or by two people, is created once. Only the one who made it can correct
   * it by sending it again.
   */
  _id?: string;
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
/** Prefixes of codes that contain another code. The longest one that fits is cut off. */
const OUTER = ['4000', '400', '40'];
/** The number of characters that name the product in codes that also contain a weight. */
const WEIGHTED = 5;

@Injectable({ providedIn: 'root' })
export class ProductBatchesService {
  private readonly broker = inject(BrokerService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly locations = inject(LocationsService);

  /** Without a network it fails when the device lacks some products, as "none" would let people create one twice. */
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
    // The last character is a check digit.
    const codes = [...sameCodes(code), ...(isComplex && outer ? [code.slice(outer.length, -1)] : [])];
    const start = `^${escapeRegExp(code.slice(0, WEIGHTED))}`;
    return ['reference', 'extraReferences'].flatMap((field) => [
      [oneOf(field, codes)],
      ...(isWeighted && isLong && !outer ? [[is(field, 'regex', start), is('tags', 'inq', ['weighted'])]] : []),
    ]);
  }

  /** An aisle with its store, whose rules hold for the batches there. */
  getAisle(id: string): Observable<Aisle | null> {
    return this.broker.getById<Aisle>('aisles', id).pipe(map((aisle) => aisle && this.withStore(aisle)));
  }

  /** The device keeps records without those that are joined to them. */
  private withStore(aisle: Aisle): Aisle {
    const { locationRef, location } = this.session.user ?? {};
    return aisle.location || aisle.locationRef !== locationRef ? aisle : { ...aisle, location: location as Location };
  }

  /**
   * Without a network, batches come without their aisles, whose delays say what has to happen to them, and without their products. A product
   * that was deleted is still on the shelf: its batch knows its name.
   */
  async withRelated(batches: ProductBatch[]): Promise<ProductBatch[]> {
    const [aisles, products] = this.network.isOffline()
      ? await Promise.all([
          this.readHere<Aisle>('aisles', batches.map(({ aisleRef }) => aisleRef)), // prettier-ignore
          this.readHere<Product>('products', batches.map(({ productRef }) => productRef)), // prettier-ignore
        ])
      : [];
    return batches.map((batch) => {
      const { aisleRef = '', productRef = '', productTitle: title, productReference: reference } = batch;
      const aisle = batch.aisle ?? aisles?.get(aisleRef);
      const product = batch.product ?? products?.get(productRef) ?? ({ _id: productRef, title, reference } as Product);
      return { ...batch, product, ...(aisle && { aisle: this.withStore(aisle) }) };
    });
  }

  /** Those of the records that are on the device. */
  private async readHere<T extends { _id: string }>(
    collectionName: string,
    refs: (string | undefined)[],
  ): Promise<Map<string, T>> {
    const ids = [...new Set(refs.filter(Boolean))];
    const asked = { collectionName, filters: [[oneOf('_id', ids)]], limit: ids.length, orNone: true, noCount: true as const };
    const found = ids.length ? await firstValueFrom(this.broker.getAll<T>(asked)) : [];
    return new Map(found.map((record) => [record._id, record]));
  }

  /**
   * The batches of a product, those that expire first in front. With `code`, also what the store still has of a deleted product with that
   * code: another product may have taken its place.
   */
  findProductBatchByReference(
    productId: string,
    storeId?: string | null,
    withArchived = false,
    code?: string,
  ): Observable<ProductBatch[]> {
    const shared = [
      ...(storeId ? [is('locationRef', 'inq', [storeId])] : []),
      ...(withArchived ? [] : [is('archived', 'neq', true)]),
    ];
    const ways = [is('productRef', 'inq', [productId]), ...(storeId && code ? [oneOf('productReference', sameCodes(code))] : [])];
    const filters = ways.map((way) => [way, ...shared]);
    const sorts = [{ colId: 'date', sort: 'asc' as const }];
    return this.broker
      .getAll<ProductBatch>({ collectionName: COLLECTION, filters, sorts, limit: -1, noCount: true, orNone: true })
      .pipe(switchMap((batches) => this.withRelated(batches)));
  }

  /** The id for a batch that somebody enters by hand: a colleague who enters the same one gets the same. */
  async idOfEntered({ aisleRef, product, date }: Pick<NewBatch, 'aisleRef' | 'product' | 'date'>): Promise<string> {
    // Goods that come again with the same date are others than those that were dealt with.
    const isOther = (known: ProductBatch | null): boolean => !!known && (known.archived === true || known.aisleRef !== aisleRef);
    let _id = enteredId(aisleRef, product._id, date);
    while (isOther(await this.read(_id))) _id = followerId(_id);
    return _id;
  }

  private read = (id: string): Promise<ProductBatch | null> =>
    firstValueFrom(this.broker.getById<ProductBatch>(COLLECTION, id).pipe(orWithoutNetwork(null)));

  async addNewProductBatch(batch: NewBatch): Promise<ProductBatch> {
    const { _id, product, location, aisleRef, date, inventoryOrder, isOutOfStock, outOfStockInitialDate } = batch;
    const known = _id && (await this.read(_id));
    const entered = { date: date ?? null, isOutOfStock };
    if (known) {
      const isOwn = known.userRef === this.session.user?._id && !known.archived;
      const corrected = { ...known, ...entered, outOfStockInitialDate: outOfStockInitialDate ?? null } as ProductBatch;
      return isOwn ? firstValueFrom(this.updateProductBatch(corrected, known)) : known;
    }
    const record = {
      ...(_id && { _id }),
      aisleRef,
      productRef: product._id,
      productTitle: product.title,
      productReference: product.reference,
      ...entered,
      locationRef: location?._id,
      userRef: this.session.user?._id,
      inventoryOrder: inventoryOrder && inventoryOrder > 0 ? inventoryOrder : await this.getInventoryOrder(aisleRef),
      ...(outOfStockInitialDate && { outOfStockInitialDate }),
    };
    return firstValueFrom(this.broker.upsert(COLLECTION, record, undefined, false, Boolean(_id))) as Promise<ProductBatch>;
  }

  /** Saves what differs from `before`, without the records that are joined to the batch. */
  updateProductBatch(batch: ProductBatch, before: ProductBatch): Observable<ProductBatch> {
    const { product: _, aisle: __, location: ___, user: ____, ...own } = batch;
    return this.broker.change<Partial<ProductBatch>>(COLLECTION, own, before) as Observable<ProductBatch>;
  }

  // Lists of batches

  getAll(filters: Filters, sorts: SortModel): Observable<ProductBatch[]> {
    return this.broker
      .getAll<ProductBatch>({ collectionName: COLLECTION, filters, sorts, limit: -1, noCount: true, orNone: true })
      .pipe(
        switchMap(async (batches) => {
          // Phones keep all open batches of their store, or none at all: then this fails.
          if (!batches.length && this.network.isOffline())
            await firstValueFrom(this.broker.getAll({ collectionName: COLLECTION, limit: 1, noCount: true }));
          return this.withRelated(batches);
        }),
      );
  }

  /** Batches of the aisle that are due today, and those that were treated today. */
  getProductBatchFilters(
    aisleRef: string | undefined,
    aisle: Shelf,
    disableMarkdownDragging: boolean,
    locationRef = this.session.user?.locationRef,
  ): Filters {
    return dueFilters(aisle, disableMarkdownDragging, [
      ...(aisleRef ? [is('aisleRef', 'inq', [aisleRef])] : []),
      ...(locationRef ? [is('locationRef', 'inq', [locationRef])] : []),
    ]);
  }

  getProductBatchSorts = (): SortModel => [
    { colId: 'date', sort: 'asc' },
    { colId: 'productTitle', sort: 'asc' },
  ];

  getProductBatchInventorySorts = (): SortModel => [{ colId: 'inventoryOrder', sort: 'asc' }];

  getProductBatchAdvancedFiltersFields = (): FormField[] =>
    ['product', 'date', 'isOutOfStock', 'treatedDate'].map((name) => ({ name, filterable: true }) as FormField);

  /** A batch that is created in the list of an aisle belongs to that aisle. */
  getProductBatchBeforeCreateFn =
    (aisleRef: string, location?: Pick<Location, '_id'> | null) =>
    <Batch extends object>(batch: Batch): Batch => ({
      ...batch,
      aisleRef,
      aisle: { _id: aisleRef },
      location,
      locationRef: location?._id,
    });

  // Aisles

  getProductBatchAisleFilters(locationRef?: string): Filters {
    return this.locations.getAisleFilters(locationRef);
  }

  getProductBatchAggregateOptions =
    (disableMarkdownDragging: boolean) =>
    (skip: number, limit: number): PipelineStage[] =>
      activityPipeline(disableMarkdownDragging, skip, limit);

  /** The share of treated batches in all these aisles, in per cent. */
  getProductBatchProgress(aisles: readonly Pick<AisleActivity, 'total' | 'treated'>[]): number {
    const [total, treated] = (['total', 'treated'] as const).map((name) => aisles.reduce((sum, aisle) => sum + aisle[name], 0));
    return total ? Math.round((100 * treated) / total) : 100;
  }

  /** The work of today in the aisles of a store; empty for a store without aisles. */
  async getProductBatchAisleTodayActivity(
    disableMarkdownDragging: boolean,
    locationRef?: string,
  ): Promise<Partial<ProductBatchTodayActivity>> {
    const aisles = await firstValueFrom(
      this.broker.aggregateQuery<AisleActivity>({
        collectionName: 'aisles',
        filters: this.getProductBatchAisleFilters(locationRef),
        search: null,
        aggregateOptions: activityPipeline(disableMarkdownDragging, 0, -1),
        excludedFields: null,
        includeCount: null,
      }),
    );
    if (!aisles.length) return {};
    const sumOf = (name: 'total' | 'treated' | 'withdrawal' | 'markdown' | 'outOfStock'): number =>
      aisles.reduce((sum, aisle) => sum + aisle[name], 0);
    const sums = { total: sumOf('total'), treated: sumOf('treated'), outOfStock: sumOf('outOfStock') };
    const due = { withdrawal: sumOf('withdrawal'), markdown: sumOf('markdown') };
    return { ...sums, ...due, aisles, progress: this.getProductBatchProgress(aisles) };
  }

  // Charts

  getProductBatchTemporalChartDefinition(options: TreatedChartOptions): Partial<ChartDefinition> {
    return treatedPerDay({ ...options, locationRef: this.storeOf(options.locationRef) });
  }

  getProductBatchTimeSpentChartDefinition(options: BatchChartOptions): Partial<ChartDefinition> {
    return timeSpentPerDay({ ...options, locationRef: this.storeOf(options.locationRef) });
  }

  getProductBatchDailyKpi(
    status: DailyStatus,
    locationRef?: string,
    type?: string,
    showLegend?: boolean,
    showAs?: string,
  ): Partial<ChartDefinition> {
    return ofToday(status, { locationRef: this.storeOf(locationRef), type, showLegend, showAs });
  }

  private storeOf(locationRef?: string): string | undefined {
    return locationRef ?? this.session.user?.locationRef;
  }

  /** The order of a new batch: after all others of the aisle. */
  async getInventoryOrder(aisleRef?: string): Promise<number> {
    if (!aisleRef) return 1;
    const sorts = [{ colId: 'inventoryOrder', sort: 'desc' as const }];
    const filters = [[is('aisleRef', 'inq', [aisleRef])]];
    const options = {
      collectionName: COLLECTION,
      filters,
      sorts,
      fields: ['inventoryOrder'],
      limit: 1,
      orNone: true,
      noCount: true as const,
    };
    const [last] = await firstValueFrom(this.broker.getAll<ProductBatch>(options));
    return Number((last as ProductBatch | undefined)?.inventoryOrder ?? 0) + 1;
  }
}
