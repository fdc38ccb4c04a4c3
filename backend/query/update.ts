/**
 * Applies changes to a record: plain values for fields, or a document of update operators. In a path such as "participants.$.target", "$"
 * means the first entry of the list that fits the conditions.
 */
import type { EntityBase, Where } from '@contract/wire';
import { sizeOf } from '../work/size-limits';
import { invalid } from '../http/errors';
import { type Copies, isObject, reader, withValue, withoutValue } from './paths';
import { areEqual, instantOf, likenessOf } from './values';
import { whereTest } from './where';

/** The most steps for the changes of one request. Each entry of a list that is looked at is a step. */
const MOST_STEPS = 5_000_000;
/** What each value adds to the result of `sizeOf`, beside its letters. */
const VALUE = 32;
/** Looking at a whole value takes as long as this many steps through a list. */
const LOOK = 10;

/** What the changes of one request share: their copies, and the limit for their work. */
export class Effort {
  /** Records that are copies already, so that a long record is copied only once. */
  readonly copies: Copies = new WeakSet();
  private steps = 0;

  spend(steps: number): void {
    if ((this.steps += steps) > MOST_STEPS) throw invalid('These are too many values at once');
  }
}

type Apply = (record: EntityBase, path: string, operand: unknown, effort: Effort) => EntityBase;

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

/** The values of a list, prepared to be compared with many others. */
class Values {
  private readonly simple = new Set<unknown>();
  /** Records, lists and dates, by a text that all equal ones have in common. */
  private readonly others = new Map<string, unknown[]>();
  /** The moments that simple values stand for; made when a date is first compared with them. */
  private instants?: Set<number | undefined>;

  constructor(
    list: readonly unknown[],
    private readonly effort: Effort,
  ) {
    effort.spend(list.length);
    for (const value of list) this.add(value);
  }

  add(value: unknown): void {
    if (typeof value !== 'object') {
      this.simple.add(value);
      this.instants?.add(instantOf(value));
      return;
    }
    const key = this.keyOf(value);
    const alike = this.others.get(key);
    if (alike) alike.push(value);
    else this.others.set(key, [value]);
  }

  has(value: unknown): boolean {
    if (this.simple.has(value)) return true;
    if (value instanceof Date) {
      this.instants ??= new Set([...this.simple].map(instantOf));
      if (this.instants.has(value.getTime())) return true;
    }
    if (!this.others.size) return false;
    const alike = this.others.get(this.keyOf(value)) ?? [];
    return alike.some((entry) => {
      this.effort.spend((LOOK * sizeOf(value)) / VALUE);
      return areEqual(entry, value);
    });
  }

  private keyOf(value: unknown): string {
    this.effort.spend(sizeOf(value) / VALUE);
    return likenessOf(value);
  }
}

const OPERATORS: Record<string, Apply> = {
  $set: (record, path, operand, { copies }) => withValue(record, path, operand, copies),
  $unset: (record, path, _, { copies }) => withoutValue(record, path, copies),
  $inc: (record, path, operand, { copies }) => {
    const value = reader(path)(record) ?? 0;
    if (typeof value !== 'number' || typeof operand !== 'number') throw invalid(`"${path}" cannot be counted up`);
    return withValue(record, path, value + operand, copies);
  },
  $push: (record, path, operand, effort) => {
    const list = listAt(record, path);
    effort.spend(list.length);
    return withValue(record, path, [...list, ...eachOf(operand)], effort.copies);
  },
  $addToSet: (record, path, operand, effort) => {
    const list = [...listAt(record, path)];
    const known = new Values(list, effort);
    for (const value of eachOf(operand)) {
      if (known.has(value)) continue;
      list.push(value);
      known.add(value);
    }
    return withValue(record, path, list, effort.copies);
  },
  $pullAll: (record, path, operand, effort) => {
    if (!Array.isArray(operand)) throw invalid('"$pullAll" takes a list');
    const pulled = new Values(operand, effort);
    return pull(record, path, (entry) => pulled.has(entry), effort);
  },
  $pull: (record, path, operand, effort) => pull(record, path, pullTest(operand, effort), effort),
};

function pull(record: EntityBase, path: string, isPulled: (entry: unknown) => boolean, effort: Effort): EntityBase {
  const list = listAt(record, path);
  effort.spend(list.length);
  const left = list.filter((entry) => !isPulled(entry));
  return list.length ? withValue(record, path, left, effort.copies) : record;
}

/** Which entries "$pull" removes: those equal to a value, to one of a list (`{$in: […]}`), or that fit conditions. */
function pullTest(operand: unknown, effort: Effort): (entry: unknown) => boolean {
  if (!isObject(operand)) return (entry) => areEqual(entry, operand);
  if ('$in' in operand) {
    const list = operand['$in'];
    if (!Array.isArray(list)) throw invalid('"$in" takes a list');
    const pulled = new Values(list, effort);
    return (entry) => pulled.has(entry);
  }
  const tests = Object.entries(operand).map(([field, value]) => [reader(field), pullTest(value, effort)] as const);
  return (entry) => {
    effort.spend(LOOK * tests.length);
    return isObject(entry) && tests.every(([read, test]) => test(read(entry)));
  };
}

/** Applies a change. Whoever applies several for one request passes the same `effort`. */
export function applyUpdate(
  record: EntityBase,
  update: Record<string, unknown>,
  where?: Where,
  effort = new Effort(),
): EntityBase {
  const places = new Map<string, number>();
  let changed = record;
  for (const [key, value] of Object.entries(update)) {
    if (!key.startsWith('$')) {
      changed = withValue(changed, key, value, effort.copies);
      continue;
    }
    const apply = OPERATORS[key];
    if (!apply || !isObject(value)) throw invalid(`There is no update "${key}"`);
    for (const [path, operand] of Object.entries(value))
      changed = apply(changed, path.includes('.$') ? placed(record, path, where, places) : path, operand, effort);
  }
  return changed;
}

/** Puts the position of the fitting entry in the place of "$". */
function placed(record: EntityBase, path: string, where: Where | undefined, places: Map<string, number>): string {
  const [list = '', ...rest] = path.split('.$');
  const at = places.get(list) ?? listAt(record, list).findIndex(entryTest(list, where) as (entry: unknown) => boolean);
  places.set(list, at);
  if (at < 0 || rest.length !== 1) throw invalid(`No entry of "${list}" fits "${path}"`);
  return `${list}.${at}${rest[0] ?? ''}`;
}

/** The test for a list's entries, from those conditions that speak of them. */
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
