/** Turns what people choose in the filters of a list into conditions of the broker. */
import { DateFilterOperator, dateFilterToRange } from '@helpers/date-filters';
import { dayOf } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { NumberFilterOperator, TextFilterOperator } from '@helpers/filter-operators';
import { compactList, isEmptyValue } from '@helpers/objects';
import { RECORD_STATES, type RecordState } from '@helpers/record-states';
import { anyOf, type FilterField, type FilterOperator, type Filters, inState, is } from '@models/filters';
import type { FieldFilter, SegmentOperators } from '@models/sorts-and-filters';

interface Choice {
  operator?: string;
  value?: unknown;
}
type Condition = [operator: FilterOperator, value: unknown];

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);

export interface AutocompleteFilter {
  values?: unknown;
  idOnly?: boolean;
  idAttributeName?: string;
}

/** The ids of the chosen values, in their order; undefined for a choice that has no id. */
export function cleanupAutocompleteValues({ values, idOnly, idAttributeName = '_id' }: AutocompleteFilter): unknown[] {
  if (!Array.isArray(values)) return [];
  return values.map((value: unknown) => {
    if (!isRecord(value)) return value === '' || value === null ? undefined : value;
    if (typeof value['_id'] === 'boolean') return value['_id'];
    if (!('_id' in value)) return undefined;
    return idOnly ? value[idAttributeName] : value['_id'] || value;
  });
}

/**
 * Turns a filter of a list into conditions, all of which must hold. Conditions on related records apply to the whole list, so
 * only the first group of filters (`groupIndex` 0) gets them.
 */
export function convertEntitySearchToFilterField(filter: FieldFilter, groupIndex = 0): FilterField[] {
  const { fieldfiltername: field, type, originalFieldType, subQuery, collectionName, multiple, handleUndefined } = filter;
  const isRelated = !!filter.isSubQuery && !!subQuery;
  // Filters that ask whether related records exist become the `subQuery` of the list, not conditions on its own fields.
  if ([type, originalFieldType].includes(FormFieldType.subquery) || (isRelated && groupIndex > 0)) return [];
  const conditions = conditionsOf(filter).map(([operator, value]) => ({
    field,
    operator: { _id: operator },
    value,
    ...(originalFieldType === FormFieldType.catalog && { type: FormFieldType.catalog }),
    ...(multiple && { multiple }),
    ...(handleUndefined && { handleUndefined }),
  }));
  return inGroups(filter, conditions).map((condition) => ({ ...condition, ...(isRelated && { subQuery, collectionName }) }));
}

/** Some filters ask for more than their own field. */
function inGroups({ fieldfiltername: field, states, otherwise }: FieldFilter, conditions: FilterField[]): FilterField[] {
  if (!conditions.length) return [];
  if (states) {
    const known: Partial<Record<string, RecordState>> = RECORD_STATES[states];
    const chosen = conditions.flatMap(({ value }) => value).flatMap((name) => known[String(name)] ?? []);
    return [anyOf(field, chosen.map(inState))];
  }
  if (!otherwise) return conditions;
  const others = conditions.map((condition) => ({ ...condition, field: otherwise }));
  return [anyOf(field, [conditions, [is(field, 'inq', [null]), ...others]])];
}

function conditionsOf(filter: FieldFilter): Condition[] {
  const { type, values } = filter;
  const [first] = [values].flat() as unknown[];
  const choice = isRecord(first) && 'operator' in first ? (first as Choice) : undefined;
  if (type === 'filtertext' || type === 'text') return textConditions(choice ?? { value: first });
  if (type === 'filternumber' || type === 'number') return numberConditions(choice ?? { value: first });
  if (type === 'filterdate' || type === 'date')
    return dateConditions(choice ?? { value: values }, filter.originalFieldType === FormFieldType.date);
  return choiceConditions(filter);
}

const TEXT_OPERATORS: Record<string, FilterOperator> = {
  [TextFilterOperator.is]: 'eq',
  [TextFilterOperator.isNot]: 'neq',
  [TextFilterOperator.contains]: 'like',
  [TextFilterOperator.doesNotContain]: 'nlike',
};

const textConditions = ({ operator = TextFilterOperator.contains, value }: Choice): Condition[] =>
  isEmptyValue(value) ? [] : [[TEXT_OPERATORS[operator] ?? 'like', value]];

const NUMBER_OPERATORS: Record<string, FilterOperator> = {
  [NumberFilterOperator.equal]: 'eq',
  [NumberFilterOperator.greaterThan]: 'gt',
  [NumberFilterOperator.lessThan]: 'lt',
};

function numberConditions({ operator = NumberFilterOperator.equal, value }: Choice): Condition[] {
  if (operator !== NumberFilterOperator.between) {
    return isEmptyValue(value) ? [] : [[NUMBER_OPERATORS[operator] ?? 'eq', Number(value)]];
  }
  const [low, high] = [value].flat() as unknown[];
  const bounds: Condition[] = [
    ['gte', low],
    ['lte', high],
  ];
  return bounds.flatMap(([bound, limit]) => (isEmptyValue(limit) ? [] : [[bound, Number(limit)] as Condition]));
}

/** `isDay`: the field holds a day without a time. It is compared as a day, whatever the time zone. */
function dateConditions({ operator, value }: Choice, isDay: boolean): Condition[] {
  const days = compactList([value].flat() as unknown[]);
  const chosen = operator ?? (days.length > 1 ? DateFilterOperator.absoluteRange : DateFilterOperator.absoluteOn);
  const period = { operator: chosen as DateFilterOperator, value: operator ? value : days.length > 1 ? days : days[0] };
  const { startDate, endDate } = dateFilterToRange(period) ?? {};
  if (isDay && (startDate || endDate)) return [['days', [startDate, endDate].map((bound) => dayOf(bound) || null)]];
  return [...(startDate ? [['gte', startDate] as Condition] : []), ...(endDate ? [['lte', endDate] as Condition] : [])];
}

function choiceConditions(filter: FieldFilter): Condition[] {
  const { values, operator, originalFieldType, type, handleUndefined } = filter;
  const chosen = cleanupAutocompleteValues({ ...filter, values: [values].flat() });
  const [first] = chosen;
  if (typeof first === 'boolean') {
    const kind = originalFieldType ?? type;
    if (kind === FormFieldType.ref) return [['exists', first]];
    // A switch that nobody has ever set has no value in the record, and counts as off.
    return first ? [['eq', true]] : [['neq', true]];
  }
  const wanted = handleUndefined ? chosen : compactList(chosen);
  if (!wanted.length) return [];
  return [[(typeof operator === 'string' ? operator : operator?._id) ?? 'inq', wanted]];
}

/**
 * Turns the segments of the query builder into groups joined by "or". When the segments are joined by "and", a segment of "or"
 * filters gives several groups: one for each combination, such as (a or b) and c → (a and c) or (b and c).
 */
export function mergeQueryBuilderFilters(
  segments: readonly (readonly (FieldFilter | FilterField)[] | null | undefined)[] | null | undefined,
  operators?: SegmentOperators | null,
): Filters {
  const all = (segments ?? [])
    .map((segment, index) => ({
      // One filter may stand for several conditions: they stay together in a group of their own.
      filters: (segment ?? []).map(conditionsFor).filter((conditions) => conditions.length),
      isOr: operators?.subs?.[index] === 'or',
    }))
    .filter(({ filters }) => filters.length);
  const ors = all.filter(({ isOr }) => isOr).map(({ filters }) => filters);
  const ands = all.filter(({ isOr }) => !isOr).map(({ filters }) => filters.flat());
  if ((operators?.global ?? 'or') === 'or') return [...ands, ...ors.flat()];
  const choices = ors.reduce<Filters>(
    (groups, filters) => groups.flatMap((group) => filters.map((conditions) => [...group, ...conditions])),
    [[]],
  );
  return all.length ? choices.map((group) => [...group, ...ands.flat()]) : [];
}

/** The records that fit both sets of filters. A set without conditions lets all records through. */
export const inBoth = (one: Filters, other: Filters): Filters =>
  one.length && other.length ? one.flatMap((group) => other.map((further) => [...group, ...further])) : [...one, ...other];

const conditionsFor = (filter: FieldFilter | FilterField): FilterField[] =>
  'fieldfiltername' in filter ? convertEntitySearchToFilterField(filter) : [filter];
