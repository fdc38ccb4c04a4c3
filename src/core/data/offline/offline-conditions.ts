/** Whether a record of the local copy fits a condition, as the backend would say it. */
import { isWithinDays } from '@helpers/dates';
import { getDistance } from '@helpers/distance';
import { FormFieldType } from '@helpers/field-types';
import { isDeepEqual, mapTexts } from '@helpers/objects';
import { plainText } from '@helpers/plain-text';
import { titleOfRecord } from '@helpers/text';
import { asWritten, withTexts } from '@helpers/texts';
import { words } from '@helpers/words';
import type { Where } from '@contract/wire';
import { exportFilterField } from '@models/filter-export';
import type { FilterField } from '@models/filters';
import { isOfflineId } from '../offline-id';
import { finalIdOf } from './unsent-work';

export type AnyRecord = Record<string, unknown>;
type Test = (value: unknown) => boolean;

/** The widest search around a point, in metres. */
const MAX_DISTANCE = 400_000;

export const isMissing = (value: unknown): value is null | undefined => value === null || value === undefined;
const isObject = (value: unknown): value is AnyRecord => typeof value === 'object' && value !== null && !(value instanceof Date);
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value]);

/** The value of a field, whose name may be a path and may also be a member with dots in its name. */
export const valueOf = (record: AnyRecord, field: string): unknown =>
  field in record ? record[field] : field.includes('.') ? valueAt(record, field.split('.')) : undefined;

/** Below a list it reads from every entry: "users.name" gives the names of all users. */
function valueAt(value: unknown, path: string[]): unknown {
  const [step, ...rest] = path;
  if (step === undefined) return value;
  if (Array.isArray(value) && !/^\d+$/.test(step)) {
    const found = value.flatMap((entry) => valueAt(entry, path) ?? []);
    return found.length ? found : undefined;
  }
  return isObject(value) && Object.hasOwn(value, step) ? valueAt(value[step], rest) : undefined;
}

const not = (test: Test) => (value: unknown) => !test(value);
const anyEntry = (test: Test) => (value: unknown) => (Array.isArray(value) ? value.some(test) : test(value));

/** Operators without a test match nothing. */
const TESTS: Record<string, (operand: unknown, options: unknown) => Test> = {
  eq: equals,
  neq: (operand) => not(equals(operand)),
  inq: isAmong,
  nin: (operand) => not(isAmong(operand)),
  all: (operand) => {
    const tests = listOf(operand).map(equals);
    return (value) => tests.length > 0 && tests.every((test) => test(value));
  },
  gt: (operand) => anyEntry((value) => isOrdered(value, operand, (a, b) => a > b)),
  gte: isAtLeast,
  lt: (operand) => anyEntry((value) => isOrdered(value, operand, (a, b) => a < b)),
  lte: isAtMost,
  days: (operand) => anyEntry((value) => isWithinDays(value, listOf(operand))),
  between: (operand) => {
    const [isAfter, isBefore] = [isAtLeast(listOf(operand)[0]), isAtMost(listOf(operand)[1])];
    return anyEntry((value) => isAfter(value) && isBefore(value));
  },
  exists: (operand) => (value) => isMissing(value) !== Boolean(operand),
  like: isLike,
  nlike: (operand) => not(isLike(operand)),
  regex: (operand, options) => {
    const pattern = new RegExp(String(operand), typeof options === 'string' ? options.replace('g', '') : '');
    return anyEntry((value) => !isMissing(value) && pattern.test(labelOf(value)));
  },
  size: (operand) => (value) => Array.isArray(value) && value.length === operand,
  nearSphere: (operand) => {
    const { $geometry, $maxDistance = Infinity } = operand as { $geometry: { coordinates: number[] }; $maxDistance?: number };
    return (value) => (distanceTo($geometry.coordinates, value) ?? Infinity) * 1000 <= $maxDistance;
  },
};

const ALIASES: Record<string, string> = { ne: 'neq', in: 'inq' };

/** People search for the words that they read. */
const say = (text: string): string => words(withTexts(text));
/** How the texts of a record are read for an operator, besides as they are stored. A condition may name a text by its key or by its words. */
const WORDINGS: Record<string, ((text: string) => string)[]> = { eq: [asWritten, say], inq: [asWritten, say] };
const SEARCHES = ['like', 'nlike', 'regex'];

/** A test of records for one condition. One without effect fits all. */
export const conditionTest = (condition: FilterField): ((record: AnyRecord) => boolean) =>
  whereTest(exportFilterField({ ...condition }));

/** The same for a condition in the backend's own form. */
export function whereTest(where: Where): (record: AnyRecord) => boolean {
  const tests = Object.entries(where).flatMap(([name, operand]) => {
    if (name === 'and' || name === 'or') {
      const parts = (operand as Where[]).map(whereTest);
      return [(record: AnyRecord) => (name === 'and' ? parts.every((test) => test(record)) : parts.some((test) => test(record)))];
    }
    const { options, ...operators } = isObject(operand) && !Array.isArray(operand) ? operand : { eq: operand };
    const parts = Object.entries(operators).map(([operator, value]) =>
      fieldTest(name, ALIASES[operator] ?? operator, value, options),
    );
    return parts.length ? parts : () => false;
  });
  return (record) => tests.every((test) => test(record));
}

function fieldTest(field: string, operator: string, operand: unknown, options: unknown): (record: AnyRecord) => boolean {
  // A placeholder without a value, such as the store of a user who has none: no record can fit.
  if (operand === undefined || !Object.hasOwn(TESTS, operator)) return () => false;
  const test = TESTS[operator](operand, options);
  if (SEARCHES.includes(operator)) return (record) => test(mapTexts(valueOf(record, field), say));
  const wordings = WORDINGS[operator] ?? [];
  return (record) => {
    const found = valueOf(record, field);
    return test(found) || wordings.some((wording) => test(mapTexts(found, wording)));
  };
}

/** The point around which a condition looks, [longitude, latitude], and how far in metres. */
export function circleOf({ operator, value, type, max, radius }: FilterField): { point: number[]; metres: number } | undefined {
  const isAddress = type === FormFieldType.address;
  const point = isObject(value) && !Array.isArray(value) ? value['_geoloc'] : value;
  if (!Array.isArray(point) || (operator?._id !== 'nearSphere' && !isAddress)) return undefined;
  return { point: point as number[], metres: (isAddress ? (radius ?? 0) * 1000 : max) || MAX_DISTANCE };
}

/** In kilometres; nothing where the record has no place. */
export function distanceTo([longitude, latitude]: number[], place: unknown): number | undefined {
  if (!Array.isArray(place) || place.length < 2) return undefined;
  return getDistance(latitude, longitude, place[1] as number, place[0] as number);
}

/** A list means any one of its entries. A field that holds a list itself has to hold exactly this one. */
function equals(operand: unknown): Test {
  const isOne = isAmong(operand);
  return Array.isArray(operand) ? (value) => (Array.isArray(value) ? isEqual(value, operand) : isOne(value)) : isOne;
}

function isAmong(operand: unknown): Test {
  const wanted = listOf(operand).map(comparable);
  const simple = new Set(wanted);
  const others = wanted.filter((entry) => isObject(entry));
  return anyEntry((value) => simple.has(comparable(value)) || others.some((other) => isEqual(value, other)));
}

/** Whether the searched text stands anywhere in what people read of the value, in capitals or not, with accents or not. */
function isLike(operand: unknown): Test {
  const searched = plainText(labelOf(operand));
  return anyEntry((value) => !isMissing(value) && plainText(labelOf(value)).includes(searched));
}

function labelOf(value: unknown): string {
  if (Array.isArray(value)) return value.map(labelOf).join(' ');
  const label = value instanceof Date ? value.toJSON() : isObject(value) ? titleOfRecord(value) : value;
  return isMissing(label) ? '' : String(label as string);
}

/**
 * Brings values to one form: dates may be stored as dates or as texts, and a record may be named by its offline id or by its
 * final one.
 */
const comparable = (value: unknown): unknown =>
  value instanceof Date ? value.toJSON() : isOfflineId(value) ? finalIdOf(value) : (value ?? null);

const isEqual = (value: unknown, operand: unknown): boolean => isDeepEqual(comparable(value), comparable(operand));

function isAtLeast(operand: unknown): Test {
  return anyEntry((value) => (operand === null ? isMissing(value) : isOrdered(value, operand, (a, b) => a >= b)));
}

function isAtMost(operand: unknown): Test {
  return anyEntry((value) => (operand === null ? isMissing(value) : isOrdered(value, operand, (a, b) => a <= b)));
}

function isOrdered(value: unknown, operand: unknown, holds: (a: string, b: string) => boolean): boolean {
  const [a, b] = [comparable(value), comparable(operand)];
  return !isObject(b) && !isMissing(b) && typeof a === typeof b && holds(a as string, b as string);
}
