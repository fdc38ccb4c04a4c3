import { getAtPath, isDeepEqual, setAtPath } from '@design-system/foundation/helpers/objects';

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
