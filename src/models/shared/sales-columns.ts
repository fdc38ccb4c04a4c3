import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { ColumnDefinition, FormField } from '../form-field';

/** Figures of the sales recommendations, at the right of their columns. */
export const figure = (column: ColumnDefinition = {}): Partial<FormField> => ({
  type: FormFieldType.number,
  columnDefinition: { hide: false, type: 'rightAligned', ...column },
});

export const money: ColumnDefinition = { cellRenderer: 'currencyRenderer' };
export const share: ColumnDefinition = {
  cellRenderer: 'percentageRenderer',
  cellRendererParams: { factor: 100, numberPrecision: 1 },
};

/** What the lists of the best products and stores are about. */
export const ranked: Partial<FormField> = { type: FormFieldType.text, columnDefinition: { hide: false, flex: 1 } };
