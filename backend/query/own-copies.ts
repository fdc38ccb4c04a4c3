/** Copies of values that are held for long. A text that was read from the disk may hold on to its whole record, which a copy does not. */
import { isObject } from './paths';

/** Shorter ones are copies already. */
const SHORT = 13;
/** Most texts come again and again: so many of them are held once. */
const MOST_KNOWN = 20_000;

export function ownCopies(): <Value>(value: Value) => Value {
  const known = new Map<string, string>();
  const textOf = (text: string): string => {
    const before = text.length < SHORT ? text : known.get(text);
    if (before !== undefined) return before;
    const copy = JSON.parse(JSON.stringify(text)) as string;
    if (known.size < MOST_KNOWN) known.set(copy, copy);
    return copy;
  };
  const copyOf = (value: unknown): unknown => {
    if (typeof value === 'string') return textOf(value);
    if (Array.isArray(value)) return value.map(copyOf);
    return isObject(value) ? Object.fromEntries(Object.entries(value).map(([name, part]) => [name, copyOf(part)])) : value;
  };
  return copyOf as <Value>(value: Value) => Value;
}
