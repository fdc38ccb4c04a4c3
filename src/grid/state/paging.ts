/** Asks the page of a list for records. */
import type { SortModel } from '@core/data/broker-options';
import type { GridProperties } from './grid-properties';
import type { GridFetchDataDetail, WaitingScroll } from './grid-types';

export class Paging {
  searchText = '';
  /** Counted from 0. */
  currentPage = 0;
  private last?: GridFetchDataDetail;
  private sorts?: SortModel;
  /** A table with groups needs all records. */
  private needsAll = false;
  /** The visible days of a calendar. */
  private period: { startDate?: Date; endDate?: Date } = {};

  constructor(private readonly list: GridProperties) {}

  /** Whether the present records are about to be replaced by those that were requested. */
  get isReplacing(): boolean {
    return this.list.isLoading && !this.last?.appendData;
  }

  /** Requests the first page, which replaces the present records. */
  load(): void {
    const { displayType, currentPosition } = this.list;
    const customPosition = displayType === 'card-map' ? (currentPosition ?? null) : null;
    this.ask({ currentPage: 0, appendData: false, customPosition });
  }

  showPeriod(startDate: Date, endDate: Date): void {
    const { last } = this;
    if (+startDate === Number(last?.startDate) && +endDate === Number(last?.endDate)) return;
    this.period = { startDate, endDate };
    this.load();
  }

  refresh(infiniteScroll?: WaitingScroll | null): void {
    this.ask({ currentPage: 0, appendData: false, infiniteScroll, infiniteScrollType: 'pullToRefresh' });
  }

  next(infiniteScroll: WaitingScroll | null): void {
    // The records that are still loading decide what comes next.
    if (this.isReplacing) return void infiniteScroll?.complete?.();
    this.ask({ currentPage: this.currentPage + 1, appendData: true, infiniteScroll, infiniteScrollType: 'infiniteScroll' });
  }

  /** The columns by which the table is sorted; they go before the list's own order. It sorts all records of a list itself. */
  sortBy(sorts: SortModel, isComplete: boolean): void {
    this.sorts = sorts;
    if (!isComplete) this.load();
  }

  /** Requests all records that a table can hold, as long as they are needed. */
  needAll(isNeeded: boolean): void {
    this.needsAll = isNeeded;
    // After another display, the records on their way are again the first ones only, even if all were there before.
    const hasAll = this.list.infiniteScrollDisabled && !this.isReplacing;
    if (isNeeded && !this.last?.isWhole && !hasAll) this.load();
  }

  /** Repeats the last request after a failure. */
  again(): void {
    if (this.last) this.ask({ ...this.last, infiniteScroll: null });
    else this.load();
  }

  private ask(request: Partial<GridFetchDataDetail> & Pick<GridFetchDataDetail, 'currentPage'>): void {
    const { list } = this;
    if (!list.isConnected) return;
    this.currentPage = request.currentPage;
    list.chosenOnly = null;
    this.last = {
      search: this.searchText,
      pageSize: list.pageSize,
      startDate: null,
      endDate: null,
      ...(list.displayType === 'calendar' && this.period),
      ...(this.sorts?.length && { sorts: this.sorts }),
      ...(this.needsAll && list.displayType === 'card-grid' && { isWhole: true }),
      sortsAndFilters: list.isFormField ? list.sortsAndFilters : null,
      ...(list.isFormField && { tmpValues: list.items ?? [] }),
      extraParams: list.extraFetchParams ?? {},
      ...request,
    };
    // Pages set this themselves while they load; forms don't.
    if (list.isFormField) list.isLoading = true;
    list.emit('fetchData', this.last);
  }
}
