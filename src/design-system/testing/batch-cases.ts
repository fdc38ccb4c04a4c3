/**
 * Batches on the shelf, with what has to happen to them today. Everything that decides about dates on the shelf is tested
 * with this table.
 */
import type { BatchState, Shelf, ShelfBatch } from '@helpers/batch-rules';

/** In days from today; negative numbers lie in the past. */
interface Dates {
  /**
   * The day on the batch itself, where 0 is its last day. When it is left out, batchOf turns it
   * into null.
   */
  date?: number;
  /**
   * The day on which somebody dealt with the batch. In the table it goes together with archived.
   */
  treatedDate?: number;
  /**
   * The first day without stock. In the table it goes together with isOutOfStock.
   */
  outOfStockInitialDate?: number;
}

/**
 * One row of the table: what the batch looks like and what is expected of it. The state and the
 * reason are separate because they can differ: a batch withdrawn today keeps the state withdrawal,
 * but is due as treated.
 */
export interface BatchCase extends Dates {
  is: string;
  archived?: true;
  isOutOfStock?: true;
  aisle: Shelf;
  /** What the control of the batch asks people to do. */
  state: BatchState;
  /** The reason for which the batch stands in the day's list; missing when it does not. */
  due?: 'withdrawal' | 'markdown' | 'outOfStock' | 'treated' | 'undated';
}

/**
 * With these delays, batches with 1 day left or fewer are withdrawn, those with 2 or 3 are marked
 * down, and from 4 on they are valid. A batch out of stock comes up again after 5 days, not after
 * 4.
 */
const aisle: Shelf = { withdrawalDelay: 1, markdownDelay: 3, stockDelay: 5 };
/**
 * The same delays, but markdown happens only on its first day: with 3 days left the batch is
 * marked down, with 2 it is valid again. Withdrawal is not affected.
 */
const fixed: Shelf = { ...aisle, location: { disableMarkdownDragging: true } };
/**
 * Without a markdown delay a batch goes straight from valid at 3 days to withdrawal at 2. There is
 * no stock delay either, so a batch out of stock for 9 days is still not due.
 */
const noMarkdown: Shelf = { withdrawalDelay: 2 };
/**
 * With nothing set, a batch is withdrawn on its last day and valid the day before. A batch without
 * a date is still due as undated.
 */
const bare: Shelf = {};

// prettier-ignore
export const BATCH_CASES: BatchCase[] = [
  { is: 'long past',                              date: -30, aisle, state: 'withdrawal', due: 'withdrawal' },
  { is: 'past since yesterday',                   date: -1, aisle, state: 'withdrawal', due: 'withdrawal' },
  { is: 'on its last day',                        date: 0, aisle, state: 'withdrawal', due: 'withdrawal' },
  { is: 'at the withdrawal delay',                date: 1, aisle, state: 'withdrawal', due: 'withdrawal' },
  { is: 'a day behind it',                        date: 2, aisle, state: 'markdown', due: 'markdown' },
  { is: 'at the markdown delay',                  date: 3, aisle, state: 'markdown', due: 'markdown' },
  { is: 'a day behind both',                      date: 4, aisle, state: 'valid' },
  { is: 'good for weeks',                         date: 60, aisle, state: 'valid' },
  { is: 'good for longer than a season',          date: 200, aisle, state: 'valid' },
  { is: 'between, where the first day counts',    date: 2, aisle: fixed, state: 'valid' },
  { is: 'at the first day, where it counts',      date: 3, aisle: fixed, state: 'markdown', due: 'markdown' },
  { is: 'due, where the first day counts',        date: 1, aisle: fixed, state: 'withdrawal', due: 'withdrawal' },
  { is: 'at the delay, without markdown',         date: 2, aisle: noMarkdown, state: 'withdrawal', due: 'withdrawal' },
  { is: 'behind the delay, without markdown',     date: 3, aisle: noMarkdown, state: 'valid' },
  { is: 'on its last day, without any delay',     date: 0, aisle: bare, state: 'withdrawal', due: 'withdrawal' },
  { is: 'good until tomorrow, without any delay', date: 1, aisle: bare, state: 'valid' },
  { is: 'without a date',                         aisle, state: 'undated', due: 'undated' },
  { is: 'treated before it had a date',           archived: true, treatedDate: -3, aisle, state: 'undated' },
  { is: 'withdrawn today',                        date: 0, archived: true, treatedDate: 0, aisle, state: 'withdrawal', due: 'treated' },
  { is: 'marked down today',                      date: 3, archived: true, treatedDate: 0, aisle, state: 'markdown', due: 'treated' },
  { is: 'withdrawn yesterday',                    date: -1, archived: true, treatedDate: -1, aisle, state: 'withdrawal' },
  { is: 'out of stock since today',               date: 1, isOutOfStock: true, outOfStockInitialDate: 0, aisle, state: 'outOfStock' },
  { is: 'out of stock for four of five days',     date: 1, isOutOfStock: true, outOfStockInitialDate: -4, aisle, state: 'outOfStock' },
  { is: 'out of stock for five of five days',     date: 1, isOutOfStock: true, outOfStockInitialDate: -5, aisle, state: 'outOfStock', due: 'outOfStock' },
  { is: 'out of stock for long',                  isOutOfStock: true, outOfStockInitialDate: -40, aisle, state: 'outOfStock', due: 'outOfStock' },
  { is: 'out of stock, and nobody looks again',   date: -9, isOutOfStock: true, outOfStockInitialDate: -9, aisle: noMarkdown, state: 'outOfStock' },
  { is: 'looked for again today',                 date: 1, isOutOfStock: true, outOfStockInitialDate: -5, archived: true, treatedDate: 0, aisle, state: 'outOfStock', due: 'treated' },
  { is: 'looked for again last week',             date: 1, isOutOfStock: true, outOfStockInitialDate: -12, archived: true, treatedDate: -7, aisle, state: 'outOfStock' },
  { is: 'past, but out of stock',                 date: -2, isOutOfStock: true, outOfStockInitialDate: -2, aisle, state: 'outOfStock' },
  { is: 'without a date, where nothing is set',   aisle: bare, state: 'undated', due: 'undated' },
];

/** Dates on the shelf are stored as midnight; the time of what people did is exact. */
export function batchOf({
  date,
  treatedDate,
  outOfStockInitialDate,
  archived,
  isOutOfStock,
  aisle: shelf,
}: BatchCase): ShelfBatch {
  // Counts in calendar days and leaves it to Date to carry over into other months: on 3 March, -5
  // days asks for day -2 and arrives in February. Adding multiples of 24 hours instead would miss
  // midnight when the clocks change in between.
  const midnight = (days: number): Date => {
    const now = new Date();
    return new Date(now.getFullYear(), now.getMonth(), now.getDate() + days);
  };
  // Gives a time late on the day, 22 hours and 46 minutes after midnight. Code that compares plain
  // durations instead of calendar days therefore tends to fail: something from five days ago is
  // usually less than five times 24 hours old. Even on a day that loses an hour, the moment stays
  // within that day.
  const moment = (days: number): Date => {
    const day = midnight(days);
    // Today has to use the present moment, because late evening would mostly still lie in the
    // future.
    return days ? new Date(day.getTime() + 82_000_000) : new Date();
  };
  // A missing date is passed as null, while the other two dates are left out entirely. The
  // comparison with undefined matters, since 0 stands for today and would be lost in a plain truth
  // test.
  return {
    date: date === undefined ? null : midnight(date),
    archived,
    isOutOfStock,
    aisle: shelf,
    ...(treatedDate !== undefined && { treatedDate: moment(treatedDate) }),
    ...(outOfStockInitialDate !== undefined && { outOfStockInitialDate: moment(outOfStockInitialDate) }),
  };
}
