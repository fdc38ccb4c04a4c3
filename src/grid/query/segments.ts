/**
 * Changes the filters and sorts of the query builder in their stored form. Each function returns a new object, so that
 * elements and pages notice the change.
 */
import { generateUniqueId } from '@helpers/ids';
import { compactList, isEmptyValue } from '@helpers/objects';
import { FormFieldType } from '@helpers/field-types';
import { type FilterInput, buildFilterDescriptor, isConditionOf } from '@forms/rules/filter-form';
import type { FieldFilter, SegmentOperators, SortsAndFilters } from '@models/sorts-and-filters';

export type Joined = 'and' | 'or';
/** A value that was entered for a field. `operator` says how the value is compared, for inputs that offer a choice. */
export interface Entered {
  field: FilterInput;
  value: unknown;
  operator?: unknown;
}

export const segmentsOf = (chosen?: SortsAndFilters | null): FilterInput[][] =>
  (chosen?.advancedSegments ?? []) as FilterInput[][];
export const operatorOf = (chosen: SortsAndFilters | null | undefined, index: number): Joined =>
  chosen?.advandedFiltersOperators?.subs?.[index] ?? 'and';

export function countFilters(chosen?: SortsAndFilters | null): number {
  const { filters = [], advancedFilters = [] } = chosen ?? {};
  return advancedFilters.reduce((sum, segment) => sum + (segment?.length ?? 0), filters.length);
}

/** Replaces the filter on a field, or removes it if there is no value. */
export function withFilter(chosen: SortsAndFilters | null | undefined, { field, value, operator }: Entered): SortsAndFilters {
  const isOf = (filter: FieldFilter): boolean => isConditionOf(filter, field);
  const filters = chosen?.filters ?? [];
  const values = valuesOf(field, value);
  const before = filters.find(isOf)?.operator;
  const added = isEmptyValue(values) ? [] : [buildFilterDescriptor(field, values, operator ?? before)];
  return { ...completed(chosen), filters: [...filters.filter((filter) => !isOf(filter)), ...added] };
}

/** Adds a field to a segment; without an index, to a new one. A field can stand in several segments, so it gets another name each time. */
export function withSegmentField(chosen: SortsAndFilters | null | undefined, field: FilterInput, index = -1): SortsAndFilters {
  const added = segmentField(field);
  const segments = segmentsOf(chosen);
  const advancedSegments =
    index < 0 ? [...segments, [added]] : segments.map((fields, at) => (at === index ? [...fields, added] : fields));
  return { ...completed(chosen), advancedSegments };
}

/** A condition without a value stays, as its input does. */
export function withSegmentFilter(chosen: SortsAndFilters | null | undefined, index: number, entered: Entered): SortsAndFilters {
  const { field, value, operator } = entered;
  const advancedFilters = segmentsOf(chosen).map((_, at) => chosen?.advancedFilters?.[at] ?? []);
  const before = advancedFilters[index].find(({ fieldname }) => fieldname === field.name);
  const condition = buildFilterDescriptor(field, valuesOf(field, value), operator ?? before?.operator);
  advancedFilters[index] = [...advancedFilters[index].filter((filter) => filter !== before), condition];
  return { ...completed(chosen), advancedFilters };
}

/** Removes a field. A segment without fields is removed together with its conditions and its operator. */
export function withoutSegmentField(chosen: SortsAndFilters, index: number, name: string): SortsAndFilters {
  const segments = segmentsOf(chosen);
  const left = segments[index]?.filter((field) => field.name !== name);
  if (!left || left.length === segments[index].length) return chosen;
  const { advancedFilters = [], advandedFiltersOperators: operators } = chosen;
  const conditions = segments.map((_, at) => advancedFilters[at] ?? []);
  conditions[index] = conditions[index].filter(({ fieldname }) => fieldname !== name);
  const without = <T>(list: T[]): T[] => (left.length ? list : list.toSpliced(index, 1));
  return {
    ...completed(chosen),
    advancedSegments: without(segments.with(index, left)),
    advancedFilters: without(conditions),
    advandedFiltersOperators: { ...operators, subs: without(segments.map((_, at) => operatorOf(chosen, at))) },
  };
}

/** With an index, sets the operator within that segment; otherwise the one between all segments. */
export function withOperator(chosen: SortsAndFilters | null | undefined, operator: Joined, index?: number): SortsAndFilters {
  const next = completed(chosen);
  const operators: SegmentOperators = { ...next.advandedFiltersOperators };
  if (index === undefined) operators.global = operator;
  else operators.subs = segmentsOf(chosen).map((_, at) => (at === index ? operator : operatorOf(chosen, at)));
  return { ...next, advandedFiltersOperators: operators };
}

/**
 * Adds the missing inputs to stored conditions, for example to those from the steps of an app: without inputs, nobody
 * could see or change them.
 */
export function withInputs(chosen: SortsAndFilters, fields: readonly FilterInput[]): SortsAndFilters {
  const { advancedFilters = [], advancedSegments } = chosen;
  if (advancedSegments?.length || !advancedFilters.length) return chosen;
  const inputOf = (filter: FieldFilter): FilterInput[] => {
    const { fieldname, fieldfiltername = fieldname } = filter;
    const field = fields.find((each) => isConditionOf({ ...filter, fieldfiltername }, each));
    return field ? [{ ...segmentField(field), name: fieldname }] : [];
  };
  return { ...chosen, advancedSegments: advancedFilters.map((filters) => (filters ?? []).flatMap(inputOf)) };
}

/** Turns simple filters into the first segment. As before, all of them must hold. */
export function asSegments(chosen: SortsAndFilters, fields: readonly FilterInput[]): SortsAndFilters {
  const { filters = [], advancedFilters = [], advandedFiltersOperators: operators } = chosen;
  const known = filters.flatMap((filter) => {
    const field = fields.find(({ name }) => name === filter.fieldname);
    if (!field) return [];
    const input = segmentField(field);
    return { input, filter: { ...filter, fieldname: input.name } };
  });
  if (!known.length) return chosen;
  const segments = segmentsOf(chosen);
  return {
    ...chosen,
    filters: [],
    advancedSegments: [known.map(({ input }) => input), ...segments],
    advancedFilters: [known.map(({ filter }) => filter), ...advancedFilters],
    advandedFiltersOperators: {
      global: segments.length ? 'and' : operators?.global,
      subs: ['and', ...segments.map((_, at) => operatorOf(chosen, at))],
    },
  };
}

/**
 * Turns segments into simple filters, where all of them must hold, and each is on another field. Lists with simple filters
 * could not show them otherwise.
 */
export function asSimple(chosen: SortsAndFilters, fields: readonly FilterInput[]): SortsAndFilters {
  const { filters = [], advancedFilters = [], advandedFiltersOperators: operators } = chosen;
  const segments = advancedFilters.map((segment) => (segment ?? []).filter(({ values }) => !isEmptyValue(values)));
  const isOneOfMany = segments.some((segment, at) => segment.length > 1 && operatorOf(chosen, at) === 'or');
  if (!segments.length || isOneOfMany || (segments.length > 1 && operators?.global !== 'and')) return chosen;
  const all = [...filters, ...segments.flat()];
  const known = all.flatMap((filter) => {
    const field = fields.find((each) => isConditionOf(filter, each));
    return field ? { ...filter, fieldname: field.name } : [];
  });
  if (new Set(known.map(({ fieldname }) => fieldname)).size < all.length) return chosen;
  return { ...chosen, filters: known, advancedSegments: [], advancedFilters: [] };
}

const segmentField = (field: FilterInput): FilterInput => ({
  ...field,
  filterName: field.filterName ?? field.name,
  name: generateUniqueId(),
});

const completed = (chosen?: SortsAndFilters | null): SortsAndFilters => ({
  filters: [],
  sorts: [],
  advandedFiltersOperators: { subs: [] },
  ...chosen,
});

function valuesOf(field: FilterInput, value: unknown): unknown {
  return field.type === FormFieldType.missionfield ? value : compactList([value].flat());
}
