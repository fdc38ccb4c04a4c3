/**
 * Records as a table: columns that are shown, moved, sized and pinned as the user likes, and rows under groups with their
 * counts and figures. It draws what it is given, and tells what is sorted, chosen and opened.
 */
import { type PropertyValues, html, nothing, render } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';
import { cellContent } from './cell-content';
import { numberText } from './cell-texts';
import { type TableColumn, createColumnDefs } from './columns';
import { renderColumnsPanel } from './columns-panel';
import {
  type Figure,
  type GroupRow,
  type RecordRow,
  type TableRow,
  type TableSort,
  figureOf,
  flatRows,
  isGroup,
  pivotFigure,
  pivotValues,
} from './flat-rows';
import type { GridState } from './grid-state';
import { type ColDef, type GridApi, type ICellRendererParams, createTable } from './kit';
import { tableStyles } from './table.styles';

export type { GridState };

const PAUSE = 500;
/** More columns than these nobody reads. */
const MOST_VALUES = 60;
const SIGNS: Record<Figure, string> = { sum: 'Σ', avg: 'ø', min: '≥', max: '≤' };
/** So many rows before the end the next page is asked for. */
const AHEAD = 20;

/**
 * @fires rowClicked
 * @fires rowTicked
 * @fires cellEditAsked
 * @fires sortChanged
 * @fires endReached
 * @fires allNeeded
 * @fires branchNeeded the ids from the root down to the record whose children are asked for
 * @fires groupTicked the records of a group
 * @fires gridStateChanged
 */
@customElement('zux-ag-grid')
export class ZuxAgGridComponent extends ZuxElement {
  static override styles = [baseStyles, tableStyles];

  /** Of the records, each a column. */
  @property({ attribute: false }) fields: FormField[] = [];
  @property({ attribute: false }) campaignFields?: FormField[] | null;
  @property() suffix = '';
  @property({ attribute: false }) items: GridItem[] = [];
  /** Of all there are, also of those that are not loaded. */
  @property({ type: Number }) total?: number;
  /** All records are there: the table sorts them itself. */
  @property({ type: Boolean }) isComplete = false;
  /** A press on a cell changes it. */
  @property({ type: Boolean }) editable = false;
  @property({ type: Boolean }) hasMarks = false;
  @property({ attribute: false }) isChosen: (record: GridItem) => boolean = () => false;
  /** Another value each time that something else is chosen. */
  @property({ attribute: false }) chosen: GridItem[] = [];
  @property({ attribute: false }) gridState?: GridState | null;
  /** Of a tree: the children that have come, by the id of their parent. */
  @property({ attribute: false }) branches?: ReadonlyMap<string, readonly GridItem[]> | null;

  @state() private showsColumns = false;
  @state() private sorts: TableSort[] = [];
  @state() private opened: ReadonlySet<string> = new Set();
  @state() private setup: GridState = {};
  @query('.table') private container!: HTMLElement;
  private columns: TableColumn[] = [];
  private table?: GridApi<TableRow>;
  private rows: TableRow[] = [];
  private saving?: ReturnType<typeof setTimeout>;
  /** The values that the columns of the pivot table stand for, as they were drawn last. */
  private drawnPivot?: string;

  exportCSV(fileName: string): Promise<void> {
    return this.export(fileName, 'csv');
  }

  exportXLSX(fileName: string): Promise<void> {
    return this.export(fileName, 'xlsx');
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    clearTimeout(this.saving);
    this.table?.destroy();
    this.table = undefined;
  }

  override connectedCallback(): void {
    super.connectedCallback();
    if (this.hasUpdated) void this.updateComplete.then(() => this.build());
  }

  protected override componentWillLoad(): void {
    this.setup = this.gridState ?? {};
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (!['fields', 'campaignFields', 'suffix'].some((name) => changed.has(name))) return;
    const { campaignFields, suffix } = this;
    this.columns = createColumnDefs(this.fields, { campaignFields, suffix });
  }

  protected override componentDidLoad(): void {
    this.build();
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const isOther = ['items', 'fields', 'sorts', 'opened', 'setup', 'isComplete', 'branches'].some((name) => changed.has(name));
    const hasOtherColumns = changed.has('fields') || this.pivoted?.join() !== this.drawnPivot;
    if (hasOtherColumns) this.table?.setGridOption('columnDefs', this.definitions);
    if (isOther) this.fill();
    else if (changed.has('chosen')) this.table?.redrawRows();
  }

  protected override render() {
    return html`
      <div class="body">
        <div class="table"></div>
        ${
          this.showsColumns
            ? renderColumnsPanel(this.columns, this.setup, this.table?.getColumnState() ?? [], {
                close: () => (this.showsColumns = false),
                show: (colId, isShown) => this.table?.setColumnsVisible([colId], isShown),
                pin: (colId, isPinned) => {
                  this.table?.applyColumnState({ state: [{ colId, pinned: isPinned ? 'left' : null }] });
                  this.requestUpdate();
                },
                change: (setup) => this.change(setup),
              })
            : nothing
        }
      </div>
      ${this.renderStatusBar()}
    `;
  }

  private build(): void {
    if (this.table || !this.isConnected) return;
    const keep = (): void => this.keepState();
    this.table = createTable<TableRow>(this.container, {
      columnDefs: this.definitions,
      rowData: this.rows,
      getRowId: ({ data }) => data.id,
      rowClassRules: {
        group: ({ data }) => !!data && isGroup(data),
        chosen: ({ data }) => !!data && !isGroup(data) && this.isChosen(data.record),
      },
      onCellClicked: ({ data, column }) => data && this.onCell(data, column.getColId()),
      onCellKeyDown: (cell) => {
        const { key } = cell.event as KeyboardEvent;
        if (!cell.data) return;
        if (key === ' ') this.tick(cell.data);
        else if ('+-'.includes(key) && !isGroup(cell.data) && cell.data.isOpen !== undefined) this.openBranch(cell.data);
        else if (key === 'Enter') this.onCell(cell.data, 'column' in cell ? cell.column.getColId() : '');
      },
      onSortChanged: () => this.onSort(),
      onBodyScrollEnd: () => this.askForMore(),
      ...{ onColumnMoved: keep, onColumnResized: keep, onColumnPinned: keep, onColumnVisible: keep },
      overlayNoRowsTemplate: `<span></span>`,
    });
    const { columns } = this.setup;
    // What was stored of columns that are gone is left out by the kit.
    if (columns) this.table.applyColumnState({ state: columns, applyOrder: true });
    this.fill();
  }

  /** In a pivot table the values of one column; else nothing. */
  private get pivoted(): string[] | undefined {
    const column = this.columnOf(this.setup.pivot);
    return column && pivotValues(this.items, column).slice(0, MOST_VALUES);
  }

  private get definitions(): ColDef<TableRow>[] {
    const { pivoted, columns } = this;
    this.drawnPivot = pivoted?.join();
    const first = columns.slice(0, 1).map((column) => this.definitionOf(column, 0));
    return pivoted
      ? [...first, ...this.pivotDefinitions(pivoted)]
      : columns.map((column, index) => this.definitionOf(column, index));
  }

  private definitionOf(column: TableColumn, index: number): ColDef<TableRow> {
    return {
      ...{ colId: column.id, headerName: column.title, hide: column.hide, width: column.width, minWidth: 60 },
      ...{ sortable: true, resizable: true, comparator: () => 0, cellDataType: false },
      ...(index === 0 && { flex: 2, minWidth: 280 }),
      ...(column.isNumber && { headerClass: 'ag-right-aligned-header' }),
      valueGetter: ({ data }) => data && this.textOf(column, data),
      cellRenderer: ({ data }: ICellRendererParams<TableRow>) => this.drawCell(column, index === 0, data),
    };
  }

  /** For each value the figures that are asked for, or how many records there are. */
  private pivotDefinitions(values: readonly string[]): ColDef<TableRow>[] {
    const pivot = this.columnOf(this.setup.pivot);
    const asked = Object.entries(this.setup.figures ?? {}).filter(([id, figure]) => figure && this.columnOf(id));
    const shown: [string | null, Figure | undefined][] = asked.length ? asked : [[null, undefined]];
    if (!pivot) return [];
    return values.flatMap((value) =>
      shown.map(([id, figure]): ColDef<TableRow> => {
        const of = this.columnOf(id);
        const text = ({ data }: { data?: TableRow }): string => {
          const records = data && (isGroup(data) ? data.records : [data.record]);
          const number = records && pivotFigure(records, pivot, value, of, figure);
          return number === undefined ? '' : numberText(number);
        };
        const title = value || '–';
        return {
          ...{
            colId: `pivot:${value}:${id ?? ''}`,
            headerName: of && figure ? `${title} · ${of.title} ${SIGNS[figure]}` : title,
          },
          ...{ headerClass: 'ag-right-aligned-header', cellClass: 'ag-right-aligned-cell', sortable: false, resizable: true },
          ...{ cellDataType: false, minWidth: 90, width: 130, valueGetter: text },
        };
      }),
    );
  }

  private columnOf(id?: string | null): TableColumn | undefined {
    return this.columns.find((column) => column.id === id);
  }

  private textOf(column: TableColumn, row: TableRow): string {
    if (!isGroup(row)) return column.textOf(row.record);
    const figure = row.figures[column.id];
    return figure === undefined ? '' : numberText(figure);
  }

  private drawCell(column: TableColumn, isMain: boolean, row?: TableRow): HTMLElement {
    const cell = document.createElement('div');
    cell.className = `cell ${isMain ? 'main' : ''} ${column.isNumber ? 'number' : ''}`;
    if (!row) return cell;
    if (isMain) cell.style.paddingInlineStart = `${row.level * 20}px`;
    render(isGroup(row) ? this.groupCell(column, isMain, row) : this.recordCell(column, isMain, row), cell);
    return cell;
  }

  private recordCell(column: TableColumn, isMain: boolean, row: RecordRow) {
    if (!isMain) return cellContent(column, row.record, this.items);
    const open = (): void => this.openBranch(row);
    return [this.markOf(row), row.isOpen === undefined ? nothing : arrowOf(row.isOpen, open), cellContent(column, row.record)];
  }

  private groupCell(column: TableColumn, isMain: boolean, row: GroupRow) {
    const figure = this.setup.figures?.[column.id];
    const text = this.textOf(column, row);
    if (!isMain) {
      return text && figure
        ? html`
            <span class="count">${SIGNS[figure]}</span>
            ${text}
          `
        : text;
    }
    return html`
      ${this.markOf(row)}${arrowOf(row.isOpen, () => this.toggle(row.id))}
      <span class="title">${row.title || '–'}</span>
      <span class="count">${numberText(row.records.length)}</span>
    `;
  }

  /** Ticked when all of its records are, and half so when some are. */
  private markOf(row: TableRow) {
    if (!this.hasMarks) return nothing;
    const records = isGroup(row) ? row.records : [row.record];
    const state = records.some(this.isChosen) ? (records.every(this.isChosen) ? 'on' : 'some') : '';
    return html`
      <span class="mark ${state}" @click=${alone(() => this.tick(row))}></span>
    `;
  }

  private fill(): void {
    const { columns, items, sorts, opened, setup, isComplete, table, branches } = this;
    const { figures = {}, pivot } = setup;
    const groups = setup.groups?.length || !pivot ? (setup.groups ?? []) : columns.slice(0, 1).map(({ id }) => id);
    // What is not all there comes in the order of the backend.
    this.rows = flatRows(items, columns, { sorts: isComplete ? sorts : [], groups, figures, opened, branches });
    table?.setGridOption('rowData', this.rows);
    // The same group may hold other records now.
    if (groups.length || branches) table?.redrawRows();
  }

  /** The first column opens the record; the others are changed where they stand. */
  private onCell(row: TableRow, colId: string): void {
    const index = this.columns.findIndex(({ id }) => id === colId);
    const field = index > 0 && this.editable ? this.columns[index].field : undefined;
    const mayEdit = field && !field.readonly && !field.isComputed && !field.name.startsWith('_');
    if (mayEdit && !isGroup(row)) this.emit('cellEditAsked', { record: row.record, field });
    else this.onRow(row);
  }

  private onRow(row: TableRow): void {
    if (isGroup(row)) this.toggle(row.id);
    else this.emit('rowClicked', row.record);
  }

  private tick(row: TableRow): void {
    if (isGroup(row)) this.emit('groupTicked', row.records);
    else this.emit('rowTicked', row.record);
  }

  private openBranch({ id, path = [], record }: RecordRow): void {
    this.toggle(id);
    if (!this.branches?.has(record._id)) this.emit('branchNeeded', path);
  }

  /** What is ticked, else all rows, with the words of the screen. Columns that are hidden come along. */
  private async export(fileName: string, type: 'csv' | 'xlsx'): Promise<void> {
    const { writeSheets } = await import('@core/services/spreadsheets');
    const columns = this.columns.filter(({ field }) => !field.suppressExport);
    const records = this.chosen.length ? this.chosen : this.items;
    const data = records.map((record) =>
      Object.fromEntries(
        columns.map((column) => {
          const value = column.valueOf(record);
          return [column.title, column.isNumber && typeof value === 'number' ? value : column.textOf(record)];
        }),
      ),
    );
    await writeSheets([{ title: 'Data', columns: columns.map(({ title: name }) => ({ name })), data }], fileName, type);
  }

  private toggle(id: string): void {
    const opened = new Set(this.opened);
    if (!opened.delete(id)) opened.add(id);
    this.opened = opened;
  }

  private onSort(): void {
    const state = (this.table?.getColumnState() ?? []).filter(({ sort }) => sort);
    state.sort((a, b) => (a.sortIndex ?? 0) - (b.sortIndex ?? 0));
    this.sorts = state.map(({ colId, sort }) => ({ colId, sort: sort as TableSort['sort'] }));
    if (!this.isComplete) this.emit('sortChanged', this.sorts);
    this.keepState();
  }

  private askForMore(): void {
    if (!this.isComplete && (this.table?.getLastDisplayedRowIndex() ?? 0) >= this.rows.length - AHEAD) this.emit('endReached');
  }

  private keepState(): void {
    clearTimeout(this.saving);
    this.saving = setTimeout(() => {
      if (this.table) this.emit('gridStateChanged', { ...this.setup, columns: this.table.getColumnState() });
    }, PAUSE);
  }

  private change(setup: Partial<GridState>): void {
    this.setup = { ...this.setup, ...setup };
    // Groups of some of the records would count wrongly.
    if ((this.setup.groups?.length || this.setup.pivot) && !this.isComplete) this.emit('allNeeded');
    this.keepState();
  }

  /** What is there, what is chosen, and the figures of what is chosen. */
  private renderStatusBar() {
    const { items, total = items.length, chosen, setup, columns } = this;
    const figures = Object.entries(setup.figures ?? {}).flatMap(([id, figure]) => {
      const column = columns.find((one) => one.id === id);
      const value = column && figureOf(chosen, column, figure);
      return value === undefined ? [] : [`${column?.title} ${numberText(value)}`];
    });
    return html`
      <footer>
        <span>
          <b>${numberText(items.length)}</b>
          / ${numberText(total)}
        </span>
        ${
          chosen.length
            ? html`
                <span>
                  <b>${numberText(chosen.length)}</b>
                  ${translateKey('SELECTED')}
                </span>
              `
            : nothing
        }
        ${figures.map(
          (text) => html`
            <span>${text}</span>
          `,
        )}
        <button type="button" aria-expanded=${this.showsColumns} @click=${() => (this.showsColumns = !this.showsColumns)}>
          ${translateKey('AGGRIDCOLUMNS')}
        </button>
      </footer>
    `;
  }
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
