/** Shows the list as a board. The board's events are sent under the list's own names: "cardAdded" as "kanbanCardAdded". */
import { type Listeners, lateElement } from '@design-system/cards/late-element';
import type { ZuxGridComponent } from '../zux-grid';
import { chosenField, hasOwnColumns } from './field-choosers';

const EVENTS = [
  ...['columnAdded', 'columnsEdited', 'columnsDuplicated', 'columnsDeleted', 'columnsChanged'],
  ...['cardAdded', 'cardSelected', 'cardArchived', 'cardDeleted', 'cardFinished', 'cardUpdated'],
];

/** The field whose answers are the columns, for boards without columns of their own. */
const columnFieldOf = (grid: ZuxGridComponent): string | null | undefined =>
  hasOwnColumns(grid) || grid.workflow ? grid.kanbanColumnField : chosenField(grid, 'kanbanColumnField');

/**
 * `??` passes over only null and undefined, so an empty list still is a board: `items: []` gives
 * true. Without items and columns, an empty `kanbanColumnField` gives false.
 */
export const isBoard = ({ displayType, items, kanbanColumns, kanbanColumnField, forceEmptyState }: ZuxGridComponent): boolean =>
  displayType === 'kanban' && !forceEmptyState && Boolean(items ?? kanbanColumns ?? kanbanColumnField);

export function renderBoard(grid: ZuxGridComponent) {
  const { kanbanColumns: columns, campaignFields, customModel } = grid;
  const columnField = columnFieldOf(grid);
  const boardFields = campaignFields ?? customModel?.formFields;
  // A model without an `_id` is no dataset: the board gets null in its place, though its
  // `formFields` can still serve as `boardFields`.
  const isDataset = !!customModel?._id;
  // Rows of a dataset can be changed only if the grid is editable. For other lists `boardReadonly`
  // alone decides.
  const readonly = grid.boardReadonly || (isDataset && !grid.editable);
  const { workflow, items, displaySize, entityType, suffix = '', gridExtraOptions } = grid;
  const listeners = Object.fromEntries(
    EVENTS.map((name) => [
      name,
      (event: CustomEvent) => {
        // Whoever listens further up should get the renamed event alone, not the board's own one
        // beside it.
        event.stopPropagation();
        grid.emit(`kanban${name[0].toUpperCase()}${name.slice(1)}`, event.detail);
      },
    ]),
  ) as Listeners;
  const properties = {
    columns,
    columnField,
    boardFields,
    workflow,
    readonly,
    items,
    displaySize,
    entityType,
    suffix,
    customModel: isDataset ? customModel : null,
    lockedIds: gridExtraOptions?.lockedIds,
  };
  return lateElement('zux-kanban', properties, { listeners });
}
