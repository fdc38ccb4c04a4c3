import { getAtPath, isDeepEqual, setAtPath } from '@helpers/objects';

type AnyRecord = Record<string, unknown>;
type Change = (list: unknown[], operand: unknown) => unknown[];

const isRecord = (value: unknown): value is AnyRecord => typeof value === 'object' && value !== null && !Array.isArray(value);
const listOf = (operand: unknown, key: '$each' | '$in'): unknown[] =>
  isRecord(operand) && Array.isArray(operand[key]) ? (operand[key] as unknown[]) : [operand];
const isIn = (list: unknown[], value: unknown): boolean => list.some((entry) => isDeepEqual(entry, value));
const without = (list: unknown[], values: unknown[]): unknown[] => list.filter((entry) => !isIn(values, entry));

const LIST_CHANGES: Record<string, Change> = {
  $push: (list, operand) => [...list, ...listOf(operand, '$each')],
  $addToSet: (list, operand) =>
    listOf(operand, '$each').reduce<unknown[]>((result, value) => (isIn(result, value) ? result : [...result, value]), list),
  $pull: (list, operand) => without(list, listOf(operand, '$in')),
  $pullAll: (list, operand) => without(list, operand as unknown[]),
};

/** Whether only the backend can carry out a change, for instance one of the list entry that fits a condition. */
export const needsBackend = (update: object): boolean =>
  Object.entries(update).some(
    ([name, paths]) =>
      name.startsWith('$') &&
      ((name !== '$set' && !(name in LIST_CHANGES)) ||
        Object.entries(paths as AnyRecord).some(
          ([path, operand]) => path.includes('.$') || (name === '$pull' && isRecord(operand) && !('$in' in operand)),
        )),
  );

/** Whether a change needs the present values of the record, for instance when it adds an entry to a list. */
export const needsRecord = (update: object): boolean =>
  Object.entries(update).some(([name, paths]) =>
    name === '$set' ? needsRecord(paths as AnyRecord) : name.startsWith('$') || name.includes('.'),
  );

/** The new values of all members that a change touches. The change names plain values, or operators such as `$addToSet`. */
export function changedMembers(record: object, update: object): AnyRecord {
  const changed = structuredClone(record) as AnyRecord;
  const touched = new Set<string>();
  const write = (path: string, value: unknown): void => {
    setAtPath(changed, path, value);
    touched.add(path.split('.')[0]);
  };
  for (const [name, value] of Object.entries(update)) {
    if (!name.startsWith('$')) write(name, value);
    else {
      for (const [path, operand] of Object.entries(value as AnyRecord)) {
        const list = getAtPath<unknown[]>(changed, path) ?? [];
        write(path, name === '$set' ? operand : LIST_CHANGES[name](list, operand));
      }
    }
  }
  return Object.fromEntries([...touched].map((name) => [name, changed[name]]));
}

/** Ids and tags, but no addresses of files. */
export const isPlainList = (list: unknown): list is string[] =>
  Array.isArray(list) && list.every((entry) => typeof entry === 'string' && !/^\w+:\S/.test(entry));

/**
 * The same changes, with `$addToSet` and `$pullAll` in the place of lists of ids or tags, so that what others have done to
 * them stays. Lists whose order has changed are left as they are, and so are the `whole` ones.
 */
export function listChanges(changes: AnyRecord, before: AnyRecord, whole: readonly string[] = []): AnyRecord {
  const others: AnyRecord = {};
  const [added, removed]: AnyRecord[] = [{}, {}];
  for (const [name, value] of Object.entries(changes)) {
    const [now, known] = [value ?? [], before[name] ?? []];
    const isOpen = isPlainList(now) && isPlainList(known) && !name.includes('.') && !whole.includes(name);
    const come = isOpen ? now.filter((entry) => !known.includes(entry)) : [];
    if (!isOpen || !isDeepEqual(now, [...known.filter((entry) => now.includes(entry)), ...new Set(come)])) {
      others[name] = value;
      continue;
    }
    if (come.length) added[name] = { $each: come };
    if (come.length + known.length > now.length) removed[name] = known.filter((entry) => !now.includes(entry));
  }
  const operators = Object.entries({ $addToSet: added, $pullAll: removed });
  return { ...others, ...Object.fromEntries(operators.filter(([, lists]) => Object.keys(lists).length)) };
}
