/**
 * Answers what a list asks for: one page after another, from its collection, a pipeline, the page's own loader or given
 * rows. The first page makes all that was asked before void, so a slow answer never takes the place of a newer one.
 */
import type { BrokerService } from '@core/data/broker.service';
import { DataLoader, type DataLoaderOptions } from '@core/data/data-loader';
import { NoConnection } from '@core/data/no-connection';
import type { NetworkService } from '@core/services/network.service';
import { afterDrawing } from '@design-system/foundation/helpers/load-ahead';
import { isDeepEqual } from '@design-system/foundation/helpers/objects';
import type { GridFailure, GridFetchDataDetail } from '@grid/state/grid-types';
import { type Observable, Subject, firstValueFrom, takeUntil } from 'rxjs';
import type { CustomDataLoader, GridSettings, Row } from './grid-inputs';
import { type ListConditions, type ListRules, listConditions } from './list-conditions';
import { LoadedRows } from './loaded-rows';

/** Nobody scrolls on in these. */
const WHOLE: readonly (string | undefined)[] = ['calendar', 'kanban', 'card-map'];
const WHOLE_SIZE = 1000;
/** So many records a table can group. */
const TABLE_SIZE = 10_000;
/** Collections that count along with their pages. */
const COUNTED = ['giphy', 'unsplash', 'violetproducts'];

export interface LoaderServices {
  broker: BrokerService;
  network: Pick<NetworkService, 'isOffline'>;
  rules: ListRules;
}

type Transform = NonNullable<DataLoaderOptions['mapTransform']>;

/** Who answers: without a network the copy on the device. */
type Source = 'backend' | 'device';

/** The settings of the list as they are now. */
export type ListSource = GridSettings & { finalPageSize: number };

interface Page {
  rows: Row[];
  isLast: boolean;
  total?: number;
}

export class PageLoader {
  readonly list = new LoadedRows();
  /** Nothing follows the rows that are there. */
  isComplete = false;
  failure?: GridFailure;
  dataLoader: DataLoader;
  /** What the rows that are there were asked with. */
  request: GridFetchDataDetail = { currentPage: 0 };
  /** When the first page was asked for. */
  lastPulledDate?: string;
  private readonly voided$ = new Subject<void>();
  private round = 0;
  /** Who was asked last for the first page, and who has given the rows that are there. */
  private asked: Source = 'backend';
  private givenBy: Source = 'backend';
  /** What the rows that are there were to meet. */
  private shownFor?: unknown;
  private early?: Promise<Page[]>;
  /** So many of the removed rows had gone when the last page was asked for: what follows has moved up by the others. */
  private removedBefore = 0;
  /** So far somebody has scrolled. */
  private lastPage = 0;
  private filling?: Promise<void>;

  constructor(
    private readonly services: LoaderServices,
    private readonly source: () => ListSource,
    /** The total came after its rows. */
    private readonly counted: () => void,
  ) {
    this.dataLoader = new DataLoader(services.broker);
  }

  /** A newer answer can be had once there is a network again. */
  get isBehind(): boolean {
    const { items, customDataLoader } = this.source();
    return this.asked === 'device' && !items?.length && (!!this.dataLoader.collectionName || !!customDataLoader);
  }

  get conditions(): ListConditions {
    return listConditions(this.source(), this.services.rules, this.request);
  }

  get wholeTree(): ListConditions {
    return listConditions(this.source(), this.services.rules, { ...this.request, isWholeTree: true });
  }

  /** Asks for the first page, for a list that will stand when it comes. */
  ask(): void {
    const request = { currentPage: 0 };
    this.begin(request);
    this.early = this.readPages(request, false);
    this.early.catch(() => undefined);
  }

  /** False when something newer was asked for in the meantime; fails when the page could not be read. */
  async load(request: GridFetchDataDetail): Promise<boolean> {
    const isFurther = !!request.appendData && request.currentPage > 0;
    if (!isFurther) this.begin(request);
    const { round } = this;
    const removed = isFurther ? this.list.removed.size : 0;
    try {
      const pages = await (this.takeEarly(isFurther) ?? this.readPages(request, isFurther));
      if (round !== this.round) return false;
      this.removedBefore = removed;
      this.lastPage = isFurther ? request.currentPage : 0;
      await this.place(pages, isFurther);
      return round === this.round;
    } catch (error) {
      if (round !== this.round) return false;
      this.failure = this.services.network.isOffline() ? 'offline' : 'failed';
      // Rows that were asked for otherwise would be a wrong answer; the same ones stay, as the last that is known.
      if (!isFurther && !isDeepEqual(this.shownFor, this.question)) this.list.clear();
      // That the device has none is no fault.
      if (error instanceof NoConnection && !isFurther) return true;
      throw error;
    } finally {
      await request.infiniteScroll?.complete?.();
    }
  }

  /** Answers that are still on their way change nothing any more. */
  drop(): void {
    this.round++;
    this.voided$.next();
  }

  /** Nothing is known any more, as before the first page. */
  forget(): void {
    this.drop();
    this.list.clear();
    this.isComplete = false;
    this.failure = undefined;
  }

  /** All that the list means, where no plain query finds the same. */
  async readRows(): Promise<Row[] | undefined> {
    const { aggregateOptions, customDataLoader, items, collectionName, forceLocal } = this.source();
    if (customDataLoader || items?.length || forceLocal || !collectionName) return this.list.rows;
    if (!aggregateOptions) return undefined;
    const { sorts, search = null, filters, ...conditions } = this.conditions;
    return firstValueFrom(
      this.services.broker.aggregateQuery({
        ...conditions,
        search,
        filters,
        collectionName: this.dataLoader.collectionName,
        aggregateOptions: aggregateOptions(0, 0, sorts, search, filters),
      }),
    );
  }

  /** The children of a row of the tree, whose ids from the root down are given. */
  async readBranch(groupKeys: string[]): Promise<Row[]> {
    const { sorts, ...conditions } = listConditions(this.source(), this.services.rules, { ...this.request, groupKeys });
    return rowsOf(await firstValueFrom(this.services.broker.getAll({ ...conditions, sorts, limit: -1, noCount: true })));
  }

  /** Once, and only for the same records. A failure is no answer. */
  private takeEarly(isFurther: boolean): Promise<Page[]> | undefined {
    const { askedAhead } = this.source();
    const early = askedAhead?.early;
    if (!early || isFurther) return undefined;
    askedAhead.early = undefined;
    if (!isDeepEqual(askedAhead.conditions, this.conditions)) return undefined;
    return early.catch(() => this.readPages(this.request, false));
  }

  private begin(request: GridFetchDataDetail): void {
    this.drop();
    this.list.missed.clear();
    this.request = request;
    this.lastPulledDate = new Date().toISOString();
    this.asked = this.services.network.isOffline() ? 'device' : 'backend';
    const { collectionName, aggregateOptionsCollectionName, forceLocal, items, gridExtraOptions } = this.source();
    this.list.countsAnswers = gridExtraOptions?.countsAnswers === true;
    const name = forceLocal ? null : aggregateOptionsCollectionName || collectionName;
    this.dataLoader = new DataLoader(this.services.broker, name, items, this.pageSize, null, null, true);
  }

  private get pageSize(): number {
    const { displayType, finalPageSize, items } = this.source();
    const size = this.request.isWhole ? TABLE_SIZE : WHOLE.includes(displayType) ? WHOLE_SIZE : finalPageSize;
    return Math.max(size, items?.length ?? 0);
  }

  /** Rows were removed: what follows has moved up, so earlier pages are read again as far as it did. */
  private readPages({ currentPage }: GridFetchDataDetail, isFurther: boolean): Promise<Page[]> {
    if (isFurther && this.services.network.isOffline() && this.givenBy !== 'device') {
      // The copy on the device has other rows: the list would end here, or repeat itself.
      return Promise.reject(new NoConnection(this.dataLoader.collectionName));
    }
    const moved = isFurther ? Math.ceil(Math.max(0, this.list.removed.size - this.removedBefore) / this.pageSize) : 0;
    const first = Math.max(0, currentPage - moved);
    const numbers = Array.from({ length: currentPage - first + 1 }, (_, index) => first + index);
    return Promise.all(numbers.map((page) => this.readPage(page)));
  }

  private readPage(currentPage: number): Promise<Page> {
    const { customDataLoader } = this.source();
    return customDataLoader ? this.readCustom(customDataLoader, currentPage) : this.readCollection(currentPage);
  }

  private async readCustom(load: CustomDataLoader, currentPage: number): Promise<Page> {
    const { sortsAndFilters: sortAndFilters } = this.source();
    const { filters, search } = this.conditions;
    const { startDate, endDate } = this.request;
    const { pageSize } = this;
    const request = { currentPage, pageSize, startDate, endDate, sortAndFilters, filters, search };
    const { data: rows, total, read = rows.length } = await load(request);
    return { rows, total, isLast: read < pageSize };
  }

  private async readCollection(currentPage: number): Promise<Page> {
    const source = this.source();
    const { aggregateOptions, aggregateOptionsOffline, tag, advancedFindOptions, mapTransform, mapTransformAsync } = source;
    const { sorts: sortModel, ...conditions } = this.conditions;
    const collection = this.dataLoader.collectionName;
    let read = 0;
    const options = {
      ...conditions,
      mustKnow: !source.isKeptWhole,
      currentPage,
      sortModel,
      tag,
      advancedFindOptions,
      aggregateOptions,
      aggregateOptionsOffline,
      mapTransformAsync,
      extraParams: { ...source.searchExtraParams, ...this.request.extraParams },
      includeCount: this.countsAlong,
      preventCount: !!aggregateOptions && ['locations', 'missions'].includes(collection),
      // A page of fewer rows is the last one, however many of them the list then shows.
      mapTransform: (...[page, ...rest]: Parameters<Transform>): unknown => {
        read = rowsOf(page).length;
        return mapTransform ? mapTransform(page, ...rest) : page;
      },
    };
    const answer = await this.untilVoid(this.dataLoader.load<Row>(options));
    if (source.isOnlineOnly && !read && this.services.network.isOffline()) throw new NoConnection(collection);
    const isLast = read < this.pageSize || !!source.items?.length;
    const total = this.countsAlong && typeof answer?.count === 'number' ? answer.count : undefined;
    const rows = rowsOf(answer);
    // What was made here comes on top of them, and a frame has its size.
    return { rows: source.isFramed ? rows.slice(0, this.pageSize) : rows, isLast, total };
  }

  private get countsAlong(): boolean {
    const { aggregateOptions, isLocal, tag, collectionName } = this.source();
    const isCounted = !collectionName || collectionName.indexOf('_store') > 0 || COUNTED.includes(collectionName);
    return !!aggregateOptions || !!isLocal || !!tag || isCounted;
  }

  private async place(pages: Page[], isFurther: boolean): Promise<void> {
    const { gridExtraOptions, customDataLoader } = this.source();
    if (!isFurther) {
      this.givenBy = this.asked;
      this.shownFor = this.question;
    }
    const { isLast, total } = pages[pages.length - 1];
    this.list.place(
      pages.flatMap(({ rows }) => rows),
      isFurther,
    );
    this.isComplete = isLast;
    this.failure = undefined;
    if (isLast && !customDataLoader) this.list.total = this.list.rows.length;
    else if (total !== undefined || !isFurther) this.list.total = total;
    const transform = gridExtraOptions?.afterLoadAllTransformAsync;
    if (transform) this.list.rows = await transform(this.list.rows);
    // Counting takes the backend longer than reading a page, so no row waits for it. Without a total the list is as good.
    const { round } = this;
    if (this.list.total === undefined && this.dataLoader.collectionName) {
      afterDrawing(() => round === this.round && this.count().catch(() => undefined));
    }
  }

  /** How many there are in all; fails where nobody can tell. */
  async readTotal(): Promise<number> {
    const { list, dataLoader } = this;
    while (list.total === undefined && dataLoader.collectionName) await this.count();
    return list.total ?? list.rows.length;
  }

  /** Records came or went that may stand further down in the list. The total stays until the new one is known. */
  async recount(): Promise<void> {
    const { round, list } = this;
    if (this.isComplete || this.services.network.isOffline()) return;
    const { changes } = list;
    const total = this.countsAlong || this.source().customDataLoader ? (await this.readPage(0)).total : await this.askTotal();
    if (total === undefined || changes !== list.changes || round !== this.round) return;
    list.total = total;
    this.counted();
  }

  /** All rows that are there anew, in their places and without a word. */
  async renew(): Promise<void> {
    const { round, list } = this;
    const { changes } = list;
    list.missed.clear();
    this.lastPulledDate = new Date().toISOString();
    const pages = await Promise.all(Array.from({ length: this.lastPage + 1 }, (_, page) => this.readPage(page)));
    if (changes !== list.changes || round !== this.round) return;
    // Until it is counted anew, which `place` leaves to others where it is known.
    const { total } = list;
    await this.place(pages, false);
    list.total ??= total;
    this.counted();
    if (pages.at(-1)?.total === undefined) await this.recount();
  }

  /**
   * Rows have gone one after another, and less than a page is left of a list that goes on: what has moved up joins them,
   * without a word.
   */
  fillUp(): Promise<void> {
    const isOther = this.services.network.isOffline() && this.givenBy !== 'device';
    if (this.isComplete || isOther || this.list.rows.length >= this.pageSize) return this.filling ?? Promise.resolve();
    return (this.filling ??= this.readMovedUp().finally(() => (this.filling = undefined)));
  }

  private async readMovedUp(): Promise<void> {
    const { round, list } = this;
    let known: number;
    do {
      known = list.removed.size;
      const page = await this.readPage(0);
      if (round !== this.round) return;
      await this.place([page], true);
      this.counted();
    } while (known !== list.removed.size && !this.isComplete);
  }

  private async askTotal(): Promise<number | undefined> {
    const { search, filters, subQuery, customFilter, queryBuilderFilters, campaignFields, suffix } = this.conditions;
    const conditions = [search, filters, subQuery, customFilter, queryBuilderFilters, campaignFields, suffix] as const;
    return (await this.untilVoid(this.dataLoader.getCount(...conditions)))?.count;
  }

  private async count(): Promise<void> {
    const { round, list } = this;
    while (round === this.round && list.total === undefined) {
      const { changes } = list;
      const total = await this.askTotal();
      if (total === undefined) return;
      if (list.total !== undefined || changes !== list.changes || round !== this.round) continue;
      list.total = total;
      this.counted();
    }
  }

  private get question(): unknown {
    const { startDate, endDate } = this.request;
    return { conditions: this.conditions, startDate, endDate };
  }

  private untilVoid<T>(answer: Observable<T>): Promise<T | undefined> {
    return firstValueFrom(answer.pipe(takeUntil(this.voided$)), { defaultValue: undefined });
  }
}

const rowsOf = (answer: Row): Row[] => (Array.isArray(answer) ? answer : (answer?.data ?? []));
