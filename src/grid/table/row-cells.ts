/** Draws the cells of a table: for records, and for groups and branches that can be opened. */
import { html, nothing, render } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import type { EntityAction } from '@helpers/actions';
import { afterDrawing } from '@helpers/load-ahead';
import type { GridItem } from '../state/grid-types';
import { actionsCell } from './cell-elements';
import { cellContent, countTagHtml } from './cell-content';
import { formatNumber } from '@helpers/format';
import type { TableColumn } from './columns';
import { type Figure, type GroupRow, type RecordRow, type TableRow, countValues, isGroup } from './flat-rows';

export const SIGNS: Record<Figure, string> = { sum: 'Σ', avg: 'ø', min: '≥', max: '≤', countValues: '' };

/** Texts up to this length fit into every column, so they need no tooltip. */
const SHORT = 12;

/** The table to which the cells belong. */
export interface CellHost {
  readonly items: readonly GridItem[];
  readonly hasMarks: boolean;
  /** The number of records in a group has a column of its own. */
  readonly countsApart: boolean;
  readonly figures: Record<string, Figure | undefined>;
  readonly isChosen: (record: GridItem) => boolean;
  tick(row: TableRow): void;
  /** Opens or closes a group or branch. */
  toggle(row: TableRow): void;
  /** Shows a record, or the records of a group. */
  show(row: TableRow): void;
}

export function textOfCell({ figures }: Pick<CellHost, 'figures'>, column: TableColumn, row: TableRow): string {
  if (!isGroup(row)) return column.textOf(row.record, row.siblings);
  const figure = row.figures[column.id];
  if (figure === undefined) return '';
  const { isPercentage, numberPrecision } = column.field.columnDefinition?.cellRendererParams ?? {};
  const isCounted = !column.ofGroup && figures[column.id] === 'countValues';
  if (!isCounted) {
    const rounded = typeof numberPrecision === 'number' ? Number(figure.toFixed(numberPrecision)) : figure;
    return `${formatNumber(rounded)}${column.ofGroup && isPercentage ? ' %' : ''}`;
  }
  return [...countValues(row.records, column)].map(([title, count]) => `${title}: ${count}`).join(', ');
}

export function drawCell(host: CellHost, column: TableColumn, isMain: boolean, row?: TableRow): HTMLElement {
  const cell = document.createElement('div');
  cell.className = `cell ${isMain ? 'main' : ''} ${column.isNumber && !isMain ? 'number' : ''}`;
  if (!row) return cell;
  if (isMain) cell.style.paddingInlineStart = `${row.level * 20}px`;
  const content = isGroup(row) ? groupCell(host, column, isMain, row) : recordCell(host, column, isMain, row);
  if (typeof content === 'string') {
    cell.classList.add('plain');
    // Otherwise "+33 6" would become "6 33+" on a page that runs from right to left.
    const words = document.createElement('bdi');
    words.textContent = content;
    cell.append(words);
  } else render(content, cell);
  // The tooltip shows the whole text, where it does not fit into the cell. The text of pictures is their address.
  const text = isGroup(row) ? row.title : column.textOf(row.record, row.siblings);
  if (text.length > SHORT && (typeof content === 'string' || !/^https?:/.test(text))) cell.title = text;
  return cell;
}

/**
 * The buttons with the actions for a record; groups have none. They are drawn a little later than the texts, which people
 * read first, and not at all while somebody is still sorting or scrolling.
 */
export function drawActions(actions: EntityAction[], row?: TableRow): HTMLElement {
  const cell = document.createElement('div');
  cell.className = 'cell';
  if (!row || isGroup(row)) return cell;
  afterDrawing(() => {
    if (cell.isConnected) render(actionsCell({ value: null, record: row.record, params: { items: actions } }), cell);
  });
  return cell;
}

function recordCell(host: CellHost, column: TableColumn, isMain: boolean, row: RecordRow) {
  if (!isMain) return cellContent(column, row.record, row.siblings ?? host.items);
  const arrow = row.isOpen === undefined ? nothing : arrowOf(row.isOpen, () => host.toggle(row));
  const content = cellContent(column, row.record);
  const title = html`
    <span class="title">${content}</span>
  `;
  return [markOf(host, row), arrow, typeof content === 'string' ? title : content];
}

function groupCell(host: CellHost, column: TableColumn, isMain: boolean, row: GroupRow) {
  const figure = host.figures[column.id];
  if (column.ofGroup && !isMain) return figureCell(host, column, row);
  if (!isMain) {
    if (!figure || row.figures[column.id] === undefined) return nothing;
    if (figure === 'countValues')
      return [...countValues(row.records, column)].map(([title, count]) => countTagHtml(`${title}:`, count));
    return html`
      <span class="count">${SIGNS[figure]}</span>
      ${textOfCell(host, column, row)}
    `;
  }
  return html`
    ${row.isTotal ? nothing : [markOf(host, row), arrowOf(row.isOpen, () => host.toggle(row))]}
    <span class="title">${row.title || '–'}</span>
    ${
      host.countsApart
        ? nothing
        : html`
            <span class="count">${formatNumber(row.records.length)}</span>
          `
    }
  `;
}

function figureCell(host: CellHost, column: TableColumn, row: GroupRow) {
  const text = textOfCell(host, column, row);
  if (!column.field.columnDefinition?.opensGroup) return text;
  return html`
    <button
      type="button"
      class="opens"
      tabindex="-1"
      aria-label="${translateKey('ZUVEXAVIEW')}: ${row.title} ${text}"
      @click=${alone(() => host.show(row))}
    >
      ${text}
    </button>
  `;
}

/** The button that shows the record or group, in a column of its own. */
export function drawView(host: CellHost, row?: TableRow): HTMLElement {
  const cell = document.createElement('div');
  cell.className = 'cell';
  if (!row) return cell;
  const button = html`
    <button type="button" class="opens" tabindex="-1" @click=${alone(() => host.show(row))}>
      <zux-icon name="eye" size="small"></zux-icon>
      ${translateKey('ZUVEXAVIEW')}
    </button>
  `;
  render(button, cell);
  return cell;
}

/** The tick box of a record or group. For a group, it is half ticked when only some of the records are selected. */
function markOf(host: CellHost, row: TableRow) {
  const { isChosen } = host;
  if (!host.hasMarks) return nothing;
  const records = isGroup(row) ? row.records : [row.record];
  const state = records.some(isChosen) ? (records.every(isChosen) ? 'on' : 'some') : '';
  return html`
    <span class="mark ${state}" @click=${alone(() => host.tick(row))}></span>
  `;
}

/** Handles a click before the library does, which would take it for one on the cell. */
const alone =
  (act: () => void) =>
  (event: Event): void => {
    event.stopPropagation();
    act();
  };

const arrowOf = (isOpen: boolean, toggle: () => void) => html`
  <zux-icon class="arrow" name=${isOpen ? 'arrow-down' : 'arrow-right'} size="small" @click=${alone(toggle)}></zux-icon>
`;
