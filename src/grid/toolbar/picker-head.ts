/** The line above a list from which people choose several entries: the number of chosen ones, and a button for all or none. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { hasName } from '../state/shown-items';
import type { ZuxGridComponent } from '../zux-grid';

/** Shorter lists don't need it. */
const FEW = 9;

export function renderPickerHead(grid: ZuxGridComponent) {
  const { choosing, multiple, showSelectAll, dynamicOrdering, disableSingleDeselection, gridExtraOptions } = grid;
  const hasKnownIds = !!gridExtraOptions?.forceSelectAllOptions?.allIds;
  const isPicker = dynamicOrdering && !disableSingleDeselection && (grid.shown.length > FEW || showSelectAll);
  // On a phone, no toolbar has a button for all.
  const isOnlyWay = showSelectAll && !isWebHost(grid);
  if (!multiple || !(hasKnownIds || isPicker || isOnlyWay)) return nothing;
  const isGroups = grid.entityType === 'groups' && !choosing.isAll;
  const count = isGroups
    ? choosing.entries.filter((entry) => typeof entry === 'string' || hasName(entry)).length
    : choosing.count;
  const isAllSelected = choosing.isAll && !choosing.removed.length;
  const selectAll = (): void => (hasKnownIds ? choosing.forceSelectAll(false) : choosing.selectAll(true));
  return html`
    <div class="picker-head">
      <span class="selected-text" role="status">
        ${count ?? translateKey('ALL')} ${translateKey('SELECTED', { smart_count: count ?? 2 })}
      </span>
      ${(hasKnownIds ? !grid.searchText : showSelectAll) ? renderButton('SELECTALL', isAllSelected, selectAll) : nothing}
      ${renderButton('CLEAR', count === 0, () => grid.clearSelection())}
    </div>
  `;
}

const renderButton = (text: string, disabled: boolean, action: () => unknown) => html`
  <zux-button fill="transparent" color="app-color" ?disabled=${disabled} @click=${action}>${translateKey(text)}</zux-button>
`;
