/** Asks the owner of a list for its pages. */
import type { GridProperties } from './grid-properties';
import type { GridFetchDataDetail, WaitingScroll } from './grid-types';

export class Paging {
  searchText = '';
  /** From 0. */
  currentPage = 0;
  private last?: GridFetchDataDetail;

  constructor(private readonly list: GridProperties) {}

  /** Rows are there, and what was asked for last takes their place. */
  get isReplacing(): boolean {
    return this.list.isLoading && !this.last?.appendData;
  }

  /** The first page, in place of what is there. */
  load(): void {
    this.ask({ currentPage: 0, appendData: false, customPosition: null });
  }

  refresh(infiniteScroll?: WaitingScroll | null): void {
    const { extraFetchParams: extraParams = {} } = this.list;
    this.ask({ currentPage: 0, appendData: false, infiniteScroll, infiniteScrollType: 'pullToRefresh', extraParams });
  }

  next(infiniteScroll: WaitingScroll | null): void {
    this.ask({ currentPage: this.currentPage + 1, appendData: true, infiniteScroll, infiniteScrollType: 'infiniteScroll' });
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
      ...{ startDate: null, endDate: null },
      sortsAndFilters: list.isFormField ? list.sortsAndFilters : null,
      ...(list.isFormField && { tmpValues: list.items ?? [] }),
      ...request,
    };
    list.emit('fetchData', this.last);
  }
}
