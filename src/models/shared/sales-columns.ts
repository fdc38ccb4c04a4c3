import { FormFieldType } from '@helpers/field-types';
import type { ColumnDefinition, FormField } from '../form-field';

/** A column for a figure of the sales recommendations, aligned to the right. */
export const figure = (column: ColumnDefinition = {}): Partial<FormField> => ({
  type: FormFieldType.number,
  columnDefinition: { hide: false, type: 'rightAligned', ...column },
});

export const money: ColumnDefinition = { cellRenderer: 'currencyRenderer' };
export const share: ColumnDefinition = {
  cellRenderer: 'percentageRenderer',
  cellRendererParams: { factor: 100, numberPrecision: 1 },
};

/** The product or store itself, in the lists of the best ones. */
export const ranked: Partial<FormField> = { type: FormFieldType.text, columnDefinition: { hide: false, flex: 1 } };
