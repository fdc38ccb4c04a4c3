/** Draws the cells of a table: of records, and of the groups and branches that open. */
import { html, nothing, render } from 'lit';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@design-system/foundation/helpers/texts';
import type { EntityAction } from '@design-system/foundation/helpers/actions';
import { afterDrawing } from '@design-system/foundation/helpers/load-ahead';
import type { GridItem } from '../state/grid-types';
import { actionsCell } from './cell-elements';
import { cellContent, thresholdTagHtml } from './cell-content';
import { numberText } from '@design-system/foundation/fields/answer-words';
import type { TableColumn } from './columns';
import { type Figure, type GroupRow, type RecordRow, type TableRow, countValues, isGroup } from './flat-rows';

export const SIGNS: Record<Figure, string> = { sum: 'Σ', avg: 'ø', min: '≥', max: '≤', countValues: '' };

/** Such a text has room in every column. */
const SHORT = 12;

/** The table in which they stand. */
export interface CellHost {
  readonly items: readonly GridItem[];
  readonly hasMarks: boolean;
  /** A column of its own says how many records a group has. */
  readonly countsApart: boolean;
  readonly figures: Record<string, Figure | undefined>;
  readonly isChosen: (record: GridItem) => boolean;
  tick(row: TableRow): void;
  /** Opens or closes what is below it. */
  toggle(row: TableRow): void;
  /** Shows the records of a group, or the record. */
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
    return `${numberText(rounded)}${column.ofGroup && isPercentage ? ' %' : ''}`;
  }
  return [...countValues(row.records, column)].map(([title, count]) => `${title}: ${count}`).join(', ');
}

export function drawCell(host: CellHost, column: TableColumn, isMain: boolean, row?: TableRow): HTMLElement {
  const cell = document.createElement('div');
  cell.className = `cell ${isMain ? 'main' : ''} ${column.isNumber ? 'number' : ''}`;
  if (!row) return cell;
  if (isMain) cell.style.paddingInlineStart = `${row.level * 20}px`;
  const content = isGroup(row) ? groupCell(host, column, isMain, row) : recordCell(host, column, isMain, row);
  if (typeof content === 'string') {
    cell.classList.add('plain');
    // From right to left "+33 6" would read "6 33+".
    const words = document.createElement('bdi');
    words.textContent = content;
    cell.append(words);
  } else render(content, cell);
  // What has no room is read under the pointer.
  const text = isGroup(row) ? row.title : column.textOf(row.record, row.siblings);
  if (text.length > SHORT) cell.title = text;
  return cell;
}

/** Groups have none. What the rows say is read first, and while somebody sorts or scrolls on nobody presses these. */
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
      return [...countValues(row.records, column)].map(([title, count]) => thresholdTagHtml(title, count));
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
            <span class="count">${numberText(row.records.length)}</span>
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

/** In a column of its own, for groups and records alike. */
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

/** Ticked when all of its records are, and half so when some are. */
function markOf(host: CellHost, row: TableRow) {
  const { isChosen } = host;
  if (!host.hasMarks) return nothing;
  const records = isGroup(row) ? row.records : [row.record];
  const state = records.some(isChosen) ? (records.every(isChosen) ? 'on' : 'some') : '';
  return html`
    <span class="mark ${state}" @click=${alone(() => host.tick(row))}></span>
  `;
}

/** The kit hears of clicks later, when nobody can tell any more what was under them. */
const alone =
  (act: () => void) =>
  (event: Event): void => {
    event.stopPropagation();
    act();
  };

const arrowOf = (isOpen: boolean, toggle: () => void) => html`
  <zux-icon class="arrow" name=${isOpen ? 'arrow-down' : 'arrow-right'} size="small" @click=${alone(toggle)}></zux-icon>
`;
