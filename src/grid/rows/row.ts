/** One record of a list: its card, its tick box, and its actions. */
import { type TemplateResult, html, nothing } from 'lit';
import { classMap } from 'lit/directives/class-map.js';
import '@design-system/cards/zux-entity';
import '@design-system/foundation/components/zux-icon';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import '@design-system/widgets/lists/zux-ion-item-options';
import '@design-system/widgets/lists/zux-ion-item-sliding';
import { hasOwnBox } from '../state/display-types';
import type { GridItem } from '../state/grid-types';
import type { ZuxGridComponent } from '../zux-grid';
import { renderMenuButton, renderRowButtons, renderSwipeButtons, rowActions } from './row-actions';

/** `cells` are those beside the card, in lists with columns. */
export function renderRow(grid: ZuxGridComponent, item: GridItem, index: number, cells?: unknown): TemplateResult {
  // Already filtered for this record, so it can be empty for one row and filled for the next; the
  // choice of layout below is made row by row.
  const actions = rowActions(grid, item);
  // The sliding wrapper is needed only on a phone, for a row with actions that are not gathered in
  // a menu. All other rows are their own outer element, hence the place 'entry'.
  if (!actions.length || grid.showActionsAsMore || isWebHost(grid)) return renderBox(grid, item, index, 'entry', actions, cells);
  // The wrapper is the entry here, so the box inside gets an empty place. It also gets no actions,
  // as they would otherwise stand on the row as well as beside it. After a button has run,
  // closeItemsSliding pushes the rows back.
  return html`
    <zux-ion-item-sliding class="entry box" ?disabled=${grid.areItemsDisabled}>
      ${renderBox(grid, item, index, '', [])}
      <zux-ion-item-options
        .buttons=${() => renderSwipeButtons(item, actions, () => void grid.closeItemsSliding())}
      ></zux-ion-item-options>
    </zux-ion-item-sliding>
  `;
}

/**
 * An undefined `cells`, as RowList passes for lists without columns, becomes `nothing` through the
 * default; the label of the row below relies on that comparison.
 */
function renderBox(
  grid: ZuxGridComponent,
  item: GridItem,
  index: number,
  place: string,
  actions: ReturnType<typeof rowActions>,
  cells: unknown = nothing,
) {
  const { choosing } = grid;
  const isSelected = choosing.has(item);
  const has = (name: string): boolean => grid.classList.contains(name);
  // With an empty place the row is 'inner' and has no box, because the element around it has one.
  // An 'entry' gets a box unless its card type draws its own.
  const classes = {
    row: true,
    [place || 'inner']: true,
    box: !!place && !hasOwnBox(grid.cardType),
    [grid.cardType]: true,
    selected: isSelected,
    first: index === 0,
    highlighted: grid.gridExtraOptions?.isHighlighted?.(item) === true,
    disabled: grid.areItemsDisabled,
    draggable: grid.allowDragging,
    'form-choice': has('form-choice'),
    'no-padding': has('no-padding-item'),
  };
  // RowList finds a row by data-index and looks up its record in grid.shown with it, so the index
  // must be the position there, not within a section. The tabindex of -1 lets RowList focus a row
  // by script while Tab passes it by. With cells, the label is left off so that the card alone
  // does not name the row. Media cards show their own tick box, so none is added. The join line
  // takes the state of the next row, so the last row has none.
  return html`
    <div
      class=${classMap(classes)}
      role="row"
      aria-labelledby=${cells === nothing ? `card${index}` : nothing}
      tabindex="-1"
      data-index=${index}
      aria-selected=${choosing.hasMarks ? isSelected : nothing}
      aria-disabled=${grid.areItemsDisabled || nothing}
    >
      ${choosing.hasMarks && grid.cardType !== 'card-media' ? renderMark(isSelected, grid.multiple) : nothing}
      <div class="card" id=${`card${index}`} role="gridcell">${renderEntity(grid, item, index)}</div>
      ${cells}
      ${
        grid.showActionsAsMore && actions.length
          ? html`
              <span role="gridcell">${renderMenuButton(actions, item)}</span>
            `
          : renderRowButtons(grid, item, actions)
      }
      ${grid.sortable ? renderGrip() : nothing}
      ${
        grid.hasVerticalLine && grid.lessonStates[index + 1]
          ? html`
              <i class="join-line ${grid.lessonStates[index + 1]}"></i>
            `
          : nothing
      }
    </div>
  `;
}

/**
 * The display type can differ from that of the list, for callers that draw a record in another
 * form.
 */
export function renderEntity(grid: ZuxGridComponent, item: GridItem, index: number, displayType = grid.cardType) {
  const { length } = grid.shown;
  // In an unframed list, isLast needs an index above 1: the last of three rows (index 2) has it,
  // the last of two (index 1) does not. In a frame even a single row is last. The entity type
  // falls back to the collection name, and null becomes undefined.
  return html`
    <zux-entity
      .item=${item}
      .displayType=${displayType}
      .entityType=${grid.entityType ?? grid.collectionName ?? undefined}
      .customModel=${grid.customModel}
      .extraClass=${grid.extraClass ?? ''}
      .direction=${grid.direction}
      .displaySize=${grid.finalDisplaySize}
      .showsAnswers=${isWebHost(grid) && !grid.isFramed && !grid.hideUIFields}
      .useCellOverlay=${grid.useCellOverlay}
      .profileSummary=${grid.profileSummary}
      .useTranslate=${grid.useTranslate}
      .valuesColor=${grid.valuesColor}
      .icons=${grid.icons}
      .topActions=${grid.topActions}
      .bottomActions=${grid.bottomActions}
      .secondaryActions=${grid.secondaryActions}
      .secondaryActionsDropdown=${grid.secondaryActionsDropdown}
      .index=${index}
      .isFramed=${grid.isFramed}
      .day=${dayAbove(grid, item)}
      .isOfOneStore=${Boolean(grid.gridExtraOptions?.isOfOneStore)}
      .isLast=${index === length - 1 && (index > 1 || grid.isFramed)}
      .isCollapsible=${grid.isCollapsible}
      .isSelectionMode=${grid.choosing.isSelectionMode}
      .selected=${grid.choosing.has(item)}
      .isSelectable=${grid.choosing.hasMarks}
      .lessonState=${grid.lessonStates[index]}
    ></zux-entity>
  `;
}

/**
 * The day in the heading above the row, which the card need not repeat. If the whole list is opened from a frame, it has
 * no such headings.
 */
const dayAbove = ({ isFramed, headerFn, gridExtraOptions }: ZuxGridComponent, item: GridItem) =>
  isFramed || headerFn ? gridExtraOptions?.dayOf?.(item) : undefined;

/**
 * Square where several records can be chosen and round where only one can. RowList.onClick looks
 * for the class 'mark' to tell a press on the tick box from one on the row, so the class must
 * stay.
 */
const renderMark = (isSelected: boolean, isOneOfMany: boolean) => html`
  <span class="mark ${isOneOfMany ? '' : 'round'} ${isSelected ? 'on' : ''}">
    ${
      isSelected
        ? html`
            <zux-icon name="check" size="small"></zux-icon>
          `
        : nothing
    }
  </span>
`;

/**
 * RowList.onKey acts only on keys whose target is a row or the list itself, so arrow keys pressed
 * on this button do not move the focus to another row.
 */
const renderGrip = () => html`
  <button type="button" class="grip" aria-label=${translateKey('MOVEWITHARROWS', { title: '' })}>
    <zux-icon name="draggable"></zux-icon>
  </button>
`;
