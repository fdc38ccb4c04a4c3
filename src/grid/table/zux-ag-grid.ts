/**
 * Records as a table. Users can show, move, resize and pin columns, and put the rows into groups with their number of
 * records and figures. The element draws the records that it gets, and reports what is sorted, selected and opened.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import type { EntityAction } from '@helpers/actions';
import { isBigFonts } from '@helpers/big-fonts';
import { FormFieldType } from '@helpers/field-types';
import { isDeepEqual } from '@helpers/objects';
import { Press } from '@helpers/press';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { FormField } from '@models/form-field';
import type { GridItem } from '../state/grid-types';
import { FieldEditor } from './cell-editor';
import { formatNumber } from '@helpers/format';
import { type ColumnMenuBuilder, headWith, menuOf } from './column-head';
import { type ColumnFilter, getColumnFilter, passingFilters } from './column-filters';
import { type ColumnOptions, type TableColumn, createColumnDefs } from './columns';
import { renderColumnsPanel } from './columns-panel';
import { type Figure, type TableRow, type TableSort, flatRows, isGroup, pivotFigure, pivotValues, totalRow } from './flat-rows';
import type { GridState } from './grid-state';
import { type ColDef, type GridApi, type GridOptions, type ICellRendererParams, createTable } from './table-library';
import { type CellHost, SIGNS, drawActions, drawCell, drawView, textOfCell } from './row-cells';
import { groupsSheetOf, sheetOf } from './sheet';
import { renderStatus } from './status-bar';
import { tableStyles } from './table.styles';

export type { GridState };

const VIEW = 'viewButton';
const ACTIONS = 'actions';
/** With more columns than this, a pivot table could not be read. */
const MOST_VALUES = 60;
/** Columns whose cells need more than one line. */
const TALL = ['entityRenderer', 'gridRenderer', 'missionResultsRenderer'];
/** How many rows before the end the next page is requested. */
const AHEAD = 20;
const COLUMNS_FROM = ['hasView', 'fields', 'columnOptions', 'hasFilters', 'rowActions', 'columnMenu', 'marksAll'];
const ROWS_FROM = ['items', 'filters', 'fields', 'columnOptions', 'sorts', 'opened', 'setup', 'isComplete', 'branches'];

/**
 * @fires rowClicked
 * @fires rowTicked
 * @fires cellEdited with the record, and its new values by their paths
 * @fires sortChanged
 * @fires endReached
 * @fires allNeeded with whether groups, figures or the order need all records, and not just the first ones
 * @fires branchNeeded with the ids from the root to the record whose children are needed
 * @fires rowCarried for a tree, with the ids from the root to each row: `from` was dragged `onto` the other, or away from
 * all rows
 * @fires groupTicked with the records of a group
 * @fires allTicked
 * @fires recordsShown with a record that the reader wants to see, or with the records of a group and its title
 * @fires gridStateChanged
 */
@customElement('zux-ag-grid')
export class ZuxAgGridComponent extends ZuxElement {
  static override styles = [baseStyles, tableStyles];

  /** The fields of the records; each becomes a column. */
  @property({ attribute: false }) fields: FormField[] = [];
  /** Further columns, and those that are left out. */
  @property({ attribute: false }) columnOptions: ColumnOptions = {};
  @property({ attribute: false }) items: GridItem[] = [];
  /** The number of all records, including those that are not loaded. */
  @property({ type: Number }) total?: number;
  /** All records are loaded, so the table can sort them itself. */
  @property({ type: Boolean }) isComplete = false;
  /** Columns have filters in their headers. */
  @property({ type: Boolean }) hasFilters = false;
  /** Whether a press on a cell can edit the record. */
  @property({ attribute: false }) mayEdit: (record: GridItem) => boolean = () => false;
  @property({ type: Boolean }) hasMarks = false;
  /** The header has a tick box for all records, including those that are not loaded. */
  @property({ type: Boolean }) marksAll = false;
  @property({ type: Boolean }) isAll = false;
  @property({ attribute: false }) isChosen: (record: GridItem) => boolean = () => false;
  /** The selected records. Must be a new array after each change. */
  @property({ attribute: false }) chosen: GridItem[] = [];
  /** Includes selected records that are not loaded. */
  @property({ type: Number }) chosenCount?: number;
  /** The actions at the end of each row. */
  @property({ attribute: false }) rowActions?: EntityAction[] | null;
  /** Creates the menu in the headers of columns. */
  @property({ attribute: false }) columnMenu?: ColumnMenuBuilder | null;
  /** The order of the records until the user chooses another one. */
  @property({ attribute: false }) order?: readonly TableSort[] | null;
  @property({ attribute: false }) gridState?: GridState | null;
  /** For a tree: the loaded children, by the id of their parent. */
  @property({ attribute: false }) branches?: ReadonlyMap<string, readonly GridItem[]> | null;

  @property({ type: Boolean }) canCarryRows = false;
  /** Shows a last row with the figures of all records, also before somebody has chosen one. */
  @property({ type: Boolean }) hasTotal = false;
  /** The first column has a button that shows the record, or the records of the group. */
  @property({ type: Boolean }) hasView = false;

  @state() private showsColumns = false;
  @state() private sorts: TableSort[] = [];
  @state() private opened: ReadonlySet<string> = new Set();
  @state() private setup: GridState = {};
  @state() private filters: Record<string, ColumnFilter> = {};
  @query('.table') private container!: HTMLElement;
  private columns: TableColumn[] = [];
  private table?: GridApi<TableRow>;
  private rows: TableRow[] = [];
  /** The row with the totals, below all others. */
  private totals: TableRow[] = [];
  private cells!: CellHost;
  private readonly press = new Press();
  /** The records that the filters in the headers let through. */
  private passing: readonly GridItem[] = [];
  /** The values that are columns of a pivot table, of which the first ones are shown; undefined for other tables. */
  private pivoted?: readonly string[];
  private neededAll = false;
  private shownId?: string;
  /** The focus has moved from a row to something outside the table. */
  private wasLeft = false;
  /** The index of the row that was focused last. */
  private active = -1;
  private isNew = false;
  /** The last state that the table has reported. When the page sets the same one, nothing has to change. */
  private told?: GridState | null;
  /** What the columns of the pivot table were, as it was last drawn. */
  private drawnPivot?: string;
  /** How the columns are arranged while there is no pivot table, which has columns of its own. */
  private plainColumns?: GridState['columns'];

  /** The records in the order of the table, including those in closed groups. */
  get recordsInOrder(): GridItem[] {
    const sorts = this.isComplete || this.needsAll ? this.sorts : [];
    const rows = flatRows(this.passing, this.columns, { sorts, groups: [], figures: {}, opened: new Set() });
    return rows.flatMap((row) => (isGroup(row) ? [] : row.record));
  }

  exportCSV(fileName: string): Promise<void> {
    return this.export(fileName, 'csv');
  }

  exportXLSX(fileName: string): Promise<void> {
    return this.export(fileName, 'xlsx');
  }

  /** The cell to which the focus returns: in the row that was opened last, or in the one nearest to the last focused place. */
  placeToReturn(): HTMLElement | null {
    this.wasLeft = true;
    const { rowElements: rows, active } = this;
    const distanceOf = (row: Element): number => Math.abs(Number(row.getAttribute('row-index')) - active);
    const [nearest] = rows.sort((one, other) => distanceOf(one) - distanceOf(other));
    const row = rows.find((row) => row.matches('.shown')) ?? nearest;
    return row?.querySelector<HTMLElement>('.ag-cell') ?? null;
  }

  /** Opens or closes the panel in which columns are chosen. */
  toggleColumnsPanel(): void {
    this.showsColumns = !this.showsColumns;
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.table?.destroy();
    this.table = undefined;
  }

  override connectedCallback(): void {
    super.connectedCallback();
    if (this.hasUpdated) void this.updateComplete.then(() => this.build());
  }

  protected override componentWillLoad(): void {
    this.setup = this.gridState ?? {};
    this.plainColumns = this.setup.columns;
    this.filters = this.setup.filters ?? {};
  }

  protected override scheduleUpdate(): void | Promise<unknown> {
    return this.press.after(() => super.scheduleUpdate());
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // The page has set another view: the table takes over its settings.
    if (changed.has('gridState') && this.hasUpdated && this.gridState !== this.told) {
      this.setup = this.gridState ?? {};
      this.plainColumns = this.setup.columns;
    }
    if (changed.has('fields') || changed.has('columnOptions')) this.columns = createColumnDefs(this.fields, this.columnOptions);
    const { items, hasMarks, isChosen } = this;
    const { figures = {} } = this.setup;
    const countsApart = this.columns.some(({ field }) => field.columnDefinition?.opensGroup);
    this.cells = {
      items,
      hasMarks,
      isChosen,
      figures,
      countsApart,
      tick: (row) => this.tick(row),
      toggle: (row) => this.open(row),
      show: (row) => this.show(row),
    };
    if (['items', 'filters', 'fields', 'columnOptions'].some((name) => changed.has(name))) {
      this.passing = passingFilters(this.items, this.columns, this.filters);
    }
    const pivot = this.columnOf(this.setup.pivot);
    this.pivoted = pivot && pivotValues(this.items, pivot);
  }

  protected override componentDidLoad(): void {
    this.build();
    this.isNew = true;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const isOther = ROWS_FROM.some((name) => changed.has(name));
    const hasOtherColumns = COLUMNS_FROM.some((name) => changed.has(name)) || this.keyOfPivot(this.pivoted) !== this.drawnPivot;
    // A new table was built with all of these values already.
    if (!this.isNew) {
      const wasPivot = this.drawnPivot !== undefined;
      if (hasOtherColumns) {
        this.table?.setGridOption('columnDefs', this.definitions);
        // The library takes widths, order and visibility from the new definitions.
        if (this.drawnPivot === undefined && (wasPivot || this.plainColumns)) this.placeColumns();
      }
      if (changed.has('gridState') && this.gridState !== this.told) this.arrangeColumns();
      if (isOther) this.fill();
      // The library does not notice changes of the selection, as it is no value of a cell.
      if (changed.has('chosen')) this.redraw();
      if (this.marksAll && (changed.has('chosen') || changed.has('isAll'))) this.table?.refreshHeader();
    }
    this.isNew = false;
    const { needsAll } = this;
    if (needsAll !== this.neededAll) this.emit('allNeeded', needsAll);
    this.neededAll = needsAll;
    this.fillArea();
  }

  protected override render() {
    return html`
      <div class="body">
        <div
          class="table"
          @pointerdown=${this.onPress}
          @keydown=${BEFORE_KIT}
          @focusin=${this.onFocus}
          @focusout=${this.onBlur}
        ></div>
        ${
          this.showsColumns
            ? renderColumnsPanel(this.columns, this.setup, this.placedColumns ?? [], {
                ...this.columnActions,
                close: () => (this.showsColumns = false),
                change: (setup) => {
                  this.setup = { ...this.setup, ...setup };
                  this.keepState();
                },
              })
            : nothing
        }
      </div>
      <footer>
        ${renderStatus({
          shown: this.passing.length,
          loaded: this.items.length,
          total: this.total ?? this.items.length,
          chosen: this.chosen,
          chosenCount: this.chosenCount ?? this.chosen.length,
          columns: this.columns,
          figures: this.setup.figures ?? {},
        })}
        ${
          this.pivoted && this.pivoted.length > MOST_VALUES
            ? html`
                <span>${translateKey('AGGRIDMOSTCOLUMNS', { shown: MOST_VALUES, count: this.pivoted.length })}</span>
              `
            : nothing
        }
        <button type="button" aria-expanded=${this.showsColumns} @click=${() => this.toggleColumnsPanel()}>
          ${translateKey('AGGRIDCOLUMNS')}
        </button>
      </footer>
    `;
  }

  private readonly columnActions = {
    show: (colId: string, isShown: boolean): void => {
      this.table?.setColumnsVisible([colId], isShown);
      this.keepState();
    },
    pin: (colId: string, isPinned: boolean): void => this.pin(colId, isPinned),
  };

  /** Pins a column. The column with the names of the records is pinned, too, as people need it to tell the rows apart. */
  private pin(colId: string, isPinned: boolean): void {
    const [{ id: main }] = this.columns;
    const state = (isPinned ? [main, colId] : [colId]).map((id) => ({ colId: id, pinned: isPinned ? sideOf('start') : null }));
    this.table?.applyColumnState({ state });
    this.keepState();
    this.requestUpdate();
  }

  private build(): void {
    if (this.table || !this.isConnected) return;
    // The library also reports its own changes, for example when it adapts widths: only those of the user are stored.
    const keep = ({ finished = true, source = '' }: { finished?: boolean; source?: string }): void => {
      if (finished && /^(ui|autosize)/.test(source)) this.keepState();
    };
    this.fill();
    this.table = createTable<TableRow>(this.container, {
      columnDefs: this.definitions,
      rowData: this.rows,
      pinnedBottomRowData: this.totals,
      getRowId: ({ data }) => data.id,
      rowClassRules: {
        group: ({ data }) => !!data && isGroup(data),
        shown: ({ data }) => !!data && data.id === this.shownId,
        chosen: ({ data }) => !!data && !isGroup(data) && this.isChosen(data.record),
      },
      // A press on an editable cell opens its editor, and not the record.
      onCellClicked: ({ data, column, node }) => {
        if (data && !column.isCellEditable(node)) this.onRow(data);
      },
      onCellKeyDown: (cell) => {
        const { key } = cell.event as KeyboardEvent;
        if (!cell.data || this.table?.getEditingCells().length) return;
        const isEditable = 'column' in cell && cell.column.isCellEditable(cell.node);
        const column = 'column' in cell ? cell.column.getColId() : '';
        if (column === ACTIONS) return;
        const isView = column === VIEW || this.columnOf(column)?.field.columnDefinition?.opensGroup;
        if (key === ' ') this.tick(cell.data);
        else if (key === 'Enter' && isView) this.show(cell.data);
        else if ('+-'.includes(key) && cell.data.isOpen !== undefined) this.open(cell.data);
        else if (key === 'Enter' && !isEditable) this.onRow(cell.data);
      },
      onSortChanged: (event) => {
        this.onSort();
        keep(event);
      },
      onFilterChanged: ({ api }) => {
        const filters = api.getFilterModel() as Record<string, ColumnFilter>;
        if (isDeepEqual(filters, this.filters)) return;
        this.filters = filters;
        this.keepState();
      },
      onBodyScrollEnd: () => this.askForMore(),
      onGridSizeChanged: () => this.fillArea(),
      onColumnMoved: keep,
      onColumnResized: keep,
      onColumnPinned: keep,
      onColumnVisible: keep,
      ...this.carrying,
      overlayNoRowsTemplate: `<span></span>`,
    });
    if (this.plainColumns || this.setup.filters) this.arrangeColumns();
  }

  /** Lets people drag rows of a tree. The row under the pointer shows that it would take in the dragged one. */
  private get carrying(): GridOptions<TableRow> {
    if (!this.canCarryRows) return {};
    const pathOf = (row?: TableRow): string[] | undefined => (row && !isGroup(row) ? row.path : undefined);
    const mark = (over?: TableRow): void => {
      for (const row of this.rowElements) row.classList.toggle('takes', !!over && row.getAttribute('row-id') === over.id);
    };
    const nameOf = (row?: TableRow): string => (row && !isGroup(row) ? this.columns[0].textOf(row.record) : '');
    return {
      rowDragEntireRow: true,
      rowDragText: ({ rowNode }) => nameOf(rowNode?.data),
      onRowDragMove: ({ node, overNode }) => mark(overNode === node ? undefined : overNode?.data),
      onRowDragLeave: () => mark(),
      onRowDragCancel: () => mark(),
      onRowDragEnd: ({ node, overNode }) => {
        mark();
        const from = pathOf(node.data);
        if (from) this.emit('rowCarried', { from, onto: pathOf(overNode?.data) });
      },
    };
  }

  private arrangeColumns(): void {
    this.placeColumns();
    this.filters = this.setup.filters ?? {};
    if (this.hasFilters) this.table?.setFilterModel(this.filters);
  }

  private get placedColumns(): GridState['columns'] {
    return this.drawnPivot === undefined ? this.table?.getColumnState() : this.plainColumns;
  }

  private placeColumns(): void {
    const state = this.plainColumns;
    // Columns move with an animation only when somebody drags them, and not when the table is set up.
    this.table?.setGridOption('suppressColumnMoveAnimation', true);
    // The library ignores settings for columns that no longer exist.
    if (state) this.table?.applyColumnState({ state, applyOrder: true });
    else this.table?.resetColumnState();
    this.table?.setGridOption('suppressColumnMoveAnimation', false);
  }

  /** Its columns are the figures for each value. */
  private keyOfPivot(values?: readonly string[]): string | undefined {
    return values && JSON.stringify([values, this.setup.figures]);
  }

  private get definitions(): ColDef<TableRow>[] {
    const { pivoted, columns } = this;
    this.drawnPivot = this.keyOfPivot(pivoted);
    const first = columns.slice(0, 1).map((column) => this.definitionOf(column, 0));
    if (pivoted) return [...this.viewColumn, ...first, ...this.pivotDefinitions(pivoted.slice(0, MOST_VALUES))];
    return [...this.viewColumn, ...columns.map((column, index) => this.definitionOf(column, index)), ...this.actionsColumn];
  }

  private get viewColumn(): ColDef<TableRow>[] {
    if (!this.hasView) return [];
    const fixed = { sortable: false, resizable: false, suppressMovable: true, cellDataType: false };
    const cellRenderer = ({ data }: ICellRendererParams<TableRow>) => drawView(this.cells, data);
    const headerName = translateKey('ZUVEXAVIEW');
    return [{ colId: VIEW, headerName, pinned: sideOf('start'), lockPinned: true, width: 110, ...fixed, cellRenderer }];
  }

  private get actionsColumn(): ColDef<TableRow>[] {
    const { rowActions } = this;
    if (!rowActions?.length) return [];
    const cellRenderer = ({ data }: ICellRendererParams<TableRow>) => drawActions(rowActions, data);
    const fixed = { sortable: false, resizable: false, suppressMovable: true, cellDataType: false };
    return [{ colId: ACTIONS, headerName: '', pinned: sideOf('end'), lockPinned: true, width: 56, ...fixed, cellRenderer }];
  }

  /** The order for the arrows in the headers. It ends before a hidden column, as the visible ones after it would not seem to be sorted. */
  private get shownOrder(): readonly TableSort[] {
    const order = this.order ?? [];
    const hidden = order.findIndex(({ colId }) => this.columnOf(colId)?.hide !== false);
    return hidden < 0 ? order : order.slice(0, hidden);
  }

  private definitionOf(column: TableColumn, index: number): ColDef<TableRow> {
    // If the first column contains only icons, the second one is the widest.
    const hasIcons = ({ field }: TableColumn): boolean => field.columnDefinition?.cellRenderer === 'iconRenderer';
    const widest = this.columns[0] && hasIcons(this.columns[0]) ? 1 : 0;
    return {
      colId: column.id,
      // A heading would be cut off above icons.
      headerName: hasIcons(column) ? '' : (column.field.columnDefinition?.heading ?? column.title),
      hide: column.hide,
      width: column.width * (isBigFonts() ? 1.25 : 1),
      minWidth: 60,
      sortable: true,
      resizable: true,
      comparator: () => 0,
      cellDataType: false,
      ...(index === widest && { flex: 2, minWidth: column.field.columnDefinition?.minWidth ?? 280 }),
      initialSort: this.shownOrder.find(({ colId }) => colId === column.id)?.sort,
      autoHeight: TALL.includes(column.field.columnDefinition?.cellRenderer ?? ''),
      ...(column.isNumber && index > 0 && { headerClass: 'ag-right-aligned-header' }),
      valueGetter: ({ data }) => data && textOfCell(this.cells, column, data),
      cellRenderer: ({ data }: ICellRendererParams<TableRow>) => drawCell(this.cells, column, index === 0, data),
      ...(this.hasFilters && !column.ofGroup && filterOf(column.field)),
      ...this.headOf(column.field, index === 0),
      ...(index > 0 && this.editorOf(column)),
    };
  }

  private headOf(field: FormField, isFirst: boolean): ColDef<TableRow> {
    const { columnMenu, columnActions } = this;
    const all = isFirst && this.marksAll && { state: () => this.stateOfAll, toggle: () => void this.emit('allTicked') };
    if (!columnMenu && !all) return {};
    return headWith({ open: columnMenu ? menuOf(field, columnMenu, columnActions) : undefined, all: all || undefined });
  }

  private get stateOfAll(): 'on' | 'some' | '' {
    if (!this.isAll) return this.chosen.length ? 'some' : '';
    return this.chosen.length < this.items.length ? 'some' : 'on';
  }

  /** For each value, the chosen figures or the number of records. */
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
          return number === undefined ? '' : formatNumber(number);
        };
        const title = value || '–';
        return {
          colId: `pivot:${value}:${id ?? ''}`,
          headerName: of && figure ? `${title} · ${of.title} ${SIGNS[figure]}` : title,
          headerClass: 'ag-right-aligned-header',
          cellClass: 'ag-right-aligned-cell',
          sortable: false,
          resizable: true,
          cellDataType: false,
          minWidth: 90,
          width: 130,
          valueGetter: text,
        };
      }),
    );
  }

  private columnOf(id?: string | null): TableColumn | undefined {
    return this.columns.find((column) => column.id === id);
  }

  /** A press on the first column opens the record, so it has no editor. Readonly and computed fields have none, either. */
  private editorOf({ field }: TableColumn): ColDef<TableRow> {
    const { name, type, readonly, isComputed, columnDefinition: { cellEditor, cellEditorParams } = {} } = field;
    if (readonly || isComputed || type === FormFieldType.catalog || name.startsWith('_')) return {};
    const fields = (cellEditor === 'entityEditor' && cellEditorParams?.fields) || [field];
    return {
      editable: ({ data }) => !!data && !isGroup(data) && this.mayEdit(data.record),
      cellEditor: FieldEditor,
      cellEditorPopup: true,
      valueSetter: () => false,
      cellEditorParams: {
        fields,
        save: (record: GridItem, changes: object) => void this.emit('cellEdited', { record, changes }),
      },
      // While a cell is edited, its keys belong to the form in it.
      suppressKeyboardEvent: ({ editing, event }) => editing && event.key !== 'Escape',
    };
  }

  private fill(): void {
    const { columns, passing, sorts, opened, setup, table, branches } = this;
    const { figures = {}, pivot } = setup;
    const groups = setup.groups?.length || !pivot ? (setup.groups ?? []) : columns.slice(0, 1).map(({ id }) => id);
    // If records are missing, those that are there keep the order of the backend.
    const own = this.isComplete || this.needsAll ? sorts : [];
    this.rows = flatRows(passing, columns, { sorts: own, groups, figures, opened, branches });
    table?.setGridOption('rowData', this.rows);
    this.totals = this.hasTotal || this.hasFigures ? [totalRow([...passing], columns, { figures })] : [];
    table?.setGridOption('pinnedBottomRowData', this.totals);
    // A group with the same id may contain other records now.
    if (groups.length || branches) this.redraw();
  }

  /** While somebody edits a cell, nothing is drawn, as that would close the editor. */
  private redraw(): void {
    if (!this.table?.getEditingCells().length) this.table?.redrawRows();
  }

  /** Whoever has chosen a sum wants to see it, also without groups. */
  private get hasFigures(): boolean {
    return Object.values(this.setup.figures ?? {}).some(Boolean);
  }

  /**
   * Whether all records must be loaded: figures of only some records would be wrong, and the backend can sort only by
   * stored values.
   */
  private get needsAll(): boolean {
    const { groups, pivot } = this.setup;
    return (
      !!groups?.length || !!pivot || this.hasFigures || this.sorts.some(({ colId }) => this.columnOf(colId)?.isStored === false)
    );
  }

  private show(row: TableRow): void {
    this.emit('recordsShown', isGroup(row) ? { records: row.records, title: row.title } : { records: [row.record] });
  }

  private onRow(row: TableRow): void {
    if (isGroup(row)) return this.open(row);
    this.markShown(row.id);
    this.emit('rowClicked', row.record);
  }

  /** Marks the row whose record is open beside or above the table. When the focus comes back to this row, the record has been closed. */
  private markShown(id?: string): void {
    this.shownId = id;
    for (const row of this.rowElements) row.classList.toggle('shown', !!id && row.getAttribute('row-id') === id);
  }

  /** Runs before the library's own listener, which ends the editing of another cell: its new value would be drawn at once. */
  private readonly onPress = { handleEvent: (): void => this.press.begin(), capture: true };

  private readonly onFocus = ({ target }: FocusEvent): void => {
    this.active = Number((target as Element).closest('.ag-row')?.getAttribute('row-index') ?? this.active);
    if (this.wasLeft && (target as Element).closest('.ag-row.shown')) this.markShown();
    this.wasLeft = false;
  };

  /** When rows are drawn again they lose the focus, too, but no other element gets it. */
  private readonly onBlur = ({ relatedTarget }: FocusEvent): void => {
    this.wasLeft = !!relatedTarget && !this.container.contains(relatedTarget as Node);
  };

  private get rowElements(): HTMLElement[] {
    return [...this.container.querySelectorAll<HTMLElement>('.ag-row')];
  }

  private tick(row: TableRow): void {
    if (isGroup(row)) this.emit('groupTicked', row.records);
    else this.emit('rowTicked', row.record);
  }

  private open(row: TableRow): void {
    if (isGroup(row) && row.isTotal) return;
    const opened = new Set(this.opened);
    if (!opened.delete(row.id)) opened.add(row.id);
    this.opened = opened;
    if (!isGroup(row) && row.path && !this.branches?.has(row.record._id)) this.emit('branchNeeded', row.path);
  }

  /** Exports the selected records, or else all, with the texts on the screen. Hidden columns are included. */
  private async export(fileName: string, type: 'csv' | 'xlsx'): Promise<void> {
    const { writeSheets } = await import('@core/services/spreadsheets');
    const inOrder = this.recordsInOrder;
    const chosen = new Set(this.chosen);
    const records = chosen.size ? inOrder.filter((record) => chosen.has(record)) : inOrder;
    const { groups = [], figures = {} } = this.setup;
    // CSV files can contain only one sheet.
    const above = groups.length && type === 'xlsx' ? [groupsSheetOf(this.columns, records, { groups, figures })] : [];
    await writeSheets([...above, sheetOf(this.columns, records)], fileName, type);
  }

  private onSort(): void {
    const state = (this.table?.getColumnState() ?? []).filter(({ sort }) => sort);
    state.sort((a, b) => (a.sortIndex ?? 0) - (b.sortIndex ?? 0));
    this.sorts = state.map(({ colId, sort }) => ({ colId, sort: sort as TableSort['sort'] }));
    if (!this.needsAll) this.emit('sortChanged', this.sorts);
  }

  private askForMore(): void {
    if (!this.isComplete && (this.table?.getLastDisplayedRowIndex() ?? 0) >= this.rows.length - AHEAD) this.emit('endReached');
  }

  /** Rows that don't fill the table can't be scrolled, so this asks for more. */
  private fillArea(): void {
    const { table, rows, needsAll, isComplete } = this;
    const last = table?.getDisplayedRowAtIndex(rows.length - 1);
    if (!table || !last || needsAll || isComplete) return;
    if ((last.rowTop ?? 0) + (last.rowHeight ?? 0) <= table.getVerticalPixelRange().bottom) this.emit('endReached');
  }

  private keepState(): void {
    if (!this.table) return;
    if (this.drawnPivot === undefined) this.plainColumns = this.table.getColumnState().filter(({ colId }) => colId !== VIEW);
    this.told = { ...this.setup, columns: this.plainColumns, ...(this.hasFilters && { filters: this.filters }) };
    this.emit('gridStateChanged', this.told);
  }
}

/**
 * Enter and Space in the cell at the end of a row press its button. If there are several, the first one gets the focus,
 * and the Tab key leads to the others.
 */
function pressButton(event: KeyboardEvent): void {
  const cell = event.target as Element;
  if (!cell.matches(`.ag-cell[col-id="${ACTIONS}"]`) || !['Enter', ' '].includes(event.key)) return;
  event.preventDefault();
  const [first, second] = cell.querySelectorAll('button');
  if (second) first?.focus();
  else first?.click();
}

/** Runs before the library's own listener, which draws the cell again with each key. */
const BEFORE_KIT = { handleEvent: pressButton, capture: true };

/** The library only knows left and right, and not the direction of reading. */
const sideOf = (edge: 'start' | 'end'): 'left' | 'right' => ((edge === 'start') === (document.dir !== 'rtl') ? 'left' : 'right');

function filterOf(field: FormField): ColDef<TableRow> {
  const filter = getColumnFilter(field);
  if (!filter) return {};
  return {
    filter: { component: filter.component, doesFilterPass: () => true },
    filterParams: { filterOptions: filter.options, maxNumConditions: 1 },
  };
}
