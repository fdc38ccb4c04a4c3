/** Where a group belongs after it was dragged to another place in the tree. Pure functions. */
import type { EntityBase } from '@contract/wire';
import type { TreeMove } from '@shell/lists/grid-inputs';

export type Group = EntityBase & { title?: string; groups?: string[]; users?: { list?: string[] } };

export const nameOf = ({ title, _id }: Group): string => title || _id;

/** The parents of the moved group; nothing when they stay the same. Of several parents, only the one from which it was dragged changes. */
export function parentsAfter({ node, overNode }: Pick<TreeMove, 'node' | 'overNode'>): string[] | undefined {
  const { groups = [] } = node.data as Group;
  const [from] = node.route.slice(-2, -1);
  const target = overNode?.route.at(-1);
  const id = node.route.at(-1);
  if (target === id || target === from) return undefined;
  const others = groups.filter((parent) => parent !== from && parent !== target);
  if (target) return [...others, target];
  // Dropped beside all rows, the group goes to the top, where groups without parents are.
  return groups.length ? [] : undefined;
}

/** Whether a group was dropped into itself, or into one below it: it would vanish with everything that it holds. */
export const liesBelow = ({ node, overNode }: Pick<TreeMove, 'node' | 'overNode'>): boolean =>
  overNode?.route.slice(0, -1).includes(node.route.at(-1) ?? '') === true;

/** The levels of the tree that have to be read again, by their routes. An empty route is the top. */
export function changedLevels({ node, overNode }: Pick<TreeMove, 'node' | 'overNode'>): string[][] {
  const parent = node.route.slice(0, -1);
  return parent.length && overNode ? [parent, overNode.route] : [[]];
}
