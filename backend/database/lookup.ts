/** Finds the records that hold a value in a field; each field is sorted out when it is first asked for. */
import type { EntityBase } from '@contract/wire';

/**
 * An array counts once for each element and an empty one not at all; a missing field counts as the
 * value `undefined`.
 */
const valuesOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value]);

export class Lookup {
  private readonly fields = new Map<string, Map<unknown, Set<string>>>();

  constructor(private readonly records: ReadonlyMap<string, EntityBase>) {}

  find(field: string, values: readonly unknown[]): EntityBase[] {
    let index = this.fields.get(field);
    if (!index) {
      index = new Map();
      this.fields.set(field, index);
      for (const record of this.records.values()) add(index, record, field);
    }
    // A record that holds several of the values is found once.
    const ids = new Set(values.flatMap((value) => [...(index.get(value) ?? [])]));
    return [...ids].flatMap((id) => this.records.get(id) ?? []);
  }

  update(before: EntityBase | undefined, after: EntityBase | undefined): void {
    for (const [field, index] of this.fields) {
      // Arrays are compared by identity: a new array with equal contents is sorted in again, but
      // one changed in place would pass unnoticed.
      if (before && after && before[field] === after[field]) continue;
      // Removing comes before adding: from ['a', 'b'] to ['b', 'c'], the id leaves both old values
      // and then returns to 'b'.
      if (before) for (const value of valuesOf(before[field])) index.get(value)?.delete(before._id);
      if (after) add(index, after, field);
    }
  }
}

function add(index: Map<unknown, Set<string>>, record: EntityBase, field: string): void {
  for (const value of valuesOf(record[field])) {
    const ids = index.get(value);
    if (ids) ids.add(record._id);
    else index.set(value, new Set([record._id]));
  }
}
