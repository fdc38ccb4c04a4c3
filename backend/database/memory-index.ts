/** Finds the records that hold a value in a field. The index of a field is made when the field is first asked for. */
import type { EntityBase } from '@contract/wire';
import { reader } from '../query/paths';

/** References by which large collections are asked so often that looking at every record would be a waste. */
export const LOOKUP_FIELDS = [
  ...['missionRef', 'locationRef', 'descriptionRef', 'ownerRef', 'userRef', 'planRef', 'entityId', 'channel'],
  ...['entityRef', 'feedRef', 'questionRef', 'eventRef', 'parentRef', 'queueRef', 'customerRef', 'incentiveRef', 'key'],
];

const valuesOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value]);

interface Index {
  read: (record: EntityBase) => unknown;
  ids: Map<unknown, Set<string>>;
}

export class MemoryIndex {
  private readonly fields = new Map<string, Index>();

  constructor(private readonly records: ReadonlyMap<string, EntityBase>) {}

  /** How many records there are at most: one with several of the values counts several times. */
  count(field: string, values: readonly unknown[]): number {
    const index = this.indexOf(field);
    return values.reduce<number>((sum, value) => sum + (index.get(value)?.size ?? 0), 0);
  }

  find(field: string, values: readonly unknown[]): EntityBase[] {
    const index = this.indexOf(field);
    const found = new Set<EntityBase>();
    for (const value of values) {
      for (const id of index.get(value) ?? []) {
        const record = this.records.get(id);
        if (record) found.add(record);
      }
    }
    return [...found];
  }

  update(before: EntityBase | undefined, after: EntityBase | undefined): void {
    for (const index of this.fields.values()) {
      const former = before && index.read(before);
      if (before && after && former === index.read(after)) continue;
      if (before) for (const value of valuesOf(former)) index.ids.get(value)?.delete(before._id);
      if (after) add(index, after);
    }
  }

  private indexOf(field: string): Index['ids'] {
    const known = this.fields.get(field);
    if (known) return known.ids;
    const index: Index = { read: reader(field), ids: new Map() };
    this.fields.set(field, index);
    for (const record of this.records.values()) add(index, record);
    return index.ids;
  }
}

function add({ read, ids: index }: Index, record: EntityBase): void {
  for (const value of valuesOf(read(record))) {
    const ids = index.get(value);
    if (ids) ids.add(record._id);
    else index.set(value, new Set([record._id]));
  }
}
