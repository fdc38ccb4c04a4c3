/*
 * Builds read-only grid columns that leave the drawing of their cells to renderers referred to by
 * name.
 */
import type { ColumnDefinition, FormField } from '../form-field';

/**
 * The width is also the maximum, so a column can't grow beyond it. Without `params`, the key
 * `cellRendererParams` is left out entirely.
 */
const column = (name: string, title: string, width: number, renderer: string, params?: object): Partial<FormField> => ({
  readonly: true,
  name,
  title,
  columnDefinition: {
    width,
    maxWidth: width,
    cellRenderer: renderer,
    ...(params && { cellRendererParams: params }),
  } as ColumnDefinition,
});

/** Columns with the progress of a challenge, for lists of challenges. */
export const incentiveGridColumns = (): Partial<FormField>[] => [
  column('progress', 'PROGRESS', 100, 'percentageRenderer', { factor: 100, numberPrecision: 0, noValue: '-' }),
  column('total', 'TOTAL', 220, 'incentiveTotalRenderer'),
  column('dateRange', 'DATERANGE', 200, 'incentiveDateRangeRenderer'),
  column('participants.length', 'USERS', 100, 'incentiveParticipantsRenderer'),
];
