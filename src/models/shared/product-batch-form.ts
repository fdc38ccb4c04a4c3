import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '../form-field';

/** Parts of the forms for the daily scan. Each form shows a batch, and asks for a date, or whether the shelf is empty. */

type Part = Partial<FormField>;

/** A single answer that can be given instead of a date. */
const insteadOfDate = (answer: string): Part => ({
  type: FormFieldType.selectbuttons,
  values: [answer],
  valuesColor: [{ key: answer, value: 'var(--dark-to-light)' }],
  translate: true,
  header: 'ZUVEXAOR',
  hideLabel: true,
});

export const shownBatch: Part = { type: FormFieldType.productbatch, readonly: true, hideLabel: true };

export const outOfStockButton: Part = { ...insteadOfDate('OUTOFSTOCK'), condition: 'showOutOfStock==1' };
export const keepOutOfStockButton: Part = insteadOfDate('KEEPINOUTOFSTOCK');

/** The date of the batch that replaces the shown one. */
export const nextDate: Part = { type: FormFieldType.date, required: 'outOfStock != "OUTOFSTOCK"', notBeforeToday: true };

export const closestDate: Part = {
  type: FormFieldType.date,
  title: 'PRODUCTBATCHCLOSESTEXPIRATIONDATE',
  readonly: true,
  extraClass: 'x-large',
};

/** A batch, as the forms of the scan get it. */
export interface ShownBatch {
  _id?: string;
  isNew?: boolean;
  date?: string | Date;
  [attribute: string]: unknown;
}
