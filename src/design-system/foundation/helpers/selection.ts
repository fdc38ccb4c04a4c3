/**
 * What is chosen of a list, by an answer in a form or by ticked rows: one entry or several in the order of choosing,
 * records or their ids, or everything but some. A selection never changes, choosing gives a new one, so that elements
 * see that it is another and a cancelled dialog has nothing to undo.
 */
import { isEmptyValue } from './objects';

export interface SelectionRules {
  /** Several entries can be chosen; then a list is stored. */
  multiple?: boolean;
  /** The most that can be chosen. With 1 the next choice takes the place of the last. */
  maximum?: number | null;
  /** Ids are kept and stored instead of records. */
  idOnly?: boolean;
  idAttributeName?: string;
  /** The last chosen entry cannot be taken back. */
  keepsOne?: boolean;
}

export class Selection<Entry = unknown> {
  /** By their identity, in the order of choosing. With `isAllBut` these are the ones that are not chosen. */
  private readonly byKey: ReadonlyMap<unknown, Entry>;

  /** `stored`: an entry, a list of them, or nothing. */
  constructor(
    stored?: unknown,
    readonly rules: SelectionRules = {},
    readonly isAllBut = false,
  ) {
    const entries = (Array.isArray(stored) ? stored : [stored]).filter((entry) => !isEmptyValue(entry)) as Entry[];
    this.byKey = new Map(entries.map((entry) => [this.keyOf(entry), entry]));
  }

  /** The chosen ones, or the exceptions of `isAllBut`. */
  get entries(): Entry[] {
    return [...this.byKey.values()];
  }

  /** What a field stores. */
  get value(): Entry[] | Entry | null {
    return this.rules.multiple ? this.entries : (this.entries[0] ?? null);
  }

  get isFull(): boolean {
    const { maximum } = this.rules;
    return !this.isAllBut && typeof maximum === 'number' && this.byKey.size >= maximum;
  }

  /** `total`: the length of the list, also of what has not been fetched of it. */
  count(total = 0): number {
    return this.isAllBut ? Math.max(0, total - this.byKey.size) : this.byKey.size;
  }

  /** Takes records and ids alike. */
  has(entry: unknown): boolean {
    return this.byKey.has(this.keyOf(entry)) !== this.isAllBut;
  }

  /** Chooses an entry or takes it back. Where neither is allowed, the answer is this same selection. */
  toggle(entry: unknown): Selection<Entry> {
    const key = this.keyOf(entry);
    const { multiple, maximum, keepsOne, idOnly } = this.rules;
    if (this.byKey.has(key)) {
      const isLast = this.byKey.size === 1 && !this.isAllBut;
      return keepsOne && isLast ? this : this.with(this.entries.filter((other) => this.keyOf(other) !== key));
    }
    const added = (idOnly ? key : entry) as Entry;
    if (this.isAllBut) return this.with([...this.entries, added]);
    if (maximum === 0) return this;
    if (!multiple || maximum === 1) return this.with([added]);
    return this.isFull ? this : this.with([...this.entries, added]);
  }

  /** Everything, also what has not been fetched. What is then taken back is remembered as an exception. */
  all(): Selection<Entry> {
    return new Selection<Entry>([], this.rules, true);
  }

  none(): Selection<Entry> {
    return new Selection<Entry>([], this.rules);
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
