/** The list as a board. What happens there is told under the names of the list: "cardAdded" as "kanbanCardAdded". */
import { type Listeners, lateElement } from '@design-system/cards/late-element';
import type { ZuxGridComponent } from '../zux-grid';

const EVENTS = [
  ...['columnAdded', 'columnsEdited', 'columnsDuplicated', 'columnsDeleted', 'columnsChanged'],
  ...['cardAdded', 'cardSelected', 'cardArchived', 'cardDeleted', 'cardFinished', 'cardUpdated'],
];

export const isBoard = ({ displayType, items, kanbanColumns, kanbanColumnField, forceEmptyState }: ZuxGridComponent): boolean =>
  displayType === 'kanban' && !forceEmptyState && Boolean(items ?? kanbanColumns ?? kanbanColumnField);

export function renderBoard(grid: ZuxGridComponent) {
  const { kanbanColumns: columns, kanbanColumnField: columnField, campaignFields: boardFields } = grid;
  const { workflow, boardReadonly: readonly, items, displaySize, entityType, suffix = '', gridExtraOptions } = grid;
  const listeners = Object.fromEntries(
    EVENTS.map((name) => [
      name,
      (event: CustomEvent) => {
        event.stopPropagation();
        grid.emit(`kanban${name[0].toUpperCase()}${name.slice(1)}`, event.detail);
      },
    ]),
  ) as Listeners;
  const properties = {
    ...{ columns, columnField, boardFields, workflow, readonly, items, displaySize, entityType, suffix },
    lockedIds: gridExtraOptions?.lockedIds,
  };
  return lateElement('zux-kanban', properties, { listeners });
}
