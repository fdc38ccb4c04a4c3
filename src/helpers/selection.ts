/**
 * What is chosen from a list, by an answer in a form or by ticked rows: one entry or several in the order of choosing,
 * records or their ids, or everything except some. A selection is never changed: choosing gives a new one, so that elements
 * notice the change and a cancelled dialog has nothing to undo.
 */
import { isEmptyValue } from './objects';

/** So many entries are chosen again within a few seconds. Nobody is asked before he loses so little. */
export const FEW = 3;

/** How many entries one of two choices has, and the other has not. */
export function countDifferences(one: readonly unknown[], other: readonly unknown[]): number {
  const [some, others] = [one, other].map((entries) => new Set(entries.map((entry) => JSON.stringify(entry))));
  const shared = [...some].filter((entry) => others.has(entry)).length;
  return some.size + others.size - 2 * shared;
}

export interface SelectionRules {
  /** Several entries can be chosen; the stored value is a list then. */
  multiple?: boolean;
  /** How many entries can be chosen. With 1, the next choice replaces the last one. */
  maximum?: number | null;
  /** Stores ids instead of records. */
  idOnly?: boolean;
  idAttributeName?: string;
  /** The last chosen entry can't be removed. */
  keepsOne?: boolean;
}

export class Selection<Entry = unknown> {
  /** The entries by their ids, in the order of choosing. With `isAllBut`, these are the ones that are not chosen. */
  private readonly byKey: ReadonlyMap<unknown, Entry>;

  /** `stored` is an entry, a list of entries, or empty. */
  constructor(
    stored?: unknown,
    readonly rules: SelectionRules = {},
    readonly isAllBut = false,
  ) {
    const entries = (Array.isArray(stored) ? stored : [stored]).filter((entry) => !isEmptyValue(entry)) as Entry[];
    this.byKey = new Map(entries.map((entry) => [this.keyOf(entry), entry]));
  }

  /** The chosen entries or, with `isAllBut`, the exceptions. */
  get entries(): Entry[] {
    return [...this.byKey.values()];
  }

  /** The value that a field stores. */
  get value(): Entry[] | Entry | null {
    return this.rules.multiple ? this.entries : (this.entries[0] ?? null);
  }

  get isFull(): boolean {
    const { maximum } = this.rules;
    return !this.isAllBut && typeof maximum === 'number' && this.byKey.size >= maximum;
  }

  /** `total` is the length of the whole list, including entries that have not been fetched. */
  count(total = 0): number {
    return this.isAllBut ? Math.max(0, total - this.byKey.size) : this.byKey.size;
  }

  /** Takes records as well as ids. */
  has(entry: unknown): boolean {
    return this.byKey.has(this.keyOf(entry)) !== this.isAllBut;
  }

  /** Chooses an entry or removes it. When neither is allowed, the same selection comes back. */
  toggle(entry: unknown): Selection<Entry> {
    const key = this.keyOf(entry);
    if (this.byKey.has(key)) {
      const isLast = this.byKey.size === 1 && !this.isAllBut;
      return this.rules.keepsOne && isLast ? this : this.without([entry]);
    }
    return this.isAllBut ? this.with([...this.entries, this.toEntry(entry)]) : this.add([entry]);
  }

  /** Chooses all of these entries, up to `maximum`. Entries that are chosen already stay, and are not added twice. */
  add(entries: readonly unknown[]): Selection<Entry> {
    const { multiple, maximum } = this.rules;
    const added = entries.filter((entry) => !this.has(entry));
    if (!added.length || maximum === 0) return this;
    if (this.isAllBut) return this.without(added);
    if (!multiple || maximum === 1) return this.with([this.toEntry(added.at(-1))]);
    if (this.isFull) return this;
    const all = this.with([...this.entries, ...added.map((entry) => this.toEntry(entry))]);
    return typeof maximum === 'number' ? this.with(all.entries.slice(0, maximum)) : all;
  }

  /** Removes all of these entries, except the last one where one must stay. */
  remove(entries: readonly unknown[]): Selection<Entry> {
    const removed = entries.filter((entry) => this.has(entry));
    if (!removed.length) return this;
    if (this.isAllBut) return this.with([...this.entries, ...removed.map((entry) => this.toEntry(entry))]);
    const left = this.without(removed);
    return this.rules.keepsOne && !left.byKey.size ? this.with(this.entries.slice(0, 1)) : left;
  }

  /** Chooses everything, including entries that have not been fetched. Entries that are removed later are stored as exceptions. */
  all(): Selection<Entry> {
    return new Selection<Entry>([], this.rules, true);
  }

  none(): Selection<Entry> {
    return new Selection<Entry>([], this.rules);
  }

  private toEntry(entry: unknown): Entry {
    return (this.rules.idOnly ? this.keyOf(entry) : entry) as Entry;
  }

  private without(entries: readonly unknown[]): Selection<Entry> {
    const gone = new Set(entries.map((entry) => this.keyOf(entry)));
    return this.with(this.entries.filter((other) => !gone.has(this.keyOf(other))));
  }

  private with(entries: Entry[]): Selection<Entry> {
    return new Selection<Entry>(entries, this.rules, this.isAllBut);
  }

  private keyOf(entry: unknown): unknown {
    if (entry === null || typeof entry !== 'object') return entry;
    const id = (entry as Record<string, unknown>)[this.rules.idAttributeName ?? '_id'] ?? entry;
    return typeof id === 'object' ? JSON.stringify(id) : id;
  }
}
