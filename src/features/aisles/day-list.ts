/** The batches of the day in an aisle. The list is updated from what was saved, so that nothing is read again between two scans. */
import { isDueToday, isTreatedToday } from '@helpers/batch-rules';
import { dayOf } from '@helpers/dates';
import type { ProductBatch } from '@models/product-batch.model';

/** Open batches come first; of these, the ones that expire first. */
export const sorted = (batches: readonly ProductBatch[]): ProductBatch[] =>
  [...batches].sort((one, other) => {
    const [isDone, isOtherDone] = [isTreatedToday(one), isTreatedToday(other)];
    if (isDone !== isOtherDone) return isDone ? 1 : -1;
    const [day, otherDay] = [dayOf(one.date), dayOf(other.date)];
    if (day && otherDay && day !== otherDay) return day < otherDay ? -1 : 1;
    return (one.productTitle ?? '').localeCompare(other.productTitle ?? '');
  });

/** The list with the batch as it is now, or without it when it is not due today. */
export const withBatch = (batches: readonly ProductBatch[], batch: ProductBatch): ProductBatch[] =>
  sorted([...batches.filter(({ _id }) => _id !== batch._id), ...(isDueToday(batch) ? [batch] : [])]);

export interface DayProgress {
  treated: number;
  total: number;
  /** In per cent. */
  value: number;
}

export function progressOf(batches: readonly ProductBatch[]): DayProgress {
  const total = batches.length;
  const treated = batches.filter((batch) => isTreatedToday(batch)).length;
  return { treated, total, value: total ? Math.round((100 * treated) / total) : 100 };
}
