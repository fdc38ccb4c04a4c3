import type { ColumnFilter } from './column-filters';
import type { Figure } from './flat-rows';
import type { ColumnState } from './table-library';

/** The user's settings for a table, which are stored in this form. */
export interface GridState {
  columns?: ColumnState[];
  groups?: string[];
  figures?: Record<string, Figure | undefined>;
  /** The column whose values become columns themselves. */
  pivot?: string | null;
  /** The filters in the headers of columns. */
  filters?: Record<string, ColumnFilter>;
}
