/** What is counted of a company's records, and how it is saved for the next start. */
import type { EntityBase } from '@contract/wire';
import { frozen } from '../database/collection';
import { reader } from '../query/paths';
import { instantOf } from '../query/values';
import { countKept } from '../work/disk-room';
import { shortText } from '../work/short-text';
import { type Columns, NumberRows } from './number-rows';

export interface Kind {
  /** What its records have in common. */
  readonly record: EntityBase;
  /** The same number for all kinds with the same readers. */
  readonly circle: number;
  readonly count: number;
}

export interface Counting {
  /** The fields in which the records of one kind are alike. */
  fields: readonly string[];
  /** What else they have in common, under names that are no fields: the same names for each record. */
  marks?: (record: Partial<EntityBase>) => Record<string, unknown>;
  /** The fields that decide who reads them, if these are not all. */
  readers?: (record: EntityBase) => unknown[];
  /** The date that counts. */
  date: string;
  /** The field by which they are often asked for. */
  group?: string;
  /** Whoever has made them, where these are too many for kinds of their own. */
  person?: string;
  /** A number that each has of its own. */
  amount?: string;
}

type Numbered = { -readonly [Field in keyof Kind]: Kind[Field] } & { number: number; values: readonly number[] };

/** Some of what is saved of a company: the kinds first, then the rows of its records. */
export interface Part {
  tenantId: string;
  /** Those that no part before has brought: a number, by which this and later parts name it, and the text. */
  values: [number: number, text: string][];
  kinds?: (readonly number[])[];
  /** Here, the kinds have the numbers in which they come. */
  rows?: Columns;
}

/** How many kinds, and how many rows, are saved at once. */
const [KINDS, ROWS] = [100, 4096];

export class CompanyCensus {
  readonly kinds = new Map<string, Numbered>();
  /** The kinds by their numbers, which stand in the rows. 0 stands for records that are gone. */
  readonly list: (Numbered | undefined)[] = [undefined];
  readonly groups = new Map<string, Set<Kind>>();
  /** The groups that are counted. */
  readonly counted = new Set<string>();
  private readonly free: number[] = [];
  /** What the values of a kind are called. */
  private readonly names: readonly string[];
  private readonly amountOf: (record: EntityBase) => unknown;

  constructor(
    private readonly tenantId: string,
    private readonly counting: Counting,
    private readonly values: Values,
    readonly rows: NumberRows,
  ) {
    this.amountOf = counting.amount ? reader(counting.amount) : () => undefined;
    this.names = [...counting.fields, ...Object.keys(counting.marks?.({}) ?? {})];
  }

  /** Counts a record that was read from the disk. If it has changed since, that change was counted already, and is newer. */
  add(record: EntityBase): void {
    const { length } = this.rows;
    const row = this.rows.rowOf(record._id);
    if (row === length) this.fill(row, record);
  }

  /** Counts a record as it is now; without one, it is gone. */
  set(id: string, record: EntityBase | undefined): void {
    this.fill(this.rows.rowOf(id), record);
  }

  private fill(row: number, record: EntityBase | undefined): void {
    const { rows, counting } = this;
    const former = this.list[rows.kinds[row]!];
    const kind = record && this.kindOf(record);
    if (kind) kind.count++;
    if (former && --former.count === 0) this.forget(former);
    rows.kinds[row] = kind?.number ?? 0;
    rows.moments[row] = instantOf(record?.[counting.date]) ?? NaN;
    const amount = record && this.amountOf(record);
    rows.amounts[row] = typeof amount === 'number' ? amount : NaN;
    if (counting.person) rows.people[row] = this.values.use(this.values.numberOf(record?.[counting.person]));
  }

  private kindOf(record: EntityBase): Numbered {
    const { fields, marks } = this.counting;
    const values = [...fields.map((field) => record[field]), ...Object.values(marks?.(record) ?? {})];
    return this.kindWith(values.map((value) => this.values.numberOf(value)));
  }

  private kindWith(values: readonly number[]): Numbered {
    const key = values.join();
    const known = this.kinds.get(key);
    if (known) return known;
    const { readers, group } = this.counting;
    const present = this.names.flatMap((name, at) => (values[at] ? [[name, this.values.at(values[at])]] : []));
    const record = Object.fromEntries([['_tenantRef', this.tenantId], ...present]) as EntityBase;
    const circle = this.values.numberOf(readers ? readers(record).map(this.values.numberOf) : key);
    const kind = { record, circle, count: 0, values, number: this.free.pop() ?? this.list.length };
    this.kinds.set(key, kind);
    this.list[kind.number] = kind;
    values.forEach(this.values.use);
    if (group) this.groups.set(String(record[group]), (this.groups.get(String(record[group])) ?? new Set()).add(kind));
    return kind;
  }

  private forget(kind: Numbered): void {
    this.kinds.delete(kind.values.join());
    this.list[kind.number] = undefined;
    kind.values.forEach(this.values.drop);
    this.free.push(kind.number);
    this.groups.get(String(kind.record[this.counting.group ?? '']))?.delete(kind);
  }

  /**
   * All that is counted, for the next start. What changes while the parts are saved is counted anew then, so each part is as it is when it comes.
   * `told` has the values that came with parts before.
   */
  *parts(told: Set<number>): Generator<Part, undefined> {
    const { tenantId, rows } = this;
    const fresh = (numbers: Iterable<number>): Part['values'] => {
      const some = [...new Set(numbers)].filter((number) => number && !told.has(number));
      for (const number of some) told.add(number);
      // What is forgotten by now was in records that are counted anew. Its number tells it from all others.
      return some.map((number) => [number, (JSON.stringify(this.values.at(number)) as string | undefined) ?? String(number)]);
    };
    const places = new Uint32Array(this.list.length);
    const kinds = [...this.kinds.values()].map(({ number, values }, at) => {
      places[number] = at + 1;
      return values;
    });
    for (let at = 0; at < kinds.length; at += KINDS) {
      const some = kinds.slice(at, at + KINDS);
      yield { tenantId, values: fresh(some.flat()), kinds: some };
    }
    for (let at = 0; at < rows.length; at += ROWS) {
      const some = rows.copy(at, at + ROWS);
      yield { tenantId, values: fresh(some.people), rows: { ...some, kinds: some.kinds.map((kind) => places[kind] ?? 0) } };
    }
    return undefined;
  }

  /** Takes a part of what was saved, before anything else is counted. `numberOf` tells the number that a value has now. */
  restore({ kinds = [], rows }: Part, numberOf: (value: number) => number): void {
    for (const values of kinds) this.kindWith(values.map(numberOf));
    rows?.ids.forEach((id, at) => {
      const kind = this.list[rows.kinds[at]!];
      if (!kind) return;
      const row = this.rows.rowWith(id);
      kind.count++;
      this.rows.kinds[row] = kind.number;
      this.rows.people[row] = this.values.use(numberOf(rows.people[at]!));
      this.rows.moments[row] = rows.moments[at]!;
      this.rows.amounts[row] = rows.amounts[at]!;
    });
  }

  /** Drops the kinds that have lost all their records while they were saved. */
  tidy(): void {
    for (const kind of this.kinds.values()) if (!kind.count) this.forget(kind);
  }
}

/** A list of many readers is long, too. Its ids are short, and stay as they are. */
const [LONG, LONGEST_TEXT] = [1_100, 1_000];
const shorter = (_: string, value: unknown): unknown => (typeof value === 'string' ? shortText(value, LONGEST_TEXT) : value);

/** In letters: longer values are forgotten when nothing holds them any more, and count for whoever has written them. */
const LARGE = 200;

/** Gives each value a number, and keeps one copy of it, however many records hold the same. */
export class Values {
  private readonly numbers = new Map<string | undefined, number>([[undefined, 0]]);
  private readonly list: unknown[] = [undefined];
  private readonly large = new Map<number, { text: string; uses: number }>();

  numberOf = (value: unknown): number => this.numberOfText(JSON.stringify(value) as string | undefined);

  numberOfText(given: string | undefined): number {
    const text = given && given.length > LONG ? JSON.stringify(JSON.parse(given), shorter) : given;
    const known = this.numbers.get(text);
    if (known !== undefined) return known;
    this.numbers.set(text, this.list.length);
    if (text!.length > LARGE) {
      this.large.set(this.list.length, { text: text!, uses: 0 });
      // Both the text and the value stay in memory.
      countKept(2 * text!.length);
    }
    // A text that was read from the disk may hold on to the whole record, which a copy does not.
    return this.list.push(frozen(JSON.parse(text!))) - 1;
  }

  use = (number: number): number => {
    const value = this.large.get(number);
    if (value) value.uses++;
    return number;
  };

  /** The number is never given again: what is being saved may name it. */
  drop = (number: number): void => {
    const value = this.large.get(number);
    if (!value || --value.uses) return;
    this.large.delete(number);
    this.numbers.delete(value.text);
    this.list[number] = undefined;
  };

  at = (number: number): unknown => this.list[number];
}
