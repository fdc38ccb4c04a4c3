import type { WhereOperator } from '@contract/wire';
import type { FormFieldType } from '@design-system/foundation/helpers/field-types';

/** Operators of the backend; pages may pass others through. */
export type FilterOperator = WhereOperator | (string & {});

/** How a filter reaches the main records through related ones: its `field` is among their `values`. */
export interface SubQueryPath {
  field: string;
  values: string;
  leftJoin?: unknown;
  /** The related collection, when the condition's own `collectionName` says where its choices come from. */
  collectionName?: string;
}

/** One condition. */
export interface FilterField {
  /** The attribute that is tested; it may be dotted. */
  field: string;
  operator: { _id: FilterOperator; title?: string };
  /** A value, a record, a list of either, a session placeholder, a pattern or null. */
  value?: unknown;
  type?: FormFieldType;
  collectionName?: string;
  subQuery?: SubQueryPath;
  /** The attribute holds a list. */
  multiple?: boolean;
  /** The list may hold missing entries, which are sent as null. */
  handleUndefined?: boolean;
  /** Kilometres around an address. */
  radius?: number;
  /** Metres around a point. */
  max?: number;
  removeFromOffline?: boolean;
  interval?: boolean;
}

export const is = (field: string, operator: WhereOperator, value: unknown): FilterField => ({
  field,
  operator: { _id: operator },
  value,
});

/** Groups joined by "or"; the conditions of a group are joined by "and". `[[]]` and `[]` filter nothing. */
export type Filters = FilterField[][];

/** An operator offered for a field. */
export interface FieldOperator {
  /** Key of its label. */
  title: string;
  _id: FilterOperator;
  /** The operand is a bound or a pair of bounds. */
  interval?: boolean;
}
