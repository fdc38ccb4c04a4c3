import type { FilterOperator, SubQueryPath } from './filters';

/** One condition as the filter inputs of lists give it. */
export interface FieldFilter {
  fieldname: string;
  /** The attribute that it applies to. */
  fieldfiltername: string;
  /** "filtertext", "filternumber", "filterdate", "filterautocomplete" …; what the values look like depends on it. */
  type?: string;
  /** The field's own type. */
  originalFieldType?: string;
  values?: unknown;
  operator?: FilterOperator | { _id: FilterOperator } | null;
  multiple?: boolean;
  handleUndefined?: boolean;
  subQuery?: SubQueryPath | null;
  /** The condition is on related records. */
  isSubQuery?: boolean;
  collectionName?: string;
  idOnly?: boolean;
  idAttributeName?: string;
}

/** How filters are joined; the key in stored queries is spelled `advandedFiltersOperators`. */
export interface SegmentOperators {
  /** Between the segments; "or" when absent. */
  global?: 'and' | 'or' | null;
  /** Within each segment; "and" when absent. */
  subs?: ('and' | 'or' | null | undefined)[];
}

/** What a user chose in the query builder of a list; stored as it is. */
export interface SortsAndFilters {
  filters?: FieldFilter[];
  sorts?: { colId: string; sort: string }[];
  advancedFilters?: (FieldFilter[] | null | undefined)[];
  advancedSegments?: unknown[][];
  advandedFiltersOperators?: SegmentOperators;
}
