/** The part above the rows: title, number of records, search and filters. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { renderButtonFromConfig } from '@design-system/foundation/components/render-button';
import { buildActionButton } from '@helpers/actions';
import { isWebHost } from '@helpers/device';
import { formatNumber } from '@helpers/format';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { renderOperatorChoice } from '@forms/filters/operator-choice';
import { renderFieldChooser } from '../modes/field-choosers';
import { isTable } from '../modes/table';
import { hasColumnHead } from '../state/display-types';
import { offersAll } from '../state/offers-all';
import type { ZuxGridComponent } from '../zux-grid';
import { renderCardSizes, renderDisplayMode } from './display-menu';
import { renderPickerHead } from './picker-head';
import { hasFilters, openSearchDialog, renderEntityQueryBuilder } from './query-builder';
import { renderSearchInput } from './search-bar';
import { renderTool } from './tool-button';
import { renderCustomViews, renderExports } from './views-menu';
import './zux-entity-search-tags';

/**
 * Draws the area above the rows: heading, toolbar and picker line, or nothing when the grid hides
 * its header. Hiding the toolbar alone leaves the other two in place. The toolbar branches most:
 * the host, the autocomplete mode and the filter settings decide which tools appear and whether
 * the query builder or a plain line lays them out. Helpers return nothing when they don't apply,
 * so templates can place them without further checks. No state is kept here; clicks go to the grid
 * or open the search dialog.
 */
export function renderHeader(grid: ZuxGridComponent): unknown {
  if (grid.hideHeader) return nothing;
  return html`
    <header role="none">
      ${renderHeading(grid)} ${grid.hideToolbar ? nothing : renderToolbar(grid)} ${renderPickerHead(grid)}
    </header>
  `;
}

/**
 * The title stands in the list itself only in a frame, with `forceHeading` or with `showSeeAll`; elsewhere it stands in
 * the bar of the page.
 */
function renderHeading(grid: ZuxGridComponent) {
  const { heading, isFramed, forceHeading, showSeeAll, hideHeadingIfEmpty, preventHeadingClick, shown } = grid;
  if (!heading || !(isFramed || forceHeading || showSeeAll) || (hideHeadingIfEmpty && !shown.length)) return nothing;
  const title = html`
    <span class="title">${translateStoredText(heading)}</span>
    ${renderTotalNumber(grid)}
  `;
  // A heading that is there only through forceHeading is plain text. It becomes a button in a
  // frame or with showSeeAll, unless preventHeadingClick is set.
  if (preventHeadingClick || (!isFramed && !showSeeAll)) {
    return html`
      <h2 class="heading">${title}</h2>
    `;
  }
  return html`
    <h2 class="heading">
      <button type="button" @click=${(event: Event) => grid.onHeadingClick(event)}>
        ${title}
        ${
          showSeeAll
            ? html`
                <span class="see-all">${translateKey('SEEALL')}</span>
              `
            : nothing
        }
        <zux-icon name="arrow-right" size="small"></zux-icon>
      </button>
      <slot name="heading-end"></slot>
    </h2>
  `;
}

/** "20 / 100": how many records are shown, and how many there are. */
export function totalText({ total = 0, totalMax, showTotalOnly, isFramed, shown }: ZuxGridComponent): string {
  // A missing total defaults to 0, so an unknown number and an empty list both give an empty text,
  // and renderTotalNumber then draws no element.
  if (total <= 0) return '';
  // A total equal to totalMax gets a plus sign, as there may be more records than were counted.
  // With 20 rows shown and both values at 100, the result is "20 / 100+"; with showTotalOnly or in
  // a frame it is "100+".
  const all = `${formatNumber(total)}${total === totalMax ? '+' : ''}`;
  return shown.length === total || showTotalOnly || isFramed ? all : `${formatNumber(shown.length)} / ${all}`;
}

function renderTotalNumber(grid: ZuxGridComponent) {
  const text = grid.hideTotal ? '' : totalText(grid);
  return text
    ? html`
        <span class="total-number" role="status">${text}</span>
      `
    : nothing;
}

function renderToolbar(grid: ZuxGridComponent): unknown {
  const isWeb = isWebHost(grid);
  const { isAutoComplete, showFilters, showAdvancedQueryBuilder } = grid;
  // The full toolbar needs the web, no autocomplete and at least one of the two filter settings.
  // Further down, it also decides whether a web grid gets the display menu and the custom views;
  // other hosts get those regardless.
  const isFull = isWeb && !isAutoComplete && (showFilters || showAdvancedQueryBuilder);
  // A board always has a field for its columns, even if it can't be filtered.
  const hasChooser = isFull || (isWeb && grid.displayType === 'kanban');
  // The search part and the tools are built once as templates, then placed either by the query
  // builder or directly in the toolbar, so both layouts share the same content.
  const find = html`
    ${isWeb && !isAutoComplete ? renderToggleSelectAll(grid) : nothing} ${renderSearchInput(grid)}
    ${isWeb ? nothing : renderFilterButton(grid)}
    <slot name="search-buttons-before"></slot>
  `;
  // Each action is first resolved against the grid, and only then is its text translated and a
  // missing colour replaced by 'stable'.
  const actions = (grid.searchActions ?? [])
    .map((action) => buildActionButton(action, grid))
    .map((button) =>
      renderButtonFromConfig({ ...button, text: translateKey(button.text ?? ''), color: button.color ?? 'stable' }),
    );
  // The number of records stands among the tools only on the web, without a heading, and when
  // neither a card-grid nor a column head is in use.
  const tools = html`
    <div class="tools">
      ${isWeb && !grid.heading && grid.displayType !== 'card-grid' && !hasColumnHead(grid) ? renderTotalNumber(grid) : nothing}
      ${isWeb ? renderRefresh(grid) : nothing} ${hasChooser ? renderFieldChooser(grid) : nothing} ${renderCardSizes(grid)}
      ${!isWeb || isFull ? renderDisplayMode(grid) : nothing} ${!isWeb || isFull ? renderCustomViews(grid) : nothing}
      ${isAutoComplete ? nothing : renderExports(grid)} ${actions}
      <slot name="search-buttons"></slot>
      ${renderFileIcons(grid, isWeb)}
      ${grid.canExpand ? renderTool({ icon: 'maximize-web', label: 'EXPANDLIST', action: () => grid.emit('gridExpanded') }) : nothing}
    </div>
  `;
  // Off the web, the field chooser and the tags follow below the toolbar. There hasChooser is
  // false, so the chooser isn't drawn a second time among the tools; on the web the tags go inside
  // the toolbar instead.
  return html`
    ${grid.showFormRadio ? renderFilterRadio(grid, isWeb) : nothing}
    <div class="toolbar">
      ${
        isFull
          ? renderEntityQueryBuilder(grid, find, renderTags(grid), tools)
          : html`
              ${find} ${isWeb ? renderTags(grid) : nothing} ${tools}
            `
      }
    </div>
    ${isWeb ? nothing : [renderFieldChooser(grid), renderTags(grid)]}
  `;
}

/** On a phone, the filters are an icon beside the search, as there is no room for a line of their own. */
function renderFilterButton(grid: ZuxGridComponent) {
  if (grid.isFramed || !hasFilters(grid)) return nothing;
  const { filters = [], advancedFilters = [] } = grid.sortsAndFilters ?? {};
  // Advanced filters come in groups, so they are flattened before counting: one plain filter with
  // groups of two and one makes 4. An empty group adds nothing and doesn't light up the icon.
  const isOn = filters.length + advancedFilters.flat().length > 0;
  return renderTool({ icon: 'filter', label: 'FILTERS', isOn, action: () => openSearchDialog(grid) });
}

/**
 * Left out for local and framed grids, even if hideRefreshButton isn't set.
 */
const renderRefresh = (grid: ZuxGridComponent) =>
  grid.hideRefreshButton || grid.isLocal || grid.isFramed
    ? nothing
    : renderTool({ icon: 'refresh', label: 'REFRESH', action: () => grid.pullToRefresh() });

/** Not for tables, which have a tick box in their header. */
const renderToggleSelectAll = (grid: ZuxGridComponent) =>
  isTable(grid) || !offersAll(grid)
    ? nothing
    : renderTool({
        icon: 'select-all',
        label: grid.chosenOnly ? 'UNTOGGLETOSELECTALL' : 'GRIDSELECTALL',
        cssClass: 'select-all',
        isOn: grid.choosing.isAll,
        disabled: !!grid.chosenOnly,
        // The button is disabled while chosenOnly is set, and its label then changes to say that
        // this must be switched off first.
        action: () => grid.choosing.selectAll(),
      });
function renderTags(grid: ZuxGridComponent) {
  const { tags, selectedTags, hideTags, isSelectAll, gridIsExpanded, isAutoComplete, isFramed } = grid;
  // The filters stand in the line of the search; on the desktop they open below it.
  const isWeb = isWebHost(grid);
  // The advanced filters are offered in the tags only on an expanded web grid; other hosts reach
  // them through the filter button.
  const offersFilters = isWeb && gridIsExpanded && hasFilters(grid);
  // Serves only to tell whether there is anything to show. The element itself receives tags and
  // selected tags separately.
  const names = hideTags ? [] : [tags ?? [], selectedTags ?? []].flat();
  // With hideTags the names are empty, yet the element is still drawn if filters are offered, as
  // it also carries the way to open them. A collapsed autocomplete on the web draws nothing,
  // whatever tags it has.
  if (isFramed || !(names.length || offersFilters) || (isAutoComplete && isWeb && !gridIsExpanded)) return nothing;
  // Off the web, nothing removes the slot attribute altogether, so the element goes to the default
  // place. The filterAdvanced event is stopped here, so ancestors don't receive it and only the
  // dialog opens.
  return html`
    <zux-entity-search-tags
      slot=${isWeb ? 'before-sort' : nothing}
      class="${gridIsExpanded ? 'expanded-tags' : ''} ${hideTags ? 'hide-tags' : ''}"
      ?hideAdvancedFilters=${!offersFilters}
      .tags=${hideTags ? [] : (tags ?? [])}
      .values=${selectedTags ?? []}
      .sortsAndFilters=${grid.sortsAndFilters}
      ?disabled=${isSelectAll}
      @selected=${(event: CustomEvent<string[]>) => grid.onTagSelect(event)}
      @filterAdvanced=${(event: Event) => {
        event.stopPropagation();
        void openSearchDialog(grid);
      }}
    ></zux-entity-search-tags>
  `;
}

/** Whether the records must have all, any or none of the chosen entries. */
function renderFilterRadio(grid: ZuxGridComponent, isWeb: boolean) {
  const options = (grid.filterOptions ?? []).map(({ type }) => type);
  if (!isWeb || !grid.shown.length || !options.length) return nothing;
  return renderOperatorChoice(options, grid.selectedFilterOperator, (event) => grid.onToggleFormRadio(event));
}

function renderFileIcons(grid: ZuxGridComponent, isWeb: boolean) {
  const { isReadonly, entityType, isAutoComplete, gridIsExpanded, isUploading, shown, displayType } = grid;
  // These icons belong to the autocomplete for files on the web, and only if it can be edited.
  if (!isWeb || isReadonly || entityType !== 'files' || !isAutoComplete) return nothing;
  // The switch has two states: card-cell leads to card-list, and every other type leads to
  // card-cell. The icon shows the type a click leads to, not the current one.
  const other = displayType === 'card-cell' ? 'card-list' : 'card-cell';
  return html`
    <div class="file-icons-container">
      ${
        gridIsExpanded
          ? nothing
          : isUploading
            ? html`
                <zux-loader size="small"></zux-loader>
              `
            : renderTool({ icon: 'file-upload', label: 'UPLOADFILE', action: () => grid.emit('fileUpload', true) })
      }
      ${
        shown.length
          ? renderTool({
              icon: other === 'card-list' ? 'list-view' : 'grid-view',
              label: 'CHANGEDISPLAYMODE',
              action: () => grid.showAs(other),
            })
          : nothing
      }
    </div>
  `;
}
