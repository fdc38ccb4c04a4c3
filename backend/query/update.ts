/**
 * Applies changes to a record: plain field values, or a document of update operators. A path such as
 * "participants.$.target" means the first entry of the list that the conditions fit.
 */
import type { EntityBase, Where } from '@contract/wire';
import { invalid } from '../errors';
import { isObject, reader, withValue, withoutValue } from './paths';
import { areEqual } from './values';
import { whereTest } from './where';

type Apply = (record: EntityBase, path: string, operand: unknown) => EntityBase;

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
const isIn = (list: unknown[], value: unknown) => list.some((entry) => areEqual(entry, value));

const OPERATORS: Record<string, Apply> = {
  $set: withValue,
  $unset: (record, path) => withoutValue(record, path),
  $inc: (record, path, operand) => {
    const value = reader(path)(record) ?? 0;
    if (typeof value !== 'number' || typeof operand !== 'number') throw invalid(`"${path}" cannot be counted up`);
    return withValue(record, path, value + operand);
  },
  $push: (record, path, operand) => withValue(record, path, [...listAt(record, path), ...eachOf(operand)]),
  $addToSet: (record, path, operand) => {
    const list = [...listAt(record, path)];
    for (const value of eachOf(operand)) if (!isIn(list, value)) list.push(value);
    return withValue(record, path, list);
  },
  $pullAll: (record, path, operand) => {
    if (!Array.isArray(operand)) throw invalid('"$pullAll" takes a list');
    const list = listAt(record, path);
    return list.length
      ? withValue(
          record,
          path,
          list.filter((entry) => !isIn(operand, entry)),
        )
      : record;
  },
  $pull: (record, path, operand) => {
    const list = listAt(record, path);
    const isPulled = pullTest(operand);
    return list.length
      ? withValue(
          record,
          path,
          list.filter((entry) => !isPulled(entry)),
        )
      : record;
  },
};

/** "$pull" names a value, a list of them (`{$in: […]}`), or what an entry must look like. */
function pullTest(operand: unknown): (entry: unknown) => boolean {
  if (!isObject(operand)) return (entry) => areEqual(entry, operand);
  if ('$in' in operand) {
    const list = operand['$in'];
    if (!Array.isArray(list)) throw invalid('"$in" takes a list');
    return (entry) => isIn(list, entry);
  }
  const tests = Object.entries(operand).map(([field, value]) => [reader(field), pullTest(value)] as const);
  return (entry) => isObject(entry) && tests.every(([read, test]) => test(read(entry)));
}

export function applyUpdate(record: EntityBase, update: Record<string, unknown>, where?: Where): EntityBase {
  return Object.entries(update).reduce((changed, [key, value]) => {
    if (!key.startsWith('$')) return withValue(changed, key, value);
    const apply = OPERATORS[key];
    if (!apply || !isObject(value)) throw invalid(`There is no update "${key}"`);
    return Object.entries(value).reduce(
      (result, [path, operand]) => apply(result, path.includes('.$') ? placed(record, path, where) : path, operand),
      changed,
    );
  }, record);
}

/** Puts the position of the fitting entry in place of "$". */
function placed(record: EntityBase, path: string, where: Where | undefined): string {
  const [list = '', ...rest] = path.split('.$');
  const test = entryTest(list, where);
  const at = listAt(record, list).findIndex((entry) => test(entry as EntityBase));
  if (at < 0 || rest.length !== 1) throw invalid(`No entry of "${list}" fits "${path}"`);
  return `${list}.${at}${rest[0] ?? ''}`;
}

/** The part of the conditions that speaks of the list's entries. */
function entryTest(list: string, where: Where | undefined): (entry: EntityBase) => boolean {
  const conditions = [where, ...(Array.isArray(where?.['and']) ? (where['and'] as Where[]) : [])].flatMap((part) =>
    Object.entries(part ?? {}),
  );
  const own = conditions.flatMap(([field, value]) =>
    field.startsWith(`${list}.`) ? [[field.slice(list.length + 1), value]] : [],
  );
  const itself = conditions.find(([field]) => field === list);
  if (itself) return (entry) => whereTest({ entry: itself[1] })({ _id: '', entry });
  return own.length ? whereTest(Object.fromEntries(own) as Where) : () => false;
}
