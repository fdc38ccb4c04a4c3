/** How somebody has arranged the table of a chart: in stored definitions, and in the form of the data grid. */
import type { Figure } from '@grid/table/flat-rows';
import type { GridState } from '@grid/table/grid-state';
import type { ChartDefinition } from '../kpi-type';

interface StoredColumn {
  colId: string;
  rowGroup?: boolean | null;
  rowGroupIndex?: number | null;
  pivot?: boolean | null;
  aggFunc?: string | null;
}

export function gridStateOf({ gridState, gridPivotMode }: ChartDefinition): GridState | null {
  if (!gridState?.length) return null;
  const columns = gridState as StoredColumn[];
  const groups = columns.filter(({ rowGroup }) => rowGroup).sort((one, other) => placeOf(one) - placeOf(other));
  return {
    columns,
    groups: groups.map(({ colId }) => colId),
    figures: Object.fromEntries(columns.flatMap(({ colId, aggFunc }) => (aggFunc ? [[colId, aggFunc as Figure]] : []))),
    pivot: gridPivotMode ? columns.find(({ pivot }) => pivot)?.colId : null,
  };
}

const placeOf = ({ rowGroupIndex }: StoredColumn): number => rowGroupIndex ?? 0;

/** The members of the definition that keep it. */
export function storedState({ columns = [], groups = [], figures = {}, pivot }: GridState): Partial<ChartDefinition> {
  const gridState = columns.map(({ pinned, ...column }) => ({
    ...column,
    ...(pinned && { pinned }),
    ...{ rowGroup: groups.includes(column.colId), pivot: column.colId === pivot, aggFunc: figures[column.colId] ?? null },
    rowGroupIndex: groups.includes(column.colId) ? groups.indexOf(column.colId) : null,
  }));
  const shown = columns.filter(({ hide }) => !hide).map(({ colId }) => colId);
  return { gridState, gridPivotMode: Boolean(pivot), gridColumnOrder: shown };
}
