/** Dates travel as ISO texts and are stored as dates. A day alone ("2025-03-01") stays a text. */
import { invalid } from '../errors';

const INSTANT = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(:\d{2}(\.\d{1,9})?)?(Z|[+-]\d{2}:?\d{2})$/;

export function reviveDate(value: string): string | Date {
  if (value.length < 17 || value.length > 35 || !INSTANT.test(value)) return value;
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? value : date;
}

/** No form or record comes near it; what lies deeper could be neither compared nor stored. */
const DEEPEST = 200;

/** A copy in which every full ISO instant is a date. */
export function reviveDates<T>(value: T, depth = 0): T {
  if (depth > DEEPEST) throw invalid('The data is nested too deeply');
  if (typeof value === 'string') return reviveDate(value) as T;
  if (Array.isArray(value)) return value.map((entry: unknown) => reviveDates(entry, depth + 1)) as T;
  if (value === null || typeof value !== 'object' || value instanceof Date) return value;
  const copy: Record<string, unknown> = {};
  for (const [key, member] of Object.entries(value)) copy[key] = reviveDates(member, depth + 1);
  return copy as T;
}
