/**
 * A list of records as pages show it. The element `zux-grid` draws it and tells what people do there; this component
 * fetches the rows, keeps them, and lets pages change them.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  type AfterViewInit,
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  DestroyRef,
  ElementRef,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  type SimpleChanges,
  inject,
  output,
  reflectComponentType,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { EntityQuery } from '@contract/wire';
import type { SortModel } from '@core/data/broker-options';
import type { GridQuery } from '@core/data/grid-query';
import { LocalForageService } from '@core/services/local-forage.service';
import { NetworkService } from '@core/services/network.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import { deepCopy, isDeepEqual, isEmptyValue } from '@design-system/foundation/helpers/objects';
import type { FieldRequest } from '@forms/app/field-data.service';
import '@grid/zux-grid';
import type { CalendarMove, CustomView, GridFetchDataDetail } from '@grid/state/grid-types';
import { chosenField } from '@grid/modes/field-choosers';
import type { BoardColumn } from '@grid/modes/board-columns';
import type { KanbanCardUpdate } from '@grid/modes/zux-kanban';
import type { GridState } from '@grid/table/zux-ag-grid';
import type { ZuxGridComponent } from '@grid/zux-grid';
import { type Filters, type FormField, ModelRegistry } from '@models';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { Scoring } from '@models/form-definition/definition';
import { customModelDisplayTypes } from '@models/form-definition/display-types';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import type { GridSettings, Row } from './grid-inputs';
import { GridExport } from './grid-export';
import { pageSizeOf, rowHeightOf } from './grid-sizes';
import { type ListRequest, chosenQuery, listConditions } from './list-conditions';
import { PageLoader } from './page-loader';

type Name = keyof GridSettings;

/** The list reads its rows again when one of these changes. */
const QUERIED: readonly Name[] = [
  ...(['collectionName', 'aggregateOptionsCollectionName', 'filters', 'hiddenFilter', 'subQuery', 'customFilter'] as const),
  ...([
    'sorts',
    'sortsAndFilters',
    'selectedTags',
    'mapTransform',
    'customDataLoader',
    'aggregateOptions',
    'forceLocal',
  ] as const),
];
/**
 * A change of one of these renews the model and the tags.
 */
const NARROWED_BY: readonly Name[] = ['collectionName', 'advancedFiltersFields', 'campaignFields', 'suffix', 'showSearch'];
/** The component has its own. */
const OWN: readonly Name[] = ['items', 'pageSize', 'mainColumnHeader', 'entityType', 'secondaryActions', 'globalActions'];
/**
 * A change of one of these sends the actions and the right to edit to the element again. `give`
 * alone is not enough: `OWN` holds back the raw `globalActions` and `secondaryActions`, and the
 * element gets the final ones from `giveActions`.
 */
const ACTIONS: readonly Name[] = [
  ...(['editable', 'taggable', 'disableEdit', 'globalActions', 'secondaryActions', 'allowDelete'] as const),
  ...(['readonly', 'showGlobalActions', 'hideGlobalActions', 'deleteText'] as const),
];
/**
 * The element gets these together as `columnOptions`, so a change of one sends the whole object
 * again.
 */
const COLUMNS: readonly Name[] = ['campaignFields', 'suffix', 'campaignScorings', 'includeDistance', 'hiddenFields'];
/** Some displays show all rows at once, a calendar those of its days, and the others page after page. */
const ROWS_OF: Record<string, string | undefined> = { calendar: 'days', kanban: 'all', 'card-map': 'all' };
/**
 * Two displays with the same answer can share the rows at hand. From `kanban` to `card-map` both
 * give `all`, so nothing has to be read; from `card-list` to `calendar` it goes from `pages` to
 * `days`, and the rows are read anew.
 */
const rowsOf = (displayType = ''): string => ROWS_OF[displayType] ?? 'pages';
/**
 * When the user changes the display of these collections, the page size is worked out and the rows
 * are read again, even where both displays take their rows the same way.
 */
const TILED = ['photos', 'files'];

/**
 * Inputs pass through `given`, which drops those that are equal by content, and reach the element
 * by `give`, `giveActions` and `giveColumns`. What the element reports comes back through
 * `listen`. Rows are fetched by `loader`, after which `show` writes rows and state to the element.
 * Before `isStarted`, `ngOnChanges` and `show` leave the element alone.
 */
@Component({
  selector: 'app-grid',
  imports: [NgTemplateOutlet, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (showInnerTotal && total) {
      <p class="total">{{ 'ENTRYCOUNT' | translate: { smart_count: total } }}</p>
    }
    <zux-grid #element><ng-content /></zux-grid>
    @if (showsLoader) {
      <zux-loader class="absolute" />
    }
    @if (quickViewTemplate && showQuickView()) {
      <aside class="quickview-panel {{ quickViewClass || '' }}">
        <ng-container [ngTemplateOutlet]="$any(quickViewTemplate)" [ngTemplateOutletContext]="{ $implicit: quickviewItem }" />
      </aside>
    }
  `,
  styles: `
    :host {
      display: block;
      position: relative;
    }
    .quickview-panel {
      position: fixed;
      z-index: 10;
      inset-block: 0;
      inset-inline-end: 0;
      width: min(40rem, 100%);
      overflow: auto;
      background: var(--surface);
      box-shadow: 0 0 1.5rem rgb(26 26 46 / 0.18);
    }
    .total {
      margin: 0;
      padding: var(--spacing-08) var(--spacing-16);
      color: var(--ink-soft);
    }
  `,
})
export class AppGridComponent extends GridExport implements OnInit, OnChanges, AfterViewInit, OnDestroy {
  /** All inputs at once, for who has them as a record. */
  @Input() settings?: GridSettings | null;

  /**
   * The value can also be an array when several rows are chosen. A row chosen in the dialog with
   * the full list comes with `isModal: true`.
   */
  readonly selected = output<Row>();
  readonly selectWithData = output<{ item: Row; data: Row[] }>();
  readonly dataLoaded = output<Row[]>();
  readonly emptyResults = output<boolean>();
  readonly headingClicked = output<Event>();
  readonly displayTypeChange = output<string>();
  readonly displaySizeChange = output<unknown>();
  readonly sortsAndFiltersChange = output<SortsAndFilters>();
  readonly entityCollapsed = output<unknown>();
  readonly calendarDateSelected = output<unknown>();
  readonly itemDropped = output<unknown>();
  /**
   * Emitted by this component's own `pullToRefresh`, not by `refresh(true)`, which goes to the
   * element directly.
   */
  readonly pulled = output<void>();
  readonly frameExpanded = output<unknown>();
  readonly swipeEnd = output<unknown>();
  readonly viewMoreToggled = output<unknown>();
  readonly mentionedUserClicked = output<unknown>();
  readonly keyboardDisplayed = output<unknown>();
  readonly keyboardHidden = output<unknown>();

  private readonly network = inject(NetworkService);
  private readonly storage = inject(LocalForageService);
  /**
   * Reading it throws until the view exists, so code that may run earlier has to check `isStarted`
   * first.
   */
  private readonly elementRef = viewChild.required<ElementRef<ZuxGridComponent>>('element');

  /** What the page's own panel shows beside the list. */
  readonly showQuickView = signal(false);
  quickviewItem?: Row;

  customModel?: ReturnType<typeof ModelRegistry.getModelByCollectionName>;
  private tableFields?: FormField[];
  isLoading = false;
  isHidden = false;
  /**
   * Zero until `updatePageSize` has run; the zero is what lets the first call through without
   * `force`.
   */
  finalPageSize = 0;

  /**
   * Fields are set in their order, so this has to stay below `network`; above it, the loader would
   * be given undefined.
   */
  protected readonly loader = new PageLoader(
    { broker: this.broker, network: this.network, rules: this.rules },
    () => this,
    () => {
      this.show();
      this.tellTotal();
    },
  );
  /** As pages gave them: they make equal filters anew whenever they draw. */
  private readonly given = new Map<string, unknown>();
  private extraFetchParams?: Record<string, unknown>;
  /**
   * The request to repeat when the network is back. `load` clears it at the start of each request
   * and sets it again on a failure, so a later request replaces an older failure.
   */
  private failed?: GridFetchDataDetail;
  private isStarted = false;
  /** The first page was asked for before the element did. */
  private isAhead = false;

  constructor() {
    super();
    // The value says whether the device is offline. On the way back the failed request is repeated
    // as it was, with its own page and `appendData`.
    this.network.connectionChange$.pipe(takeUntilDestroyed(inject(DestroyRef))).subscribe((isOffline) => {
      const { failed } = this;
      if (!isOffline && failed) void this.answer(failed);
    });
  }

  get dataLoader() {
    return this.loader.dataLoader;
  }

  get finalEntityType(): string {
    return this.entityType || this.collectionName || '';
  }

  get isGeoLocEntity(): boolean {
    return this.finalEntityType === 'locations';
  }

  /**
   * A header given by the page wins. Otherwise a list with columns takes its collection in
   * capitals, so `tasks` becomes `TASKS`, and a list without columns has none.
   */
  get finalMainColumnHeader(): string | undefined {
    return this.mainColumnHeader || (this.columns?.length ? this.collectionName?.toUpperCase() : undefined);
  }

  get gridEl(): ZuxGridComponent {
    return this.elementRef().nativeElement;
  }

  /** The first rows have places of their own to wait in; later the list shows that it is busy. */
  protected get showsLoader(): boolean {
    const isQuiet = this.isFramed || this.disableLoadingAnimation || this.isHidden || this.forceLocal;
    return this.data.length > 0 && this.isLoading && !isQuiet;
  }

  /**
   * Angular calls this before `ngOnInit` as well; then the values are only taken over, and
   * `ngAfterViewInit` hands them to the element together. Later the order matters: page size and
   * model are renewed, and what narrowed the former collection is dropped, before the element is
   * told and the rows are read.
   */
  ngOnChanges(changes: SimpleChanges): void {
    const rowsBefore = rowsOf(this.displayType);
    const changed = this.takeChanges(changes);
    this.keepOriginal(changed);
    if (!this.isStarted || !changed.size) return;
    const has = (names: readonly Name[]): boolean => names.some((name) => changed.has(name));
    if (has(['collectionName', 'displaySize', 'pageSize'])) this.updatePageSize(true);
    if (has(['collectionName'])) {
      this.useModel();
      this.forgetNarrowing(changed);
    }
    if (has(NARROWED_BY)) void this.updateModelAndTags();
    if (has(['customViewsId', 'collectionName'])) void this.updateCustomViews();
    this.give(changed);
    if (has(ACTIONS)) this.giveActions();
    if (has(COLUMNS)) this.giveColumns();
    if (has(['progress'])) (this.copy as AppGridComponent | undefined)?.give(changed);
    const needsRows = has(['items']) || rowsOf(this.displayType) !== rowsBefore;
    // New `items`, or a display that takes its rows in another way, only lead to a new reading. A
    // change of the query goes on below, where the custom view, the rows and the selection are
    // dropped first, as they belong to the former query.
    if (needsRows && !has(QUERIED)) return void this.reload();
    if (!has(QUERIED)) return;
    this.customView = null;
    this.clearData();
    this.clearSelection(true);
    void this.reload();
  }

  /**
   * Settles the defaults while the element can't be reached yet. An `initialQuery` replaces
   * search, tags and filters together: a part that it lacks becomes undefined, even if an input
   * had set it.
   */
  ngOnInit(): void {
    this.displayType ||= 'card-list';
    // Undefined and null count as true; an explicit false turns it off.
    this.animated = this.animated !== false;
    this.keepOriginal(['displayType']);
    // A list that hides when empty starts hidden, and `updateHiddenState` brings it out once an
    // answer has rows.
    this.isHidden = !!this.hideIfEmpty;
    if (this.initialQuery) {
      const { search, tags: selectedTags, sortsAndFilters } = this.initialQuery;
      Object.assign(this, { search, selectedTags, sortsAndFilters });
    }
    this.updatePageSize();
    this.useModel();
    void this.updateModelAndTags();
    void this.updateCustomViews();
    void this.readGridState();
  }

  ngAfterViewInit(): void {
    this.isStarted = true;
    // Comes before the values are handed over, so that events which these set off are heard.
    this.listen(this.gridEl);
    // Undefined inputs are left out here, so that the element keeps its own defaults for them.
    this.give(inputsOf().filter((name) => this[name] !== undefined));
    this.giveActions();
    this.giveColumns();
    this.show();
    // It opens its choice with its first drawing.
    void this.gridEl.updateComplete.then(() => this.announce());
    // Maps and calendars first say what they show.
    this.isAhead = !['calendar', 'card-map'].includes(this.displayType ?? '');
    // Does not wait for the element's first `fetchData`. While `isAhead` is set, the listener
    // passes over that event if it asks for the same, so the first page is not read twice.
    if (this.isAhead) void this.answer({ currentPage: 0, search: this.search });
  }

  ngOnDestroy(): void {
    // Set first, so that answers still on their way find it and `show` writes nothing more to the
    // element.
    this.isDestroyed = true;
    this.loader.drop();
    this.gridEl.disconnect();
  }

  getCurrentDisplayType(): string | undefined {
    return this.displayType;
  }

  getGridRowHeight({ data }: { data?: Row }): number {
    const hasProducts = this.model?.fields.some(({ type }) => type === FormFieldType.catalog);
    return rowHeightOf(this, this.finalEntityType, data, hasProducts);
  }

  prepareSorts(request?: ListRequest): SortModel {
    return listConditions(this, this.rules, request).sorts;
  }

  prepareFilters(request?: ListRequest): Filters {
    return listConditions(this, this.rules, request).filters;
  }

  /** The query for what is ticked, or for all that the list means; nothing where nothing is chosen. */
  async getQuery(isSelectAll = this.gridEl.isSelectAll): Promise<Partial<EntityQuery> | undefined> {
    return (await this.getGridQuery(isSelectAll)).query;
  }

  /**
   * Ticked rows go before the whole list. With two rows ticked, the query is for these two even if
   * the caller passes true, because `hasTicked` turns `isAll` off. Once the element itself has
   * everything selected, the ticked rows no longer count and `selection` goes in as null.
   */
  async getGridQuery(isSelectAll = this.gridEl.isSelectAll): Promise<GridQuery> {
    const { selectionRemoved, broker, total } = this;
    const { conditions } = this.loader;
    const hasTicked = !this.gridEl.isSelectAll && !isEmptyValue(this.selection);
    const isAll = isSelectAll && !hasTicked;
    const selection = hasTicked ? this.selection : null;
    const chosen = { selection, selectionRemoved, isSelectAll: isAll, totalSelected: this.getTotalSelected(), total };
    const query = chosenQuery(conditions, chosen, broker);
    const narrowed = { tags: this.selectedTags, sortsAndFilters: this.sortsAndFilters };
    const ids = isAll ? await this.loader.readIds() : undefined;
    if (!ids) return { ...query, ...narrowed };
    const removed = new Set(query.selectionRemovedIds);
    // Where the loader can name the ids, they take the place of the conditions, less those that
    // the user took out: `a`, `b` and `c` with `b` removed give `inq: ['a', 'c']`. Without ids the
    // query goes out with its conditions.
    return { ...query, ...narrowed, query: { where: { _id: { inq: ids.filter((id) => !removed.has(id)) } } } };
  }

  // What pages do

  /** Reads the list anew, from its first page. */
  async refresh(pullToRefresh = false, syncTranslations = false): Promise<Row[]> {
    if (syncTranslations && !this.authentication.isAdmin()) void this.utils.syncTranslations();
    // The full list in the dialog reads its own rows. Nobody waits for it, so the result is that
    // of this list alone.
    void (this.copy as AppGridComponent | undefined)?.refresh();
    if (pullToRefresh) {
      await this.gridEl.pullToRefresh();
      return this.data;
    }
    this.gridEl.resetCurrentPage();
    // Builds on the last request but begins again: if that was page 3 with `appendData`, this asks
    // for page 0 and replaces the rows instead of adding to them.
    await this.load({ ...this.loader.request, currentPage: 0, appendData: false, infiniteScroll: null });
    return this.data;
  }

  pullToRefresh(refresher?: unknown): unknown {
    this.pulled.emit();
    return this.gridEl.pullToRefresh(refresher as never);
  }

  closeItemsSliding(): void {
    void this.gridEl.closeItemsSliding();
  }

  resetSearchText(): void {
    this.search = null;
    void this.gridEl.resetSearchText();
  }

  /** Shows again what the page itself asked for. */
  resetFilters(): void {
    this.resetSearchText();
    this.narrow({ sortsAndFilters: null, selectedTags: [] });
  }

  setLoading(isLoading: boolean): void {
    this.isLoading = isLoading;
    this.show();
  }

  getExtraFetchParams(): Record<string, unknown> | undefined {
    return this.extraFetchParams;
  }

  /**
   * Writes to the element at once, so it can be called only when the view exists.
   */
  setExtraFetchParams(params?: Record<string, unknown>): void {
    this.extraFetchParams = params;
    this.gridEl.extraFetchParams = params;
  }

  /** Only a list that is empty by itself hides; one in which a search found nothing keeps its search box. */
  updateHiddenState(): void {
    const isNarrowed = [this.loader.request.search, this.selectedTags, this.sortsAndFilters].some((part) => !isEmptyValue(part));
    // With `hideIfEmpty` and no rows, a chosen tag is enough to keep the list in sight. So is a
    // failure, as the element has to show it.
    this.isHidden = !!this.hideIfEmpty && !this.data.length && !isNarrowed && !this.loader.failure;
  }

  /**
   * The size is worked out once and then kept; `force` renews it and passes the former size along.
   */
  updatePageSize(force = false): void {
    if (this.finalPageSize && !force) return;
    this.finalPageSize = pageSizeOf(this, { width: innerWidth, height: innerHeight }, this.finalPageSize);
  }

  /** The user chose a row, or several. */
  onSelect(detail: Row, noEmit = false): void {
    // In a frame with a panel, a choice opens the panel and nothing else: no output is emitted and
    // `quickviewItem` stays as it was.
    if (this.isFramed && this.quickViewTemplate) return this.showQuickView.set(true);
    // Several rows are a bulk choice only where global actions could be applied to them. Three
    // rows with such actions open nothing and are not emitted, unless `forceSelectEvent` asks for
    // it. Three rows without them open the first, and an array of one row is treated like a single
    // row.
    const isBulk = !!this.multiple && !!this.globalActions?.length && Array.isArray(detail) && detail.length > 1;
    const opens = !isEmptyValue(detail) && !isBulk;
    const isShown = opens && this.showRecord([detail].flat()[0]);
    // The page's handler gets its turn only when the list has shown nothing itself, and then no
    // output is emitted.
    if (opens && !isShown && this.itemHandler) return void this.itemHandler(detail, this.data, this, false);
    this.announce();
    if ((isBulk || noEmit) && !this.gridExtraOptions?.forceSelectEvent) return;
    this.selected.emit(detail);
    // An empty choice still goes out through `selected`, so that the page learns of it, but there
    // is no row to send here.
    if (!isEmptyValue(detail)) this.selectWithData.emit({ item: detail, data: this.data });
  }

  onHideQuickView(): void {
    this.showQuickView.set(false);
  }

  async onHeadingClicked(event: Event): Promise<void> {
    if (this.preventHeadingClick) return;
    if (this.headerClickFn) return void this.headerClickFn(false);
    if (this.isFramed && this.quickViewTemplate) return this.showQuickView.set(true);
    const isWeb = this.coreConfig.isWeb();
    // Begun here but awaited only after `headingClicked` is emitted, so that listeners hear of the
    // click without waiting for the dialog.
    const opening = this.utils.showGridModalFromFrame({
      grid: this,
      // Rows chosen in the dialog come back to this list's own handler or outputs.
      itemHandler: (item: Row, data: Row[]) => this.onCopySelect(item, data),
      enterAnimation: this.utils.getModalAnimation('Enter', 'Y'),
      leaveAnimation: this.utils.getModalAnimation('Leave', 'Y'),
      cssClass: isWeb && !this.extraClass?.includes('quickview') ? 'fullscreen' : '',
      host: this.modalHost,
    });
    this.headingClicked.emit(event);
    this.modal = await opening;
    // Records may have been changed in the dialog, so the page can ask for a new reading. The list
    // itself may be gone by the time the dialog closes; then nothing is read.
    void this.modal?.onDidDismiss(() => {
      this.modal = null;
      if (this.refreshOnModalDismiss && !this.isDestroyed) void this.reload();
    });
  }

  /** In the page's own panel, at the side, or in a dialog; false where the list shows none itself. */
  private showRecord(item: Row): boolean {
    if (this.hasQuickView && this.quickViewTemplate) {
      // A deep copy, so that changes made in the panel do not reach the row in the list.
      this.quickviewItem = deepCopy(item);
      this.showQuickView.set(true);
    } else if (this.hasDefaultQuickView && !this.isFramed) {
      void this.onShowReadOnly(item, undefined, true);
    } else if ((this.editable || this.showReadOnlyForm) && !this.forceSelect && !this.keepSelection) {
      // Lists with `forceSelect` or `keepSelection` do not get here, so that picking a row there
      // does not open a form.
      void this.onShowReadOnly(item);
    } else {
      // Lets `onSelect` go on to the page's handler.
      return false;
    }
    return true;
  }

  // The element

  private listen(element: ZuxGridComponent): void {
    // A bubbling event would reach the page a second time, beside the output of its name.
    const on = <Detail>(name: string, handle: (detail: Detail, event: CustomEvent<Detail>) => unknown): void =>
      element.addEventListener(name, (event) => {
        event.stopPropagation();
        void handle((event as CustomEvent<Detail>).detail, event as CustomEvent<Detail>);
      });
    on<GridFetchDataDetail>('fetchData', (request) => {
      // The event repeats the request made ahead if it wants a first page and both sides have a
      // search, or both have none. A search on one side only is a new question and has to be
      // answered.
      const isKnown = this.isAhead && !request.infiniteScrollType && !request.appendData && !request.search === !this.search;
      // Cleared whatever the outcome, so at most one event is passed over.
      this.isAhead = false;
      return isKnown ? undefined : this.answer(request);
    });
    on<Row>('selected', (detail) => this.onSelect(detail));
    for (const name of ['checked', 'selectallToggled', 'removed']) on(name, () => this.announce());
    on<string[]>('tagsSelect', (selectedTags) => this.narrow({ selectedTags }));
    on<SortsAndFilters>('sortsAndFiltersChange', (sortsAndFilters) => {
      this.narrow({ sortsAndFilters });
      this.sortsAndFiltersChange.emit(sortsAndFilters);
    });
    on<FieldRequest>('fieldFetchData', (request) => this.utils.fetchFieldData(request));
    on<string>('displayTypeChanged', (displayType) => this.onDisplayTypeChanged(displayType));
    on<{ displaySize?: string }>('displaySizeChanged', (detail) => {
      this.displaySize = detail.displaySize;
      this.displaySizeChange.emit(detail);
      if (this.collectionName === 'photos') this.onTilesChanged();
    });
    on<CustomView | null>('customViewSaved', (view) => this.onCustomViewSaved(view));
    on<CustomView>('customViewLoaded', (view) => this.onCustomViewLoaded(view));
    on<CustomView>('customViewRemoved', (view) => this.onCustomViewRemoved(view));
    on<CalendarMove>('calendarItemMoved', (move) => this.onMove(move));
    on<'xlsx' | 'csv'>('exported', (type) => this.doExportOrPrint('print', type));
    on('customViewReset', () => this.onCustomViewReset());
    on<{ record: Row; changes: Row }>('cellEdited', ({ record, changes }) => this.onEditCells(record, changes));
    on<string[]>('branchNeeded', (path) => this.openBranch(path));
    on<GridState>('gridStateChanged', (gridState) => {
      this.gridState = gridState;
      // Without a `gridStateId` the state lasts only as long as this component.
      if (this.gridStateId) void this.storage.set(this.gridStateId, gridState);
    });
    // The page may keep them, too, so these go on to it.
    for (const name of ['calendarDateField', 'mapGeolocField', 'kanbanColumnField'] as const) {
      element.addEventListener(`${name}Changed`, (event) => {
        this[name] = (event as CustomEvent<string | undefined>).detail;
      });
    }
    this.keepBoard(element);
    // Only noted here: the change comes from the element, so it is not handed back and no rows are
    // read.
    on<string[]>('visibleColumnsChanged', (visibleColumns) => Object.assign(this, { visibleColumns }));
    on<boolean>('hideUIFieldsChanged', (hideUIFields) => Object.assign(this, { hideUIFields }));
    on('headingClicked', (_, event) => this.onHeadingClicked(event));
    on('emptyResults', (isEmpty: boolean) => this.emptyResults.emit(isEmpty));
    // These outputs bear the names of the element's events. A name added here needs an output of
    // the same name.
    for (const name of [
      ...(['entityCollapsed', 'calendarDateSelected', 'itemDropped', 'frameExpanded', 'swipeEnd', 'viewMoreToggled'] as const),
      ...(['mentionedUserClicked', 'keyboardDisplayed', 'keyboardHidden'] as const),
    ]) {
      on<unknown>(name, (detail) => this[name].emit(detail));
    }
  }

  /** Takes over what changed by content, and answers the names. */
  private takeChanges({ settings, ...changes }: SimpleChanges): Set<string> {
    const changed = new Set<string>();
    const take = (name: string, value: unknown): void => {
      // The measure is what was given last, not what the field holds now. A page that builds an
      // equal filter object at each drawing thus causes no new reading.
      const before = this.given.get(name);
      // Rows are compared by identity, one by one, which spares a deep comparison of long lists. A
      // row replaced by an equal copy therefore counts as a change.
      const isSame = name === 'items' ? hasSameEntries(before, value) : isDeepEqual(before, value);
      this.given.set(name, value);
      if (isSame) return;
      changed.add(name);
      Object.assign(this, { [name]: value });
    };
    for (const [name, { currentValue }] of Object.entries(changes)) take(name, currentValue);
    if (!settings) return changed;
    // The names of the former record count as well. When `settings` goes from `suffix` and
    // `filters` to `suffix` alone, `filters` is taken as undefined instead of staying in force.
    const names = [settings.previousValue, settings.currentValue].flatMap((record) => Object.keys(record ?? {}));
    // Taken after the single inputs, so `settings` wins where both bring the same name in one
    // round.
    for (const name of new Set(names)) take(name, (settings.currentValue as Record<string, unknown> | null)?.[name]);
    return changed;
  }

  /** What narrowed the list before says nothing of these records. */
  private forgetNarrowing(changed: Set<string>): void {
    // What the page gives together with the new collection stays; the rest is dropped.
    const names = (['search', 'selectedTags', 'sortsAndFilters', 'gridState'] as const).filter((name) => !changed.has(name));
    for (const name of names) {
      this[name] = undefined;
      // Forgotten here as well, so that the page can give the same filters for the new collection
      // and have them taken as a change.
      this.given.set(name, undefined);
    }
    this.give(names);
    if (!changed.has('search')) this.resetSearchText();
    void this.readGridState();
  }

  /**
   * Names that the element does not have are passed over silently. Those in `OWN` reach it in
   * their final form through `show` or `giveActions`.
   */
  private give(names: Iterable<string>): void {
    const element = this.gridEl as unknown as Record<string, unknown>;
    for (const name of names) {
      if (name in element && !OWN.includes(name as Name)) element[name] = this[name as Name];
    }
  }

  /** Pages of boards keep their cards themselves; those of a dataset stand by an answer, which is kept here. */
  private keepBoard(element: ZuxGridComponent): void {
    const hear = <Detail>(name: string, act: (detail: Detail, field: string) => unknown): void =>
      element.addEventListener(name, (event) => {
        // Without a chosen column there is no field to write to, and boards of other collections
        // are left to the page. The event is not stopped, so the page hears it in either case.
        const field = chosenField(element, 'kanbanColumnField');
        if (field && this.customModel?.isCustom) void act((event as CustomEvent<Detail>).detail, field);
      });
    // For the field `status`, a column with the value `open` gives `{ status: 'open' }`. A column
    // without a value gives `{ status: null }`, so the answer is emptied rather than left out.
    const answerOf = ({ value = null }: BoardColumn, field: string): Row => ({ [field]: value });
    // A card moved within its column keeps its answer, so nothing is saved. From section 0 to
    // section 2, the field takes the value of the column that the event names.
    hear<KanbanCardUpdate>(
      'kanbanCardUpdated',
      ({ itemId, column, sectionIndexFrom, sectionIndexTo }, field) =>
        sectionIndexFrom !== sectionIndexTo && this.onEditCells(this.getById(itemId), answerOf(column, field)),
    );
    hear<BoardColumn>('kanbanCardAdded', (column, field) => this.onCreate(undefined, answerOf(column, field)));
    hear<Row>('kanbanCardSelected', (card) => this.onSelect(card));
    hear<Row>('kanbanCardDeleted', (card) => this.onDelete(card));
  }

  private async openBranch(path: string[]): Promise<void> {
    const children = await this.attempt(() => this.loader.readBranch(path));
    const parent = path.at(-1);
    if (!children || !parent || this.isDestroyed) return;
    // A new map, because an entry added to the old one would not show to an element that compares
    // by identity. Opening the same parent again replaces its children.
    this.gridEl.branches = new Map([...(this.gridEl.branches ?? []), [parent, children]]);
  }

  /** How the user left the table last time. */
  private async readGridState(): Promise<void> {
    if (!this.gridStateId) return;
    const stored = await this.storage.get<GridState>(this.gridStateId);
    // Looked at again after the wait: a state that the page or the user has set while the storage
    // was read is newer and stays.
    if (!stored || this.isDestroyed || this.gridState) return;
    this.gridState = stored;
    if (this.isStarted) this.give(['gridState']);
  }

  private giveActions(): void {
    const { finalSecondaryActions: secondaryActions, finalGlobalActions: globalActions } = this;
    const isEditable = !!this.editable && !this.disableEdit && !this.readonly;
    // Null where the list as a whole can't be edited. Otherwise `allowEditFn` decides for each
    // row: its false stands, and without such a function the answer is true.
    const mayEdit = isEditable ? (item: Row) => this.allowEditFn?.(item) ?? true : null;
    Object.assign(this.gridEl, { secondaryActions, globalActions, mayEdit });
  }

  private giveColumns(): void {
    const { campaignFields, suffix, includeDistance, hiddenFields: hiddenColumns } = this;
    const campaignScorings = this.campaignScorings as Scoring[] | undefined;
    this.gridEl.columnOptions = { campaignFields, suffix, includeDistance, hiddenColumns, campaignScorings };
  }

  /**
   * For settings that do not come through the inputs. They are noted in `given` as if the page had
   * sent them, so a page that binds `displayTypeChange` back to its input causes no second
   * reading.
   */
  protected applySettings(settings: GridSettings): void {
    const { displayType } = settings;
    Object.assign(this, settings);
    for (const [name, value] of Object.entries(settings)) this.given.set(name, value);
    this.give(Object.keys(settings));
    if (displayType) this.displayTypeChange.emit(displayType);
    if (!this.keepSelection) this.clearSelection(true);
    this.show();
    void this.reload();
  }

  /** Brings the element up to date with what the component holds. */
  protected show(): void {
    if (this.isDestroyed || !this.isStarted) return;
    const { loader, isLoading, isHidden, tags, model, customModel, tableFields, finalPageSize: pageSize } = this;
    Object.assign(this.gridEl, {
      ...{ isLoading, isHidden, tags, model, customModel, tableFields, pageSize, entityType: this.finalEntityType },
      mainColumnHeader: this.finalMainColumnHeader,
      ...{ customViews: this.customViews, customView: this.customView },
      forceCustomViewIcon: this.collectionName === 'missions' && !!this.model,
      ...{ total: loader.list.total, failure: loader.failure, infiniteScrollDisabled: loader.isComplete },
    });
    // The same array is not handed over twice. An empty one goes over only when the loader is
    // complete or has failed; until then the element keeps what it has, instead of being told too
    // early that there is nothing.
    if (this.gridEl.items !== this.data && (this.data.length || loader.isComplete || loader.failure)) {
      this.gridEl.items = this.data;
    }
    this.announce();
  }

  /** What the element asks for; it shows what went wrong. */
  private async answer(request: GridFetchDataDetail): Promise<void> {
    // `load` has already noted the failed request for a later attempt, so logging is enough here
    // and callers need not handle the promise.
    await this.load(request).catch((error: unknown) => this.log.error('A page of a list could not be read.', error));
  }

  private async load(request: GridFetchDataDetail): Promise<void> {
    // A further page belongs to the search that is already set; only a request that starts anew
    // may change it.
    if (!request.appendData) this.search = request.search;
    this.failed = undefined;
    this.setLoading(true);
    try {
      // Unless the loader confirms the answer, nothing is taken over or emitted, and the loading
      // state is not ended here.
      if (!(await this.loader.load(request))) return;
      // Without a network the device may have no copy of such records.
      if (this.loader.failure) this.failed = request;
      // What was opened may have changed as well.
      if (this.treeParentFieldName && !request.appendData) this.gridEl.branches = new Map();
      // Has to come before `setLoading`, whose `show` hands `isHidden` to the element.
      this.updateHiddenState();
      this.dataLoaded.emit(this.data);
      this.tellTotal();
      this.setLoading(false);
    } catch (error) {
      this.failed = request;
      this.setLoading(false);
      // Passed on, so that a page which awaits `refresh` learns of it; `answer` and `reload` log
      // it instead.
      throw error;
    }
  }

  private tellTotal(): void {
    const { total } = this.loader.list;
    // A total of 0 is told as well; only an unknown one is not.
    if (total !== undefined) this.totalAvailable.emit(total);
  }

  /**
   * For calls from within that nobody waits for: `refresh` can reject, this logs the error
   * instead.
   */
  private async reload(): Promise<void> {
    await this.refresh().catch((error: unknown) => this.log.error('A list could not be read again.', error));
  }

  /** The user narrows the list, or widens it again. */
  private narrow(by: Pick<GridSettings, 'sortsAndFilters' | 'selectedTags'>): void {
    Object.assign(this, by);
    // The page may hand the same back.
    for (const [name, value] of Object.entries(by)) this.given.set(name, value);
    this.give(Object.keys(by));
    // Rows ticked before may be missing from the narrowed list, so they are dropped unless the
    // page wants to keep them.
    if (!this.keepSelection) this.clearSelection(true);
    void this.reload();
  }

  private onDisplayTypeChanged(displayType: string): void {
    const before = this.displayType;
    this.displayType = displayType;
    this.given.set('displayType', displayType);
    this.give(['displayType']);
    this.displayTypeChange.emit(displayType);
    if (TILED.includes(this.collectionName ?? '')) this.onTilesChanged();
    else if (rowsOf(before) !== rowsOf(displayType)) void this.reload();
  }

  private onTilesChanged(): void {
    // Forced, as the size worked out first would stay otherwise, and done before the reading,
    // which uses it.
    this.updatePageSize(true);
    void this.reload();
  }

  /** A row of the list in full counts as one of this list. */
  private onCopySelect(item: Row, data: Row[]): void {
    // Marked on a copy, so that receivers can tell where the row was chosen while the row in the
    // dialog stays as it is.
    const chosen = { ...item, isModal: true };
    if (this.itemHandler) return void this.itemHandler(chosen, data, this, false);
    this.selected.emit(chosen);
    this.selectWithData.emit({ item: chosen, data });
  }

  /** The records have other fields than before. */
  async refreshModel(): Promise<void> {
    this.useModel();
    await this.updateModelAndTags();
  }

  /** A dataset says how its records are shown where the page does not. */
  private useModel(): void {
    this.customModel = this.collectionName ? ModelRegistry.getModelByCollectionName(this.collectionName) : undefined;
    const { customModel } = this;
    // Set before the return below, so that a collection without a model does not keep the fields
    // of the one before.
    this.tableFields = customModel?.formFields;
    if (!customModel || this.displayTypes?.length) return;
    const { appearance } = customModel;
    const types = customModelDisplayTypes(this.coreConfig.isWeb() ? 'web' : 'mobile', customModel);
    if (types.length) this.displayTypes = types;
    for (const name of ['mapGeolocField', 'calendarDateField', 'calendarDateEndField', 'calendarDefaultView'] as const) {
      // Fills only what is unset, so a field chosen by the page goes before that of the dataset.
      this[name] ??= appearance[name] as string | undefined;
    }
  }
}

/**
 * Taken from the component's definition, inherited inputs included, so a new input is handed over
 * without being listed here. `propName` is the name of the field, which `this[name]` needs, and
 * not a possible alias in templates.
 */
const inputsOf = (): Name[] => (reflectComponentType(AppGridComponent)?.inputs ?? []).map(({ propName }) => propName as Name);

/**
 * Two arrays are the same when they hold the same objects in the same order: a new array of `a`
 * and `b` equals the old one, `b` and `a` does not. Anything else is compared by identity, so
 * undefined against an empty array is a change.
 */
function hasSameEntries(a: unknown, b: unknown): boolean {
  if (!Array.isArray(a) || !Array.isArray(b)) return a === b;
  return a.length === b.length && a.every((entry, index) => entry === b[index]);
}
