/**
 * Turns a `where` into a test for records, once for each query. No key from a client ever reaches another query language: unknown
 * operators, and so every key that begins with "$", are refused.
 */
import type { EntityBase, Where } from '@contract/wire';
import { mapTexts } from '@helpers/objects';
import { words } from '@helpers/words';
import { sizeOf } from '../work/size-limits';
import { invalid } from '../http/errors';
import { countRewritten } from './budget';
import { circleOf, conditionTest, equals } from './operators';
import { isObject, reader, type Reader } from './paths';
import { metresBetween, type Position, positionOf } from './places';
import { forSearch } from './search';

export type RecordTest = (record: EntityBase) => boolean;

/** Finds the record or records that a relation names, for conditions on `location.title` where only `locationRef` is stored. */
export type Relate = (record: EntityBase, relation: string) => EntityBase | EntityBase[] | undefined;

/** How conditions read a record. */
export interface Reading {
  relate?: Relate;
  /** Turns keys into the words that people read: they search for these. */
  say?: (text: string) => string;
  /** What its author has written. Filters name that, whoever looks through them. */
  written?: (text: string) => string;
}

const SEARCHES = ['like', 'nlike', 'regex'];
const NAMES = ['eq', 'in', 'inq'];
const MAX_DEPTH = 40;
/** The most conditions: each is checked for each record. */
const MOST_CONDITIONS = 1000;
/** The most bytes in them: the ids of thirty thousand people are half as many. */
const LARGEST = 4_000_000;

export function checkConditions(where: Where | null | undefined): void {
  if (sizeOf(where, LARGEST) > LARGEST) throw invalid('These conditions are too long');
  if (countOf(where) > MOST_CONDITIONS) throw invalid('These are too many conditions');
}

export const hasPattern = (where: Where | null | undefined): boolean => JSON.stringify(where ?? null).includes('"regex":');

const countOf = (where: unknown): number =>
  Object.entries(isObject(where) ? where : {}).reduce((count, [key, value]) => {
    const isList = (key === 'and' || key === 'or') && Array.isArray(value);
    return (
      count +
      (isList ? value.reduce<number>((sum, part) => sum + countOf(part), 0) : isObject(value) ? Object.keys(value).length : 1)
    );
  }, 0);

export function whereTest(where: Where | null | undefined, reading: Reading = {}, depth = 0): RecordTest {
  // Only a query as a whole may be without conditions. A part that is missing is a mistake, and must not mean every record.
  if (depth === 0 && (where === null || where === undefined)) return () => true;
  if (!isObject(where)) throw invalid('Conditions are a record of fields');
  if (depth > MAX_DEPTH) throw invalid('The conditions are nested too deeply');
  const tests = Object.entries(where).map(([key, value]) => {
    if (key === 'and' || key === 'or') {
      if (!Array.isArray(value)) throw invalid(`"${key}" takes a list of conditions`);
      const parts = value.map((part) => whereTest(part as Where, reading, depth + 1));
      return key === 'and' ? all(parts) : any(parts);
    }
    if (key.startsWith('$')) throw invalid(`There is no operator "${key}"`);
    return fieldTest(key, value, reading);
  });
  return all(tests);
}

function all(tests: RecordTest[]): RecordTest {
  const [first, second] = tests;
  if (!first) return () => true;
  if (!second) return first;
  if (tests.length === 2) return (record) => first(record) && second(record);
  return (record) => tests.every((test) => test(record));
}

const any =
  (tests: RecordTest[]): RecordTest =>
  (record) =>
    tests.some((test) => test(record));

/** A longer text is no key, and holds none. */
const LONGEST_SAID = 10_000;

function fieldTest(field: string, value: unknown, { relate, say: sayShort, written }: Reading): RecordTest {
  const test = isObject(value) ? conditionTest(value) : equals(value);
  const read = relate ? relatedReader(field, relate) : reader(field);
  if (!sayShort) return (record) => test(read(record));
  const say = (text: string): string => words(text.length > LONGEST_SAID ? text : sayShort(text));
  const has = (operators: string[]): boolean => isObject(value) && operators.some((operator) => operator in value);
  if (has(SEARCHES)) return (record) => test(mapTexts(countRewritten(read(record)), (text) => forSearch(text, say)));
  // An exact text may be given as its key, in the words that the caller reads, or as its author has written it.
  const wordings = !isObject(value) || has(NAMES) ? [say, ...(written ? [written] : [])] : [];
  return (record) => {
    const found = read(record);
    if (test(found)) return true;
    if (typeof found !== 'string' && !Array.isArray(found)) return false;
    return wordings.some((wording) => {
      const words = mapTexts(countRewritten(found), wording);
      return words !== found && test(words);
    });
  };
}

function relatedReader(field: string, relate: Relate): Reader {
  const read = reader(field);
  const [relation = '', ...rest] = field.split('.');
  const reference = `${relation}Ref`;
  const readRelated = rest.length ? reader(rest.join('.')) : undefined;
  return (record) => {
    if (relation in record || !(reference in record)) return read(record);
    const related = relate(record as EntityBase, relation);
    if (!readRelated || !related) return related;
    return Array.isArray(related) ? related.flatMap((one) => readRelated(one) ?? []) : readRelated(related);
  };
}

/** How far a record lies from the place that the conditions name; nothing when they name none. */
export function distanceOrder(where: Where | null | undefined): ((record: EntityBase) => number) | undefined {
  if (!isObject(where)) return undefined;
  for (const [key, value] of Object.entries(where)) {
    if (key === 'and' && Array.isArray(value)) {
      const found = value.map((part) => distanceOrder(part as Where)).find(Boolean);
      if (found) return found;
    } else if (isObject(value) && 'nearSphere' in value) {
      return distanceFrom(key, circleOf(value['nearSphere']).position);
    }
  }
  return undefined;
}

function distanceFrom(field: string, position: Position) {
  const read = reader(field);
  return (record: EntityBase) => {
    const place = positionOf(read(record));
    return place ? metresBetween(place, position) : Infinity;
  };
}
