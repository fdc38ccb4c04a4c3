import { baseCollectionName } from '@contract/collections';
import type { EntityBase, EntityQuery, PipelineStage } from '@contract/wire';
import type { TranslateService } from '@core/services/translate.service';
import { filterItems } from '@helpers/filter-items';
import { type Filters, ModelRegistry } from '@models';
import {
  type Observable,
  type ObservableInput,
  debounceTime,
  defer,
  distinctUntilChanged,
  finalize,
  from,
  map,
  of,
  switchMap,
  tap,
} from 'rxjs';
import type { AggregateQueryOptions, CountOptions, GetAllOptions, PagedResult, SortModel } from './broker-options';
import type { BrokerService } from './broker.service';
import { getCollectionName } from './entity-preparation';
import { sourcesOf } from './offline/document-rows';
import { selectRecords } from './offline/offline-evaluator';
import type { Taker } from '@helpers/taker';

const PAGE_SIZE = 21;
/** How long typing must pause before a search begins. */
const PAUSE = 400;

/**
 * Makes a pipeline, or its stand-in for offline use, for each page of a list. The filters include conditions on fields that
 * only the pipeline works out: it has to apply those itself.
 */
type ForPage<Result> = (
  skip: number,
  limit: number,
  sortModel: SortModel | null,
  search: string | null,
  filters: Filters,
  queryBuilderFilters?: Filters | null,
) => Result;

type Passed =
  | 'orNone'
  | 'read'
  | 'fields'
  | 'include'
  | 'queryBuilderFilters'
  | 'subQuery'
  | 'customFilter'
  | 'campaignFields'
  | 'suffix'
  | 'hint';

export interface DataLoaderOptions extends Pick<
  GetAllOptions,
  Passed | 'tag' | 'tagField' | 'cacheId' | 'extraParams' | 'advancedFindOptions'
> {
  /** The first page is 0. */
  currentPage?: number;
  search?: string | null;
  filters?: Filters | null;
  sortModel?: SortModel | null;
  /** Makes what the caller gets in place of the page; with `mapTransformAsync` it answers a stream or a promise of that. */
  mapTransform?: Taker<[page: unknown, search: string | null, filters: Filters, index: number, pageSize: number]> | null;
  mapTransformAsync?: boolean;
  aggregateOptions?: ForPage<PipelineStage[]> | null;
  aggregateOptionsOffline?: ForPage<AggregateQueryOptions['aggregateOptionsOffline']> | null;
  includeCount?: boolean | null;
  preventCount?: boolean | null;
}

export type DebouncedOptions = Omit<DataLoaderOptions, 'currentPage' | 'search'> & {
  start?: number;
  search?: Observable<string> | null;
};

/** The options of a load, with defaults for what callers may leave out. */
type Request = DataLoaderOptions & { currentPage: number; search: string | null; filters: Filters; sortModel: SortModel | null };

const onId = (sort: SortModel[number]): SortModel[number] =>
  typeof sort === 'string' ? sort.replace(/^\S+/, '_id') : { ...sort, colId: '_id' };

const isPage = (answer: unknown): answer is PagedResult<unknown> => Array.isArray((answer as PagedResult | null)?.data);

/**
 * Loads a list page by page: from items in memory, from a pipeline that the list builds for each page, or from its
 * collection. Counting costs the backend a search of its own, so only lists that ask for it pay for it.
 */
export class DataLoader {
  readonly collectionName: string;
  pageSize: number;
  /** The page that was delivered last. */
  currentPage = 0;
  total = 0;
  loadingPageCount: unknown;
  /** The collections on which the answers depend, also by related queries and joins. */
  readonly readFrom = new Set<string>();
  private running = 0;

  constructor(
    private readonly broker: BrokerService,
    collectionName?: string | null,
    private readonly items: unknown[] | null = null,
    pageSize: unknown = null,
    private readonly translateValues: boolean | null = null,
    private readonly translate: Pick<TranslateService, 'get'> | null = null,
    private readonly looseCount: boolean | null = null,
  ) {
    this.collectionName = collectionName ? ModelRegistry.fixCollectionName(collectionName) : '';
    this.noteCollections({ collectionName: this.collectionName });
    this.pageSize = typeof pageSize === 'number' && pageSize > 0 ? pageSize : PAGE_SIZE;
  }

  get totalPage(): number {
    return Math.ceil(this.total / this.pageSize);
  }

  /** True from the start of a load until its page is delivered or has failed. */
  get loading(): boolean {
    return this.running > 0;
  }

  /** One page, or what `mapTransform` makes of it. */
  load<T = PagedResult>(options: DataLoaderOptions): Observable<T> {
    const { currentPage = 0, search, filters, sortModel = null } = options;
    const request = { ...options, currentPage, search: search?.trim() || null, filters: filters ?? [], sortModel };
    return defer(() => {
      this.running++;
      this.noteCollections(options.subQuery);
      let isRunning = true;
      const end = (): void => {
        if (isRunning) this.running--;
        isRunning = false;
      };
      return this.loadFrom(request).pipe(tap(end), finalize(end));
    }) as Observable<T>;
  }

  loadWithSearch<T = PagedResult>(options: DataLoaderOptions = {}): Observable<T> {
    return this.load(options);
  }

  /** Loads the first page anew whenever typing pauses with another text. The page of a former text is dropped if it comes late. */
  loadWithSearchDebounce<T = PagedResult>({ start = 0, search, ...options }: DebouncedOptions): Observable<T> {
    if (!search) return this.load({ ...options, currentPage: start });
    return search.pipe(
      debounceTime(PAUSE),
      distinctUntilChanged(),
      switchMap((text) => this.load<T>({ ...options, currentPage: start, search: text })),
    );
  }

  /** The query with which `load` would ask the backend for the page. */
  getQuery({ currentPage = 0, sortModel, ...options }: DataLoaderOptions): EntityQuery {
    const { pageSize: limit, collectionName } = this;
    return this.broker.getQuery({ ...options, collectionName, sorts: sortModel, skip: currentPage * limit, limit });
  }

  getCount(
    search?: string | null,
    filters?: Filters | null,
    subQuery: CountOptions['subQuery'] = null,
    customFilter: CountOptions['customFilter'] = null,
    queryBuilderFilters: Filters | null = null,
    campaignFields?: CountOptions['campaignFields'],
    suffix?: string,
  ): Observable<PagedResult<never>> {
    const { collectionName } = this;
    return this.broker
      .getCount({ collectionName, search, filters, subQuery, customFilter, queryBuilderFilters, campaignFields, suffix })
      .pipe(tap(({ count }) => (this.total = count)));
  }

  /** Lists show records, so a plain value becomes a record with that value as its `_id`. */
  convertItem(item: unknown): unknown {
    if (typeof item !== 'object' || item === null) return { _id: String(item ?? undefined) };
    const names = Object.keys(item);
    return names.length === 1 && names[0] === '_id' ? { _id: (item as EntityBase)._id } : item;
  }

  private noteCollections(question: unknown): void {
    if (typeof question !== 'object' || question === null) return;
    for (const [key, value] of Object.entries(question)) {
      if (value && ['collectionName', 'from'].includes(key)) {
        for (const name of sourcesOf(baseCollectionName(getCollectionName(String(value))))) this.readFrom.add(name);
      } else this.noteCollections(value);
    }
  }

  private loadFrom(request: Request): Observable<unknown> {
    const isLocal = this.items?.length || !this.collectionName;
    if (!isLocal && request.aggregateOptions) return this.loadAggregation(request);
    const page = isLocal ? this.transformed(this.pageOfItems(request), request) : this.loadQuery(request);
    return page.pipe(map((rows) => (Array.isArray(rows) ? { count: this.total, data: rows as unknown[] } : rows)));
  }

  private pageOfItems({ currentPage, search, sortModel }: Request): PagedResult<unknown> {
    const { pageSize, translateValues, translate } = this;
    const texts = { translateValues, ...(translate && { translate: (key: string) => translate.get(key) }) };
    const records = (this.items ?? []).map((item) => this.convertItem(item)) as EntityBase[];
    const found = filterItems(records, search, texts) ?? [];
    // Plain texts are records with an `_id` only, so they are sorted by it whichever column was chosen.
    const isPlain = found.every((record) => Object.keys(record).length === 1);
    const sorts = isPlain ? sortModel?.slice(0, 1).map((sort) => onId(sort)) : sortModel;
    const sorted = sorts?.length ? selectRecords(found, { sorts }) : found;
    this.total = sorted.length;
    this.currentPage = currentPage;
    return { count: this.total, data: sorted.slice(currentPage * pageSize, (currentPage + 1) * pageSize) };
  }

  private loadAggregation(request: Request): Observable<unknown> {
    const { currentPage, search, filters, sortModel, includeCount, aggregateOptions, aggregateOptionsOffline } = request;
    const { queryBuilderFilters, preventCount, cacheId, customFilter, subQuery } = request;
    const forPage = [currentPage * this.pageSize, this.pageSize, sortModel, search, filters, queryBuilderFilters] as const;
    const stages = aggregateOptions?.(...forPage);
    this.noteCollections(stages);
    const answer = this.broker.aggregateQuery<unknown>({
      collectionName: this.collectionName,
      filters,
      queryBuilderFilters,
      aggregateOptions: stages,
      search,
      excludedFields: ModelRegistry.getModelByCollectionName(this.collectionName)?.calculatedFields ?? null,
      includeCount,
      preventCount,
      cacheId,
      customFilter,
      subQuery,
      aggregateOptionsOffline: aggregateOptionsOffline?.(...forPage) ?? null,
    });
    return answer.pipe(
      switchMap((rows) => this.transformed(rows, request)),
      map((page) => {
        this.currentPage = currentPage;
        if (includeCount) this.total = (page as PagedResult | null)?.count ?? this.total;
        return isPage(page) || (includeCount && !Array.isArray(page)) ? page : { data: page ?? [] };
      }),
    );
  }

  private loadQuery(request: Request): Observable<unknown> {
    const { currentPage, includeCount, sortModel, mapTransform: _, mapTransformAsync: __, ...options } = request;
    const { collectionName, pageSize: limit, looseCount } = this;
    const skip = currentPage * limit;
    const answer = this.broker.getAll<unknown>({
      ...options,
      collectionName,
      sorts: sortModel,
      skip,
      limit,
      looseCount,
      noCount: !includeCount,
    });
    return answer.pipe(
      switchMap((rows) => {
        if (isPage(rows) && rows.problem) throw new Error(rows.problem);
        this.currentPage = currentPage;
        const data = isPage(rows) ? rows.data : rows;
        this.total = (includeCount && isPage(rows) ? rows.count : Math.max(this.total, -1)) ?? 0;
        return this.transformed({ count: this.total, data }, request);
      }),
    );
  }

  private transformed(page: unknown, request: Request): Observable<unknown> {
    const { mapTransform, mapTransformAsync, search, filters, currentPage } = request;
    if (!mapTransform) return of(page);
    const result = mapTransform(page, search, filters, currentPage, this.pageSize);
    return mapTransformAsync ? from(result as ObservableInput<unknown>) : of(result);
  }
}
