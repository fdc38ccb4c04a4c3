/** Whether all records can be selected at once. Offered only if there is an action for them. */
import type { ZuxGridComponent } from '../zux-grid';

export function offersAll(grid: ZuxGridComponent): boolean {
  const { choosing, total = grid.shown.length, isFormField, globalActions, showGlobalActions, entityType = '' } = grid;
  const isFileTiles = grid.displayType === 'card-cell' && ['files', 'filesFolders'].includes(entityType);
  const actsOnNone = showGlobalActions && globalActions?.some(({ isVisible }) => !isVisible || isVisible([]));
  const isUseful = choosing.isSelectionMode && total > 0 && !isFileTiles && (isFormField || actsOnNone);
  return grid.displayType !== 'kanban' && (!!grid.showSelectAll || !!isUseful);
}
