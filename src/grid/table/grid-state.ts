import type { ColumnFilter } from './column-filters';
import type { Figure } from './flat-rows';
import type { ColumnState } from './kit';

/** How somebody has set the table up; stored as it is. */
export interface GridState {
  columns?: ColumnState[];
  groups?: string[];
  figures?: Record<string, Figure | undefined>;
  /** The column whose values are columns of their own. */
  pivot?: string | null;
  /** What people have set in the heads of columns. */
  filters?: Record<string, ColumnFilter>;
}
