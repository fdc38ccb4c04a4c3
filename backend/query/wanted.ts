/** What conditions say of every record that fits: what stands in a field, from when on it is. Whoever looks for records begins there. */
import type { Where } from '@contract/wire';
import { conditionTest, equals } from './operators';
import { isObject } from './paths';
import { instantOf } from './values';

/** The ids of which a fitting record has one, when the conditions name them: then nothing else need be looked at. */
export function wantedIds(where: Where | null | undefined): string[] | undefined {
  return wantedValues(where, '_id');
}

/** The texts of which a fitting record must hold one in this field, when the conditions themselves name them. */
export function wantedTexts(where: Where, field: string): string[] | undefined {
  if (!(field in where)) return undefined;
  const value = where[field];
  // An empty list is looked for as it is.
  if (Array.isArray(value) && !value.length) return undefined;
  const texts = [isObject(value) ? (value['inq'] ?? value['in'] ?? value['eq']) : value].flat();
  return texts.every((text) => typeof text === 'string') ? texts : undefined;
}

/** The same, also where they stand in parts of the conditions. */
export function wantedValues(where: Where | null | undefined, field: string): string[] | undefined {
  if (!isObject(where)) return undefined;
  const texts = wantedTexts(where, field);
  if (texts) return texts;
  if (Array.isArray(where['or']) && where['or'].length) {
    const ways = (where['or'] as Where[]).map((part) => wantedValues(part, field));
    if (ways.every((way) => way !== undefined)) return [...new Set(ways.flat())];
  }
  if (!Array.isArray(where['and'])) return undefined;
  for (const part of where['and'] as Where[]) {
    const found = wantedValues(part, field);
    if (found) return found;
  }
  return undefined;
}

const listOf = (parts: unknown): Where[] => (Array.isArray(parts) ? (parts as unknown[]).filter(isObject) : []);

/** The conditions that must all hold: these, and those in their "and". */
export const conditionsOf = (where: Where): Where[] => [where, ...listOf(where['and']).flatMap(conditionsOf)];

/** Those of which one must hold. */
export const choicesOf = (where: Where): Where[] => listOf(where['or']);

/** No record that fits has a date before this time, if its dates are asked for at all. */
export function earliestIn(where: Where, isDate: (field: string) => boolean): number {
  const times = Object.entries(where).map(([key, value]) => {
    if (key === 'and') return Math.max(0, ...listOf(value).map((part) => earliestIn(part, isDate)));
    if (!isDate(key) || !isObject(value)) return 0;
    return instantOf(value['gte'] ?? value['gt'] ?? (value['between'] as unknown[] | undefined)?.[0]) ?? 0;
  });
  return Math.max(0, ...times);
}

/** Whether a record may fit of which this much is known; `valuesIn` answers nothing for a field that may hold anything. */
export function mayFit(where: Where, valuesIn: (field: string) => unknown[] | undefined): boolean {
  return Object.entries(where).every(([key, value]) => {
    if (key === 'and') return listOf(value).every((part) => mayFit(part, valuesIn));
    if (key === 'or') return !listOf(value).length || listOf(value).some((part) => mayFit(part, valuesIn));
    return valuesIn(key)?.some(isObject(value) ? conditionTest(value) : equals(value)) ?? true;
  });
}
