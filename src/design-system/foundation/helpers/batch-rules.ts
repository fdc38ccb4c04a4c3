/**
 * The dates on the shelf: what has to happen to a batch of a product, from its date and the delays of its aisle. Tags,
 * lists and figures of batches all ask here.
 */
import { type DateInput, startOfUnit } from './dates';
import { getAtPath } from './objects';

type MaybeDate = DateInput | null;

interface Shelf {
  /** Days before its date on which a batch is taken off the shelf; on the day itself without. */
  withdrawalDelay?: number | null;
  /** Days before its date from which a batch is marked down. */
  markdownDelay?: number | null;
  /** Days after which a product that is out of stock is looked for again. */
  stockDelay?: number | null;
  location?: Store | null;
}

interface Store {
  /** Batches are marked down on the first day only. */
  disableMarkdownDragging?: boolean | null;
}

export interface ShelfBatch {
  date?: MaybeDate;
  isOutOfStock?: boolean | null;
  treatedDate?: MaybeDate;
  aisle?: Shelf | null;
  location?: Store | null;
}

export type BatchState = 'undated' | 'outOfStock' | 'withdrawal' | 'markdown' | 'valid';

export function batchState(batch: ShelfBatch): BatchState {
  if (batch.isOutOfStock) return 'outOfStock';
  const days = getDaysFromNow(batch);
  if (days === undefined) return 'undated';
  const { withdrawalDelay, markdownDelay, location } = batch.aisle ?? {};
  if (days <= (withdrawalDelay ?? 0)) return 'withdrawal';
  if (!markdownDelay || days > markdownDelay) return 'valid';
  const onFirstDayOnly = (location ?? batch.location)?.disableMarkdownDragging;
  return onFirstDayOnly && days < markdownDelay ? 'valid' : 'markdown';
}

/** True when a product has been out of stock for so long that it should be looked for again. */
export function isRestockDue(batch: ShelfBatch): boolean {
  const stockDelay = batch.aisle?.stockDelay;
  const daysOut = -(getDaysFromNow(batch, 'treatedDate') ?? 0);
  return Boolean(batch.isOutOfStock) && typeof stockDelay === 'number' && daysOut >= stockDelay;
}

/** Calendar days from today to the date at a path of a record, negative in the past; nothing without a date. */
export function getDaysFromNow(item: unknown, path = 'date'): number | undefined {
  const date = getAtPath<MaybeDate>(item, path);
  if (date === null || date === undefined || date === '') return undefined;
  const [day, today] = [date, new Date()].map((moment) => Number(startOfUnit(moment, 'day')));
  // Days have 23 or 25 hours when clocks change.
  const days = Math.round((day - today) / 86_400_000);
  return Number.isNaN(days) ? undefined : days;
}
