/** Dates travel as ISO texts and are stored as dates. A day alone ("2025-03-01") stays a text. */
import { invalid } from './errors';

const INSTANT = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(:\d{2}(\.\d{1,9})?)?(Z|[+-]\d{2}:?\d{2})$/;

export function reviveDate(value: string): string | Date {
  if (value.length < 17 || value.length > 35 || !INSTANT.test(value)) return value;
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? value : date;
}

/** How deep a value may be nested. No form or record comes near it; what lies deeper could be neither compared nor stored. */
const DEEPEST = 200;

/** Turning a record with such a field into a text or a number would fail, so these names are refused. */
export const SPOILING = ['toString', 'valueOf'];

/** A value that somebody has sent, with its dates as dates. Nested too deeply, or with spoiling fields, it is refused. */
export const received = <T>(value: T): T => revived(value, 0, SPOILING);

/** The same value with a date in the place of every full ISO instant. What holds none is not copied. */
export const reviveDates = <T>(value: T): T => revived(value, 0, []);

function revived<T>(value: T, depth: number, refused: readonly string[]): T {
  if (depth > DEEPEST) throw invalid('The data is nested too deeply');
  if (typeof value === 'string') return reviveDate(value) as T;
  if (Array.isArray(value)) {
    const read = value.map((entry: unknown) => revived(entry, depth + 1, refused));
    return (read.some((entry, at) => entry !== value[at]) ? read : value) as T;
  }
  if (value === null || typeof value !== 'object' || value instanceof Date) return value;
  const members = value as Record<string, unknown>;
  let copy: Record<string, unknown> | undefined;
  for (const [key, member] of Object.entries(members)) {
    if (refused.includes(key)) throw invalid(`"${key}" is no field`);
    const read = revived(member, depth + 1, refused);
    if (read !== member) (copy ??= { ...members })[key] = read;
  }
  return (copy as T | undefined) ?? value;
}
