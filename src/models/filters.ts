import type { WhereOperator } from '@contract/wire';
import type { FormFieldType } from '@helpers/field-types';
import type { RecordState } from '@helpers/record-states';

/** The operators of the backend; pages can also pass on others. */
export type FilterOperator = WhereOperator | (string & {});

/**
 * Connects a filter on related records with the main records: the value of the main record's `field` must be among the
 * `values` of the related ones.
 */
export interface SubQueryPath {
  field: string;
  values: string;
  leftJoin?: unknown;
  /** Archived records select main records as well: what was done in a closed store still counts. */
  withArchived?: boolean;
  /** The related collection. Needed where the condition's own `collectionName` says from where its values are chosen. */
  collectionName?: string;
}

/** A single condition. */
export interface FilterField {
  /** The attribute that is compared. It may be a path with dots. */
  field: string;
  operator: { _id: FilterOperator; title?: string };
  /** A value, a record, a list of either, a placeholder for a value of the session, a pattern or null. */
  value?: unknown;
  type?: FormFieldType;
  collectionName?: string;
  subQuery?: SubQueryPath;
  /** The attribute contains a list. */
  multiple?: boolean;
  /** The value may be a list with missing entries, which are sent as null. */
  handleUndefined?: boolean;
  /** A radius around an address, in kilometres. */
  radius?: number;
  /** A radius around a point, in metres. */
  max?: number;
  removeFromOffline?: boolean;
  interval?: boolean;
  /** In place of a value: the record must fit one of these groups. */
  groups?: Filters;
}

/** For "inq" only lists that surely have an entry: an empty one would select every record. `oneOf` takes any list. */
export function is(field: string, operator: 'inq', values: readonly [unknown, ...unknown[]]): FilterField;
export function is(field: string, operator: Exclude<WhereOperator, 'inq'>, value: unknown): FilterField;
export function is(field: string, operator: WhereOperator, value: unknown): FilterField {
  return { field, operator: { _id: operator }, value };
}

/**
 * The field has one of these values; without values no record matches. (An empty list would let all of them through, and `[null]` those
 * without the field.)
 */
export const oneOf = (field: string, values: readonly unknown[]): FilterField => ({
  field,
  // eslint-disable-next-line no-restricted-syntax -- The one place that knows what an empty list does.
  operator: { _id: 'inq' },
  value: values.length ? values : undefined,
});

/** The record must meet all conditions of at least one group. `field` is the one by which people know the condition. */
export const anyOf = (field: string, groups: Filters): FilterField => ({ field, operator: { _id: 'or' }, groups });

export const inState = ({ conditions }: RecordState): FilterField[] =>
  conditions.map(([field, operator, values]) => (operator === 'inq' ? is(field, operator, values) : is(field, operator, values)));

/** Leaves out to-dos that follow from answers: they name the campaign, too, but are none of its missions. */
export const NO_TODOS_FROM_ANSWERS = is('originalMissionId', 'exists', false);

/** A record must meet all conditions of at least one group. `[[]]` and `[]` filter nothing. */
export type Filters = FilterField[][];

/** An operator that people can choose for a field. */
export interface FieldOperator {
  /** The text key of its name. */
  title: string;
  _id: FilterOperator;
  /** The operator compares with a limit or with a pair of limits. */
  interval?: boolean;
}
