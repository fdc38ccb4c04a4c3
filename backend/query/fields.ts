/** Cuts records down to the fields that were asked for. "*" means all fields of the record itself; the id always comes along. */
import type { EntityBase } from '@contract/wire';
import { isObject, splitPath } from './paths';

type Tree = Map<string, Tree>;

export const withoutFields = (record: object, names: readonly string[]): Record<string, unknown> =>
  Object.fromEntries(Object.entries(record).filter(([name]) => !names.includes(name)));

/**
 * Beside "*", a dotted name such as "user._id" only limits the relation that it names. Fields of the record itself stay whole; `isRelation`
 * tells which is which.
 */
export function fieldPicker(
  fields: readonly string[] | undefined,
  isRelation: (name: string, record: EntityBase) => boolean = () => false,
): (record: EntityBase) => EntityBase {
  if (!fields?.length || (fields.length === 1 && fields[0] === '*')) return (record) => record;
  const tree: Tree = new Map();
  for (const field of fields) {
    let node = tree;
    for (const key of splitPath(field)) {
      if (!node.has(key)) node.set(key, new Map());
      node = node.get(key) as Tree;
    }
  }
  if (!tree.has('*')) {
    tree.set('_id', new Map());
    return (record) => pick(record, tree) as EntityBase;
  }
  const limited = [...tree].filter(([, below]) => below.size > 0 && !below.has('*'));
  return (record) => {
    const copy = { ...record };
    for (const [name, below] of limited) {
      if (copy[name] !== undefined && isRelation(name, record)) copy[name] = pick(copy[name], below);
    }
    return copy;
  };
}

function pick(value: unknown, tree: Tree): unknown {
  if (!tree.size || tree.has('*')) return value;
  if (Array.isArray(value)) return value.map((entry) => pick(entry, tree));
  if (!isObject(value)) return value;
  const picked: Record<string, unknown> = {};
  for (const [key, below] of tree) {
    if (value[key] !== undefined) picked[key] = pick(value[key], below);
  }
  return picked;
}
