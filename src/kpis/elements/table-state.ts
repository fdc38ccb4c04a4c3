/** Converts the arrangement of a chart's table between its form in stored definitions and that of the grid. */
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

/** `usual` is the arrangement of a table that nobody has changed yet. */
export function gridStateOf({ gridState, gridPivotMode, gridFilters }: ChartDefinition, usual?: GridState): GridState | null {
  const filters = (gridFilters as GridState['filters'] | undefined) ?? {};
  if (!gridState?.length) return usual || Object.keys(filters).length ? { ...usual, filters } : null;
  const columns = gridState as StoredColumn[];
  const groups = columns
    .filter(({ rowGroup, rowGroupIndex }) => rowGroup || typeof rowGroupIndex === 'number')
    .sort((one, other) => placeOf(one) - placeOf(other));
  // A level can have been chosen after the table was arranged.
  const added = (usual?.groups ?? []).filter((id) => !columns.some(({ colId }) => colId === id));
  return {
    // The first column contains the names of groups and records, so it is always visible.
    columns: usual ? columns.map((column) => (column.colId === 'title' ? { ...column, hide: false } : column)) : columns,
    groups: [...groups.map(({ colId }) => colId), ...added],
    figures: Object.fromEntries(columns.flatMap(({ colId, aggFunc }) => (aggFunc ? [[colId, aggFunc as Figure]] : []))),
    filters,
    pivot: gridPivotMode ? columns.find(({ pivot }) => pivot)?.colId : null,
  };
}

const placeOf = ({ rowGroupIndex }: StoredColumn): number => rowGroupIndex ?? 0;

/** The fields of the definition in which the arrangement is stored. */
export function storedState({
  columns = [],
  groups = [],
  figures = {},
  pivot,
  filters = {},
}: GridState): Partial<ChartDefinition> {
  // A figure or group can belong to a column that was added to the chart after its table was arranged.
  const known = new Set(columns.map(({ colId }) => colId));
  const further = [...new Set([...groups, ...Object.keys(figures), ...(pivot ? [pivot] : [])])].filter(
    (colId) => !known.has(colId),
  );
  const all: typeof columns = [...columns, ...further.map((colId) => ({ colId }))];
  const gridState = all.map(({ pinned, ...column }) => ({
    ...column,
    ...(pinned && { pinned }),
    rowGroup: groups.includes(column.colId),
    pivot: column.colId === pivot,
    aggFunc: figures[column.colId] ?? null,
    rowGroupIndex: groups.includes(column.colId) ? groups.indexOf(column.colId) : null,
  }));
  const shown = columns.filter(({ hide }) => !hide).map(({ colId }) => colId);
  return { gridState, gridPivotMode: Boolean(pivot), gridColumnOrder: shown, gridFilters: filters };
}
