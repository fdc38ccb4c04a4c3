/** Connects a list with its element: passes the page's settings to the element, and the element's events to the list. */
import type { BoardColumn } from '@grid/modes/board-columns';
import { chosenField } from '@grid/modes/field-choosers';
import type { KanbanCardUpdate } from '@grid/modes/zux-kanban';
import type { CalendarMove, CustomView, GridFetchDataDetail } from '@grid/state/grid-types';
import type { GridState } from '@grid/table/zux-ag-grid';
import type { ZuxGridComponent } from '@grid/zux-grid';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import type { AppGridComponent } from './app-grid.component';
import type { GridSettings, Row } from './grid-inputs';
import type { SavedView } from './list-views';

type Name = keyof GridSettings;

/** Settings that the list works out itself. */
const OWN: readonly Name[] = ['items', 'pageSize', 'mainColumnHeader', 'entityType', 'secondaryActions', 'globalActions'];
/** Fields that the user can change on the element. The page is told, too, as it may store them. */
const FIELDS = ['calendarDateField', 'mapGeolocField', 'kanbanColumnField'] as const;
/** Events of the element that the list passes on to its page as they are. */
// prettier-ignore
const PASSED_ON = [
  'emptyResults', 'entityCollapsed', 'calendarDateSelected', 'itemDropped', 'frameExpanded', 'swipeEnd', 'viewMoreToggled',
  'mentionedUserClicked', 'keyboardDisplayed', 'keyboardHidden',
] as const;

/**
 * Holds no copy of a setting: the `give...` methods push values from the list to the element, and
 * `listen` brings its events back. Whoever changes a setting of the list must call the matching
 * `give...` method again.
 */
export class ElementLink {
  constructor(
    private readonly list: AppGridComponent,
    private readonly element: ZuxGridComponent,
  ) {}

  /**
   * Copies the present values of the named settings, except names that the element lacks or that
   * are in `OWN`: 'items' is skipped. Undefined is copied too, so a setting that the page has
   * withdrawn doesn't stay on the element.
   */
  give(names: Iterable<Name>): void {
    const { element, list } = this;
    for (const name of names) if (name in element && !OWN.includes(name)) Object.assign(element, { [name]: list[name] });
  }

  /**
   * The flags are read now, so this must run again when `editable`, `disableEdit`, `readonly` or
   * `editsInFormOnly` changes. `allowEditFn` is looked up for each item, so a new one counts at
   * once.
   */
  giveActions(): void {
    const { list } = this;
    const mayEdit = !!list.editable && !list.disableEdit && !list.readonly;
    const isEditable = mayEdit && !list.editsInFormOnly;
    Object.assign(this.element, {
      secondaryActions: list.records.actions,
      globalActions: list.bulk.actions,
      // A function, so the choice is taken when it is called, not when the actions are given.
      // Below, null means that no cell can be edited; without an answer from `allowEditFn`, the
      // row can be.
      chosenRecords: () => list.choice.now(),
      mayEdit: isEditable ? (item: Row) => list.allowEditFn?.(item) ?? true : null,
    });
  }

  /**
   * Builds one new object from all column settings, so it must run after a change of any of them.
   * `hiddenFields` becomes `hiddenColumns` here.
   */
  giveColumns(): void {
    const {
      campaignFields,
      campaignScorings,
      suffix,
      includeDistance,
      hiddenFields: hiddenColumns,
      firstFields,
      visibleFields,
    } = this.list;
    this.element.columnOptions = {
      campaignFields,
      suffix,
      includeDistance,
      hiddenColumns,
      firstFields,
      visibleFields,
      campaignScorings,
    };
  }

  /**
   * Call this once for an element: each call adds listeners and none is removed, so a second call
   * would handle each edited cell twice. `records` and `views` are read here and must exist by
   * then.
   */
  listen(): void {
    const { list, element } = this;
    const { records, views } = list;
    this.on<GridFetchDataDetail>('fetchData', (request) => list.onFetchData(request));
    this.on<Row>('selected', (detail) => list.onSelect(detail));
    for (const name of ['checked', 'selectallToggled', 'removed']) this.on(name, () => list.announce());
    this.on<string[]>('tagsSelect', (selectedTags) => list.narrow({ selectedTags }));
    this.on<SortsAndFilters>('sortsAndFiltersChange', (sortsAndFilters) => {
      list.narrow({ sortsAndFilters });
      list.sortsAndFiltersChange.emit(sortsAndFilters);
    });
    this.on<string>('displayTypeChanged', (displayType) => list.onDisplayTypeChanged(displayType));
    this.on<{ displaySize?: string }>('displaySizeChanged', (detail) => list.onDisplaySizeChanged(detail));
    this.on<CustomView | null>('customViewSaved', (view) => views.save(view));
    this.on<SavedView>('customViewLoaded', (view) => views.apply(view));
    this.on<CustomView>('customViewRemoved', (view) => views.remove(view));
    this.on('customViewReset', () => views.reset());
    this.on<CalendarMove>('calendarItemMoved', (move) => records.onMove(move));
    this.on<'xlsx' | 'csv'>('exported', (type) => list.doExportOrPrint('print', type));
    this.on<{ record: Row; changes: Row }>('cellEdited', ({ record, changes }) => records.onEditCells(record, changes));
    this.on<string[]>('branchNeeded', (path) => list.openBranch(path));
    this.on<{ from: string[]; onto?: string[] }>('rowCarried', (move) => list.onRowCarried(move));
    this.on<GridState>('gridStateChanged', (gridState) => list.onGridStateChanged(gridState));
    // Written back to the list, so that a later `give` of this name passes on the user's columns
    // instead of the former ones.
    this.on<string[]>('visibleColumnsChanged', (visibleColumns) => Object.assign(list, { visibleColumns }));
    this.on<boolean>('hideUIFieldsChanged', (hideUIFields) => Object.assign(list, { hideUIFields }));
    this.on('headingClicked', (_, event) => list.onHeadingClicked(event));
    for (const name of PASSED_ON) {
      this.on<never>(name, (detail) => list[name].emit(detail));
    }
    // These bypass `on`, so the event isn't stopped and can still reach the page.
    // `kanbanColumnFieldChanged` with 'status' sets `list.kanbanColumnField`, which a later `give`
    // then passes on unchanged.
    for (const name of FIELDS) {
      element.addEventListener(`${name}Changed`, (event) => {
        list[name] = (event as CustomEvent<string | undefined>).detail;
      });
    }
    this.keepBoard();
  }

  /** Stops the event, which would otherwise reach the page a second time, beside the output of the same name. */
  private on<Detail>(name: string, handle: (detail: Detail, event: CustomEvent<Detail>) => unknown): void {
    this.element.addEventListener(name, (event) => {
      event.stopPropagation();
      void handle((event as CustomEvent<Detail>).detail, event as CustomEvent<Detail>);
    });
  }

  /**
   * Saves the changes on a board of a dataset, where a field says in which column a record is. Pages of other boards do that
   * themselves.
   */
  private keepBoard(): void {
    const { list, element } = this;
    const { records } = list;
    // Leaves the event running, unlike `on`. Field and dataset are looked up at each event, as the
    // user may choose another field meanwhile; without either of them, nothing is done.
    const hear = <Detail>(name: string, act: (detail: Detail, field: string) => unknown): void =>
      element.addEventListener(name, (event) => {
        const field = chosenField(element, 'kanbanColumnField');
        if (field && list.customModel?.isCustom) void act((event as CustomEvent<Detail>).detail, field);
      });
    // With the field 'status', a column with the value 'open' gives { status: 'open' }. A column
    // without a value gives { status: null }, which empties the field instead of leaving it
    // undefined.
    const answerOf = ({ value = null }: BoardColumn, field: string): Row => ({ [field]: value });
    // A card that moves within its section keeps its value, so there is nothing to save.
    hear<KanbanCardUpdate>(
      'kanbanCardUpdated',
      ({ itemId, column, sectionIndexFrom, sectionIndexTo }, field) =>
        sectionIndexFrom !== sectionIndexTo && records.onEditCells(list.getById(itemId), answerOf(column, field)),
    );
    hear<BoardColumn>('kanbanCardAdded', (column, field) => records.onCreate(undefined, answerOf(column, field)));
    hear<Row>('kanbanCardSelected', (card) => list.onSelect(card));
    hear<Row>('kanbanCardDeleted', (card) => records.onDelete(card));
  }
}
