/**
 * Columns beside the card of each row, on the desktop: a header with their names, the cells, and handles to change their
 * widths. Each width is stored in a CSS variable of the list's frame, so that changing it draws nothing anew.
 */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { userMarkup } from '@design-system/foundation/fields/user-markup';
import { textSize } from '@helpers/big-fonts';
import { formatNumber } from '@helpers/format';
import { translateKey } from '@helpers/texts';
import { lateElement } from '@design-system/cards/late-element';
import { words } from '@helpers/words';
import '@design-system/widgets/zux-avatar';
import type { GridItem } from '../state/grid-types';
import { renderToolMenu } from '../toolbar/tool-button';
import type { ZuxGridComponent } from '../zux-grid';

/**
 * Draws the header and cells of a list's columns and lets the user show, hide and resize them.
 * `visibleOf` picks the columns for both `renderWithColumns` and `renderColumns`, so that the
 * index in a variable's name means the same column in the header and in each row. While a handle
 * is dragged, `resize` changes just those variables on the frame; at the end it writes the widths
 * back to the column objects and assigns `grid.columns` again.
 */
export interface GridColumn {
  /** A text key. */
  title: string;
  /** In pixels, for texts of the usual size. */
  width: number;
  /** The column is hidden until the user adds it. */
  hidden?: boolean;
  /** The content of the cell, as markup or as an element. */
  getValue(item: GridItem): unknown;
  /**
   * Avatars stand before the text. They are drawn only if `getValue` returns no object, as
   * `renderCell` hands objects on unchanged.
   */
  avatarUser?(item: GridItem): unknown;
  avatarUsers?(item: GridItem): unknown[] | null | undefined;
  avatarSize?: string;
  /** The cell has one line; a tooltip shows the whole text. */
  useTooltip?: boolean;
}

/**
 * The smallest width that a drag leaves, in pixels on the screen, so it does not grow with the
 * text size.
 */
const LEAST = 60;
/** With larger texts, columns are wider. */
const scale = (): number => textSize(16) / 16;
/**
 * `index` counts the visible columns, not those in `grid.columns`. Showing or hiding a column can
 * therefore give the next ones other names.
 */
const nameOf = (index: number): string => `--column-${index}`;

const visibleOf = ({ columns, visibleColumns }: ZuxGridComponent): GridColumn[] =>
  (columns ?? []).filter(({ hidden, title }) => !hidden || visibleColumns?.includes(title));

export function renderWithColumns(grid: ZuxGridComponent, rows: unknown) {
  const columns = visibleOf(grid);
  const hidden = (grid.columns ?? []).filter((column) => column.hidden && !columns.includes(column));
  // With a text size of 20 for the usual 16, the scale is 1.25, and a first column of 100 becomes
  // `--column-0:125px`.
  const widths = columns.map(({ width }, index) => `${nameOf(index)}:${width * scale()}px`).join(';');
  const room = columns.reduce((sum, { width }) => sum + width * scale(), 0);
  const show = (titles: string[]): void => {
    grid.visibleColumns = titles;
    grid.emit('visibleColumnsChanged', titles);
  };
  const shown = grid.visibleColumns ?? [];
  // The title is added at the end of the list, but the column appears at its place in
  // `grid.columns`, since `visibleOf` filters that order.
  const menu = hidden.map(({ title }) => ({ text: translateKey(title), handler: () => show([...shown, title]) }));
  return html`
    <div class="horizontal-scroll" style=${widths}>
      <div class="horizontal-content" style="min-width:calc(min(22rem, 34vw) + ${room}px)">
        <div class="title-container ${menu.length ? 'with-more' : ''}">
          <div class="heading-title">${mainTitle(grid)}</div>
          ${columns.map(
            ({ title, hidden: isHidden }, index) => html`
              <div class="column column-header ${title.toLowerCase()}" style="width:var(${nameOf(index)})">
                <i class="resize-border" @pointerdown=${(event: PointerEvent) => resize(event, grid, columns, index)}></i>
                ${
                  isHidden
                    ? html`
                        <button
                          type="button"
                          aria-label="${translateKey('HIDECOLUMN')}: ${translateKey(title)}"
                          @click=${() => show(shown.filter((one) => one !== title))}
                        >
                          <zux-icon name="close" size="small"></zux-icon>
                        </button>
                      `
                    : nothing
                }
                <span class="truncate">${userMarkup(translateKey(title))}</span>
              </div>
            `,
          )}
          ${
            menu.length
              ? html`
                  <div class="more-columns">${renderToolMenu({ icon: 'more', label: 'SHOWCOLUMNS' }, menu)}</div>
                `
              : nothing
          }
          ${
            grid.showActionsAsMore && grid.secondaryActions?.length
              ? html`
                  <div class="above-more"></div>
                `
              : nothing
          }
        </div>
        ${rows}
      </div>
    </div>
  `;
}

/** "3/1,250 Missions": how many records are selected, and how many there are. */
function mainTitle({ total = -1, hideTotal, choosing, mainColumnHeader }: ZuxGridComponent): string {
  const isCounted = !hideTotal && total >= 0;
  // Without a count of its own, the selection is taken to cover the total: with 1,250 records, the
  // title begins with "1,250/1,250".
  const chosen = choosing.count ?? total;
  // Keeps the second number from being smaller than the first, should more be selected than
  // `total` says.
  const count = Math.max(chosen, total);
  // Without a known number, 2 asks for the plural form of the title.
  const title = mainColumnHeader ? translateKey(mainColumnHeader, { smart_count: isCounted ? count : 2 }) : '';
  if (!isCounted) return title;
  const ticked = choosing.isSelectionMode ? `${formatNumber(chosen)}/` : '';
  return `${ticked}${formatNumber(count)} ${title}`;
}

/** The cells of one row. */
export function renderColumns(grid: ZuxGridComponent, item: GridItem) {
  const columns = visibleOf(grid);
  // The same condition under which the header shows its menu for more columns. The empty cell
  // added below takes that menu's place in the row, so that the cells stay under their headers.
  const hasMore = (grid.columns ?? []).some((column) => column.hidden && !columns.includes(column));
  const cells = columns.map(
    (column, index) => html`
      <div class="column ${grid.cardType}" role="gridcell" style="width:var(${nameOf(index)})">${renderCell(column, item)}</div>
    `,
  );
  const room = html`
    <div class="more-columns"></div>
  `;
  return hasMore ? [...cells, room] : cells;
}

function renderCell(column: GridColumn, item: GridItem) {
  const { avatarSize: size = 'small', useTooltip } = column;
  const value = column.getValue(item);
  // Markup and elements are returned as they are, without avatars or a tooltip. `null` is also of
  // type `object`, so it is excluded here and becomes an empty text below.
  if (value !== null && typeof value === 'object') return value;
  const text = String(value ?? '');
  const user = column.avatarUser?.(item);
  const users = column.avatarUsers?.(item);
  return html`
    ${
      user
        ? html`
            <zux-avatar class="inline" size=${size} .user=${user}></zux-avatar>
          `
        : nothing
    }
    ${users?.length ? lateElement('zux-avatars', { className: 'inline', size, layout: 'stack', users, tooltips: true }) : nothing}
    <bdi class=${useTooltip ? 'truncate' : ''} title=${useTooltip ? words(text) : nothing}>${userMarkup(text)}</bdi>
  `;
}

/** The handle stands before its column. Moving it to the left widens this column, and narrows the one before or the card. */
function resize(event: PointerEvent, grid: ZuxGridComponent, columns: GridColumn[], index: number): void {
  const handle = event.currentTarget as HTMLElement;
  const frame = handle.closest<HTMLElement>('.horizontal-scroll');
  if (!frame) return;
  event.preventDefault();
  // Sends further moves to the handle, even when the pointer leaves this narrow strip.
  handle.setPointerCapture(event.pointerId);
  handle.classList.add('show');
  // In a right-to-left page the columns run the other way, so the direction of the drag is turned
  // round.
  const forward = document.dir === 'rtl' ? -1 : 1;
  const [column, before] = [columns[index], columns[index - 1] as GridColumn | undefined];
  const by = scale();
  // The column before can give away only what it has above `LEAST`. The first column has none
  // before it and takes its room from the card, so there is no limit.
  const most = before ? before.width * by - LEAST : Infinity;
  let change = 0;
  const move = ({ clientX }: PointerEvent): void => {
    // Always measured from the start of the drag, so that rounding or skipped events don't add up.
    // At scale 1, with this column at 120 and the one before at 100, the change stays between -60
    // and 40. Dragging 70 to the left gives 40, hence widths of 160 and 60, with the same sum as
    // before.
    change = Math.min(Math.max((event.clientX - clientX) * forward, LEAST - column.width * by), most);
    frame.style.setProperty(nameOf(index), `${column.width * by + change}px`);
    if (before) frame.style.setProperty(nameOf(index - 1), `${before.width * by - change}px`);
  };
  const end = (): void => {
    handle.removeEventListener('pointermove', move);
    handle.classList.remove('show');
    // Widths are stored for the usual text size, so the scale is taken out again: 50 pixels at a
    // scale of 1.25 add 40.
    column.width += change / by;
    if (before) before.width -= change / by;
    // The column objects were changed in place. A new array lets the list notice that, and the
    // next drawing starts from the stored widths.
    grid.columns = [...(grid.columns ?? [])];
  };
  handle.addEventListener('pointermove', move);
  // The browser releases the capture after the pointer is lifted and also after a cancelled
  // gesture, so this one event ends the drag in both cases.
  handle.addEventListener('lostpointercapture', end, { once: true });
}
