import type { StateKind } from '@helpers/record-states';
import type { FilterOperator, SubQueryPath } from './filters';

/** A single condition, as the filter inputs of lists create it. */
export interface FieldFilter {
  fieldname: string;
  /** The attribute that is compared. */
  fieldfiltername: string;
  /** "filtertext", "filternumber", "filterdate", "filterautocomplete" …; the form of the values depends on it. */
  type?: string;
  /** The type of the filtered field. */
  originalFieldType?: string;
  values?: unknown;
  operator?: FilterOperator | { _id: FilterOperator } | null;
  multiple?: boolean;
  handleUndefined?: boolean;
  /** The values are states of this kind. */
  states?: StateKind;
  /** The attribute that is compared in records without the first one. */
  otherwise?: string;
  subQuery?: SubQueryPath | null;
  /** The condition is about related records. */
  isSubQuery?: boolean;
  collectionName?: string;
  idOnly?: boolean;
  idAttributeName?: string;
}

/** How filters are combined. In stored queries, the misspelt name `advandedFiltersOperators` is used. */
export interface SegmentOperators {
  /** Between the segments; "or" by default. */
  global?: 'and' | 'or' | null;
  /** Within each segment; "and" by default. */
  subs?: ('and' | 'or' | null | undefined)[];
}

/** The filters and the order that a user has chosen in the query builder of a list; stored in this form. */
export interface SortsAndFilters {
  filters?: FieldFilter[];
  sorts?: { colId: string; sort: string }[];
  advancedFilters?: (FieldFilter[] | null | undefined)[];
  advancedSegments?: unknown[][];
  advandedFiltersOperators?: SegmentOperators;
}
