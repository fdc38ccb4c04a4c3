/** How two values compare. Dates compare as moments, whether they are stored as dates or as texts; texts compare as people sort them. */
import { isObject } from './paths';

const collator = new Intl.Collator('en');
const DATE_TEXT = /^\d{4}-\d{2}-\d{2}(T[\d:.]+(Z|[+-]\d{2}:?\d{2})?)?$/;

/** The texts of a field that holds one or a list of them (ids, tags, roles), each once. Whatever else stands there is left out. */
export const textsIn = (value: unknown): string[] => [
  ...new Set([value].flat().filter((entry): entry is string => typeof entry === 'string' && entry !== '')),
];

/** Those values that others lack. Both lists may be long. */
export function without<Value>(values: readonly Value[], others: readonly unknown[]): Value[] {
  const left = new Set(others);
  return values.filter((value) => !left.has(value));
}

/** Milliseconds of a date, or of a text that is one. */
export function instantOf(value: unknown): number | undefined {
  if (value instanceof Date) return value.getTime();
  if (typeof value !== 'string' || value.length < 10 || value.length > 35 || !DATE_TEXT.test(value)) return undefined;
  const time = Date.parse(value);
  return Number.isNaN(time) ? undefined : time;
}

/** Below, at or above 0 for two values of the same kind; undefined for two different kinds. */
export function compareAlike(a: unknown, b: unknown): number | undefined {
  if (a instanceof Date || b instanceof Date) {
    const [first, second] = [instantOf(a), instantOf(b)];
    return first === undefined || second === undefined ? undefined : first - second;
  }
  if (typeof a !== typeof b) return undefined;
  if (typeof a === 'string') return a === b ? 0 : a < (b as string) ? -1 : 1;
  if (typeof a === 'number' || typeof a === 'boolean') return Number(a) - Number(b);
  return undefined;
}

export function areEqual(a: unknown, b: unknown): boolean {
  if (a === b || ((a ?? null) === null && (b ?? null) === null)) return true;
  if (a === null || b === null || typeof a !== 'object' || typeof b !== 'object') return compareAlike(a, b) === 0;
  if (a instanceof Date || b instanceof Date) return compareAlike(a, b) === 0;
  if (Array.isArray(a) && Array.isArray(b)) return a.length === b.length && a.every((entry, at) => areEqual(entry, b[at]));
  if (!isObject(a) || !isObject(b)) return false;
  const keys = Object.keys(a);
  return keys.length === Object.keys(b).length && keys.every((key) => key in b && areEqual(a[key], b[key]));
}

/** A text that is the same for all equal values, and seldom for others. */
export function likenessOf(value: unknown): string {
  if (value === null || value === undefined) return 'null';
  const instant = instantOf(value);
  if (instant !== undefined) return `@${instant}`;
  if (Array.isArray(value)) return `[${value.map(likenessOf).join()}]`;
  if (!isObject(value)) return JSON.stringify(value);
  const fields = Object.keys(value).sort();
  return `{${fields.map((field) => `${JSON.stringify(field)}:${likenessOf(value[field])}`).join()}}`;
}

const rank = (value: unknown) =>
  value === null || value === undefined
    ? 0
    : typeof value === 'number'
      ? 1
      : typeof value === 'string'
        ? 2
        : typeof value === 'boolean'
          ? 7
          : value instanceof Date
            ? 8
            : 3;

/** Compares values of different kinds, too: missing ones come first, then numbers, texts, records, yes and no, dates. */
export function compareKinds(a: unknown, b: unknown): number {
  return rank(a) - rank(b) || (compareAlike(a, b) ?? 0);
}

/** The same for sorted lists: texts come in the order that people expect. */
export function compareForOrder(a: unknown, b: unknown): number {
  if (typeof a === 'string' && typeof b === 'string') return a === b ? 0 : collator.compare(a, b);
  if (Array.isArray(a) && Array.isArray(b)) return compareForOrder(a[0], b[0]);
  return compareKinds(a, b);
}

/** The text that people see for a value: of a record its title, otherwise the value itself. */
export function textOf(value: unknown): string {
  if (value === null || value === undefined) return '';
  if (typeof value === 'string') return value;
  if (value instanceof Date) return value.toISOString();
  if (isObject(value)) return textOf(value['title'] ?? value['name'] ?? value['username']);
  return Array.isArray(value) ? value.map(textOf).join(' ') : String(value as number | boolean);
}
