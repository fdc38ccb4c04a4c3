/**
 * The questions about a batch of goods, and what is stored after the answer. A batch that was dealt with is archived, and a new one of the
 * same product takes its place: it stands for what is on the shelf now.
 */
import type { NewBatch } from '@core/services/products/product-batches.service';
import { followerId } from '@helpers/batch-ids';
import type { BatchState } from '@helpers/batch-rules';
import type { ProductBatch } from '@models/product-batch.model';

export interface ControlAnswers {
  date?: string | Date | null;
  newDate?: string | Date | null;
  removedCount?: number | null;
  outOfStock?: string | null;
  keepInOutOfStock?: string | null;
}

/** The state that was asked about, and the time of the question: the day may end before the answer. */
export interface ControlStart {
  state: BatchState;
  begun: number;
}

export interface ControlOutcome {
  /** The batch after the answer. */
  batch: ProductBatch;
  next?: Omit<NewBatch, 'product' | 'location' | 'aisleRef'>;
}

export const OUT_OF_STOCK = 'OUTOFSTOCK';
const STILL_OUT_OF_STOCK = 'KEEPINOUTOFSTOCK';

/** The model of the form for each state. */
const MODELS: Record<BatchState, string> = {
  undated: 'ProductBatchAddDateControl',
  outOfStock: 'ProductBatchOutOfStockControl',
  withdrawal: 'ProductBatchWithdrawalHoursControl',
  markdown: 'ProductBatchMarkdownHoursControl',
  valid: 'ProductBatchValidControl',
};

export function controlOf(
  batch: ProductBatch,
  state: BatchState,
  showOutOfStock: boolean,
): { collectionName: string; data: object } {
  const { date } = batch;
  const dates = { undated: {}, outOfStock: { newDate: date }, withdrawal: { date }, markdown: { date }, valid: { date } }[state];
  return { collectionName: MODELS[state], data: { productBatch: batch, showOutOfStock, ...dates } };
}

export function outcomeOf(batch: ProductBatch, answers: ControlAnswers, start: ControlStart): ControlOutcome {
  const { outOfStock, keepInOutOfStock, removedCount, newDate, date } = answers;
  const isOutOfStock = outOfStock === OUT_OF_STOCK || keepInOutOfStock === STILL_OUT_OF_STOCK;
  if (start.state !== 'valid' && start.state !== 'undated') {
    const removed = start.state === 'markdown' ? { removedCount: removedCount ?? 0 } : {};
    return putAway({ ...batch, ...removed }, isOutOfStock, newDate, start);
  }
  const stock = { isOutOfStock, ...(isOutOfStock && { outOfStockInitialDate: new Date() }) };
  return { batch: { ...batch, ...stock, ...(date && { date }) } };
}

/** The result when somebody notes, without a question, that the product is missing. */
export const missingOutcome = (batch: ProductBatch, start: ControlStart): ControlOutcome =>
  putAway(batch, true, undefined, start);

function putAway(
  batch: ProductBatch,
  isOutOfStock: boolean,
  newDate: ControlAnswers['newDate'],
  { state, begun }: ControlStart,
): ControlOutcome {
  const now = new Date();
  // The figures of the day count only these two.
  const status = state === 'withdrawal' || state === 'markdown' ? { status: state } : {};
  const minutes = Math.round((now.getTime() - begun) / 600) / 100;
  return {
    batch: { ...batch, ...status, treatedDate: now, archived: true, timeSpent: minutes },
    next: {
      _id: followerId(batch._id),
      inventoryOrder: batch.inventoryOrder,
      isOutOfStock,
      date: isOutOfStock ? batch.date : newDate,
      outOfStockInitialDate: isOutOfStock ? now : null,
    },
  };
}
