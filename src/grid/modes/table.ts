/** Shows the list as a table on the desktop. The code for tables loads with the first one. */
import { lateElement } from '@design-system/cards/late-element';
import { isWebHost } from '@helpers/device';
import type { FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';
import { renderPlaceholders } from '../rows/placeholders';
import { offersAll } from '../state/offers-all';
import type { ZuxGridComponent } from '../zux-grid';
import type { Taker } from '@helpers/taker';

/** The fields are those by which the list can be filtered. A list without filters has `tableFields`. */
const fieldsOf = ({ model, tableFields }: ZuxGridComponent): FormField[] =>
  (model?.fields as FormField[] | undefined) ?? tableFields ?? [];

/**
 * One shared object, so that the property keeps its identity between renders. A new literal each
 * time would look like a change to a comparison by identity, as Lit makes it.
 */
const NO_OPTIONS = {};

/**
 * An empty `items` array still gives a table, but one that isn't set yet does not. If the model
 * has an empty list of fields, `tableFields` is not consulted and there is no table.
 */
export const isTable = (grid: ZuxGridComponent): boolean =>
  grid.displayType === 'card-grid' && isWebHost(grid) && !grid.isFramed && !!grid.items && fieldsOf(grid).length > 0;

export function renderTable(grid: ZuxGridComponent) {
  const {
    shown: items,
    total,
    choosing,
    infiniteScrollDisabled,
    gridState,
    branches,
    columnOptions,
    sorts,
    sortsAndFilters,
  } = grid;
  const isLocal = grid.isLocal || grid.forceLocal;
  // A list from the server with `infiniteScrollDisabled` counts as complete too, yet gets no
  // filters, since `hasFilters` depends on `isLocal` alone. Sorting is told about completeness as
  // well.
  const isComplete = isLocal || infiniteScrollDisabled;
  const stopped = (act: Taker<[detail: unknown]>) => (event: CustomEvent) => {
    event.stopPropagation();
    act(event.detail);
  };
  // Clicking and ticking a row both go to `onItemSelect`, told apart by its second argument.
  // `endReached` stops at the first true condition, so the next page is requested only when
  // nothing is loading, nothing has failed and the list isn't reduced to the chosen records.
  const listeners = {
    rowClicked: stopped((record: GridItem) => grid.onItemSelect(record)),
    rowTicked: stopped((record: GridItem) => grid.onItemSelect(record, true)),
    allTicked: stopped(() => choosing.selectAll()),
    groupTicked: stopped((records: GridItem[]) => choosing.tickAll(records)),
    rowCarried: stopped((move: object) => grid.emit('rowCarried', move)),
    branchNeeded: stopped((path: string[]) => grid.emit('branchNeeded', path)),
    cellEdited: stopped((edited: object) => grid.emit('cellEdited', edited)),
    sortChanged: stopped((sorts: { colId: string; sort: string }[]) => grid.paging.sortBy(sorts, isComplete)),
    endReached: stopped(() => grid.isLoading || grid.failure || grid.chosenOnly || grid.paging.next(null)),
    allNeeded: stopped((isNeeded: boolean) => grid.paging.needAll(isNeeded)),
    gridStateChanged: stopped((state: object) => grid.emit('gridStateChanged', state)),
  };
  // Sorts in `sortsAndFilters` win over `sorts` unless they are empty. When all are chosen,
  // `chosen` is worked out from the shown records instead of the stored entries, so it covers only
  // those.
  const properties = {
    columnMenu: grid.getGridColumnCustomActions,
    rowActions: grid.secondaryActions,
    order: sortsAndFilters?.sorts?.length ? sortsAndFilters.sorts : sorts,
    fields: fieldsOf(grid),
    columnOptions: columnOptions ?? NO_OPTIONS,
    items,
    total,
    gridState,
    branches,
    isComplete,
    hasFilters: isLocal,
    // Without a `mayEdit` on the grid, no record can be edited.
    mayEdit: (record: GridItem) => grid.mayEdit?.(record) ?? false,
    canCarryRows: !!grid.treeRowDragEnd,
    hasMarks: choosing.hasMarks,
    marksAll: !grid.chosenOnly && offersAll(grid),
    isAll: choosing.isAll,
    isChosen: (record: GridItem) => choosing.has(record),
    chosenCount: grid.multiple ? choosing.count : 0,
    chosen: choosing.isAll ? items.filter((record) => choosing.has(record)) : choosing.entries,
  };
  // The placeholders fill the room until the table's code has loaded.
  return lateElement('zux-ag-grid', properties, { listeners, placeholder: renderPlaceholders(grid) });
}
