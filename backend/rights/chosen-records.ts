/** What strangers see of people and stores that were chosen in answers: their names, and where stores are. */
import type { Database } from '../backend';
import { isObject } from '../query/paths';

type Chosen = Record<string, unknown>;

const pick = (record: Chosen, names: readonly string[]): Chosen =>
  Object.fromEntries(names.flatMap((name) => (record[name] === undefined ? [] : [[name, record[name]]])));

/** People without a first and a last name are called by their user name. */
const person = (record: Chosen): Chosen =>
  pick(record, ['_id', 'firstName', 'lastName', 'imageData', ...(record['firstName'] && record['lastName'] ? [] : ['username'])]);
const store = (record: Chosen): Chosen => pick(record, ['_id', 'title', 'address', '_geoloc']);

const CHOSEN = { user: person, locations: store };

const NAMES = Object.keys(CHOSEN) as (keyof typeof CHOSEN)[];

/** Cuts the chosen people and stores down to their names, wherever they stand: in lists, in tasks, in rows of tables. */
export function withNamesOnly<T>(database: Database, value: T): T {
  if (Array.isArray(value)) return value.map((entry: unknown) => withNamesOnly(database, entry)) as T;
  if (!isObject(value)) return value;
  const id = value['_id'];
  const isIn = (name: string): boolean => typeof id === 'string' && database.collection(name).get(id) !== undefined;
  const kind = id ? NAMES.find((name) => isIn(name) || isIn(`${name}_archive`)) : undefined;
  if (kind) return CHOSEN[kind](value) as T;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, withNamesOnly(database, member)])) as T;
}
