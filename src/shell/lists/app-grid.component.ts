/**
 * A list of records, as pages use it. The element `zux-grid` draws it and reports what people do. This component holds one
 * object for each task of a list, and tells the page what happens.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  type AfterViewInit,
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  DestroyRef,
  ElementRef,
  Injector,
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
import type { SortModel, TagCount } from '@core/data/broker-options';
import type { GridQuery } from '@core/data/grid-query';
import { isOfflineEntity } from '@core/data/offline-id';
import { recordsWritten$ } from '@core/data/written-records';
import { LocalForageService } from '@core/services/local-forage.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import { closestElement } from '@helpers/dom';
import { loadAfter } from '@helpers/load-ahead';
import { deepCopy, isEmptyValue } from '@helpers/objects';
import type { Raising } from '@design-system/foundation/zux-element';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { BoardColumn } from '@grid/modes/board-columns';
import type { KanbanCardUpdate } from '@grid/modes/zux-kanban';
import type { GridFetchDataDetail } from '@grid/state/grid-types';
import type { GridState } from '@grid/table/zux-ag-grid';
import '@grid/zux-grid';
import type { ZuxGridComponent } from '@grid/zux-grid';
import { type Filters, type FormField, ModelRegistry } from '@models';
import { customModelDisplayTypes } from '@models/form-definition/display-types';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { BulkActions } from './bulk-actions';
import { ElementLink } from './element-link';
import { GivenSettings } from './given-settings';
import { GridInputs, type GridSettings, type Row, type TreeNode } from './grid-inputs';
import { ListChoice } from './list-choice';
import { type ListRequest, listConditions } from './list-conditions';
import { ListExports } from './list-exports';
import { ListFilters } from './list-filters';
import { listServices } from './list-services';
import { ListViews } from './list-views';
import { ListWork } from './list-work';
import type { LiveUpdates } from './live-updates';
import type { LoadedRows } from './loaded-rows';
import { PageLoader } from './page-loader';
import type { FileType } from './print.service';
import { pageSizeOf } from './page-size';
import { RecordForms } from './record-forms';
import { TreeBranches } from './tree-branches';

type Name = keyof GridSettings;

/** The fields that place records on maps, in calendars and on boards. */
const BY_ANSWER = [
  'mapGeolocField',
  'calendarDateField',
  'calendarDateEndField',
  'calendarDefaultView',
  'kanbanColumnField',
] as const;

/** When one of these settings changes, the rows are read again. */
// prettier-ignore
const QUERIED: readonly Name[] = [
  'collectionName', 'aggregateOptionsCollectionName', 'filters', 'hiddenFilter', 'subQuery', 'customFilter', 'sorts',
  'sortsAndFilters', 'selectedTags', 'mapTransform', 'customDataLoader', 'aggregateOptions', 'forceLocal',
];
const NARROWED_BY: readonly Name[] = ['collectionName', 'advancedFiltersFields', 'campaignFields', 'suffix', 'showSearch'];
// prettier-ignore
const ACTIONS: readonly Name[] = [
  'editable', 'taggable', 'disableEdit', 'globalActions', 'secondaryActions', 'allowDelete', 'readonly', 'showGlobalActions',
  'hideGlobalActions', 'deleteText', 'allowEditAll',
];
const COLUMNS: readonly Name[] = [
  'campaignFields',
  'suffix',
  'campaignScorings',
  'includeDistance',
  'hiddenFields',
  'firstFields',
  'visibleFields',
];
/** Milliseconds to wait before a list that is outdated again is read once more. */
const SOON = 50;
/** How much a display reads at once: all rows, or those of the days in a calendar. Other displays read page by page. */
const ROWS_OF: Record<string, string | undefined> = { calendar: 'days', kanban: 'all', 'card-map': 'all' };
const rowsOf = (displayType = ''): string => ROWS_OF[displayType] ?? 'pages';
const TILED = ['photos', 'files'];

/** Events of a list that is a board. */
export interface BoardEvents {
  kanbanCardAdded: BoardColumn;
  kanbanCardArchived: Row;
  kanbanCardDeleted: Row;
  kanbanCardFinished: Row;
  kanbanCardSelected: Row;
  kanbanCardUpdated: KanbanCardUpdate;
  kanbanColumnFieldChanged: string | undefined;
  kanbanColumnsChanged: BoardColumn[];
  kanbanColumnsDeleted: BoardColumn;
  kanbanColumnsDuplicated: BoardColumn;
  kanbanColumnsEdited: BoardColumn;
}

/** Listening is optional: pages use the events that they need. */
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
        <ng-container [ngTemplateOutlet]="quickViewTemplate" [ngTemplateOutletContext]="{ $implicit: quickviewItem }" />
      </aside>
    }
  `,
  styles: `
    :host {
      display: block;
      position: relative;
    }
    /* A table uses all the width that its page has. */
    ::ng-deep zux-ion-content:has(zux-grid.card-grid:not(.framed)) {
      --page-width: 100%;
    }
    .quickview-panel {
      position: fixed;
      z-index: 10;
      inset-block: 0;
      inset-inline-end: 0;
      width: min(40rem, 100%);
      padding-bottom: var(--page-end, 0px);
      overflow: auto;
      background: var(--surface);
      box-shadow: 0 0 1.5rem rgb(26 26 46 / 0.18);
    }
    /* The old rows can still be tapped while new ones load. */
    zux-loader {
      pointer-events: none;
    }
    .total {
      margin: 0;
      padding: var(--spacing-08) var(--spacing-16);
      color: var(--ink-soft);
    }
  `,
})
export class AppGridComponent extends GridInputs implements OnInit, OnChanges, AfterViewInit, OnDestroy {
  /** Many settings at once, for pages that have them as an object. */
  @Input() settings?: GridSettings | null;

  readonly selected = output<Row>();
  readonly selectWithData = output<{ item: Row; data: Row[] }>();
  readonly dataLoaded = output<Row[]>();
  readonly dataUpdated = output<Row[]>();
  readonly totalAvailable = output<number>();
  readonly tagsLoaded = output<TagCount[]>();
  readonly emptyResults = output<boolean>();
  readonly loadingChanged = output<boolean>();
  readonly headingClicked = output<Event>();
  readonly displayTypeChange = output<string>();
  readonly displaySizeChange = output<unknown>();
  readonly sortsAndFiltersChange = output<SortsAndFilters>();
  readonly entityCollapsed = output<unknown>();
  readonly calendarDateSelected = output<unknown>();
  readonly itemDropped = output<unknown>();
  readonly pulled = output<void>();
  readonly frameExpanded = output<unknown>();
  readonly swipeEnd = output<unknown>();
  readonly viewMoreToggled = output<unknown>();
  readonly mentionedUserClicked = output<{ id?: string; _id?: string } | null>();
  readonly keyboardDisplayed = output<unknown>();
  readonly keyboardHidden = output<unknown>();

  private readonly services = listServices();
  private readonly storage = inject(LocalForageService);
  private readonly injector = inject(Injector);
  readonly utils = this.services.utils;
  private readonly elementRef = viewChild.required<ElementRef<ZuxGridComponent>>('element');
  private link?: ElementLink;

  // One object for each task of a list

  readonly loader = new PageLoader(
    this.services,
    () => this,
    () => {
      this.show();
      this.tellTotal();
    },
  );
  readonly narrowing = new ListFilters(
    this,
    this.services,
    () => this.show(),
    (tags) => this.tagsLoaded.emit(tags),
  );
  readonly choice = new ListChoice(this, this.loader, this.services.broker, () => this.gridEl.choosing);
  private readonly work = new ListWork(this.services, (isBusy) => this.setLoading(isBusy));
  readonly records = new RecordForms(this, this.services, this.work);
  readonly bulk = new BulkActions(this, this.services, this.work, this.choice, this.records);
  readonly views = new ListViews(this, this.services, this.work);
  // prettier-ignore
  readonly exports = new ListExports(
    this, this.services, this.work, this.choice,
    () => this.gridEl,
    () => this.narrowing.model?.fields,
  );

  private readonly branches = new TreeBranches(
    this,
    (route) => this.loader.readBranch(route),
    (rows) => {
      if (!this.isDestroyed) this.gridEl.branches = rows;
    },
  );

  /** True while the panel beside the list shows a record. */
  readonly showQuickView = signal(false);
  quickviewItem?: Row;
  /** The full list that was opened from this one in a frame. Changes are passed on to it. */
  modal?: (ZuxIonModal & { componentInstance?: { grid?(): AppGridComponent | undefined } }) | null;

  customModel?: ReturnType<typeof ModelRegistry.getModelByCollectionName>;
  private tableFields?: FormField[];
  /** Resolves when the next rows have been read after a row was removed. */
  filled?: Promise<void>;
  isLoading = false;
  private isRenewing = false;
  isHidden = false;
  isDestroyed = false;
  finalPageSize = 0;

  /** Loaded only for lists that follow changes made by others, as few do. */
  private liveUpdates?: LiveUpdates;

  /** The page has arranged the rows itself, and follows all changes itself. */
  private isArranged = false;
  private readonly given = new GivenSettings();
  /** Changes whenever templates that read values here have to be drawn again. */
  private readonly version = signal(0);
  private extraFetchParams?: Record<string, unknown>;
  private failed?: GridFetchDataDetail;
  /** The first page was requested before the element asked for it. */
  private isAhead = false;

  constructor() {
    super();
    const { network, realtime, utils } = this.services;
    const destroyed = inject(DestroyRef);
    network.connectionChange$.pipe(takeUntilDestroyed(destroyed)).subscribe((isOffline) => {
      const { failed } = this;
      // The device may have the rows that the backend could not answer.
      if (isOffline) return void (failed && this.load(failed));
      if (this.narrowing.isBehind) void this.updateModelAndTags();
      if (this.views.isBehind) void this.views.update();
      if (this.loader.isBehind) void (this.isLoading ? this.refresh() : this.renew());
      else if (failed) void this.load(failed);
    });
    // Some devices report a network while nothing gets through. This connection shows that the backend answers again.
    realtime.connected$.pipe(takeUntilDestroyed(destroyed)).subscribe(() => {
      if (this.failed && !network.isOffline()) void this.load(this.failed);
    });
    // Records that were created offline have other ids after the upload.
    utils.databaseUploaded$.pipe(takeUntilDestroyed(destroyed)).subscribe(() => {
      if (!this.data.some((row) => row && isOfflineEntity(row as object))) return;
      this.loader.isOutdated = true;
      void this.renew();
    });
    recordsWritten$.pipe(takeUntilDestroyed(destroyed)).subscribe((name) => {
      // A board places its cards itself while people move them.
      const isMoved = this.displayType === 'kanban' && !this.boardReadonly;
      const isBoard = isMoved && this.gridEl.isConnected && !closestElement(this.gridEl, '[inert]');
      if (this.loader.dataLoader.readFrom.has(name) && !this.isArranged && !isBoard) this.loader.isOutdated = true;
    });
    utils.readAgain$.pipe(takeUntilDestroyed(destroyed)).subscribe(({ place, isOld, isClosing }) => {
      const isBehind = isOld || (this.loader.isOutdated && (isClosing || !closestElement(this.gridEl, '[inert]')));
      if (isBehind && place.contains(this.gridEl)) void this.renew();
    });
  }

  get data(): Row[] {
    this.version();
    return this.loader.list.rows;
  }

  /** The number of records; undefined until it is known. */
  get total(): number | undefined {
    this.version();
    return this.loader.list.total;
  }

  /**
   * The chosen record, or a list where several can be chosen. When all records are chosen and their ids are known, it is the
   * list of these ids.
   */
  get selection(): Row {
    this.version();
    return this.choice.value;
  }

  get hasSelection(): boolean {
    this.version();
    return this.choice.count !== 0;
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

  get finalMainColumnHeader(): string | undefined {
    return this.mainColumnHeader || (this.columns?.length ? this.collectionName?.toUpperCase() : undefined);
  }

  get gridEl(): ZuxGridComponent {
    return this.elementRef().nativeElement;
  }

  /** Whether to show the loader. The first rows have placeholders instead. */
  protected get showsLoader(): boolean {
    const isQuiet = this.isFramed || this.disableLoadingAnimation || this.isHidden || this.forceLocal;
    return this.data.length > 0 && this.isLoading && !isQuiet;
  }

  private get copy(): AppGridComponent | undefined {
    return this.modal?.componentInstance?.grid?.();
  }

  ngOnChanges(changes: SimpleChanges): void {
    const rowsBefore = rowsOf(this.displayType);
    const taken = this.given.take(changes);
    Object.assign(this, taken);
    const changed = new Set(Object.keys(taken) as Name[]);
    this.views.keepOriginal(changed);
    if (changed.has('gridExtraOptions')) void this.initLiveUpdates();
    const { link } = this;
    if (!link || !changed.size) return;
    const has = (names: readonly Name[]): boolean => names.some((name) => changed.has(name));
    if (has(['collectionName', 'displaySize', 'pageSize'])) this.updatePageSize(true);
    if (has(['collectionName'])) {
      // These fields may still be those of the former dataset.
      for (const name of BY_ANSWER) Object.assign(this, { [name]: this.given.of(name) });
      this.useModel();
      link.give(BY_ANSWER);
      this.forgetNarrowing(changed);
    }
    if (has(NARROWED_BY)) void this.updateModelAndTags();
    if (has(['customViewsId', 'collectionName'])) void this.views.update();
    link.give(changed);
    if (has(ACTIONS)) link.giveActions();
    if (has(COLUMNS)) link.giveColumns();
    if (has(['progress'])) this.copy?.link?.give(changed);
    if (has(['displayType']) && this.displayType === 'card-map') this.resetSearchText();
    // What was opened last in a list of single records is no choice for several.
    if (has(['multiple'])) this.clearSelection(true);
    const needsRows = has(['items']) || rowsOf(this.displayType) !== rowsBefore;
    if (needsRows && !has(QUERIED)) return void this.refresh();
    if (!has(QUERIED)) return;
    this.views.current = null;
    if (has(['collectionName'])) this.forgetRows();
    this.clearData();
    this.clearSelection(true);
    void this.refresh();
  }

  ngOnInit(): void {
    this.displayType ||= 'card-list';
    this.animated = this.animated !== false;
    this.views.keepOriginal(['displayType']);
    this.isHidden = !!this.hideIfEmpty;
    if (this.initialQuery && this.initialQuery.mode !== 'selection') {
      const { search, tags: selectedTags, sortsAndFilters } = this.initialQuery;
      Object.assign(this, { search, selectedTags, sortsAndFilters });
    }
    this.updatePageSize();
    this.useModel();
    void this.updateModelAndTags();
    void this.views.update();
    void this.readGridState();
  }

  ngAfterViewInit(): void {
    const link = new ElementLink(this, this.gridEl);
    this.link = link;
    link.listen();
    link.give(inputsOf().filter((name) => this[name] !== undefined));
    link.giveActions();
    link.giveColumns();
    this.show();
    // The element restores the choice when it is first drawn.
    void this.gridEl.updateComplete.then(() => this.announce());
    // Maps and calendars ask themselves, as they first have to say which part they show.
    this.isAhead = !['calendar', 'card-map'].includes(this.displayType ?? '');
    if (this.isAhead) loadAfter(this.load({ currentPage: 0, search: this.search }));
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.liveUpdates?.stop();
    this.loader.drop();
    this.gridEl.disconnect();
  }

  /** Resolves when the present rows have been drawn. */
  untilDrawn(): Promise<void> {
    return this.gridEl.untilDrawn();
  }

  // Rows: for pages that read and change them

  getData(): Row[] {
    return this.data;
  }

  getById(id: string): Row {
    return this.loader.list.find(id);
  }

  /** Adds a row, or replaces it in its place. With `atTop` and `atEnd` the caller says where it goes. */
  insert(item: Row, forward?: unknown, atEnd = false, atTop = false, updateOnly = false, byIdentity = false): void {
    if (!item?._id && !this.forceLocal) return;
    if (this.branches.take(item)) return;
    this.change((list) => list.insert(item, { atEnd, atTop, updateOnly, byIdentity }));
    this.narrowing.add(item);
    this.copy?.insert(item, forward, atEnd);
  }

  update(item: Row, forward?: unknown): void {
    if (!item?._id) return;
    this.branches.take(item);
    this.change((list) => list.insert(item, { updateOnly: true }));
    this.narrowing.add(item);
    this.copy?.update(item, forward);
  }

  /** Lets the page sort or replace the rows. Rows that stay the same object are not drawn again. */
  rearrange(by: (rows: readonly Row[]) => Row[]): void {
    this.isArranged = true;
    const rows = by(this.data);
    if (rows.length === this.data.length && rows.every((row, at) => row === this.data[at])) return;
    this.change((list) => list.rearrange(rows));
  }

  insertAfter(item: Row, anchor: Row, afterChildren = false): void {
    if (!anchor?._id) return;
    this.change((list) => list.insertAfter(item, anchor._id, afterChildren));
    this.copy?.insertAfter(item, anchor);
  }

  remove(item: Row, withChildren = false): void {
    const count = this.data.length;
    this.branches.remove(item?._id);
    this.change((list) => list.remove(item, withChildren));
    void this.gridEl.removeFromSelection(item);
    this.copy?.remove(item, withChildren);
    if (this.data.length < count && !this.isFramed) this.filled = this.fillUp();
  }

  /** Reads the next rows before the user has worked through those that are left. */
  private async fillUp(): Promise<void> {
    const { loader } = this;
    // Shows placeholders until the next rows have been read.
    if (!this.data.length && !loader.isComplete) this.gridEl.items = null;
    try {
      await loader.fillUp();
    } catch (error) {
      this.services.log.error('A list does not know what follows.', error);
    }
    if (!this.data.length && !loader.isComplete && !this.isDestroyed) await this.refresh();
  }

  /** In a tree: finds a row at any level. */
  getRowNodeById(id: string): TreeNode | undefined {
    return this.branches.find(id);
  }

  /** Reads one level of a tree again: the rows below the last id of the route, or the top level. */
  async refreshServerSideStore({ route }: { route: string[] }): Promise<unknown> {
    return route.length ? this.openBranch(route) : this.refresh();
  }

  clearData(): void {
    this.loader.list.clear();
    this.show();
  }

  private change(by: (list: LoadedRows) => unknown): void {
    const { list } = this.loader;
    const { total } = list;
    by(list);
    if (list.total !== total) this.tellTotal();
    this.dataUpdated.emit(list.rows);
    this.updateHiddenState();
    this.show();
  }

  async initLiveUpdates(): Promise<void> {
    const options = this.gridExtraOptions?.liveUpdateOptions;
    if (!options && !this.liveUpdates) return;
    const { LiveUpdates } = await import('./live-updates');
    if (this.isDestroyed) return;
    this.liveUpdates ??= new LiveUpdates(this.injector);
    this.liveUpdates.follow(this.gridExtraOptions?.liveUpdateOptions, this.loader.lastPulledDate);
  }

  // Choosing rows

  getSelection(): Row {
    return this.selection;
  }

  getTotalSelected(): number {
    this.version();
    return (this.multiple && this.choice.count) || 0;
  }

  /** The same, but counts the rows now if "all" is chosen and not counted yet. */
  async countSelected(): Promise<number> {
    return this.multiple ? this.choice.now().count() : 0;
  }

  /** Whether single rows are chosen, and not "all". */
  isManualSelection(): boolean {
    return !isEmptyValue(this.selection) && !this.choice.isAll;
  }

  /** Chooses exactly these records, without an event for the page. */
  choose(records: readonly Row[]): void {
    this.gridEl.choosing.choose(records);
    this.announce();
  }

  clearSelection(isSilent = false): void {
    void this.gridEl.clearSelection(isSilent);
    this.announce();
  }

  /** The query that finds the chosen records; with `isSelectAll` all records when none is chosen. Undefined when nothing is chosen. */
  async getQuery(isSelectAll?: boolean): Promise<Partial<EntityQuery> | undefined> {
    return (await this.getGridQuery(isSelectAll)).query;
  }

  getGridQuery(isSelectAll?: boolean): Promise<GridQuery> {
    return this.choice.getGridQuery(isSelectAll);
  }

  // Other methods for pages

  prepareSorts(request?: ListRequest): SortModel {
    return listConditions(this, this.services.rules, request).sorts;
  }

  prepareFilters(request?: ListRequest): Filters {
    return listConditions(this, this.services.rules, request).filters;
  }

  onCreate(event?: Event, data?: Row, titleKey?: string, atEnd?: boolean): Promise<Row> {
    return this.records.onCreate(event, data, titleKey, atEnd);
  }

  /** Opens the form of a record. */
  onEdit(item: Row): Promise<Row> {
    return this.records.onEdit(item);
  }

  /** Reads the fields and tags by which people can filter the list. */
  updateModelAndTags(): Promise<void> {
    return this.narrowing.update();
  }

  /** Saves the list as a file: its data for a later import, or the texts as they are shown. */
  doExport(type: FileType): Promise<void> {
    return this.doExportOrPrint('export', type);
  }

  doExportOrPrint(mode: 'export' | 'print', type: FileType, filename?: string): Promise<void> {
    return this.exports.run(mode, type, filename);
  }

  /** Reads the list again, from its first page. */
  async refresh(pullToRefresh = false, syncTranslations = false): Promise<Row[]> {
    if (syncTranslations && !this.services.isAdmin()) void this.utils.syncTranslations();
    void this.copy?.refresh();
    if (pullToRefresh) {
      await this.gridEl.pullToRefresh();
      return this.data;
    }
    this.gridEl.resetCurrentPage();
    await this.load({ ...this.loader.request, search: this.search, currentPage: 0, appendData: false, infiniteScroll: null });
    return this.data;
  }

  pullToRefresh(refresher?: Parameters<ZuxGridComponent['pullToRefresh']>[0]): unknown {
    this.pulled.emit();
    return this.gridEl.pullToRefresh(refresher);
  }

  closeItemsSliding(): void {
    void this.gridEl.closeItemsSliding();
  }

  resetSearchText(): void {
    this.search = null;
    void this.gridEl.resetSearchText();
  }

  /** Removes the user's search, tags and filters. */
  resetFilters(): void {
    this.resetSearchText();
    this.narrow({ sortsAndFilters: null, selectedTags: [] });
  }

  setLoading(isLoading: boolean): void {
    if (isLoading !== this.isLoading && !this.isDestroyed) this.loadingChanged.emit(isLoading);
    this.isLoading = isLoading;
    this.show();
  }

  getExtraFetchParams(): Record<string, unknown> | undefined {
    return this.extraFetchParams;
  }

  setExtraFetchParams(params?: Record<string, unknown>): void {
    this.extraFetchParams = params;
    this.gridEl.extraFetchParams = params;
  }

  /** Hides the list when it is empty. A list in which only the search found nothing stays, so that the search can be changed. */
  updateHiddenState(): void {
    const isNarrowed = [this.loader.request.search, this.selectedTags, this.sortsAndFilters].some((part) => !isEmptyValue(part));
    this.isHidden = !!this.hideIfEmpty && !this.data.length && !isNarrowed && !this.loader.failure;
  }

  updatePageSize(force = false): void {
    if (this.finalPageSize && !force) return;
    this.finalPageSize = pageSizeOf(this, { width: innerWidth, height: innerHeight }, this.finalPageSize);
  }

  /** The user has chosen a row, or several. */
  onSelect(detail: Row, noEmit = false): void {
    if (this.isFramed && this.quickViewTemplate) return this.showQuickView.set(true);
    const isBulk = !!this.multiple && !!this.globalActions?.length && Array.isArray(detail) && detail.length > 1;
    const opens = !isEmptyValue(detail) && !isBulk;
    const isShown = opens && this.showRecord([detail].flat()[0]);
    if (opens && !isShown && this.itemHandler) return void this.itemHandler(detail, this.data, this, false);
    this.announce();
    if ((isBulk || noEmit) && !this.gridExtraOptions?.forceSelectEvent) return;
    this.selected.emit(detail);
    if (!isEmptyValue(detail)) this.selectWithData.emit({ item: detail, data: this.data });
  }

  onHideQuickView(): void {
    this.showQuickView.set(false);
  }

  async onHeadingClicked(event: Event): Promise<void> {
    if (this.preventHeadingClick) return;
    if (this.headerClickFn) return void this.headerClickFn(false);
    if (this.isFramed && this.quickViewTemplate) return this.showQuickView.set(true);
    const { isWeb } = this.services;
    const opening = this.utils.showGridModalFromFrame({
      grid: this,
      itemHandler: (item: Row, data: Row[]) => this.onCopySelect(item, data),
      enterAnimation: this.utils.getModalAnimation('Enter', 'Y'),
      leaveAnimation: this.utils.getModalAnimation('Leave', 'Y'),
      cssClass: isWeb && !this.extraClass?.includes('quickview') ? 'fullscreen' : '',
      host: this.modalHost,
      // In the picture of a phone, the list opens there.
      isDevice: this.gridEl.closest('.device') !== null,
    });
    this.headingClicked.emit(event);
    this.modal = await opening;
    void this.modal?.onDidDismiss(() => {
      this.modal = null;
      // The full list was read later than these first rows.
      if (!this.isDestroyed) void (this.refreshOnModalDismiss ? this.refresh() : this.renew());
    });
  }

  /** Shows a record in the page's own panel, beside the list, or in a dialog. Answers false when the list shows none itself. */
  private showRecord(item: Row): boolean {
    if (this.hasQuickView && this.quickViewTemplate) {
      this.quickviewItem = deepCopy(item);
      this.showQuickView.set(true);
    } else if (this.hasDefaultQuickView && !this.isFramed) {
      void this.records.onShowReadOnly(item, undefined, true);
    } else if ((this.editable || this.showReadOnlyForm) && !this.forceSelect && !this.keepSelection) {
      void this.records.onShowReadOnly(item);
    } else {
      return false;
    }
    return true;
  }

  // Talking with the element

  async openBranch(path: string[]): Promise<void> {
    await this.work.attempt(() => this.branches.open(path));
  }

  onRowCarried({ from, onto }: { from: string[]; onto?: string[] }): void {
    const nodeAt = (route: string[]): TreeNode => ({ data: this.branches.find(route.at(-1) ?? '')?.data, route });
    void this.treeRowDragEnd?.({ node: nodeAt(from), overNode: onto && nodeAt(onto), api: this });
  }

  /** Removes search and filters, as they were made for records of another kind. */
  private forgetNarrowing(changed: Set<string>): void {
    const names = (['search', 'selectedTags', 'sortsAndFilters', 'gridState'] as const).filter((name) => !changed.has(name));
    this.takeOver(Object.fromEntries(names.map((name) => [name, undefined])));
    if (!changed.has('search')) this.resetSearchText();
    void this.readGridState();
    this.loader.request = { currentPage: 0, search: this.search };
  }

  /** Removes the rows, as they don't fit the columns of the new records. Placeholders are shown until those have come. */
  private forgetRows(): void {
    this.loader.forget();
    this.gridEl.items = null;
  }

  /** Restores the table as the user has left it. */
  private async readGridState(): Promise<void> {
    if (!this.gridStateId) return;
    const stored = await this.storage.get<GridState>(this.gridStateId);
    if (!stored || this.isDestroyed || this.gridState) return;
    this.gridState = stored;
    this.link?.give(['gridState']);
  }

  onGridStateChanged(gridState: GridState): void {
    this.gridState = gridState;
    // For a table that is made anew, and for a view that is applied once more.
    this.link?.give(['gridState']);
    if (this.gridStateId) void this.storage.set(this.gridStateId, gridState);
  }

  /** Takes over settings that the user has changed, and not the page. */
  private takeOver(settings: GridSettings): void {
    Object.assign(this, settings);
    this.given.keep(settings);
    this.link?.give(Object.keys(settings) as Name[]);
  }

  applySettings(settings: GridSettings): void {
    const { displayType } = settings;
    this.takeOver(settings);
    if (displayType === 'card-map') this.resetSearchText();
    if (displayType) this.displayTypeChange.emit(displayType);
    if (!this.keepSelection) this.clearSelection(true);
    this.show();
    void this.refresh();
  }

  /** Passes the present state on to the element. */
  show(): void {
    if (this.isDestroyed || !this.link) return;
    const { loader, isLoading, isHidden, customModel, tableFields, finalPageSize: pageSize, views } = this;
    const { tags, model } = this.narrowing;
    Object.assign(this.gridEl, {
      isLoading,
      isHidden,
      tags,
      model,
      customModel,
      tableFields,
      pageSize,
      entityType: this.finalEntityType,
      mainColumnHeader: this.finalMainColumnHeader,
      customViews: views.all,
      customView: views.current,
      forceCustomViewIcon: this.collectionName === 'missions' && !!model,
      total: loader.list.total,
      failure: loader.failure,
      infiniteScrollDisabled: loader.isComplete,
    });
    if (this.gridEl.items !== this.data && (this.data.length || loader.isComplete || loader.failure)) {
      this.gridEl.items = this.data;
    }
    this.announce();
  }

  onFetchData(request: GridFetchDataDetail): Promise<void> | undefined {
    const isFirst = !request.infiniteScrollType && !request.appendData && !request.search === !this.search;
    // After a failure it is the user who asks, by "Try again".
    const isKnown = this.isAhead && isFirst && !this.failed;
    this.isAhead = false;
    return isKnown ? undefined : this.load(request);
  }

  announce(): void {
    this.version.update((version) => version + 1);
  }

  private async load(request: GridFetchDataDetail): Promise<void> {
    if (!request.appendData) this.search = request.search;
    this.failed = undefined;
    this.setLoading(true);
    try {
      const isLoading = this.loader.load(request);
      if (!request.appendData) this.liveUpdates?.onPulled(this.loader.lastPulledDate);
      if (!(await isLoading)) return;
      // Read again once there is a network, as the device may have no copy of these records.
      if (this.loader.failure) this.failed = request;
      // Opened branches of a tree may have changed as well.
      if (!request.appendData) await this.branches.renew();
      this.updateHiddenState();
      this.dataLoaded.emit(this.data);
      this.tellTotal();
      this.setLoading(false);
      if (this.loader.isOutdated) void this.renew();
    } catch (error) {
      // The list itself shows that it could not be read.
      this.failed = request;
      this.updateHiddenState();
      this.setLoading(false);
      this.services.log.error('A list could not be read.', error);
    }
  }

  private tellTotal(): void {
    const { total } = this.loader.list;
    if (total !== undefined) this.totalAvailable.emit(total);
  }

  /**
   * A change of a colleague may have taken chosen rows out of the list: what is not seen must not stay chosen. Rows that were chosen in another
   * search are not among those `seen` here, and the last ones may only have moved to the next page.
   */
  private forgetGone(seen: readonly Row[]): void {
    const { choosing } = this.gridEl;
    if (this.treeParentFieldName || choosing.isAll) return;
    const there = new Set(this.data.map((row) => choosing.idOf(row)));
    const isThere = (row: Row): boolean => there.has(choosing.idOf(row));
    const known = this.loader.isComplete ? seen : seen.slice(0, seen.findLastIndex(isThere) + 1);
    for (const row of known) if (choosing.has(row) && !isThere(row)) choosing.remove(row);
  }

  /**
   * Reads the rows again in the background, as they may be outdated. The user can go on scrolling and choosing; a failure is
   * only logged.
   */
  private async renew(): Promise<void> {
    const { loader, services } = this;
    if (this.isLoading || this.isRenewing || this.items?.length || this.forceLocal) return;
    // Without a network only records written on this device can be new.
    if (services.network.isOffline() && !loader.isOutdated) return;
    if (loader.failure) return void (await this.refresh());
    this.isRenewing = true;
    try {
      const [seen, { request }] = [[...this.data], loader];
      const renewing = loader.renew();
      this.liveUpdates?.onPulled(loader.lastPulledDate);
      await renewing;
      await this.branches.renew();
      this.updateHiddenState();
      this.dataLoaded.emit(this.data);
      this.show();
      if (loader.request === request) this.forgetGone(seen);
      // Something was written meanwhile. A list waits for each answer before it sends the next request.
      if (loader.isOutdated) setTimeout(() => !this.isDestroyed && void this.renew(), SOON);
    } catch (error) {
      loader.isOutdated = true;
      if (!services.network.isOffline()) services.log.error('A list shows what it had.', error);
    } finally {
      this.isRenewing = false;
    }
  }

  /** Filters the list as the user has chosen. */
  narrow(by: Pick<GridSettings, 'sortsAndFilters' | 'selectedTags'>): void {
    this.takeOver(by);
    if (!this.keepSelection) this.clearSelection(true);
    void this.refresh();
  }

  onDisplayTypeChanged(displayType: string): void {
    const before = this.displayType;
    // On a map, the field for the search looks for places.
    const endsSearch = displayType === 'card-map' && !!this.search;
    if (endsSearch) this.resetSearchText();
    this.takeOver({ displayType });
    this.displayTypeChange.emit(displayType);
    if (TILED.includes(this.collectionName ?? '')) this.onTilesChanged();
    else if (endsSearch || rowsOf(before) !== rowsOf(displayType)) void this.refresh();
  }

  onDisplaySizeChanged(detail: { displaySize?: string }): void {
    this.displaySize = detail.displaySize;
    this.displaySizeChange.emit(detail);
    if (this.collectionName === 'photos') this.onTilesChanged();
  }

  private onTilesChanged(): void {
    this.updatePageSize(true);
    void this.refresh();
  }

  /** A row that was chosen in the full list counts as chosen in this one. */
  private onCopySelect(item: Row, data: Row[]): void {
    if (this.itemHandler) return void this.itemHandler(item, data, this, false);
    this.selected.emit(item);
    this.selectWithData.emit({ item, data });
  }

  /** Called when the fields of the records have changed. */
  async refreshModel(): Promise<void> {
    this.useModel();
    await this.updateModelAndTags();
  }

  /** Takes the display of a dataset's records from the dataset, unless the page sets it. */
  private useModel(): void {
    this.customModel = this.collectionName ? ModelRegistry.getModelByCollectionName(this.collectionName) : undefined;
    const { customModel } = this;
    this.tableFields = customModel?.formFields;
    if (!customModel) return;
    for (const name of BY_ANSWER) this[name] ??= customModel.appearance[name] as string | undefined;
    if (this.displayTypes?.length) return;
    const types = customModelDisplayTypes(this.services.isWeb ? 'web' : 'mobile', customModel);
    if (types.length) this.displayTypes = types;
  }
}

const inputsOf = (): Name[] => (reflectComponentType(AppGridComponent)?.inputs ?? []).map(({ propName }) => propName as Name);

declare global {
  interface HTMLElementTagNameMap {
    'app-grid': Raising<HTMLElement, BoardEvents>;
  }
}
