/** Answers lists from the records of the local copy. */
import type { EntityBase, Where } from '@contract/wire';
import { plainText } from '@helpers/plain-text';
import { PERSON_NAMES, wordsOfName } from '@helpers/text';
import { words } from '@helpers/words';
import { withTexts } from '@helpers/texts';
import type { FilterField, Filters } from '@models/filters';
import type { SortModel } from '../broker-options';
import { type AnyRecord, circleOf, conditionTest, distanceTo, isMissing, valueOf, whereTest } from './offline-conditions';

type Conditions = Filters | Where | null;

export interface OfflineSelection {
  filters?: Conditions;
  /** Conditions that must hold in addition to `filters`. */
  queryBuilderFilters?: Conditions;
  customFilter?: Conditions;
  search?: string | null;
  searchableFields?: readonly string[];
  sorts?: SortModel | null;
}

/** Created when texts are first compared, as that takes a while on a phone. */
let collator: Intl.Collator | undefined;

/** The records that fit, sorted. They are the given objects, except for those that get a distance. */
export function selectRecords(records: readonly EntityBase[], selection: OfflineSelection): EntityBase[] {
  const conditions = [selection.filters, selection.queryBuilderFilters, selection.customFilter];
  let found = conditions.reduce<EntityBase[]>(keepMatching, [...records]);
  if (selection.search && selection.searchableFields?.length) {
    found = search(found, plainText(selection.search.trim()), selection.searchableFields);
  }
  if (
    conditions.some(
      (given) =>
        Array.isArray(given) &&
        groupsOf(given as Filters)
          .flat()
          .some(circleOf),
    )
  )
    found = sortBy(found, 'distance');
  for (const { field, isDescending } of clausesOf(selection.sorts).reverse()) found = sortBy(found, field, isDescending);
  return found;
}

const groupsOf = (filters: Filters): FilterField[][] =>
  filters.map((group) => (group ?? []).filter((condition) => condition && condition.removeFromOffline !== true));

function keepMatching(records: EntityBase[], conditions: Conditions | undefined): EntityBase[] {
  if (!conditions) return records;
  if (!Array.isArray(conditions)) return records.filter(whereTest(conditions));
  const groups = groupsOf(conditions as Filters);
  if (!groups.length) return records;
  const found = unique(groups.flatMap((group) => keepGroup(records, group)));
  if (groups.length === 1) return found;
  // Several groups may mix up the order of the records: this restores it.
  const places = new Map(records.map(({ _id }, place) => [_id, place]));
  return found.sort((a, b) => Number(places.get(a._id)) - Number(places.get(b._id)));
}

function keepGroup(records: readonly EntityBase[], group: FilterField[]): EntityBase[] {
  let rows = records;
  for (const condition of group) {
    const circle = circleOf(condition);
    rows = circle ? within(rows, condition.field, circle) : rows.filter(conditionTest(condition));
  }
  return [...rows];
}

function within(
  records: readonly EntityBase[],
  field: string,
  { point, metres }: { point: number[]; metres: number },
): EntityBase[] {
  return records.flatMap((record) => {
    const distance = distanceTo(point, valueOf(record, field));
    return distance !== undefined && distance * 1000 < metres ? [{ ...record, distance }] : [];
  });
}

function unique(records: EntityBase[]): EntityBase[] {
  const ids = new Set<unknown>();
  return records.filter(({ _id }) => !ids.has(_id) && ids.add(_id));
}

function search(records: EntityBase[], text: string, fields: readonly string[]): EntityBase[] {
  const parts = wordsOfName(fields, text);
  const isIn = (record: EntityBase, names: readonly string[], part: string): boolean =>
    names.some((name) => plainText(textOf(valueOf(record, name))).includes(part));
  return records.filter(
    (record) => isIn(record, fields, text) || (parts.length > 0 && parts.every((word) => isIn(record, PERSON_NAMES, word))),
  );
}

/** The texts of a value as people read them, for the search. */
function textOf(value: unknown): string {
  if (isMissing(value)) return '';
  return typeof value === 'object' ? Object.values(value).map(textOf).join(' ') : words(withTexts(String(value)));
}

const clausesOf = (sorts: SortModel | null | undefined): { field: string; isDescending: boolean }[] =>
  (sorts ?? []).flatMap((sort) => {
    const [field, direction] = typeof sort === 'string' ? sort.trim().split(/\s+/) : [sort?.colId, sort?.sort];
    return field && (direction || typeof sort === 'string') ? [{ field, isDescending: /^desc$/i.test(direction ?? '') }] : [];
  });

/** The backend sets these dates. A record that has none was made on this device, and is the newest. */
const SET_BY_BACKEND = ['_lmt', '_ect'];

/** Sorts texts as people read them. Records without a value come first in ascending order, but those without a date last. */
function sortBy(records: EntityBase[], field: string, isDescending = false): EntityBase[] {
  const direction = isDescending ? -1 : 1;
  const values = records.map((record) => valueOf(record as AnyRecord, field));
  const instead = SET_BY_BACKEND.includes(field) || (!isDescending && values.some(isDate)) ? Infinity : undefined;
  return records
    .map((record, at) => ({ record, value: sortable(values[at]) ?? instead }))
    .sort((a, b) => compare(a.value, b.value) * direction)
    .map(({ record }) => record);
}

const DATE_TEXT = /^\d{4}-\d\d-\d\dT/;
const isDate = (value: unknown): value is string | Date =>
  value instanceof Date || (typeof value === 'string' && DATE_TEXT.test(value));

/** Dates compare quickest as numbers. */
const sortable = (value: unknown): unknown => (isDate(value) ? new Date(value).getTime() : value);

function compare(a: unknown, b: unknown): number {
  if (isMissing(a) || isMissing(b)) return Number(isMissing(b)) - Number(isMissing(a));
  if (typeof a === 'number' && typeof b === 'number') return a - b;
  collator ??= new Intl.Collator('en');
  return collator.compare(textOf(a), textOf(b));
}
