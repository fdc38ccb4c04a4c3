/** Items in two groups: the active ones, which are shown in their order, and those that could be added. */
export interface ReorderItem {
  name: string;
  /** The key of the item's text. Without it the name is the key. */
  title?: string;
  icon?: string;
  /** The item cannot be removed from the active group. */
  locked?: boolean;
  group?: GroupName;
  [member: string]: unknown;
}
export type GroupName = 'active' | 'available';
export interface ReorderGroup {
  title?: string;
  values?: ReorderItem[];
}
export type ReorderValue = Partial<Record<GroupName, ReorderGroup>>;
export type Groups = Record<GroupName, ReorderItem[]>;

/**
 * Puts the items into their groups, in the order of the answer. Items that are new since then become available (locked ones
 * active), and items that no longer exist are left out.
 */
export function groupsOf(
  definition: ReorderValue = {},
  value: ReorderValue | null | undefined,
  defaults: ReorderItem[] = [],
): Groups {
  const known = [...(definition.active?.values ?? []), ...(definition.available?.values ?? []), ...defaults];
  const byName = new Map(known.map((item) => [item.name, item]).reverse() as [string, ReorderItem][]);
  const own = value ?? definition;
  const kept = (group: GroupName): ReorderItem[] =>
    (own[group]?.values ?? []).filter(({ name }) => byName.has(name)).map((item) => ({ ...byName.get(item.name), ...item }));
  const groups = { active: kept('active'), available: kept('available') };
  const placed = new Set([...groups.active, ...groups.available].map(({ name }) => name));
  for (const item of byName.values()) {
    if (placed.has(item.name)) continue;
    placed.add(item.name);
    groups[item.locked ? 'active' : 'available'].push(item);
  }
  return groups;
}

/** The answer, in which each item also contains the name of its group. */
export function valueOf(groups: Groups, definition: ReorderValue = {}): ReorderValue {
  const part = (group: GroupName): ReorderGroup => ({
    title: definition[group]?.title,
    values: groups[group].map((item) => ({ ...item, group })),
  });
  return { active: part('active'), ...(definition.available && { available: part('available') }) };
}

/** Moves an item to a place in a group. Locked items cannot be made available. */
export function moved(groups: Groups, name: string, to: GroupName, index: number): Groups {
  const item = [...groups.active, ...groups.available].find((candidate) => candidate.name === name);
  if (!item || (item.locked && to === 'available')) return groups;
  const others = (group: GroupName) => groups[group].filter((other) => other !== item);
  return { active: others('active'), available: others('available'), [to]: others(to).toSpliced(index, 0, item) };
}
