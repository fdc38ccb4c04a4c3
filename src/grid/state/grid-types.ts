/** What a list and its owner tell each other. */
import type { SortModel } from '@core/data/broker-options';
import type { SortsAndFilters } from '@models/sorts-and-filters';

export interface MapPosition {
  latitude?: number;
  longitude?: number;
  zoom?: number;
}

/** An element that waits for rows: endless scrolling, or pulling to refresh. */
export interface WaitingScroll {
  complete?(): unknown;
  disabled?: boolean;
}

/** The list needs a page of rows. */
export interface GridFetchDataDetail {
  search?: string | null;
  /** From 0. */
  currentPage: number;
  pageSize?: number;
  /** The page follows the rows that are there; else it takes their place. */
  appendData?: boolean;
  /** Who asked: it is completed with the answer. */
  infiniteScroll?: WaitingScroll | null;
  infiniteScrollType?: 'infiniteScroll' | 'pullToRefresh';
  extraParams?: Record<string, unknown>;
  /** Around where to search. */
  customPosition?: MapPosition | null;
  /** The visible range of a calendar, without its end. */
  startDate?: Date | null;
  endDate?: Date | null;
  /** Of a list that is a form field. */
  sortsAndFilters?: SortsAndFilters | null;
  /** The data grid sorts by its columns and opens branches of its tree. */
  sorts?: SortModel | null;
  groupKeys?: string[] | null;
}

/**
 * Why rows are missing, given to the list as its `failure`: the page could not be read, or the device keeps no copy of such
 * records. It stands in place of the rows or below those that are there; "Try again" repeats the last request.
 */
export type GridFailure = 'failed' | 'offline';
