/**
 * A list of records, with search and filters above and rows that can be opened and selected. It also shows why there are no
 * rows. The list loads nothing itself: it sends `fetchData`, and the page then sets `items` and `total`.
 */
import type { Watchers } from '@design-system/foundation/zux-element';
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-ion-scroll';
import type { FieldComponent } from '@design-system/foundation/fields/field-component';
import { runInputValidation, setInputValue, setValidator } from '@design-system/foundation/fields/form-input-helpers';
import { isWebHost } from '@helpers/device';
import { sendHostRequest } from '@helpers/host-bridge';
import { followKeyboard } from '@helpers/keyboard';
import { isEmptyValue } from '@helpers/objects';
import { type SortMove, makeSortable } from '@helpers/sortable';
import { translateStoredText } from '@helpers/text';
import { animationsDisabled } from '@helpers/timelines';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import type { ZuxVirtualScroll } from '@design-system/widgets/lists/zux-virtual-scroll';
import type { ZuxIonInfiniteScroll } from '@design-system/widgets/lists/zux-ion-infinite-scroll';
import type { ZuxIonItemSliding } from '@design-system/widgets/lists/zux-ion-item-sliding';
import { isBoard, renderBoard } from './modes/board';
import { isCalendar, renderCalendar } from './modes/calendar';
import { addressFieldOf, flyToPosition, isMap, renderMap } from './modes/map';
import { isTable, renderTable } from './modes/table';
import { renderEmptyState, renderFailure } from './rows/empty-state';
import { renderLoadMore } from './rows/load-more';
import { renderAddNewTag } from './rows/new-value';
import { renderPlaceholders } from './rows/placeholders';
import { RowList } from './rows/row-list';
import { Choosing } from './state/choosing';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { GridProperties } from './state/grid-properties';
import type { GridItem, GridQueryRequest, GridQueryValue, WaitingScroll } from './state/grid-types';
import { type LessonState, lessonStates } from './state/lesson-path';
import { Paging } from './state/paging';
import { shownItems } from './state/shown-items';
import { renderGlobalActions } from './toolbar/global-actions';
import { renderHeader } from './toolbar/header';
import type { ZuxAgGridComponent } from './table/zux-ag-grid';
import { gridStyles } from './zux-grid.styles';

/** Events of cards, forms and search fields within the list that have the same names as its own. They must not leave the list. */
const INNER_EVENTS =
  'selected fetchData inputChanged removed checked dateChanged itemsChanged validityChanged emptyResults loaded contentShown';

@customElement('zux-grid')
export class ZuxGridComponent extends GridProperties {
  static override styles = [baseStyles, gridStyles];
  static override watchers: Watchers<ZuxGridComponent> = {
    initialSelection: (grid) => grid.openSelection(),
    initialQuery: (grid) => grid.openSelection(),
    search: (grid) => grid.onSearchUpdate(),
  };

  readonly choosing: Choosing = new Choosing(this, () => this.onChosen());
  readonly paging = new Paging(this);
  /** The records that the list shows. */
  shown: GridItem[] = [];
  lessonStates: LessonState[] = [];
  /** The selection, as a query from the application. */
  currentQuery?: GridQueryValue | null;

  @state() private isBarHidden = false;
  private readonly rows = new RowList(this);
  private nextLesson?: GridItem;
  /** The records in the order into which the user has moved them. */
  private reordered?: GridItem[];
  private sorting?: { list: Element; destroy(): void };
  private valueRound = 0;
  private reporting = Promise.resolve();
  private isDisconnected = false;
  private leaveKeyboard?: () => void;

  get searchText(): string {
    return this.paging.searchText;
  }
  get isSelectAll(): boolean {
    return this.choosing.isAll;
  }
  get selection(): GridItem[] {
    return this.choosing.entries;
  }
  get selectionRemoved(): GridItem[] {
    return this.choosing.removed;
  }
  get areItemsDisabled(): boolean {
    return this.extraClass?.includes('item-disabled');
  }
  get finalDisplaySize(): string {
    return this.displaySize ?? (isWebHost(this) ? 'small' : 'medium');
  }
  /** Whether the user has limited the list by a search, filters or tags. */
  get isNarrowed(): boolean {
    const { filters, advancedFilters } = this.sortsAndFilters ?? {};
    return [this.searchText, this.selectedTags, filters, advancedFilters].some((part) => !!part?.length);
  }

  // Called by the page

  async setItems(items?: GridItem[] | null, total = -1): Promise<void> {
    if (!items) return this.paging.load();
    this.items = items;
    if (total >= 0) this.total = total;
    this.isLoading = false;
    await this.updateComplete;
    if (this.forceLocalInfiniteScroll) this.renderRoot.querySelector<ZuxIonInfiniteScroll>('zux-ion-infinite-scroll')?.complete();
  }

  /** For a list in a form: sets all records that the form has loaded so far. */
  async updateValues(items: GridItem[], _opens = false, total = -1): Promise<void> {
    this.failure = null;
    this.infiniteScrollDisabled = items.length >= total || items.length === this.items?.length;
    await this.setItems(items, total);
    this.renderRoot.querySelector<ZuxIonInfiniteScroll>('zux-ion-infinite-scroll')?.complete();
  }

  /** For a list in a form: the last page could not be loaded. */
  async failLoading(): Promise<void> {
    this.isLoading = false;
    this.failure = 'failed';
  }

  async pullToRefresh(refresher?: WaitingScroll | null): Promise<void> {
    this.paging.refresh(refresher);
  }

  async getGridSelection(): Promise<GridItem> {
    return this.choosing.gridSelection;
  }

  async getGridSearchText(): Promise<string> {
    return this.searchText;
  }

  async clearSelection(isSilent = false): Promise<void> {
    this.choosing.clear(isSilent === true);
  }

  async removeFromSelection(record: GridItem): Promise<void> {
    this.choosing.remove(record);
  }

  async onForceSelectAll(isAllSelected: boolean): Promise<void> {
    this.choosing.forceSelectAll(isAllSelected);
  }

  async resetSearchText(): Promise<void> {
    this.paging.searchText = '';
    this.requestUpdate();
  }

  async resetCurrentPage(): Promise<void> {
    this.paging.currentPage = 0;
  }

  /** Resolves when the latest records have been drawn. */
  async untilDrawn(): Promise<void> {
    await this.updateComplete;
    await this.renderRoot.querySelector<ZuxVirtualScroll>('zux-virtual-scroll')?.updateComplete;
  }

  placeToReturn(): HTMLElement | null {
    return this.rows.placeToReturn();
  }

  async scrollToIndex(index: number): Promise<void> {
    await this.rows.scrollTo(index);
  }

  async closeItemsSliding(): Promise<void> {
    for (const row of this.renderRoot.querySelectorAll<ZuxIonItemSliding>('zux-ion-item-sliding')) row.close();
  }

  /** For a map: moves it to a place, given as longitude and latitude. */
  async flyToCoordinates([longitude, latitude]: readonly number[], zoom?: number): Promise<void> {
    await flyToPosition(this, { longitude, latitude, zoom });
  }

  /** Sets the addresses for which the map's search has asked. */
  async updateFieldValues({ type, tmpValues = [] }: { type?: string; tmpValues?: readonly unknown[] }): Promise<void> {
    if (type === 'address') await addressFieldOf(this)?.updateValues(tmpValues);
  }

  /** The loaded records, in the order of the list. */
  get recordsInOrder(): GridItem[] {
    return this.renderRoot.querySelector<ZuxAgGridComponent>('zux-ag-grid')?.recordsInOrder ?? this.shown;
  }

  /** For a table: saves its rows as a file. */
  async exportGrid(type: string): Promise<void> {
    const table = this.renderRoot.querySelector<ZuxAgGridComponent>('zux-ag-grid');
    const name = translateStoredText(this.heading ?? '') || this.collectionName || 'list';
    await (type === 'xlsx' ? table?.exportXLSX(name) : table?.exportCSV(name));
  }

  /** For a table whose records exist only here: saves its rows as a file. */
  async doPrintLocal(type: string): Promise<void> {
    await this.exportGrid(type);
  }

  async setLessonStates(next?: GridItem): Promise<void> {
    this.nextLesson = next;
    this.requestUpdate();
  }

  /** Moves the records of a horizontal list in: all of them, or only new ones. */
  async animateHorizontalSlides(all = false): Promise<void> {
    await this.updateComplete;
    if (animationsDisabled()) return;
    const slides = this.renderRoot.querySelectorAll(`.slides > .entry${all ? '' : ':not(.gsap_animated)'}`);
    for (const [index, slide] of [...slides].entries()) {
      slide.classList.add('gsap_animated');
      slide.animate([{ opacity: 0, transform: 'translateX(40px)' }, {}], {
        duration: 300,
        delay: Math.min(index, 8) * 40,
        easing: 'ease-out',
        fill: 'backwards',
      });
    }
  }

  /** For a list in a form: resolves when the selection has been reported, for which the application may have to load records. */
  finishInput(): Promise<void> {
    return this.reporting;
  }

  /** The query that stands for the selection. */
  async getQuery(): Promise<GridQueryValue | undefined> {
    const { collectionName, keepSelection, fields, subQuery, customFilter, filters, sorts, sortsAndFilters } = this;
    const { entries: selection, removed: selectionRemoved, isAll: isSelectAll, count: totalSelected } = this.choosing;
    const params: GridQueryRequest = {
      collectionName,
      keepSelection,
      fields,
      subQuery,
      customFilter,
      filters,
      sorts,
      sortsAndFilters,
      selection,
      selectionRemoved,
      isSelectAll,
      totalSelected,
      search: this.searchText || this.search,
      tags: this.selectedTags,
      isAutocomplete: this.isAutoComplete,
      total: (this.value as GridQueryValue | undefined)?.total,
    };
    return sendHostRequest<GridQueryValue>({ type: 'grid-query', params });
  }

  /** Ends the list: it sends no more events and takes no more taps. Added to a document again, it works as before. */
  disconnect(): void {
    this.isDisconnected = true;
  }

  // Events within the list

  onItemSelect(item: GridItem, isTick = false): void {
    if (this.isDisconnected || this.areItemsDisabled || isEmptyValue(item)) return;
    if (this.entityType === 'lessons' && isWebHost(this) && !(item as { locked?: boolean }).locked)
      void this.setLessonStates(item);
    this.choosing.select(item, isTick);
  }

  onSearch(text: string): void {
    if (text === this.searchText) return;
    this.paging.searchText = text;
    this.forgetUnseen();
    this.paging.load();
    this.requestUpdate();
  }

  onTagSelect(event: CustomEvent<string[]>): void {
    event.stopPropagation();
    this.selectTags(event.detail);
  }

  /** Sets new filters and sorts. */
  applySortsAndFilters(chosen: SortsAndFilters): void {
    this.sortsAndFilters = chosen;
    this.infiniteScrollDisabled = false;
    this.paging.currentPage = 0;
    this.forgetUnseen();
    this.emit('sortsAndFiltersChange', chosen);
    if (!this.isFormField) return;
    this.paging.load();
    this.reportChoice();
  }

  /** Shows only the selected records, including those that are not loaded, or all records again. */
  async onToggleSelected(isOn: boolean): Promise<void> {
    const { collectionName, choosing, items } = this;
    this.chosenOnly = isOn ? (items ?? []).filter((item) => choosing.has(item)) : null;
    const ids = choosing.entries.map((entry) => choosing.idOf(entry));
    if (!isOn || !collectionName || !ids.length) return;
    const shown = this.chosenOnly;
    const records = await this.readByIds(ids);
    if (records && this.chosenOnly === shown) this.chosenOnly = records;
  }

  onToggleFormRadio(event: CustomEvent<string>): void {
    event.stopPropagation();
    this.selectedFilterOperator = event.detail;
    this.emit('formRadioToggled', event.detail);
  }

  onHeadingClick(event: Event): void {
    event.stopPropagation();
    this.emit('headingClicked', event);
  }

  showAs(displayType: string): void {
    this.displayType = displayType;
    this.emit('displayTypeChanged', displayType);
  }

  resizeMedia(look: { displaySize: string; useCellOverlay: boolean }): void {
    Object.assign(this, look);
    this.emit('displaySizeChanged', look);
  }

  toggleUIFields(): void {
    this.hideUIFields = !this.hideUIFields;
    this.emit('hideUIFieldsChanged', this.hideUIFields);
  }

  override emit<Detail>(name: string, detail?: Detail): CustomEvent<Detail> {
    return this.isDisconnected ? new CustomEvent<Detail>(name) : super.emit(name, detail);
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.isDisconnected = false;
    if (!isWebHost(this)) {
      this.leaveKeyboard = followKeyboard((height) => this.emit(height ? 'keyboardDisplayed' : 'keyboardHidden', height));
    }
    // The answer to a request may have arrived while the list was not in the document.
    if (this.hasUpdated && !this.items) this.paging.load();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.isDisconnected = true;
    this.leaveKeyboard?.();
    this.stopSorting();
  }

  protected override componentWillLoad(): void {
    if (this.isFormField) setValidator(this as FieldComponent);
    this.paging.searchText = this.search ?? '';
    this.openSelection();
  }

  protected override componentDidLoad(): void {
    for (const name of INNER_EVENTS.split(' ')) this.renderRoot.addEventListener(name, (event) => event.stopPropagation());
    if (!this.items?.length) this.paging.load();
    if (this.clearTags && this.selectedTags?.length) this.selectTags([]);
    // Checks the value without reporting it, as opening a form must not change an answer.
    if (this.isFormField) void runInputValidation(this as FieldComponent, this.choosing.value);
  }

  protected openSelection(): void {
    const { initialQuery, isFormField, returnQuery } = this;
    const stored = returnQuery ? (initialQuery ?? (isFormField ? (this.value as GridQueryValue | null) : null)) : initialQuery;
    this.currentQuery = stored;
    if (!stored) return this.choosing.open(this.initialSelection ?? (isFormField ? this.value : undefined));
    // A selection of single records does not depend on the search at that time, but "all" does.
    if (stored.mode !== 'selection') {
      this.paging.searchText = stored.search ?? this.searchText;
      this.sortsAndFilters = stored.sortsAndFilters ?? this.sortsAndFilters;
    }
    this.choosing.openQuery(stored);
    void this.nameChosen();
  }

  /** Loads the records for a selection, as a stored query contains only their ids. */
  private async nameChosen(): Promise<void> {
    const { collectionName, choosing } = this;
    const ids = choosing.opened.entries.map((entry) => choosing.idOf(entry));
    if (!collectionName || !ids.length) return;
    const records = await this.readByIds(ids);
    if (!records?.length) return;
    choosing.nameThem(records);
    this.requestUpdate();
  }

  /** Undefined when they can't be read: the list then goes on with the records that it has. */
  private readByIds(ids: string[]): Promise<GridItem[] | undefined> {
    const { collectionName } = this;
    return sendHostRequest<GridItem[]>({ type: 'get-by-ids', params: { collectionName, ids } }).catch(() => undefined);
  }

  protected onSearchUpdate(): void {
    this.onSearch(this.search ?? '');
  }

  protected override scheduleUpdate(): void | Promise<unknown> {
    return this.rows.press.after(() => super.scheduleUpdate());
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    this.shown = shownItems(this, this.searchText, this.choosing.opened);
    if (!this.shown.length) this.rows.reset();
    this.lessonStates = this.entityType === 'lessons' ? lessonStates(this.shown, this.nextLesson) : [];
  }

  protected override hostClasses() {
    const { extraClass, displayType, entityType, isLocal, isFramed, isHidden, isFormField, isAutoComplete } = this;
    return {
      [extraClass || 'grid']: true,
      [displayType]: true,
      [entityType || 'simple']: true,
      local: isLocal,
      empty: !this.shown.length,
      failed: Boolean(this.failure),
      framed: isFramed,
      none: isHidden,
      'no-animation': animationsDisabled() || this.animated === false,
      'selection-mode': this.choosing.isSelectionMode,
      'form-grid': isFormField,
      autocomplete: isAutoComplete,
      scrollable: this.scrollable,
    };
  }

  protected override render(): unknown {
    return this.isFramed
      ? html`
          <div class="frame-container ${isWebHost(this) ? 'web' : ''}">${this.renderBase()}</div>
        `
      : this.renderBase();
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const isOwnOrder = this.items === this.reordered;
    if (changed.has('items') && this.items && !isOwnOrder) this.emit('emptyResults', !this.shown.length);
    this.followSorting();
  }

  private renderBase(): unknown {
    const { relativeOpacity, extraClass, scrollable } = this;
    const ground = relativeOpacity === undefined ? nothing : `--opacity:${relativeOpacity * 100}%`;
    const rows = html`
      <slot name="header"></slot>
      ${this.renderContent()}
    `;
    return html`
      <div class="container-base ${relativeOpacity === undefined ? '' : 'gradient'} ${extraClass}" style=${ground}>
        <div class="bar ${this.isBarHidden ? 'hidden' : ''}">${renderHeader(this)}</div>
        ${this.renderProgress()}
        ${
          scrollable
            ? html`
                <div class="scroll-frame">
                  <slot name="fixed"></slot>
                  <zux-ion-scroll scrollEvents @hideTabbar=${this.onHideShowSearchBar}>${rows}</zux-ion-scroll>
                </div>
              `
            : rows
        }
      </div>
      ${renderGlobalActions(this)}
    `;
  }

  private renderContent() {
    const { items, shown, isLoading, failure, hideEmptyState, forceEmptyState } = this;
    // The calendar stays even without records, so that people can move on to other days.
    if (isCalendar(this)) return [failure ? renderFailure(this) : nothing, renderCalendar(this)];
    if (failure && !shown.length) return renderFailure(this);
    if (isBoard(this)) return renderBoard(this);
    if (isTable(this) && shown.length) return [renderTable(this), failure ? renderFailure(this) : nothing];
    if (isMap(this) && items) return renderMap(this);
    if (!shown.length && (!items || isLoading)) return renderPlaceholders(this);
    const isEmpty = forceEmptyState || (!shown.length && !hideEmptyState);
    return html`
      <div class="content ${this.paging.isReplacing ? 'waiting' : ''}">${shown.length ? this.rows.render(shown) : nothing}</div>
      ${renderAddNewTag(this)} ${isEmpty ? renderEmptyState(this) : nothing} ${failure ? renderFailure(this) : nothing}
      ${renderLoadMore(this)}
    `;
  }

  /** The progress of all records together. */
  private renderProgress() {
    const { showProgress, progressHandler, total = 0, animated, isFramed, progress = -1 } = this;
    const value = showProgress && progressHandler ? progressHandler(this.items ?? []) : -1;
    const percent = value >= 0 ? (total > 0 ? (100 * value) / total : 0) : isFramed && total > 0 ? progress : -1;
    if (!(percent >= 0)) return nothing;
    const bar = {
      progressUnit: 'percentage',
      percentProgressColorScheme: false,
      percentValueColorScheme: false,
      animated: animated !== false,
      progressValue: percent,
      hideProgressValue: isFramed,
      progressBarCustomColor: this.progressCss ?? 'app-color',
    };
    return html`
      <div class="grid-progress">${lateElement('zux-progress-bar', bar)}</div>
    `;
  }

  /** On a phone, the search hides while people scroll down, like the tab bar. */
  private readonly onHideShowSearchBar = ({ detail }: CustomEvent<boolean>): void => {
    this.isBarHidden = detail && !isWebHost(this);
  };

  private selectTags(tags: string[]): void {
    this.selectedTags = tags;
    this.paging.currentPage = 0;
    this.forgetUnseen();
    this.emit('tagsSelect', tags);
  }

  /** Clears the selection, so that an action for "3 selected" does not reach records that are not visible any more. */
  private forgetUnseen(): void {
    if (!this.keepSelection && !this.isFormField && !this.isAutoComplete) this.choosing.clear(true);
  }

  private onChosen(): void {
    this.requestUpdate();
    this.reportChoice();
  }

  private reportChoice(): void {
    if (this.isFormField) this.reporting = this.updateFormValue();
  }

  private async updateFormValue(): Promise<void> {
    const round = ++this.valueRound;
    const value = this.returnQuery ? await this.getQuery() : this.choosing.value;
    if (round !== this.valueRound) return;
    if (this.returnQuery) this.currentQuery = value as GridQueryValue;
    await setInputValue(value, this as FieldComponent, false, true, true);
  }

  private followSorting(): void {
    const list = this.sortable && !this.headerFn ? this.renderRoot.querySelector<HTMLElement>('.rows:not(.placeholders)') : null;
    if (list === (this.sorting?.list ?? null)) return;
    this.stopSorting();
    if (!list) return;
    const options = { draggable: '.entry', handle: '.grip', onDrop: (move: SortMove) => this.onDrop(move) };
    this.sorting = { list, ...makeSortable(list, options) };
  }

  private stopSorting(): void {
    this.sorting?.destroy();
    this.sorting = undefined;
  }

  private onDrop({ indexFrom, indexTo }: SortMove): void {
    const items = [...(this.items ?? [])];
    items.splice(indexTo, 0, ...items.splice(indexFrom, 1));
    this.items = this.reordered = items;
    this.emit('itemsChanged', items);
  }
}
