/** Reads and changes values at dotted paths ("groups.r", "pages.0.title"). */
import { SPOILING } from '../http/dates';
import { invalid } from '../http/errors';
import { countEntries, TooMuch } from './budget';

export type Reader = (record: Record<string, unknown>) => unknown;

const FORBIDDEN = new Set(['__proto__', 'constructor', 'prototype', ...SPOILING]);
export const isObject = (value: unknown): value is Record<string, unknown> =>
  value !== null && typeof value === 'object' && !Array.isArray(value) && !(value instanceof Date);

/** The most values below a list. */
const MOST_VALUES = 500_000;

export function splitPath(path: string): string[] {
  const keys = path.split('.');
  if (!path || path.length > 500 || keys.some((key) => FORBIDDEN.has(key))) throw invalid(`"${path}" is no field`);
  return keys;
}

/** Reads the value at a path. Below a list it reads from every entry: "users.name" gives the names of all users. */
export function reader(path: string): Reader {
  const keys = splitPath(path);
  const [first, second] = keys;
  if (first === undefined) return () => undefined;
  if (second === undefined) return (record) => record[first];
  return (record) => readFrom(record[first], keys, 1);
}

function readFrom(value: unknown, keys: string[], depth: number): unknown {
  for (let at = depth; at < keys.length; at++) {
    if (value === null || typeof value !== 'object') return undefined;
    const key = keys[at] as string;
    if (Array.isArray(value) && !/^\d+$/.test(key)) {
      const found = countEntries(value as unknown[])
        .map((entry) => readFrom(entry, keys, at))
        .filter((entry) => entry !== undefined);
      const count = found.reduce<number>((sum, entry) => sum + (Array.isArray(entry) ? entry.length : 1), 0);
      if (count > MOST_VALUES) throw new TooMuch('These are too many values');
      return count ? found.flat() : undefined;
    }
    value = (value as Record<string, unknown>)[key];
  }
  return value;
}

/** Records and lists that are copies already, made for the same result. */
export type Copies = WeakSet<object>;

/**
 * A copy of the record with another value at the path; everything beside the path is shared with the original. Whoever sets many values
 * passes the same `copies` each time, so that a long record is copied only once.
 */
export function withValue<T extends object>(record: T, path: string, value: unknown, copies?: Copies): T {
  return change(record, splitPath(path), 0, value, copies) as T;
}

export const withoutValue = <T extends object>(record: T, path: string, copies?: Copies): T =>
  withValue(record, path, undefined, copies);

function change(parent: unknown, keys: string[], depth: number, value: unknown, copies?: Copies): unknown {
  if (depth === keys.length) return value;
  const key = keys[depth] as string;
  const isKnown = typeof parent === 'object' && parent !== null && copies?.has(parent) === true;
  if (Array.isArray(parent) && /^\d+$/.test(key)) {
    const copy: unknown[] = isKnown ? parent : [...(parent as unknown[])];
    copies?.add(copy);
    if (Number(key) > copy.length + 1000) throw invalid(`${keys.join('.')} lies far behind the end of the list`);
    copy[Number(key)] = change(copy[Number(key)], keys, depth + 1, value, copies);
    return copy;
  }
  const copy: Record<string, unknown> = !isObject(parent) ? {} : isKnown ? parent : { ...parent };
  copies?.add(copy);
  const changed = change(copy[key], keys, depth + 1, value, copies);
  if (changed === undefined) delete copy[key];
  else copy[key] = changed;
  return copy;
}
