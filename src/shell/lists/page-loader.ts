/**
 * Answers the requests of a list, page by page: from its collection, a pipeline, the page's own loader, or given rows. The
 * request for a first page cancels all earlier ones, so that a slow answer never replaces a newer one.
 */
import type { BrokerService } from '@core/data/broker.service';
import { DataLoader, type DataLoaderOptions } from '@core/data/data-loader';
import { NoConnection } from '@core/data/failures';
import { selectRecords } from '@core/data/offline/offline-evaluator';
import { finalIdOf } from '@core/data/offline/unsent-work';
import { writtenHere } from '@core/data/written-records';
import type { NetworkService } from '@core/services/network.service';
import { afterDrawing } from '@helpers/load-ahead';
import { isDeepEqual, isEmptyValue } from '@helpers/objects';
import type { GridFailure, GridFetchDataDetail } from '@grid/state/grid-types';
import { type Observable, Subject, firstValueFrom, takeUntil } from 'rxjs';
import type { CustomDataLoader, GridSettings, Row } from './grid-inputs';
import { type ListConditions, type ListRules, listConditions } from './list-conditions';
import { LoadedRows, keyOf } from './loaded-rows';

/** Displays that read all their rows at once. */
const WHOLE: readonly (string | undefined)[] = ['calendar', 'kanban', 'card-map'];
const WHOLE_SIZE = 1000;
/** The most records that a table reads to group them. */
const TABLE_SIZE = 10_000;
/** Collections whose answers contain the total. */
const COUNTED = ['giphy', 'unsplash', 'violetproducts'];

export interface LoaderServices {
  broker: BrokerService;
  network: Pick<NetworkService, 'isOffline'>;
  rules: ListRules;
}

type Transform = NonNullable<DataLoaderOptions['mapTransform']>;

/** Where an answer comes from; without a network it is the copy on the device. */
type Source = 'backend' | 'device';

/** The present settings of the list. */
export type ListSource = GridSettings & { finalPageSize: number };

interface Page {
  rows: Row[];
  isLast: boolean;
  total?: number;
}

export class PageLoader {
  readonly list = new LoadedRows();
  /** All rows have been read. */
  isComplete = false;
  failure?: GridFailure;
  /** Something was written meanwhile on which the rows depend. */
  isOutdated = false;
  dataLoader: DataLoader;
  /** The request for the present rows. */
  request: GridFetchDataDetail = { currentPage: 0 };
  /** When the first page was requested. */
  lastPulledDate?: string;
  private readonly voided$ = new Subject<void>();
  private round = 0;
  /** Where the first page was last requested from, and where the present rows came from. */
  private asked: Source = 'backend';
  private givenBy: Source = 'backend';
  /** The conditions that the present rows meet. */
  private shownFor?: unknown;
  private early?: Promise<Page[]>;
  /** The moves of rows before the last page was requested. */
  private movesBefore = 0;
  /** The last page that was read. */
  private lastPage = 0;
  private filling?: Promise<void>;

  constructor(
    private readonly services: LoaderServices,
    private readonly source: () => ListSource,
    /** Called when the total comes later than its rows. */
    private readonly counted: () => void,
  ) {
    this.dataLoader = new DataLoader(services.broker);
  }

  /** Whether a newer answer is possible once there is a network again. */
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

  /** Requests the first page before the list is drawn. */
  ask(): void {
    const request = { currentPage: 0 };
    this.begin(request);
    this.early = this.readPages(request, false);
    this.early.catch(() => undefined);
  }

  /** Loads a page. Answers false when a newer request has replaced this one; fails when the page can't be read. */
  async load(request: GridFetchDataDetail): Promise<boolean> {
    const isFurther = !!request.appendData && request.currentPage > 0;
    if (!isFurther) this.begin(request);
    const { round } = this;
    const { moves } = this.list;
    try {
      const pages = await (this.takeEarly(isFurther) ?? this.readPages(request, isFurther));
      if (round !== this.round) return false;
      this.movesBefore = moves;
      // A calendar has read several pages at once.
      this.lastPage = isFurther ? request.currentPage : pages.length - 1;
      await this.place(pages, isFurther);
      return round === this.round;
    } catch (error) {
      if (round !== this.round) return false;
      if (this.isLeftAlone && !isFurther) return this.load(request);
      this.failure = this.services.network.isOffline() ? 'offline' : 'failed';
      // Rows that were read with other conditions are removed, as they would be wrong. Rows of the same conditions stay, as
      // the last known answer.
      if (!isFurther && !isDeepEqual(this.shownFor, this.question)) this.list.clear();
      // It is no failure that the device has no copy of these records.
      if (error instanceof NoConnection && !isFurther) return true;
      throw error;
    } finally {
      await request.infiniteScroll?.complete?.();
    }
  }

  /** Ignores all answers that are still on their way. */
  drop(): void {
    this.round++;
    this.voided$.next();
  }

  /** Returns to the state before the first page. */
  forget(): void {
    this.drop();
    this.list.clear();
    this.isComplete = false;
    this.failure = undefined;
  }

  /** All records of the list, for lists that no plain query can describe; otherwise undefined. */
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

  /** The children of a row in a tree, whose ids from the top level down are given. */
  async readBranch(groupKeys: string[]): Promise<Row[]> {
    const { sorts, ...conditions } = listConditions(this.source(), this.services.rules, { ...this.request, groupKeys });
    return rowsOf(await firstValueFrom(this.services.broker.getAll({ ...conditions, sorts, limit: -1, noCount: true })));
  }

  /** The answer that was requested in advance. It is used once, and only if it is for the same records and did not fail. */
  private takeEarly(isFurther: boolean): Promise<Page[]> | undefined {
    const { askedAhead } = this.source();
    const early = askedAhead?.early;
    if (!early || isFurther) return undefined;
    askedAhead.early = undefined;
    if (!isDeepEqual(askedAhead.conditions, this.conditions)) return undefined;
    return early.catch((error: unknown) => {
      if (this.isLeftAlone) throw error;
      return this.readPages(this.request, false);
    });
  }

  /** The network broke after the backend was asked, so the device has to answer. */
  private get isLeftAlone(): boolean {
    return this.asked === 'backend' && this.services.network.isOffline();
  }

  private begin(request: GridFetchDataDetail): void {
    this.drop();
    this.isOutdated = false;
    this.list.added.clear();
    this.request = request;
    this.lastPulledDate = new Date().toISOString();
    this.asked = this.present;
    this.list.countsAnswers = this.source().gridExtraOptions?.countsAnswers === true;
    this.dataLoader = this.loaderOf(this.pageSize);
  }

  private get present(): Source {
    return this.services.network.isOffline() ? 'device' : 'backend';
  }

  private loaderOf(pageSize: number): DataLoader {
    const { collectionName, aggregateOptionsCollectionName, forceLocal, items } = this.source();
    const name = forceLocal ? null : aggregateOptionsCollectionName || collectionName;
    return new DataLoader(this.services.broker, name, items, pageSize, null, null, true);
  }

  private get pageSize(): number {
    const { displayType, finalPageSize, items } = this.source();
    const size = this.request.isWhole ? TABLE_SIZE : WHOLE.includes(displayType) ? WHOLE_SIZE : finalPageSize;
    return Math.max(size, items?.length ?? 0);
  }

  /**
   * Reads the next page. Rows that were removed or changed may have moved the following ones up, so earlier pages are read again
   * as far as needed.
   */
  private readPages({ currentPage }: GridFetchDataDetail, isFurther: boolean): Promise<Page[]> {
    if (isFurther && this.services.network.isOffline() && this.givenBy !== 'device') {
      // The copy on the device has other rows, so its next page might end the list too early or repeat rows.
      return Promise.reject(new NoConnection(this.dataLoader.collectionName));
    }
    const moved = isFurther ? Math.ceil((this.list.moves - this.movesBefore) / this.pageSize) : 0;
    const first = Math.max(0, currentPage - moved);
    const numbers = Array.from({ length: currentPage - first + 1 }, (_, index) => first + index);
    const read = async (): Promise<Page[]> => {
      const pages = await Promise.all(numbers.map((page) => this.readPage(page)));
      // A calendar shows all records of its days, however many they are.
      while (this.source().displayType === 'calendar' && !pages.at(-1)?.isLast)
        pages.push(await this.readPage(first + pages.length));
      return pages;
    };
    const narrowed = this.request.sortsAndFilters ?? this.source().sortsAndFilters;
    const finding = isFurther ? undefined : this.services.rules.groupsBelow?.find(narrowed);
    return finding ? finding.then(read) : read();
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

  private async readCollection(
    currentPage: number,
    dataLoader = this.dataLoader,
    more: Partial<DataLoaderOptions> = {},
  ): Promise<Page> {
    const source = this.source();
    const { aggregateOptions, aggregateOptionsOffline, tag, advancedFindOptions, mapTransform, mapTransformAsync } = source;
    const { sorts: sortModel, ...conditions } = this.conditions;
    const { collectionName: collection, pageSize } = dataLoader;
    let read = 0;
    const options = {
      ...conditions,
      orNone: source.isKeptWhole,
      currentPage,
      sortModel,
      tag,
      advancedFindOptions,
      aggregateOptions,
      aggregateOptionsOffline,
      mapTransformAsync,
      extraParams: { ...source.searchExtraParams, ...this.request.extraParams },
      includeCount: this.countsAlong,
      preventCount: this.isCountedApart,
      // A page with fewer records than requested is the last one, however many rows the list makes of it.
      mapTransform: (...[page, ...rest]: Parameters<Transform>): unknown => {
        read = rowsOf(page).length;
        return mapTransform ? mapTransform(page, ...rest) : page;
      },
      ...more,
    };
    const answer = await this.untilVoid(dataLoader.load<Row>(options));
    if (source.isOnlineOnly && !read && this.services.network.isOffline()) throw new NoConnection(collection);
    const isLast = read < pageSize || !!source.items?.length;
    const total = this.countsAlong && typeof answer?.count === 'number' ? answer.count : undefined;
    const rows = rowsOf(answer);
    // Unsent records are added to a page; a list in a frame keeps its number of rows all the same.
    return { rows: source.isFramed ? rows.slice(0, pageSize) : rows, isLast, total };
  }

  private get countsAlong(): boolean {
    const { aggregateOptions, isLocal, tag, collectionName } = this.source();
    const isCounted = !collectionName || collectionName.indexOf('_store') > 0 || COUNTED.includes(collectionName);
    return !!aggregateOptions || !!isLocal || !!tag || isCounted;
  }

  /** Counting the rows of a pipeline over these collections would take too long. */
  private get isCountedApart(): boolean {
    return !!this.source().aggregateOptions && ['locations', 'missions'].includes(this.dataLoader.collectionName);
  }

  private async place(pages: Page[], isFurther: boolean, renewedWith?: Row[]): Promise<void> {
    const { gridExtraOptions, customDataLoader } = this.source();
    if (!isFurther) {
      this.givenBy = this.asked;
      this.shownFor = this.question;
    }
    const { isLast, total } = pages[pages.length - 1];
    const rows = pages.flatMap((page) => page.rows);
    if (renewedWith) this.list.renew(rows, renewedWith);
    else this.list.place(rows, isFurther);
    this.isComplete = isLast;
    this.failure = undefined;
    if (isLast && !customDataLoader) this.list.total = this.list.rows.length;
    else if (total !== undefined || !isFurther) this.list.total = total;
    const transform = gridExtraOptions?.afterLoadAllTransformAsync;
    if (transform) this.list.rows = await transform(this.list.rows);
    // Counting takes the backend longer than reading a page, so rows don't wait for it. The list also works without a total.
    const { round } = this;
    if (this.list.total === undefined && this.dataLoader.collectionName) {
      afterDrawing(() => round === this.round && this.count().catch(() => undefined));
    }
  }

  /** The number of all records. Fails when it can't be determined. */
  async readTotal(): Promise<number> {
    const { list, dataLoader } = this;
    while (list.total === undefined && dataLoader.collectionName) await this.count();
    return list.total ?? list.rows.length;
  }

  /** Counts again after records were added or removed that may be further down in the list. The old total stays until then. */
  async recount(): Promise<void> {
    const { round, list } = this;
    if (this.isComplete || this.services.network.isOffline()) return;
    const { changes } = list;
    const isInPage = (this.countsAlong && !this.isCountedApart) || this.source().customDataLoader;
    const total = isInPage ? (await this.readPage(0)).total : await this.askTotal();
    if (total === undefined || changes !== list.changes || round !== this.round) return;
    list.total = total;
    this.counted();
  }

  /**
   * Reads all present rows again, and replaces them in their places without showing a loader. One request brings them all, however
   * far somebody has scrolled.
   */
  async renew(): Promise<void> {
    const { round, list, lastPage, present } = this;
    const { changes } = list;
    const { customDataLoader, isKeptWhole } = this.source();
    this.isOutdated = false;
    const isLess = present === 'device' && this.givenBy === 'backend' && !customDataLoader && !isKeptWhole;
    if (isLess && !(await this.isKnownWhole())) return this.takeWrittenHere();
    const numbers = Array.from({ length: lastPage + 1 }, (_, page) => page);
    const { lastPulledDate } = this;
    this.lastPulledDate = new Date().toISOString();
    const reading = customDataLoader
      ? numbers.map((page) => this.readPage(page))
      : [this.readCollection(0, this.loaderOf(this.pageSize * numbers.length))];
    const pages = await Promise.all(reading).catch((error: unknown) => {
      // What was written here meanwhile is not in the list yet.
      this.lastPulledDate = lastPulledDate;
      throw error;
    });
    const more = pages.at(-1)?.isLast ? [] : await this.findAdded(pages);
    if (round !== this.round) return;
    this.asked = present;
    // The answer can't be used if the user has scrolled to another page meanwhile, as that page would be missing, or if the
    // network has broken.
    if (changes !== list.changes || lastPage !== this.lastPage || present !== this.present) {
      this.isOutdated = true;
      return;
    }
    // Kept until the new total is known, as `place` does not set it.
    const { total } = list;
    await this.place(pages, false, more);
    list.total ??= total;
    this.counted();
    if (pages.at(-1)?.total === undefined) await this.recount();
  }

  private isKnownWhole(): Promise<boolean> {
    return this.services.broker.checkKnown(this.dataLoader.collectionName).then(
      () => true,
      () => false,
    );
  }

  /**
   * The device has only some of the records that the backend gave. So rows stay as they are, except for what was written here
   * since then: it comes, changes or goes as the conditions of the list say.
   */
  private async takeWrittenHere(): Promise<void> {
    const { list, round, lastPulledDate = '' } = this;
    const ids = [...writtenHere].flatMap(([id, at]) => (at >= lastPulledDate ? id : []));
    const found = await this.find(ids);
    if (!found || round !== this.round) return;
    // Read again once there is a network.
    this.asked = 'device';
    const [written, staying] = [new Set(ids.map(finalIdOf)), new Set(found.map(keyOf))];
    const isWritten = (row: Row): boolean => written.has(keyOf(row) ?? '');
    for (const row of found.filter(isWritten)) list.insert(row);
    // Where related records decide, the device does not know what has left the list, as it lacks most of them.
    if (isEmptyValue(this.conditions.subQuery))
      for (const row of list.rows.filter(isWritten)) if (!staying.has(keyOf(row))) list.remove(row);
    // Rows that have changed would come between those of another heading.
    if (this.source().headerFn && this.isComplete) list.rearrange(selectRecords(list.rows, { sorts: this.conditions.sorts }));
    this.counted();
  }

  /** Of the rows that were added here and are not among those just read, the ones that still belong in the list. */
  private async findAdded(pages: readonly Page[]): Promise<Row[]> {
    const read = new Set(pages.flatMap(({ rows }) => rows.map(keyOf)));
    const added = this.list.rows.filter((row) => this.list.added.has(keyOf(row)) && !read.has(keyOf(row)));
    const { aggregateOptions, customDataLoader } = this.source();
    // The ids of rows that a pipeline or the page makes may not be those of records.
    if (!added.length || aggregateOptions || customDataLoader) return added;
    const found = new Map((await this.find(added.map(({ _id }) => _id)))?.map((row) => [keyOf(row), row]));
    return added.flatMap((row) => found.get(keyOf(row)) ?? []);
  }

  /** Those of these records that belong in the list. Undefined when that can't be told without a network. */
  private async find(ids: string[]): Promise<Row[] | undefined> {
    const { aggregateOptions, aggregateOptionsOffline } = this.source();
    if (aggregateOptions && !aggregateOptionsOffline && this.services.network.isOffline()) return undefined;
    if (!ids.length) return [];
    const { customFilter } = this.conditions;
    const these = { _id: { inq: [...new Set([...ids, ...ids.map(finalIdOf)])] } };
    const only = { customFilter: customFilter ? { and: [customFilter, these] } : these, orNone: true, read: this.list.rows };
    try {
      return (await this.readCollection(0, this.loaderOf(these._id.inq.length), only)).rows;
    } catch (error) {
      if (error instanceof NoConnection) return [];
      throw error;
    }
  }

  /** Reads the rows that have moved up, when rows were removed and less than a page is left. It shows no loader. */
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
