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
  /** Not a page: all records, up to what a table can hold. */
  isWhole?: boolean;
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
  /** The records that such a list has: the form adds the page to them. */
  tmpValues?: GridItem[];
  /** The data grid sorts by its columns and opens branches of its tree. */
  sorts?: SortModel | null;
  groupKeys?: string[] | null;
}

/** A record was put on another time of the calendar. */
export interface CalendarMove {
  item: GridItem;
  start: Date;
  end: Date;
}

/**
 * Why rows are missing, given to the list as its `failure`: the page could not be read, or the device keeps no copy of such
 * records. It stands in place of the rows or below those that are there; "Try again" repeats the last request.
 */
export type GridFailure = 'failed' | 'offline';

/** A record of the list. Pickers also list plain ids and texts. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type GridItem = any;

/** Asks the application for the query that stands for what is chosen, as the host request "grid-query". */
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
  /** Unknown while everything is chosen of a list that nobody has counted. */
  totalSelected?: number;
  sortsAndFilters?: SortsAndFilters | null;
  tags?: string[] | null;
  isSelectAll: boolean;
  isAutocomplete?: boolean;
  total?: number | null;
}

/** What is chosen, as a query: a field may store it, and a list that gets it back shows the same choice. */
export interface GridQueryValue {
  query?: unknown;
  search?: string | null;
  tags?: string[] | null;
  /** Nothing when nothing is chosen. */
  total?: number | null;
  mode?: 'selection' | 'query';
  sortsAndFilters?: SortsAndFilters | null;
  /** Spelled as stored values have it. */
  selectiondIds?: string[];
  selectionRemovedIds?: string[];
}

export interface CustomView {
  _id: string;
  name?: string;
  description?: string;
  /** Others see it, too. */
  public?: boolean;
  /** Who reads it, its creator among them. */
  group?: string[];
  creatorRef?: string;
}
