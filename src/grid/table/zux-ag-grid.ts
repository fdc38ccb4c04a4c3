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
import { type Figure, type TableRow, type TableSort, figureOf, flatRows, isGroup } from './flat-rows';
import { type ColDef, type ColumnState, type GridApi, type ICellRendererParams, createTable } from './kit';
import { tableStyles } from './table.styles';

/** How somebody has set the table up; stored as it is. */
export interface GridState {
  columns?: ColumnState[];
  groups?: string[];
  figures?: Record<string, Figure | undefined>;
}

const PAUSE = 500;
const FIGURES: Figure[] = ['sum', 'avg', 'min', 'max'];
/** So many rows before the end the next page is asked for. */
const AHEAD = 20;

/**
 * @fires rowClicked
 * @fires rowTicked
 * @fires cellEditAsked
 * @fires sortChanged
 * @fires endReached
 * @fires allNeeded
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

  @state() private showsColumns = false;
  @state() private sorts: TableSort[] = [];
  @state() private opened: ReadonlySet<string> = new Set();
  @state() private setup: GridState = {};
  @query('.table') private container!: HTMLElement;
  private columns: TableColumn[] = [];
  private table?: GridApi<TableRow>;
  private rows: TableRow[] = [];
  private saving?: ReturnType<typeof setTimeout>;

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
    if (changed.has('fields') && this.table) this.table.setGridOption('columnDefs', this.definitions);
    const isOther = ['items', 'fields', 'sorts', 'opened', 'setup', 'isComplete'].some((name) => changed.has(name));
    if (isOther) this.fill();
    else if (changed.has('chosen')) this.table?.redrawRows();
  }

  protected override render() {
    return html`
      <div class="body">
        <div class="table"></div>
        ${this.showsColumns ? this.renderColumnsPanel() : nothing}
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
      onCellClicked: ({ data, column, event }) => data && this.onCell(data, column.getColId(), event as MouseEvent | undefined),
      onCellKeyDown: (cell) => {
        const { key } = cell.event as KeyboardEvent;
        if (!cell.data) return;
        if (key === ' ') this.onRow(cell.data, undefined, true);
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

  private get definitions(): ColDef<TableRow>[] {
    return this.columns.map((column, index) => ({
      ...{ colId: column.id, headerName: column.title, hide: column.hide, width: column.width, minWidth: 60 },
      ...{ sortable: true, resizable: true, comparator: () => 0, cellDataType: false },
      ...(index === 0 && { flex: 2, minWidth: 220 }),
      ...(column.isNumber && { headerClass: 'ag-right-aligned-header' }),
      valueGetter: ({ data }) => data && this.textOf(column, data),
      cellRenderer: ({ data }: ICellRendererParams<TableRow>) => this.drawCell(column, index === 0, data),
    }));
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
    render(isGroup(row) ? this.groupCell(column, isMain, row) : this.recordCell(column, isMain, row.record), cell);
    return cell;
  }

  private recordCell(column: TableColumn, isMain: boolean, record: GridItem) {
    const mark = html`
      <span class="mark ${this.isChosen(record) ? 'on' : ''}"></span>
    `;
    return html`
      ${isMain && this.hasMarks ? mark : nothing}${cellContent(column, record)}
    `;
  }

  private groupCell(column: TableColumn, isMain: boolean, row: TableRow & { records: GridItem[]; title: string; isOpen: boolean }) {
    if (!isMain) return this.textOf(column, row);
    return html`
      <span aria-hidden="true">${row.isOpen ? '▾' : '▸'}</span>
      ${row.title || '–'}
      <span class="count">${numberText(row.records.length)}</span>
    `;
  }

  private fill(): void {
    const { columns, items, sorts, opened, setup, isComplete, table } = this;
    const { groups = [], figures = {} } = setup;
    // What is not all there comes in the order of the backend.
    this.rows = flatRows(items, columns, { sorts: isComplete ? sorts : [], groups, figures, opened });
    table?.setGridOption('rowData', this.rows);
    // The same group may hold other records now.
    if (groups.length) table?.redrawRows();
  }

  /** The first column opens the record; the others are changed where they stand. */
  private onCell(row: TableRow, colId: string, event?: MouseEvent): void {
    const index = this.columns.findIndex(({ id }) => id === colId);
    const field = index > 0 && this.editable ? this.columns[index].field : undefined;
    const mayEdit = field && !field.readonly && !field.isComputed && !field.name.startsWith('_');
    if (mayEdit && !isGroup(row)) this.emit('cellEditAsked', { record: row.record, field });
    else this.onRow(row, event);
  }

  private onRow(row: TableRow, event?: MouseEvent, isTick = false): void {
    if (isGroup(row)) {
      const opened = new Set(this.opened);
      if (!opened.delete(row.id)) opened.add(row.id);
      this.opened = opened;
      return;
    }
    const isMark = isTick || !!event?.composedPath().some((target) => target instanceof Element && target.matches('.mark'));
    this.emit(isMark ? 'rowTicked' : 'rowClicked', row.record);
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
    if (this.setup.groups?.length && !this.isComplete) this.emit('allNeeded');
    this.keepState();
  }

  private renderColumnsPanel() {
    const { groups = [], figures = {} } = this.setup;
    const columns = this.table?.getColumnState() ?? [];
    const shown = new Map(columns.map(({ colId, hide }) => [colId, !hide]));
    const pinned = new Set(columns.filter((column) => column.pinned).map(({ colId }) => colId));
    const pin = (event: Event, colId: string): void => {
      event.preventDefault();
      this.table?.applyColumnState({ state: [{ colId, pinned: pinned.has(colId) ? null : 'left' }] });
      this.requestUpdate();
    };
    const toggleGroup = (id: string): void =>
      this.change({ groups: groups.includes(id) ? groups.filter((one) => one !== id) : [...groups, id] });
    return html`
      <aside>
        <h3>${translateKey('AGGRIDCOLUMNS')}</h3>
        ${this.columns.map(
          ({ id, title }) => html`
            <label>
              <input
                type="checkbox"
                .checked=${shown.get(id) ?? false}
                @change=${(event: Event) => this.table?.setColumnsVisible([id], (event.target as HTMLInputElement).checked)}
              />
              <span>${title}</span>
              <button
                type="button"
                class="pin ${pinned.has(id) ? 'on' : ''}"
                aria-pressed=${pinned.has(id)}
                aria-label="${translateKey('AGGRIDPINCOLUMN')}: ${title}"
                title=${translateKey('AGGRIDPINCOLUMN')}
                @click=${(event: Event) => pin(event, id)}
              >
                <zux-icon name="pin" size="small"></zux-icon>
              </button>
            </label>
          `,
        )}
        <h3>${translateKey('AGGRIDGROUPBY')}</h3>
        ${this.columns
          .filter(({ isNumber }) => !isNumber)
          .map(
            ({ id, title }) => html`
              <label>
                <input type="checkbox" .checked=${groups.includes(id)} @change=${() => toggleGroup(id)} />
                <span>${title}</span>
              </label>
            `,
          )}
        <h3>${translateKey('AGGRIDVALUES')}</h3>
        ${this.columns
          .filter(({ isNumber }) => isNumber)
          .map(
            ({ id, title }) => html`
              <label>
                <span>${title}</span>
                <select
                  @change=${(event: Event) =>
                    this.change({ figures: { ...figures, [id]: ((event.target as HTMLSelectElement).value || undefined) as Figure } })}
                >
                  <option value="">${translateKey('AGGRIDNONE')}</option>
                  ${FIGURES.map(
                    (figure) => html`
                      <option value=${figure} ?selected=${figures[id] === figure}>${translateKey(`AGGRID${figure.toUpperCase()}`)}</option>
                    `,
                  )}
                </select>
              </label>
            `,
          )}
      </aside>
    `;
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
