/**
 * The rules for the dates on the shelf: what has to happen to a batch of a product, by its date and the delays of its
 * aisle. The tag of a batch, its control, the day's list, the query for that list and the counters of aisles all use them.
 */
import { type DateInput, dayOf, parseDate } from './dates';
import { getAtPath } from './objects';

type MaybeDate = DateInput | null;

export interface Shelf {
  /** How many days before its date a batch is taken off the shelf; without a value, on the day itself. */
  withdrawalDelay?: number | null;
  /** How many days before its date a batch is marked down. */
  markdownDelay?: number | null;
  /** How many days after a product ran out of stock people look for it again. */
  stockDelay?: number | null;
  location?: Store | null;
}

interface Store {
  /** Batches are marked down only on the first possible day. */
  disableMarkdownDragging?: boolean | null;
}

export interface ShelfBatch {
  date?: MaybeDate;
  isOutOfStock?: boolean | null;
  outOfStockInitialDate?: MaybeDate;
  archived?: boolean | null;
  treatedDate?: MaybeDate;
  aisle?: Shelf | null;
  location?: Store | null;
}

export type BatchState = 'undated' | 'outOfStock' | 'withdrawal' | 'markdown' | 'valid';

export function batchState(batch: ShelfBatch): BatchState {
  if (batch.isOutOfStock) return 'outOfStock';
  const days = getDaysFromNow(batch);
  if (days === undefined) return 'undated';
  const { withdrawalDelay, markdownDelay } = batch.aisle ?? {};
  if (days <= (withdrawalDelay ?? 0)) return 'withdrawal';
  if (!markdownDelay || days > markdownDelay) return 'valid';
  return isMarkdownFixed(batch) && days < markdownDelay ? 'valid' : 'markdown';
}

const isMarkdownFixed = ({ aisle, location }: ShelfBatch): boolean =>
  (aisle?.location ?? location)?.disableMarkdownDragging === true;

/** Whether a product has been out of stock for so long that people should look for it again. */
export function isRestockDue(batch: ShelfBatch): boolean {
  const stockDelay = batch.aisle?.stockDelay;
  const daysOut = -(getDaysFromNow(batch, batch.outOfStockInitialDate ? 'outOfStockInitialDate' : 'treatedDate') ?? 0);
  return Boolean(batch.isOutOfStock) && typeof stockDelay === 'number' && daysOut >= stockDelay;
}

export type Delay = 'withdrawalDelay' | 'markdownDelay' | 'stockDelay';

/** A number of calendar days from today: a delay of the aisle (`isBack`: in the past), with `plus` days added. */
export interface Days {
  delay?: Delay;
  isBack?: true;
  plus?: number;
}

/** A reason for a batch to stand in the day's list. All conditions of a reason must hold. */
export interface DueReason {
  name: 'outOfStock' | 'treated' | 'withdrawal' | 'undated' | 'markdown';
  /** The reason counts only in aisles that have this delay. */
  with?: Delay;
  isOpen?: true;
  isOutOfStock?: boolean;
  /** The field whose date must lie after the day `after` and not after the day `until`. With neither, the date must be missing. */
  field: 'date' | 'treatedDate' | 'outOfStockInitialDate';
  after?: Days;
  until?: Days;
}

const YESTERDAY: Days = { plus: -1 };
const TODAY: Days = {};

/** `isMarkdownFixed`: the store marks batches down on the first day only. */
export const dueReasons = (isMarkdownFixed: boolean): DueReason[] => [
  {
    name: 'outOfStock',
    with: 'stockDelay',
    isOpen: true,
    isOutOfStock: true,
    field: 'outOfStockInitialDate',
    until: { delay: 'stockDelay', isBack: true },
  },
  { name: 'treated', field: 'treatedDate', after: YESTERDAY, until: TODAY },
  { name: 'withdrawal', isOpen: true, isOutOfStock: false, field: 'date', until: { delay: 'withdrawalDelay' } },
  { name: 'undated', isOpen: true, isOutOfStock: false, field: 'date' },
  {
    name: 'markdown',
    with: 'markdownDelay',
    isOpen: true,
    isOutOfStock: false,
    field: 'date',
    after: isMarkdownFixed ? { delay: 'markdownDelay', plus: -1 } : { delay: 'withdrawalDelay' },
    until: { delay: 'markdownDelay' },
  },
];

/** The reasons that can occur in the aisle. */
export const dueReasonsIn = (aisle: Shelf, isFixed = isMarkdownFixed({ aisle })): DueReason[] =>
  dueReasons(isFixed).filter((reason) => !reason.with || Number(aisle[reason.with] ?? 0) > 0);

export function daysOf({ delay, isBack, plus = 0 }: Days, aisle: Shelf): number {
  const days = delay ? Number(aisle[delay] ?? 0) : 0;
  return (isBack ? -days : days) + plus;
}

/** Whether the batch stands in the day's list. */
export function isDueToday(batch: ShelfBatch, today = new Date()): boolean {
  const aisle = batch.aisle ?? {};
  return dueReasonsIn(aisle, isMarkdownFixed(batch)).some(({ isOpen, isOutOfStock, field, after, until }) => {
    if (isOpen && batch.archived) return false;
    if (isOutOfStock !== undefined && isOutOfStock !== Boolean(batch.isOutOfStock)) return false;
    const days = getDaysFromNow(batch, field, today);
    if (!until) return days === undefined;
    return days !== undefined && days <= daysOf(until, aisle) && (!after || days > daysOf(after, aisle));
  });
}

export const isTreatedToday = (batch: ShelfBatch, today?: Date): boolean => getDaysFromNow(batch, 'treatedDate', today) === 0;

/** Calendar days from today to the date at `path` of a record, negative in the past; undefined without a date. */
export function getDaysFromNow(item: unknown, path = 'date', today = new Date()): number | undefined {
  const found = getAtPath<MaybeDate>(item, path) || null;
  // The date on a product is a day that somebody has chosen; all others are moments.
  const date = parseDate(path === 'date' ? dayOf(found) : found);
  // Days have 23 or 25 hours when clocks change.
  const days = Math.round((midnightOf(date ?? today) - midnightOf(today)) / 86_400_000);
  return date && !Number.isNaN(days) ? days : undefined;
}

const midnightOf = (date: Date): number => new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime();
