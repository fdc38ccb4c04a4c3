/**
 * The list of a picker that offers records, shown as cards in the application's grid. It asks for pages through the dialog,
 * and keeps chosen records that were found by a search when the search ends.
 */
import { lateElement } from '@design-system/cards/late-element';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-loader';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import { isWebHost } from '@helpers/device';
import { isAppOffline, readAuthentication, sendHostRequest } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import type { GridFetchDataDetail, GridQueryValue, WaitingScroll } from '@grid/state/grid-types';
import type { ZuxGridComponent } from '@grid/zux-grid';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { html } from 'lit';
import type { ZuxFormAutocompleteDialog } from './zux-form-autocomplete-dialog';

/** Records that only administrators create. */
const KEPT_BY_ADMINISTRATORS = [
  ...['aclRole', 'badges', 'catalogs', 'coursecategories', 'groups', 'locations', 'locationtypes', 'tagGroups', 'translations'],
];

const isAdministrator = (): boolean =>
  readAuthentication<{ hasRoles(names: string[]): boolean }>()?.hasRoles(['admin', 'clientadmin']) === true;

/** The operators of a filter: records with one of the chosen values, or all others. */
const FILTERS = [{ type: 'in' }, { type: 'notin' }];

export class RecordList {
  searchText = '';
  /** The first page was requested when the dialog was opened, so the grid's request for it is ignored. */
  private isAhead = true;
  private isComplete = false;
  private lengthBefore = 0;
  private waiting?: WaitingScroll | null;
  private tags: string[] = [];
  private sortsAndFilters?: SortsAndFilters | null;
  /** Records that were chosen during a search. They are added to the list after the search, as its first page may not contain them. */
  private found: readonly unknown[] = [];

  constructor(private readonly dialog: ZuxFormAutocompleteDialog) {}

  render(choose: (chosen: unknown) => unknown, addTyped: (text: string) => unknown) {
    const { dialog } = this;
    const { values, value, total, pageSize, multiple, returnQuery, isLoading, isMissing, max, allowsTyped } = dialog;
    const { idAttributeName, idOnlyInitialSelection, disableSingleDeselection, useTranslate, customModel } = dialog;
    const { collectionName, entityType, forceHideSearch, displayType, gridIsExpanded, model, isFilter } = dialog;
    const isWaiting = isLoading && !values.length;
    const chosen = (event: CustomEvent): void => {
      event.stopPropagation();
      this.keepFound();
      void choose(event.detail);
    };
    const properties: Partial<ZuxGridComponent> = {
      total,
      pageSize,
      multiple,
      returnQuery,
      isLoading,
      idAttributeName,
      disableSingleDeselection,
      useTranslate,
      collectionName,
      customModel: customModel as ZuxGridComponent['customModel'],
      displayType,
      forceHideSearch,
      entityType: entityType ?? collectionName,
      items: isWaiting || isMissing ? null : this.withFound(values),
      failure: isMissing ? (isAppOffline() ? 'offline' : 'failed') : null,
      idOnly: dialog.keepsIds,
      idOnlyInitialSelection: [idOnlyInitialSelection ?? []].flat(),
      initialSelection: returnQuery ? undefined : value,
      initialQuery: returnQuery ? (value as GridQueryValue | null) : null,
      maxSelectionNumber: max ?? undefined,
      showSelectAll: returnQuery,
      allowCustomTag: allowsTyped,
      searchBarPlaceholder: allowsTyped ? 'SEARCHORADD' : 'SEARCH',
      showSearch: !forceHideSearch,
      infiniteScrollDisabled: this.isComplete,
      extraClass: 'autocomplete-selection-mode',
      gridIsExpanded,
      model,
      hideAdvancedFilters: !gridIsExpanded,
      selectedTags: this.tags,
      displayTypes: displayType === 'card-cell' || collectionName === 'files' ? ['card-cell', 'card-list'] : null,
      showFormRadio: isFilter,
      filterOptions: FILTERS,
      selectedFilterOperator: dialog.selectedFilterOperator,
      canExpand: isWebHost(dialog) && !gridIsExpanded,
      isAutoComplete: true,
      keepSelection: multiple,
      dynamicOrdering: true,
      hideRefreshButton: true,
      scrollable: true,
      ...(this.mayFill && { emptyStateButtonText: 'FILLLIST', emptyStateHandler: () => this.fill() }),
    };
    const listeners = {
      selected: chosen,
      removed: chosen,
      selectallToggled: chosen,
      fetchData: (event: CustomEvent<GridFetchDataDetail>) => this.ask(event),
      tagsSelect: (event: CustomEvent<string[]>) => this.narrow(event, { tags: event.detail }),
      sortsAndFiltersChange: (event: CustomEvent<SortsAndFilters>) => this.narrow(event, { sortsAndFilters: event.detail }),
      gridExpanded: (event: CustomEvent) => {
        event.stopPropagation();
        void dialog.expand();
      },
      fileUpload: (event: CustomEvent) => {
        event.stopPropagation();
        dialog.emit('fileUpload');
      },
      formRadioToggled: (event: CustomEvent<string>) => {
        event.stopPropagation();
        dialog.emit('filterRadioToggled', event.detail);
      },
      addNewTagPressed: (event: CustomEvent<string>) => {
        event.stopPropagation();
        void addTyped(event.detail);
      },
    };
    const placeholder = html`
      <zux-loader class="state" aria-label=${translateKey('LOADING')}></zux-loader>
    `;
    const content = isWebHost(dialog) ? undefined : this.renderRefresher();
    return html`
      <div class="records" @keydown=${this.onKeyDown}>
        ${lateElement('zux-grid', properties, { placeholder, listeners, content })}
      </div>
    `;
  }

  /** The arrow key leads from the search into the list, as in a list of plain options. */
  private readonly onKeyDown = (event: KeyboardEvent): void => {
    // In the fields of filters, the key has a meaning of its own.
    const isInSearch = event
      .composedPath()
      .some((target) => target instanceof Element && target.matches('zux-form-input.search'));
    if (event.key !== 'ArrowDown' || !isInSearch) return;
    event.preventDefault();
    this.element?.renderRoot.querySelector<HTMLElement>('.rows')?.focus();
  };

  /** On the phone the list can be pulled down to load it again. */
  private renderRefresher() {
    void loadElement('zux-ion-refresher');
    const refresh = ({ target }: Event) => this.element?.pullToRefresh(target as WaitingScroll);
    return html`
      <zux-ion-refresher slot="fixed" @ionRefresh=${refresh}></zux-ion-refresher>
    `;
  }

  /** Administrators get from an empty list to the place where its records are made. Their console is a page of the desktop. */
  private get mayFill(): boolean {
    const { dialog, searchText } = this;
    const isKept = KEPT_BY_ADMINISTRATORS.includes(dialog.collectionName ?? '');
    return isKept && !searchText && isWebHost(dialog) && isAdministrator();
  }

  private async fill(): Promise<void> {
    const { collectionName } = this.dialog;
    await dismissTopModal(undefined, this.dialog);
    await sendHostRequest({ type: 'fill-list', params: { collectionName } });
  }

  /** Called when a page of records has come. */
  answered(): void {
    const { values, total, pageSize } = this.dialog;
    const isShort = values.length % pageSize > 0 || values.length <= this.lengthBefore;
    this.isComplete = total === undefined ? isShort : values.length >= total;
    this.isAhead = false;
    this.stopWaiting();
  }

  /** Ends the loading sign at the end of the list, also when loading has failed. */
  stopWaiting(): void {
    const { waiting } = this;
    this.waiting = undefined;
    void this.dialog.updateComplete.then(() => waiting?.complete?.());
  }

  /** The choice as a query. */
  getQuery(): Promise<GridQueryValue | undefined> {
    return this.element?.getQuery() ?? Promise.resolve(undefined);
  }

  async focusSearch(): Promise<void> {
    await loadElement('zux-grid');
    await this.element?.updateComplete;
    await this.element?.renderRoot.querySelector<ZuxFormInput>('zux-form-input')?.setFocus();
  }

  private ask(event: CustomEvent<GridFetchDataDetail>): void {
    event.stopPropagation();
    const { search, appendData = false, currentPage, infiniteScroll, infiniteScrollType } = event.detail;
    const isKnown = this.isAhead && !search && !infiniteScrollType;
    this.isAhead = false;
    if (isKnown) return;
    this.searchText = search ?? '';
    this.waiting = infiniteScroll;
    this.lengthBefore = appendData ? this.dialog.values.length : 0;
    this.dialog.fetch(currentPage, this.searchText, this.narrowed);
  }

  private get narrowed() {
    const { tags, sortsAndFilters } = this;
    return { ...(tags.length && { tags }), ...(sortsAndFilters && { sortsAndFilters }) };
  }

  private narrow(event: Event, by: { tags?: string[]; sortsAndFilters?: SortsAndFilters }): void {
    event.stopPropagation();
    Object.assign(this, by);
    this.lengthBefore = 0;
    this.dialog.fetch(0, this.searchText, this.narrowed);
  }

  private get element(): ZuxGridComponent | null {
    return this.dialog.renderRoot.querySelector<ZuxGridComponent>('zux-grid');
  }

  private keepFound(): void {
    const { element, dialog } = this;
    if (!element) return;
    const known = [...this.found, ...(this.searchText ? dialog.values : [])];
    const ids = known.map(idOf);
    this.found = known.filter((record, index) => element.choosing.has(record) && ids.indexOf(ids[index]) === index);
  }

  private withFound(values: readonly unknown[]): unknown[] {
    if (this.searchText || !this.found.length) return values as unknown[];
    const ids = new Set(values.map(idOf));
    return [...values, ...this.found.filter((record) => !ids.has(idOf(record)))];
  }
}

const idOf = (record: unknown): unknown => (record as { _id?: unknown } | null)?._id ?? record;
