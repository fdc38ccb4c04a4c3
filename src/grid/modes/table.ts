/** The list as a table, on the desktop. Its code loads with the first one. */
import { lateElement } from '@design-system/cards/late-element';
import { isWebHost } from '@design-system/foundation/helpers/device';
import type { FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';
import type { ZuxGridComponent } from '../zux-grid';

export const isTable = (grid: ZuxGridComponent): boolean =>
  grid.displayType === 'card-grid' && isWebHost(grid) && !grid.isFramed && !!grid.items && !!grid.model?.fields?.length;

export function renderTable(grid: ZuxGridComponent) {
  const { shown: items, total, choosing, isLocal, infiniteScrollDisabled, gridState, model, suffix, campaignFields } = grid;
  const stopped = (act: (detail: never) => unknown) => (event: CustomEvent) => {
    event.stopPropagation();
    act(event.detail as never);
  };
  const listeners = {
    rowClicked: stopped((record: GridItem) => grid.onItemSelect(record)),
    rowTicked: stopped((record: GridItem) => grid.onItemSelect(record, true)),
    groupTicked: stopped((records: GridItem[]) => choosing.tickAll(records)),
    branchNeeded: stopped((path: string[]) => grid.emit('branchNeeded', path)),
    cellEditAsked: stopped((asked: object) => grid.emit('cellEditAsked', asked)),
    sortChanged: stopped((sorts: { colId: string; sort: string }[]) => grid.paging.sortBy(sorts)),
    endReached: stopped(() => grid.isLoading || grid.paging.next(null)),
    allNeeded: stopped(() => grid.paging.loadAll()),
    gridStateChanged: stopped((state: object) => grid.emit('gridStateChanged', state)),
  };
  const properties = {
    ...{ fields: model?.fields as FormField[], campaignFields, suffix, items, total, gridState, branches: grid.branches },
    isComplete: isLocal || infiniteScrollDisabled,
    editable: grid.editable && !grid.isReadonly,
    hasMarks: choosing.hasMarks,
    isChosen: (record: GridItem) => choosing.has(record),
    chosen: choosing.isAll ? items.filter((record) => choosing.has(record)) : choosing.entries,
  };
  return lateElement('zux-ag-grid', properties, { listeners });
}
