/** What becomes of a group that is carried to another place of the tree. Pure functions. */
import type { EntityBase } from '@contract/wire';
import type { TreeMove } from '@shell/grid/grid-inputs';

export type Group = EntityBase & { title?: string; groups?: string[]; users?: { list?: string[] } };

export const nameOf = ({ title, _id }: Group): string => title || _id;

/** The groups that it belongs to afterwards; nothing where it stays. Of several parents only the one that it came from changes. */
export function parentsAfter({ node, overNode }: Pick<TreeMove, 'node' | 'overNode'>): string[] | undefined {
  const { groups = [] } = node.data as Group;
  const [from] = node.route.slice(-2, -1);
  const target = overNode?.route.at(-1);
  const id = node.route.at(-1);
  if (target === id || target === from) return undefined;
  const others = groups.filter((parent) => parent !== from && parent !== target);
  if (target) return [...others, target];
  // Away from all rows it stands at the top, where a group without parents does.
  return groups.length ? [] : undefined;
}

/** A group that lay below itself would vanish with all that it holds. */
export const liesBelow = ({ node, overNode }: Pick<TreeMove, 'node' | 'overNode'>): boolean =>
  overNode?.route.slice(0, -1).includes(node.route.at(-1) ?? '') === true;

/** The levels of the tree that are read again, by their routes; the top is empty. */
export function changedLevels({ node, overNode }: Pick<TreeMove, 'node' | 'overNode'>): string[][] {
  const parent = node.route.slice(0, -1);
  return parent.length && overNode ? [parent, overNode.route] : [[]];
}
