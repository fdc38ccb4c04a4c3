/**
 * What one query may take, counted in steps: the same query is refused or answered on every machine. A step is about what it
 * takes to work out one operator for one record, which is a microsecond.
 */
import { Refusal } from '../http/errors';
import { refuseWhenFull } from '../work/heap';
import type { Semaphore } from '../work/semaphore';
import { elsewhere } from '../work/usage';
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
const LONGEST_TEXT = 1_000_000;
/** The most values in all that it holds and makes, and for each record from which it starts. Each takes some ten bytes. */
const MOST_MADE = 10_000_000;
const MADE_A_RECORD = 200;
/** A query that makes more counts as large. Each person has one large query at a time, since several would fill the memory. */
const MUCH = 100_000;
/** A longer text takes as much as a value for each eight letters. */
const LONG_TEXT = 64;
/** So many values are made, or letters written, in one step. */
const [MADE, WRITTEN] = [16, 1024];
/** In milliseconds: others are answered after so long, if the rows are done one after the other. */
const LONG = 1;
/** So many steps are done between two looks at the clock. */
const UNTIMED = 16;
/** So many sizes are remembered. A longer list of them would keep others waiting whenever it grows. */
const MOST_KNOWN = 10_000;
/**
 * The most records that lookups look at. A whole collection for each record of another takes minutes, and longer with a pipeline for each.
 */
const MOST_LOOKS = 50_000_000;
const MOST_WITH_PIPELINE = 10_000_000;
/** So many values of a joined row are counted in one step. */
const JOINED = 32;

export class TooMuch extends Refusal {
  constructor(message = 'This query takes too long') {
    super(400, 'ValidationError', message);
  }
}

/** One step takes longer than others can wait. If it was for several rows, it is tried again with fewer. */
export class TooMuchAtOnce extends TooMuch {}

export class Budget {
  private steps = 0;
  private left = MOST_FOR_ONE;
  private sizes = new WeakMap<object, number>();
  private known = 0;
  /** The share of the allowed lookups that is used up: 1 is all. */
  private looks = 0;
  private made = 0;
  private untimed = 0;
  private restAt = 0;

  private leave: (() => void) | undefined;
  private isOver = false;

  /** `records`: from how many the query starts; `room`: where one that makes much waits for its turn. */
  constructor(
    public records = 0,
    private readonly room?: Semaphore,
  ) {}

  /** What a query has to wait for before it goes on. */
  wait(): Promise<void> | undefined {
    if (this.made < MUCH) return undefined;
    refuseWhenFull();
    if (!this.room || this.leave) return undefined;
    this.leave = () => undefined;
    const { room } = this;
    return elsewhere(() => room.take(1)).then((leave) => {
      if (this.isOver) leave();
      else this.leave = leave;
    });
  }

  /** The query is over. */
  end(): void {
    this.isOver = true;
    this.leave?.();
  }

  /** Called after a rest in which others were answered. */
  rested(isForOne: boolean): void {
    this.left = isForOne ? MOST_FOR_ONE : MOST_FOR_SOME;
    this.restAt = performance.now() + LONG;
  }

  /** Begins with the next row. Answers whether others are due. */
  isDue(): boolean {
    this.untimed += 1 + MOST_FOR_ONE - this.left;
    this.left = MOST_FOR_ONE;
    if (this.untimed < UNTIMED) return false;
    this.untimed = 0;
    return performance.now() > this.restAt;
  }

  /** Counts the values of what is made: they take time, and memory. */
  countMade(values: number): void {
    this.made += values;
    if (this.made > MOST_MADE + this.records * MADE_A_RECORD)
      throw new TooMuch('This query makes too much. Ask for the fields that you need, or for fewer records');
    this.spend(values / MADE);
  }

  spend(steps: number): void {
    this.steps += steps;
    this.left -= steps;
    if (this.left < 0) throw new TooMuchAtOnce();
    if (this.steps > MOST_STEPS + this.records * STEPS_A_RECORD) throw new TooMuch();
  }

  /** Does work whose rows are let go as soon as they are added up: they count no more. */
  *passing<Result>(work: Work<Result>): Work<Result> {
    const before = this.made;
    const result = yield* work;
    this.made = before;
    return result;
  }

  /**
   * Counts the records that a lookup looks at. Those of a whole query add up, since a lookup within another looks again for each outer row.
   */
  countLookups(count: number, hasPipeline: boolean): void {
    this.looks += count / (hasPipeline ? MOST_WITH_PIPELINE : MOST_LOOKS);
    if (this.looks > 1) throw new TooMuch('The lookups of this query look at too many records');
  }

  countJoined(row: object): void {
    this.checkSize(row);
    this.countMade(Object.keys(row).length);
    this.spend(this.sizeOf(row) / JOINED);
  }

  /** Refuses rows that grow too large: a value that holds another many times is small in memory, but endless in an answer. */
  checkSize(value: object): void {
    if (this.sizeOf(value) > MOST_IN_ROW) throw new TooMuch('A row of this query grows too large');
  }

  /** Answers the size of the answer, with what it has `before` these rows. */
  *checkAnswer(rows: readonly object[], before = 0): Work<number> {
    let size = before;
    for (const row of rows) {
      if ((size += this.sizeOf(row)) > MOST_IN_ANSWER) throw new TooMuch('This answer is too large');
      yield;
    }
    return size;
  }

  countContents(value: object): void {
    this.spend(this.sizeOf(value) / VALUES);
  }

  countRewritten(value: object): void {
    this.spend(this.sizeOf(value) / 8);
  }

  /** How many values it has, with those in its lists and records. */
  sizeOf(value: object): number {
    const known = this.sizes.get(value);
    if (known !== undefined) return known;
    let size = 1;
    for (const member of Array.isArray(value) ? (value as unknown[]) : Object.values(value)) {
      if (typeof member === 'object' && member !== null && !(member instanceof Date)) size += this.sizeOf(member);
      else size += typeof member === 'string' && member.length >= LONG_TEXT ? member.length >> 3 : 1;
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

/** Does work whose time can't be known before, and measures it: each microsecond counts as a step. */
export function countTime<Result>(work: () => Result, most = Infinity): Result {
  const start = performance.now();
  const result = work();
  spend(Math.min(most, (performance.now() - start) * 1000));
  return result;
}

/** How many values are looked at in one step. */
const VALUES = 64;

/** Called where a whole list is looked through. Short ones, which nearly all are, cost nothing. */
export function countEntries<List extends readonly unknown[]>(list: List, atOnce = VALUES): List {
  if (list.length >= atOnce) current?.spend(list.length / atOnce);
  return list;
}

/** The same where a value is written anew, with all that it holds, however deep. */
export function countRewritten<Value>(value: Value): Value {
  if (current && typeof value === 'object' && value !== null) current.countRewritten(value);
  return value;
}

/** Called where a condition looks through a value with all that it holds. */
export function countContents(value: unknown): void {
  if (current && typeof value === 'object' && value !== null && !(value instanceof Date)) current.countContents(value);
}

/** Thrown between two rows, where the work may rest. It goes on with the next row. */
const REST = Symbol('rest');
export function mayRest(): void {
  if (current?.isDue()) throw REST;
}

/** Does work that may rest between rows. Answers whether it is done. */
export function untilRest(budget: Budget, work: () => void): boolean {
  try {
    during(budget, work);
    return true;
  } catch (error) {
    if (error === REST) return false;
    throw error;
  }
}

/** Hands on a value that was made for this query, and counts it. Short texts, numbers and dates are nothing. */
export function countMade<Value>(value: Value): Value {
  if (!current) return value;
  if (typeof value === 'string') {
    if (value.length < WRITTEN) return value;
    if (value.length > LONGEST_TEXT) throw new TooMuch('A text grows too long');
    current.countMade(value.length / 8);
    current.spend(value.length / WRITTEN);
  } else if (typeof value === 'object' && value !== null && !(value instanceof Date)) {
    const size = Array.isArray(value) ? value.length : Object.keys(value).length;
    if (size > MOST_IN_ROW) throw new TooMuch('A list grows too large');
    current.countMade(size);
  }
  return value;
}
