/**
 * What the query builder makes of a stored choice of filters and sorts. Every function answers with a new one, so that
 * elements and pages see the change.
 */
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import { compactList, isEmptyValue } from '@design-system/foundation/helpers/objects';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { type FilterInput, buildFilterDescriptor, isConditionOf } from '@forms/rules/filter-form';
import type { FieldFilter, SegmentOperators, SortsAndFilters } from '@models/sorts-and-filters';

export type Joined = 'and' | 'or';
/** What was entered for a field. `operator`: how the values are meant, where the input asks for it. */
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
  return advancedFilters.length ? advancedFilters.reduce((sum, segment) => sum + (segment?.length ?? 0), 0) : filters.length;
}

/** One filter a field: it takes the place of the one before, or removes it. */
export function withFilter(chosen: SortsAndFilters | null | undefined, { field, value, operator }: Entered): SortsAndFilters {
  const isOf = (filter: FieldFilter): boolean => isConditionOf(filter, field);
  const filters = chosen?.filters ?? [];
  const values = valuesOf(field, value);
  const before = filters.find(isOf)?.operator;
  const added = isEmptyValue(values) ? [] : [buildFilterDescriptor(field, values, operator ?? before)];
  return { ...completed(chosen), filters: [...filters.filter((filter) => !isOf(filter)), ...added] };
}

/** Without an index the field begins a segment of its own. It can stand in several, so each time it has another name. */
export function withSegmentField(chosen: SortsAndFilters | null | undefined, field: FilterInput, index = -1): SortsAndFilters {
  const added = segmentField(field);
  const segments = segmentsOf(chosen);
  const advancedSegments =
    index < 0 ? [...segments, [added]] : segments.map((fields, at) => (at === index ? [...fields, added] : fields));
  return { ...completed(chosen), advancedSegments };
}

/** An emptied condition stays: its input does, too. */
export function withSegmentFilter(chosen: SortsAndFilters | null | undefined, index: number, entered: Entered): SortsAndFilters {
  const { field, value, operator } = entered;
  const advancedFilters = segmentsOf(chosen).map((_, at) => chosen?.advancedFilters?.[at] ?? []);
  const before = advancedFilters[index].find(({ fieldname }) => fieldname === field.name);
  const condition = buildFilterDescriptor(field, valuesOf(field, value), operator ?? before?.operator);
  advancedFilters[index] = [...advancedFilters[index].filter((filter) => filter !== before), condition];
  return { ...completed(chosen), advancedFilters };
}

/** A segment without fields goes, with its conditions and its operator. */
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

/** `index`: within a segment; else between all of them. */
export function withOperator(chosen: SortsAndFilters | null | undefined, operator: Joined, index?: number): SortsAndFilters {
  const next = completed(chosen);
  const operators: SegmentOperators = { ...next.advandedFiltersOperators };
  if (index === undefined) operators.global = operator;
  else operators.subs = segmentsOf(chosen).map((_, at) => (at === index ? operator : operatorOf(chosen, at)));
  return { ...next, advandedFiltersOperators: operators };
}

/** What was stored without its inputs, as by steps of an app, gets them back: nobody could read or change it. */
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

/** Simple filters as the first segment: all of them must hold, as before. */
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
