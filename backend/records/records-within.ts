import { isObject } from '../query/paths';

/** All records within a value, at every depth and in their order: questions of a form, steps of an app. */
export function recordsWithin(value: unknown): Record<string, unknown>[] {
  const [found, left] = [[] as Record<string, unknown>[], [value]];
  while (left.length) {
    const part = left.pop();
    if (isObject(part)) found.push(part);
    if (isObject(part) || Array.isArray(part)) for (const inner of Object.values(part).reverse()) left.push(inner);
  }
  return found;
}
