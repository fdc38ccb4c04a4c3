/** The filters and sorts of a list: as a line on the desktop, and as a dialog on the phone. The code for both loads with the first use. */
import { type TemplateResult, html } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { loadElement } from '@design-system/element-registry';
import { presentModal } from '@design-system/foundation/overlays/presenters';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import type { ZuxEntityQueryBuilderComponent } from '../query/zux-entity-query-builder';
import type { ZuxGridComponent } from '../zux-grid';

/** Views without a choice of the order: tables are sorted by their headers, boards by hand, and chats by their last message. */
const SELF_SORTED = ['card-grid', 'kanban', 'channels'];

export const hasFilters = ({ model, hideAdvancedFilters }: ZuxGridComponent): boolean =>
  !hideAdvancedFilters && !!(model?.fields as { filterable?: boolean }[] | undefined)?.some(({ filterable }) => filterable);

/** The line with the filters. It also contains the search and the tools of the list, which are visible before its code has loaded. */
export function renderEntityQueryBuilder(grid: ZuxGridComponent, find: TemplateResult, tags: unknown, tools: TemplateResult) {
  void loadElement('zux-entity-query-builder');
  const {
    model,
    displayType,
    entityType = '',
    showAdvancedQueryBuilder,
    sortsAndFilters,
    showSelectionOnlyToggle,
    total = 0,
  } = grid;
  // Set only when the value has changed: a filter without a value exists only in that element, and would get lost.
  return html`
    <zux-entity-query-builder
      .model=${model as ZuxEntityQueryBuilderComponent['model']}
      .values=${guard([sortsAndFilters], () => sortsAndFilters)}
      .hideSorts=${SELF_SORTED.includes(displayType) || SELF_SORTED.includes(entityType)}
      .showAdvancedQueryBuilder=${showAdvancedQueryBuilder}
      .showSelectionOnlyToggle=${showSelectionOnlyToggle}
      .isToggleSelected=${!!grid.chosenOnly}
      .isSelectAllToggled=${grid.isSelectAll}
      .disabled=${grid.isSelectAll && total > 0}
      @changed=${(event: CustomEvent<SortsAndFilters>) => {
        event.stopPropagation();
        grid.applySortsAndFilters(event.detail);
      }}
      @toggleSelected=${(event: CustomEvent<boolean>) => {
        event.stopPropagation();
        void grid.onToggleSelected(event.detail);
      }}
    >
      <div slot="before" class="search-container-inner">${find}</div>
      ${tags}
      <div slot="before-sort" class="nav-bar-entity-right"><slot name="nav-bar-entity-right"></slot></div>
      ${tools}
    </zux-entity-query-builder>
  `;
}

export async function openSearchDialog(grid: ZuxGridComponent): Promise<void> {
  const { model, sortsAndFilters: values, gridIsExpanded } = grid;
  if (!model) return;
  await loadElement('zux-entity-search-dialog');
  const dialog = Object.assign(document.createElement('zux-entity-search-dialog'), { model, values });
  if (gridIsExpanded) dialog.classList.add('expanded-grid-view');
  grid.emit('sortsAndFiltersShowed', true);
  const answer = await presentModal<SortsAndFilters>(dialog);
  if (answer?.data) grid.applySortsAndFilters(answer.data);
}
