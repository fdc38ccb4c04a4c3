/** Whether a record of the local copy fits a condition, as the backend would say it. */
import { dayOf, isWithinDays } from '@helpers/dates';
import { getDistance } from '@helpers/distance';
import { FormFieldType } from '@helpers/field-types';
import { getAtPath, isDeepEqual, mapTexts } from '@helpers/objects';
import { asWritten, withTexts } from '@helpers/texts';
import type { Where } from '@contract/wire';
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
  field in record ? record[field] : field.includes('.') ? getAtPath(record, field) : undefined;

/** Operators without a test match nothing. */
const TESTS: Record<string, (operand: unknown) => Test> = {
  eq: (operand) => (value) => isEqual(value, operand),
  neq: (operand) => (value) => !isEqual(value, operand),
  inq: shares,
  nin: (operand) => not(shares(operand)),
  gt: (operand) => (value) => isOrdered(value, operand, (a, b) => a > b),
  gte: (operand) => (value) => isOrdered(value, operand, (a, b) => a >= b),
  lt: (operand) => (value) => isOrdered(value, operand, (a, b) => a < b),
  lte: (operand) => (value) => isOrdered(value, operand, (a, b) => a <= b),
  days: (operand) => (value) => isWithinDays(value, listOf(operand)),
  between: (operand) => {
    const [from, to] = listOf(operand);
    return (value) => isOrdered(value, from, (a, b) => a >= b) && isOrdered(value, to, (a, b) => a <= b);
  },
};

const ALIASES: Record<string, string> = { ne: 'neq', in: 'inq' };

const not = (test: Test) => (value: unknown) => !test(value);

/** A test of records for one condition. */
export function conditionTest({ field, operator, value, type }: FilterField): (record: AnyRecord) => boolean {
  const name = ALIASES[operator?._id] ?? operator?._id;
  // A placeholder without a value, such as the store of a user who has none: no record can fit.
  if (value === undefined) return () => false;
  const operand = operandOf(value);
  if (name === 'exists') return (record) => isMissing(valueOf(record, field)) !== (value !== false);
  const holdsWithoutValue = name === 'neq' || name === 'nin' || (name === 'inq' && listOf(operand).some(isMissing));
  const test =
    name === 'eq' && type === FormFieldType.date && operand
      ? TESTS['days']([operand, operand].map((day) => dayOf(day)))
      : TESTS[name]?.(operand);
  // A condition may name a text by its key or by its words.
  const wordings = name === 'eq' || name === 'inq' ? [asWritten, withTexts] : [];
  return (record) => {
    const found = valueOf(record, field);
    if (isMissing(found)) return holdsWithoutValue;
    return !!test && (test(found) || wordings.some((wording) => test(mapTexts(found, wording))));
  };
}

/** The same for a condition in the backend's own form. */
export function whereTest(where: Where): (record: AnyRecord) => boolean {
  const tests = Object.entries(where).flatMap(([name, operand]) => {
    if (name === 'and' || name === 'or') {
      const parts = (operand as Where[]).map(whereTest);
      return [(record: AnyRecord) => (name === 'and' ? parts.every((test) => test(record)) : parts.some((test) => test(record)))];
    }
    const operators = isObject(operand) && !Array.isArray(operand) ? operand : { eq: operand };
    return Object.entries(operators).map(([_id, value]) => conditionTest({ field: name, operator: { _id }, value }));
  });
  return (record) => tests.every((test) => test(record));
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

/** A record given as the value is compared by its id. */
function operandOf(value: unknown): unknown {
  if (Array.isArray(value))
    return value.map((entry: unknown) => (isObject(entry) && !Array.isArray(entry) ? entry['_id'] : entry));
  return isObject(value) ? value['_id'] : value;
}

function shares(operand: unknown): Test {
  const wanted = new Set(listOf(operand).map(comparable));
  return (value) => listOf(value).some((entry) => wanted.has(comparable(entry)));
}

/**
 * Brings values to one form: dates may be stored as dates or as texts, and a record may be named by its offline id or by its
 * final one.
 */
const comparable = (value: unknown): unknown =>
  value instanceof Date ? value.toJSON() : isOfflineId(value) ? finalIdOf(value) : value;

const isEqual = (value: unknown, operand: unknown): boolean => isDeepEqual(comparable(value), comparable(operand));

function isOrdered(value: unknown, operand: unknown, holds: (a: string, b: string) => boolean): boolean {
  const [a, b] = [comparable(value), comparable(operand)];
  return !isMissing(b) && typeof a === typeof b && holds(a as string, b as string);
}
