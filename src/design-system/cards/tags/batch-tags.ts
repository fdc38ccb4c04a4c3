/** Tags that say what has to be done with a batch of a product, and how well a product sells. */
import { type ShelfBatch, batchState, isRestockDue } from '@helpers/batch-rules';
import { type DateInput, dayOf, formatDate } from '@helpers/dates';
import { hasText, translateKey } from '@helpers/texts';
import { type TagElement, asTyped } from '../../widgets/render-tag';
import { iconTag } from './tag-parts';

export interface BatchRecord extends ShelfBatch {
  archived?: boolean | null;
  isNew?: boolean | null;
  outOfStockInitialDate?: DateInput | null;
}

const DUE = {
  withdrawal: ['PRODUCTBATCHWITHDRAWAL', 'danger-to-danger-20'],
  valid: ['PRODUCTBATCHVALID', 'success-to-success-20'],
  markdown: ['PRODUCTBATCHMARKDOWN', 'warning-to-warning-20'],
} as const;

/** Where a batch has no date, the tag asks for one, unless `force` is set. */
export function getProductBatchStatusTag(batch: BatchRecord, size = 'small', force = false): TagElement | undefined {
  const tag = (innerHTML: string, color: string): TagElement => ({ innerHTML, color, size });
  const { date, isOutOfStock, treatedDate, outOfStockInitialDate } = batch;
  if (!date && !force && !isOutOfStock) {
    return { ...iconTag('warning', 'danger-to-danger-20', translateKey('PRODUCTBATCHNEWCLICK')), size };
  }
  if (batch.archived) return tag(translateKey('TREATED'), 'stable-to-stable-20');
  if (isRestockDue(batch)) {
    const since = formatDate(outOfStockInitialDate || treatedDate, 'L');
    return tag(`${translateKey('OUTOFSTOCKSINCE')} ${since}`.trim(), 'dark-to-light-20');
  }
  if (isOutOfStock) return tag(translateKey('OUTOFSTOCK'), 'dark-to-light-20');
  if (batch.isNew) return tag(translateKey('ZUVEXANEW'), 'accent-to-accent-20');
  const state = batchState(batch);
  if (state === 'undated' || state === 'outOfStock') return undefined;
  const day = formatDate(dayOf(date), 'L');
  // The delays of its aisle may ask for something that the date alone does not.
  if (state === 'valid' && !batch.aisle) return tag(day, 'stable-to-stable-20');
  const [key, color] = DUE[state];
  return tag(`${day} - ${translateKey(key)}`, color);
}

/** "1 - High sales (quantity)" becomes "High Demand". */
export const getDemandLabel = (category: string | null | undefined): string =>
  (category ?? '').replace(' (quantity)', '').slice(4).replace('sales', 'Demand');

const DEMAND_COLORS: Partial<Record<string, string>> = {
  'High Demand': 'success',
  'Medium Demand': 'warning',
  'Low Demand': 'energized',
  'No Demand': 'stable',
};

export const getDemandColor = (category: string | null | undefined): string | undefined =>
  DEMAND_COLORS[getDemandLabel(category)];

/** The same label in the reader's language. */
export function demandText(category: string | null | undefined): string {
  const label = getDemandLabel(category);
  const key = label.replace(' ', '').toUpperCase();
  return hasText(key) ? translateKey(key) : label;
}

export const getDemandTag = (category: string | null | undefined): TagElement => ({
  innerHTML: asTyped(demandText(category)),
  color: getDemandColor(category),
});
