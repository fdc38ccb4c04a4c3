/** The data that a list and its page exchange. */
import type { SortModel } from '@core/data/broker-options';
import type { SortsAndFilters } from '@models/sorts-and-filters';

export interface MapPosition {
  latitude?: number;
  longitude?: number;
  zoom?: number;
}

/** An element that waits for rows: the one that loads more at the end, or the one that reloads a list when it is pulled down. */
export interface WaitingScroll {
  complete?(): unknown;
  disabled?: boolean;
}

/** Sent when the list needs records. */
export interface GridFetchDataDetail {
  search?: string | null;
  /** Counted from 0. */
  currentPage: number;
  /** Requests all records instead of one page, up to the number that a table can hold. */
  isWhole?: boolean;
  pageSize?: number;
  /** The records are added to those in the list; otherwise they replace them. */
  appendData?: boolean;
  /** The element that waits for this page. Its `complete` must be called when the records have arrived. */
  infiniteScroll?: WaitingScroll | null;
  infiniteScrollType?: 'infiniteScroll' | 'pullToRefresh';
  extraParams?: Record<string, unknown>;
  /** The place around which to search. */
  customPosition?: MapPosition | null;
  /** The visible days of a calendar; `endDate` itself is not included. */
  startDate?: Date | null;
  endDate?: Date | null;
  /** For a list that is a form field: its filters and sorts. */
  sortsAndFilters?: SortsAndFilters | null;
  /** The records that this list has already. The form adds the new page to them. */
  tmpValues?: GridItem[];
  /** The table is sorted by these columns. */
  sorts?: SortModel | null;
  groupKeys?: string[] | null;
}

/** A record was moved to another time in the calendar. */
export interface CalendarMove {
  item: GridItem;
  start: Date;
}

/**
 * The reason why rows are missing, which the page sets as `failure`: the request has failed, or the device has no copy of
 * these records. The message stands instead of the rows, or below existing ones. "Try again" repeats the last request.
 */
export type GridFailure = 'failed' | 'offline';

/** A record of the list. The lists of pickers can also contain plain ids and texts. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type GridItem = any;

/** Asks the application for a query that stands for the selected records. Sent as the host request "grid-query". */
export interface GridQueryRequest {
  collectionName?: string | null;
  search?: string | null;
  keepSelection?: boolean;
  selection: GridItem[];
  selectionRemoved: GridItem[];
  fields?: string[] | null;
  subQuery?: unknown;
  customFilter?: unknown;
  filters?: unknown;
  sorts?: unknown;
  /** Missing when all records are selected and have not been counted. */
  totalSelected?: number;
  sortsAndFilters?: SortsAndFilters | null;
  tags?: string[] | null;
  isSelectAll: boolean;
  isAutocomplete?: boolean;
  total?: number | null;
}

/** The selection as a query. A field can store it, and a list that gets it back shows the same selection. */
export interface GridQueryValue {
  query?: unknown;
  search?: string | null;
  tags?: string[] | null;
  /** Missing when nothing is selected. */
  total?: number | null;
  mode?: 'selection' | 'query';
  sortsAndFilters?: SortsAndFilters | null;
  /** Misspelt, as in stored values. */
  selectiondIds?: string[];
  selectionRemovedIds?: string[];
}

export interface CustomView {
  _id: string;
  name?: string;
  description?: string;
  /** Other people can use the view, too. */
  public?: boolean;
  /** The people and groups who can use it, including its creator. */
  group?: string[];
  creatorRef?: string;
}
