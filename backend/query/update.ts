/**
 * Applies changes to a record: plain field values, or a document of update operators. A path such as
 * "participants.$.target" means the first entry of the list that the conditions fit.
 */
import type { EntityBase, Where } from '@contract/wire';
import { invalid } from '../errors';
import { type Copies, isObject, reader, withValue, withoutValue } from './paths';
import { areEqual } from './values';
import { whereTest } from './where';

type Apply = (record: EntityBase, path: string, operand: unknown, copies: Copies) => EntityBase;

const listAt = (record: EntityBase, path: string): unknown[] => {
  const value = reader(path)(record) ?? [];
  if (!Array.isArray(value)) throw invalid(`"${path}" is no list`);
  return value;
};
const eachOf = (operand: unknown): unknown[] => {
  if (!isObject(operand) || !('$each' in operand)) return [operand];
  if (!Array.isArray(operand['$each'])) throw invalid('"$each" takes a list');
  return operand['$each'];
};
/** Records and dates are compared one by one. */
const MOST_COMPARED = 5_000_000;

/** The values of a list, to be asked for many others. */
class Values {
  private readonly simple = new Set<unknown>();
  private readonly others: unknown[] = [];
  private compared = 0;

  constructor(list: readonly unknown[]) {
    for (const value of list) this.add(value);
  }

  add(value: unknown): void {
    if (typeof value === 'object') this.others.push(value);
    else this.simple.add(value);
  }

  has(value: unknown): boolean {
    if (this.simple.has(value)) return true;
    const alike = value instanceof Date ? [...this.others, ...this.simple] : this.others;
    if ((this.compared += alike.length) > MOST_COMPARED) throw invalid('These are too many values at once');
    return alike.some((entry) => areEqual(entry, value));
  }
}

const OPERATORS: Record<string, Apply> = {
  $set: withValue,
  $unset: (record, path, _, copies) => withoutValue(record, path, copies),
  $inc: (record, path, operand, copies) => {
    const value = reader(path)(record) ?? 0;
    if (typeof value !== 'number' || typeof operand !== 'number') throw invalid(`"${path}" cannot be counted up`);
    return withValue(record, path, value + operand, copies);
  },
  $push: (record, path, operand, copies) => withValue(record, path, [...listAt(record, path), ...eachOf(operand)], copies),
  $addToSet: (record, path, operand, copies) => {
    const list = [...listAt(record, path)];
    const known = new Values(list);
    for (const value of eachOf(operand)) {
      if (known.has(value)) continue;
      list.push(value);
      known.add(value);
    }
    return withValue(record, path, list, copies);
  },
  $pullAll: (record, path, operand, copies) => {
    if (!Array.isArray(operand)) throw invalid('"$pullAll" takes a list');
    const pulled = new Values(operand);
    return pull(record, path, (entry) => pulled.has(entry), copies);
  },
  $pull: (record, path, operand, copies) => pull(record, path, pullTest(operand), copies),
};

function pull(record: EntityBase, path: string, isPulled: (entry: unknown) => boolean, copies: Copies): EntityBase {
  const list = listAt(record, path);
  const left = list.filter((entry) => !isPulled(entry));
  return list.length ? withValue(record, path, left, copies) : record;
}

/** "$pull" names a value, a list of them (`{$in: […]}`), or what an entry must look like. */
function pullTest(operand: unknown): (entry: unknown) => boolean {
  if (!isObject(operand)) return (entry) => areEqual(entry, operand);
  if ('$in' in operand) {
    const list = operand['$in'];
    if (!Array.isArray(list)) throw invalid('"$in" takes a list');
    const pulled = new Values(list);
    return (entry) => pulled.has(entry);
  }
  const tests = Object.entries(operand).map(([field, value]) => [reader(field), pullTest(value)] as const);
  return (entry) => isObject(entry) && tests.every(([read, test]) => test(read(entry)));
}

/** Whoever applies several to the same record passes the same `copies`. */
export function applyUpdate(
  record: EntityBase,
  update: Record<string, unknown>,
  where?: Where,
  copies: Copies = new WeakSet(),
): EntityBase {
  const places = new Map<string, number>();
  let changed = record;
  for (const [key, value] of Object.entries(update)) {
    if (!key.startsWith('$')) {
      changed = withValue(changed, key, value, copies);
      continue;
    }
    const apply = OPERATORS[key];
    if (!apply || !isObject(value)) throw invalid(`There is no update "${key}"`);
    for (const [path, operand] of Object.entries(value))
      changed = apply(changed, path.includes('.$') ? placed(record, path, where, places) : path, operand, copies);
  }
  return changed;
}

/** Puts the position of the fitting entry in place of "$". */
function placed(record: EntityBase, path: string, where: Where | undefined, places: Map<string, number>): string {
  const [list = '', ...rest] = path.split('.$');
  const at = places.get(list) ?? listAt(record, list).findIndex(entryTest(list, where) as (entry: unknown) => boolean);
  places.set(list, at);
  if (at < 0 || rest.length !== 1) throw invalid(`No entry of "${list}" fits "${path}"`);
  return `${list}.${at}${rest[0] ?? ''}`;
}

/** The part of the conditions that speaks of the list's entries. */
function entryTest(list: string, where: Where | undefined): (entry: never) => boolean {
  const conditions = [where, ...(Array.isArray(where?.['and']) ? (where['and'] as Where[]) : [])].flatMap((part) =>
    Object.entries(part ?? {}),
  );
  const own = conditions.flatMap(([field, value]) =>
    field.startsWith(`${list}.`) ? [[field.slice(list.length + 1), value]] : [],
  );
  const itself = conditions.find(([field]) => field === list);
  if (itself) {
    const test = whereTest({ entry: itself[1] });
    return (entry) => test({ _id: '', entry });
  }
  return own.length ? whereTest(Object.fromEntries(own) as Where) : () => false;
}
