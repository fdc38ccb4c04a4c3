/**
 * What one query may take, counted in steps: the same query is refused or answered on every machine. A step is about what it
 * takes to work out one operator for one record, which is a microsecond.
 */
import { Refusal } from '../http/errors';
import type { Work } from '../work/turns';

const MOST_STEPS = 5_000_000;
/** … and for each record from which the query starts: a chart of a whole year takes longer. */
const STEPS_A_RECORD = 30;
/**
 * The most steps between two rests, in which others are answered: for a single row, and for several, which can be taken in smaller bits.
 */
const MOST_FOR_ONE = 30_000;
const MOST_FOR_SOME = 5_000;
/** The most values in one row, with those in its lists and records, and in the whole answer. */
const MOST_IN_ROW = 500_000;
const MOST_IN_ANSWER = 20_000_000;
/** … and in the records of years that it holds whole. */
const MOST_HELD = 5_000_000;
const LONGEST_TEXT = 1_000_000;
/** So many sizes are remembered. A longer list of them would keep others waiting whenever it grows. */
const MOST_KNOWN = 10_000;
/**
 * The most records that lookups look at. A whole collection for each record of another takes minutes, and longer with a pipeline for each.
 */
const MOST_LOOKS = 50_000_000;
const MOST_WITH_PIPELINE = 10_000_000;
/** So many values of a joined row are counted in one step. */
const JOINED = 32;
/** The most rows that lookups make, with those of lookups within them. */
const MOST_JOINED = 2_000_000;

export class TooMuch extends Refusal {
  constructor(message = 'This query takes too long') {
    super(400, 'ValidationError', message);
  }
}

/** The work takes longer than others can wait. When it was for several rows, fewer at a time may do. */
export class TooMuchAtOnce extends TooMuch {}

export class Budget {
  private steps = 0;
  private left = MOST_FOR_ONE;
  private sizes = new WeakMap<object, number>();
  private known = 0;
  /** The share of the allowed lookups that is used up: 1 is all. */
  private looks = 0;
  private joined = 0;
  private held = 0;

  /** `records`: from how many the query starts. */
  constructor(private readonly records = 0) {}

  /** Called after a rest in which others were answered. */
  rested(isForOne: boolean): void {
    this.left = isForOne ? MOST_FOR_ONE : MOST_FOR_SOME;
  }

  spend(steps: number): void {
    this.steps += steps;
    this.left -= steps;
    if (this.left < 0) throw new TooMuchAtOnce();
    if (this.steps > MOST_STEPS + this.records * STEPS_A_RECORD) throw new TooMuch();
  }

  /**
   * Counts the records that a lookup looks at. Those of a whole query add up, since a lookup within another looks again for each outer row.
   */
  look(count: number, hasPipeline: boolean): void {
    this.looks += count / (hasPipeline ? MOST_WITH_PIPELINE : MOST_LOOKS);
    if (this.looks > 1) throw new TooMuch('The lookups of this query look at too many records');
  }

  join(row: object): void {
    if (++this.joined > MOST_JOINED) throw new TooMuch('The lookups of this query make too many rows');
    this.checkSize(row);
    this.spend(this.sizeOf(row) / JOINED);
  }

  /** Refuses rows that grow too large: a value that holds another many times is small in memory, but endless in an answer. */
  checkSize(value: object): void {
    if (this.sizeOf(value) > MOST_IN_ROW) throw new TooMuch('A row of this query grows too large');
  }

  /** Counts records that are kept in memory until the query ends. */
  hold(records: readonly object[]): void {
    for (const record of records) this.held += this.sizeOf(record);
    if (this.held > MOST_HELD)
      throw new TooMuch('This query answers too much. Ask for the fields that you need, or for fewer records');
  }

  *checkAnswer(rows: readonly object[]): Work<void> {
    let size = 0;
    for (const row of rows) {
      if ((size += this.sizeOf(row)) > MOST_IN_ANSWER) throw new TooMuch('This answer is too large');
      yield;
    }
  }

  rewrite(value: object): void {
    this.spend(this.sizeOf(value) / 8);
  }

  private sizeOf(value: object): number {
    const known = this.sizes.get(value);
    if (known !== undefined) return known;
    let size = 1;
    for (const member of Array.isArray(value) ? (value as unknown[]) : Object.values(value)) {
      if (typeof member === 'object' && member !== null && !(member instanceof Date)) size += this.sizeOf(member);
      else size += typeof member === 'string' ? 1 + (member.length >> 6) : 1;
      if (size > MOST_IN_ROW) break;
    }
    if (++this.known % MOST_KNOWN === 0) this.sizes = new WeakMap();
    this.sizes.set(value, size);
    return size;
  }
}

/** The budget of the query that is at work. The backend's own queries have none. */
let current: Budget | undefined;

/** Runs `work` on this budget, without a rest. */
export function during<Result>(budget: Budget, work: () => Result, isForOne = true): Result {
  const before = current;
  current = budget;
  budget.rested(isForOne);
  try {
    return work();
  } finally {
    current = before;
  }
}

export const spend = (steps: number): void => current?.spend(steps);

/** How many letters of a text, or values of a list, are looked at in one step. */
const [LETTERS, VALUES] = [1024, 64];

/** Called where a whole text or list is looked through. Short ones, which nearly all are, cost nothing. */
export function lookThrough<Value extends string | readonly unknown[]>(value: Value, atOnce = VALUES): Value {
  const size = typeof value === 'string' ? LETTERS : atOnce;
  if (value.length >= size) current?.spend(value.length / size);
  return value;
}

/** The same where a value is written anew, with all that it holds, however deep. */
export function rewrite<Value>(value: Value): Value {
  if (current && typeof value === 'object' && value !== null) current.rewrite(value);
  return value;
}

/** Hands on the result of an operator and counts its cost, which is higher for long lists and texts. */
export function metered<Value>(value: Value): Value {
  if (!current) return value;
  if (typeof value === 'string') {
    if (value.length > LONGEST_TEXT) throw new TooMuch('A text grows too long');
    current.spend(1 + (value.length >> 10));
  } else if (typeof value === 'object' && value !== null && !(value instanceof Date)) {
    current.checkSize(value);
    current.spend(Array.isArray(value) ? 1 + (value.length >> 7) : 1);
  } else current.spend(1);
  return value;
}
