/** Reads and changes values at dotted paths ("groups.r", "pages.0.title"). */
import { SPOILING } from '../database/dates';
import { invalid } from '../errors';
import { lookThrough } from './budget';

export type Reader = (record: Record<string, unknown>) => unknown;

const FORBIDDEN = new Set(['__proto__', 'constructor', 'prototype', ...SPOILING]);
export const isObject = (value: unknown): value is Record<string, unknown> =>
  value !== null && typeof value === 'object' && !Array.isArray(value) && !(value instanceof Date);

export function splitPath(path: string): string[] {
  const keys = path.split('.');
  if (!path || path.length > 500 || keys.some((key) => FORBIDDEN.has(key))) throw invalid(`"${path}" is no field`);
  return keys;
}

/** Below a list it reads from every entry: "users.name" gives the names of all users. */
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
      const found = lookThrough(value as unknown[])
        .map((entry) => readFrom(entry, keys, at))
        .filter((entry) => entry !== undefined);
      return found.length ? found.flat() : undefined;
    }
    value = (value as Record<string, unknown>)[key];
  }
  return value;
}

/** A copy of the record with another value at the path; what lies beside the path is shared with the original. */
export function withValue<T extends object>(record: T, path: string, value: unknown): T {
  return change(record, splitPath(path), 0, value) as T;
}

export const withoutValue = <T extends object>(record: T, path: string): T => withValue(record, path, undefined);

function change(parent: unknown, keys: string[], depth: number, value: unknown): unknown {
  if (depth === keys.length) return value;
  const key = keys[depth] as string;
  if (Array.isArray(parent) && /^\d+$/.test(key)) {
    const copy: unknown[] = [...parent];
    if (Number(key) > copy.length + 1000) throw invalid(`${keys.join('.')} lies far behind the end of the list`);
    copy[Number(key)] = change(copy[Number(key)], keys, depth + 1, value);
    return copy;
  }
  const copy: Record<string, unknown> = isObject(parent) ? { ...parent } : {};
  const changed = change(copy[key], keys, depth + 1, value);
  if (changed === undefined) delete copy[key];
  else copy[key] = changed;
  return copy;
}
