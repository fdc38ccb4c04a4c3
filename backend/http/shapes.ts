/**
 * Checks what comes from outside before a handler touches it:
 * `checkShape(body, { ids: 'texts', update: 'record', limit: 'number?' })`.
 */
import type { Kind, Kinds, Shape } from '@contract/takes';
import { invalid } from './errors';
import { isObject } from '../query/paths';

const isText = (value: unknown): value is string => typeof value === 'string';
/** No name, address or password of a person is longer than this. */
const LONGEST_NAME = 320;

const KINDS: { [K in keyof Kinds]: (value: unknown) => boolean } = {
  text: isText,
  name: (value: unknown) => isText(value) && value.length <= LONGEST_NAME,
  date: (value: unknown) => value instanceof Date || isText(value),
  texts: (value: unknown) => Array.isArray(value) && value.every(isText),
  number: (value: unknown) => typeof value === 'number' && Number.isFinite(value),
  flag: (value: unknown) => typeof value === 'boolean',
  record: isObject,
  records: (value: unknown) => Array.isArray(value) && value.every(isObject),
  list: Array.isArray,
  any: () => true,
  file: (value: unknown) =>
    isText(value) ||
    (isObject(value) &&
      [value['_downloadURL'], value['_filename']].every((text) => (text ?? undefined) === undefined || isText(text))),
};

/** What may be missing and is `null` counts as missing, and is taken out: handlers have their own values for it. */
export function checkShape(value: unknown, shape: Shape): void {
  if (!isObject(value)) throw invalid('A record is expected');
  for (const field in shape) {
    checkField(value, field, shape[field]!);
    const [member, isTexts] = [value[field], shape[field]!.startsWith('texts')];
    // Stored records are frozen, and stay as they are.
    if (member === null) Reflect.deleteProperty(value, field);
    if (isTexts && Array.isArray(member)) Reflect.set(value, field, [...new Set<unknown>(member)]);
  }
}

export function checkField(value: Record<string, unknown>, field: string, kind: Kind | `${Kind}?`): void {
  const member = value[field];
  const isOptional = kind.endsWith('?');
  const isMissing = member === undefined || member === null;
  if (isMissing && isOptional) return;
  if (isMissing || !KINDS[(isOptional ? kind.slice(0, -1) : kind) as Kind](member))
    throw invalid(`"${field}" is missing or not a ${kind.replace(/s?\??$/, '')}`);
}
