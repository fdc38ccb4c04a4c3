/** Helpers for records and lists: empty values, dotted paths, copies and comparisons by content. */

type AnyRecord = Record<string, unknown>;

export const isRecord = (value: unknown): value is AnyRecord => Object.prototype.toString.call(value) === '[object Object]';

/** True for null, undefined, an empty text, an empty list and a record without fields; 0 and false are values. */
export function isEmptyValue(value: unknown): value is null | undefined | '' {
  if (value === null || value === undefined || value === '') return true;
  if (Array.isArray(value)) return value.length === 0;
  return isRecord(value) && Object.getPrototypeOf(value) === Object.prototype && Object.keys(value).length === 0;
}

/** The list without its null, undefined and empty entries; 0 and false stay. */
export function compactList<T>(list: readonly (T | null | undefined)[] | null | undefined): T[] {
  return (list ?? []).filter((entry): entry is T => !isEmptyValue(entry));
}

/** The value at a dotted path such as "address.lines.0", or undefined. */
export function getAtPath<T = unknown>(record: unknown, path: string): T | undefined {
  let value = record;
  for (const step of path.split('.')) {
    if (value === null || value === undefined || !Object.hasOwn(Object(value), step)) return undefined;
    value = (value as AnyRecord)[step];
  }
  return value as T;
}

/** Sets the value at a dotted path. Records and lists that are missing on the way are made. */
export function setAtPath(record: object, path: string, value: unknown): void {
  const steps = path.split('.');
  if (steps.includes('__proto__')) return;
  const last = steps.pop() ?? '';
  let target = record as AnyRecord;
  steps.forEach((step, index) => {
    const next = Object.hasOwn(target, step) ? target[step] : undefined;
    if (next === null || typeof next !== 'object') target[step] = /^\d+$/.test(steps[index + 1] ?? last) ? [] : {};
    target = target[step] as AnyRecord;
  });
  target[last] = value;
}

/** A copy that shares no list, record or date with the original. Functions, files and elements are kept as they are. */
export function deepCopy<T>(value: T, copies = new Map<unknown, unknown>()): T {
  if (value instanceof Date) return new Date(value) as T;
  if (!Array.isArray(value) && !isRecord(value)) return value;
  const known = copies.get(value);
  if (known) return known as T;
  const copy = (Array.isArray(value) ? [] : Object.create(Object.getPrototypeOf(value))) as AnyRecord;
  copies.set(value, copy);
  for (const [key, member] of Object.entries(value)) copy[key] = deepCopy(member, copies);
  return copy as T;
}

/** Changes all texts within a value. A part in which nothing changes stays the same object. */
export function mapTexts<T>(value: T, change: (text: string) => string): T {
  if (typeof value === 'string') return change(value) as T;
  if (!Array.isArray(value) && !isRecord(value)) return value;
  const members = Object.entries(value).map(([name, member]) => [name, mapTexts(member, change), member] as const);
  if (members.every(([, after, before]) => after === before)) return value;
  const texts = members.map(([name, after]) => [name, after] as const);
  return (Array.isArray(value) ? texts.map(([, after]) => after) : Object.fromEntries(texts)) as T;
}

/** The browser's database returns another object for the same file, so files are compared by these properties. */
const identityOf = ({ name, size, type, lastModified }: File): string => [name, size, type, lastModified].join('/');

/** The fields that differ from before. Emptied ones are sent as null, as the backend would keep a missing one. */
export function changedValues<T extends object>(
  now: T,
  before: Partial<T>,
  names = Object.keys(now) as unknown as readonly (keyof T)[],
): Partial<T> {
  const isSame = (name: keyof T): boolean =>
    isDeepEqual(now[name], before[name]) || (isEmptyValue(now[name]) && isEmptyValue(before[name]));
  return Object.fromEntries(names.filter((name) => !isSame(name)).map((name) => [name, now[name] ?? null])) as Partial<T>;
}

/** Whether two values have the same content; a field that is undefined counts as missing. */
export function isDeepEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b) || a === b) return true;
  if (a instanceof Date && b instanceof Date) return a.getTime() === b.getTime();
  if (a instanceof File && b instanceof File) return identityOf(a) === identityOf(b);
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((entry, index) => isDeepEqual(entry, b[index]));
  }
  if (!isRecord(a) || !isRecord(b)) return false;
  return [...new Set([...Object.keys(a), ...Object.keys(b)])].every((key) => isDeepEqual(a[key], b[key]));
}
