/** Asks the owner of a list for its pages. */
import type { SortModel } from '@core/data/broker-options';
import type { GridProperties } from './grid-properties';
import type { GridFetchDataDetail, WaitingScroll } from './grid-types';

export class Paging {
  searchText = '';
  /** From 0. */
  currentPage = 0;
  private last?: GridFetchDataDetail;
  private sorts?: SortModel;
  /** A table that groups its records needs all of them. */
  private needsAll = false;
  /** What a calendar shows. */
  private period: { startDate?: Date; endDate?: Date } = {};

  constructor(private readonly list: GridProperties) {}

  /** Rows are there, and what was asked for last takes their place. */
  get isReplacing(): boolean {
    return this.list.isLoading && !this.last?.appendData;
  }

  /** The first page, in place of what is there. */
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
    const { extraFetchParams: extraParams = {} } = this.list;
    this.ask({ currentPage: 0, appendData: false, infiniteScroll, infiniteScrollType: 'pullToRefresh', extraParams });
  }

  next(infiniteScroll: WaitingScroll | null): void {
    // What follows depends on the rows that are still to come.
    if (this.isReplacing) return void infiniteScroll?.complete?.();
    this.ask({ currentPage: this.currentPage + 1, appendData: true, infiniteScroll, infiniteScrollType: 'infiniteScroll' });
  }

  /** The columns of a table, before the order of the list itself. */
  sortBy(sorts: SortModel): void {
    this.sorts = sorts;
    this.load();
  }

  /** Everything at once, as far as a table can hold it, until that is needed no longer. */
  needAll(isNeeded: boolean): void {
    this.needsAll = isNeeded;
    if (isNeeded && !this.last?.isWhole && !this.list.infiniteScrollDisabled) this.load();
  }

  /** The last request once more, after it failed. */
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
      ...request,
    };
    list.emit('fetchData', this.last);
  }
}
