/**
 * The list from which the user chooses in a picker: a panel on the desktop, a sheet on the phone. Either it has all options
 * from the start, or it asks for them page by page with the event `fetchData` and gets them in `values`.
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { type ValueLook, colorOfValue, lookOf, storedValueOf, titleOfChoice } from '@design-system/foundation/fields/choices';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { isAndroidDevice, isNativeShell, isWebHost } from '@helpers/device';
import { followKeyboard } from '@helpers/keyboard';
import { isEmptyValue } from '@helpers/objects';
import { Selection } from '@helpers/selection';
import { plainText, searchedText } from '@helpers/plain-text';
import { translateKey } from '@helpers/texts';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement, type Watchers } from '@design-system/foundation/zux-element';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { OptionList } from '../choosing/option-list';
import { optionListStyles } from '../choosing/option-list.styles';
import { renderOperatorChoice } from '../filters/operator-choice';
import { pickerTitle } from './picker-titles';
import { RecordList } from './record-list';
import { pickerDialogStyles } from './zux-form-autocomplete-dialog.styles';

const SEARCH_PAUSE = 500;
/** The operators of a filter for records that can have several tags. */
const OPERATORS = ['in', 'notin', 'all'];
/** Milliseconds after which a list that has not come is shown as missing, for example without a network. */
const PATIENCE = 15_000;
/** The number of files that fill the page in the expanded list. */
const TILES = 36;
/** A list that has all its options from the start only gets a search box if there are more than this. */
const SEARCH_FROM = 8;

/** Asks the owner of the picker for a page of options. */
export interface FetchDetail {
  /** The filters and sorting that the user has set in the expanded list. */
  sortsAndFilters?: SortsAndFilters | null;
  tags?: string[] | null;
  /** The present choice, when a picker whose value is a query asks again. */
  selectionQuery?: unknown;
  search: string | null;
  appendData: boolean;
  currentPage: number;
  pageSize: number;
  tmpValues: readonly unknown[];
}

@customElement('zux-form-autocomplete-dialog')
export class ZuxFormAutocompleteDialog extends ZuxElement {
  static override styles = [baseStyles, optionListStyles, pickerDialogStyles];
  static override watchers: Watchers<ZuxFormAutocompleteDialog> = {
    value: (dialog) => dialog.readValue(),
    values: (dialog) => dialog.onValuesSet(),
    isLoading: (dialog) => dialog.waitForList(),
    isMissing: (dialog) => dialog.onMissing(),
  };

  @property({ attribute: false }) values: readonly unknown[] = [];
  @property({ attribute: false }) value?: unknown;
  @property({ type: Boolean }) multiple = false;
  /** `values` contains all options. */
  @property({ type: Boolean }) isLocal = false;
  @property() entityType?: string;
  /** The title of the list as long as nothing is chosen. */
  @property() heading?: string;
  /** The collection of the records that are offered. Without one the options are plain values. */
  @property() collectionName?: string;
  @property({ attribute: false }) customModel?: unknown;
  @property() displayType = 'card-list';
  /** The choice is a query, which may also mean all records. */
  @property({ type: Boolean }) returnQuery = false;
  @property({ attribute: false }) idOnlyInitialSelection?: unknown;
  @property({ type: Boolean }) useTranslate = false;
  @property({ attribute: false }) valuesColor: ValueLook[] = [];
  @property({ attribute: false }) valuesIcon: ValueLook[] = [];
  @property({ type: Number }) total?: number;
  @property({ type: Number }) pageSize = 20;
  @property({ type: Boolean }) allowCustomTag = false;
  @property({ type: Boolean }) allowCustomValue = false;
  @property({ type: Boolean }) tag = false;
  @property({ type: Boolean }) forceDisableCustomTags = false;
  @property({ type: Boolean }) idOnly = false;
  @property() idAttributeName?: string;
  @property({ type: Number }) max?: number | null;
  @property({ type: Boolean }) disableSingleDeselection = false;
  @property({ type: Boolean }) hideHeader = false;
  @property({ type: Boolean }) forceHideSearch = false;
  @property({ type: Boolean }) showHeaderWeb = false;
  /** The list is used as a filter: the user also chooses whether he wants the chosen options or all others. */
  @property({ type: Boolean }) isFilter = false;
  @property() selectedFilterOperator?: string;
  /** Shows the list over the whole page, with filters for the records. Only on the desktop. */
  @property({ type: Boolean }) gridIsExpanded = false;
  /** The fields by which the expanded list can be filtered. */
  @property({ attribute: false }) model?: { id?: string; fields?: unknown[] } | null;
  @property({ type: Boolean }) isLoading = true;
  @property({ reflect: true }) placement: 'below' | 'above' = 'below';
  @state() private selection = new Selection();
  /** All entries that were chosen at any time since the list was opened, also those that were removed again. */
  private chosen: readonly unknown[] = [];

  private readonly list = new OptionList(this);
  private readonly records = new RecordList(this);
  private readonly searching = new DelayedTask();
  private readonly patience = new DelayedTask();
  private leaveKeyboard?: () => void;
  /** The options could not be loaded. */
  @property({ type: Boolean }) isMissing = false;

  async getLocalSearchValue(): Promise<string> {
    return this.listsRecords ? this.records.searchText : this.list.searchText;
  }

  /** Keeps space below the list for the keyboard, which covers the end of it. */
  async setScrollSpacerHeight(height?: number): Promise<void> {
    this.style.setProperty('--keyboard', `${height ?? 0}px`);
  }

  async setFocus(): Promise<void> {
    await this.updateComplete;
    if (this.listsRecords) return isWebHost(this) ? this.records.focusSearch() : undefined;
    const search = isWebHost(this) ? this.renderRoot.querySelector<HTMLElement>('.search input') : null;
    (search ?? this.renderRoot.querySelector<HTMLElement>('.options'))?.focus();
  }

  /**
   * Called before the user closes the list without pressing a button. On the phone, a list for several options then saves
   * the choice.
   */
  async beforeDismiss(): Promise<void> {
    await (this.multiple && !isWebHost(this) ? this.save() : dismissTopModal(undefined, this));
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // The panel has faded out before it was moved to show it over the whole page, so it has to be made visible again.
    for (const animation of this.getAnimations()) animation.cancel();
    // On Android the system makes room for the keyboard itself.
    if (isNativeShell() && !isAndroidDevice())
      this.leaveKeyboard = followKeyboard((height) => this.setScrollSpacerHeight(height));
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.leaveKeyboard?.();
    this.searching.drop();
    this.patience.drop();
  }

  protected override componentWillLoad(): void {
    this.readValue();
    this.waitForList();
  }

  protected waitForList(): void {
    this.patience.drop();
    if (!this.isLoading || this.isLocal) return;
    this.isMissing = false;
    this.patience.put(async () => void Object.assign(this, { isLoading: false, isMissing: true }), PATIENCE);
  }

  protected readValue(): void {
    const { multiple, max: maximum, idAttributeName } = this;
    this.selection = new Selection(this.returnQuery ? null : this.value, {
      multiple,
      maximum,
      idOnly: this.keepsIds,
      idAttributeName,
      keepsOne: this.disableSingleDeselection,
    });
    this.chosen = [...new Set([...this.chosen, ...this.selection.entries])];
  }

  protected onValuesSet(): void {
    this.isLoading = this.isMissing = false;
    this.records.answered();
  }

  protected onMissing(): void {
    if (this.isMissing) this.records.stopWaiting();
  }

  /** Whether the selection contains ids or texts, not records. Entries that the user has typed himself are texts. */
  get keepsIds(): boolean {
    return this.idOnly || this.allowCustomTag || this.tag;
  }

  get allowsTyped(): boolean {
    return (this.allowCustomTag || this.allowCustomValue || this.tag) && !this.isFilter && !this.forceDisableCustomTags;
  }

  /** Whether the options are records. Tags and icons are plain values. */
  get listsRecords(): boolean {
    return !this.isLocal && !this.tag && !!this.collectionName && this.collectionName !== 'icons';
  }

  protected override hostClasses() {
    return { expanded: this.gridIsExpanded };
  }

  protected override render(): unknown {
    const isWeb = isWebHost(this);
    const hasSearch = !this.forceHideSearch && (!this.isLocal || this.values.length > SEARCH_FROM || this.allowsTyped);
    const header = !this.hideHeader && (!isWeb || this.showHeaderWeb || this.gridIsExpanded) ? this.renderHeader() : nothing;
    if (this.listsRecords) {
      const records = this.records.render(this.onRecordChosen, (text) => this.addTyped(text));
      return [header, records, this.gridIsExpanded && this.multiple ? this.renderFooter() : nothing];
    }
    return html`
      ${header}
      ${this.isFilter && this.tag ? renderOperatorChoice(OPERATORS, this.selectedFilterOperator, this.onOperator) : nothing}
      ${
        hasSearch
          ? this.list.renderSearch({
              placeholder: translateKey(this.allowsTyped ? 'SEARCHORADD' : 'SEARCH'),
              onInput: this.onSearch,
              onEnter: this.onEnter,
            })
          : nothing
      }
      ${this.renderTyped()}
      ${this.list.render({
        items: this.offered,
        selection: this.selection,
        titleOf: this.titleOf,
        colorOf: this.valuesColor?.length ? (item) => colorOfValue(this.valuesColor, item) : undefined,
        renderOption:
          this.valuesIcon?.length || this.collectionName === 'icons' ? (item) => this.renderWithIcon(item) : undefined,
        choose: this.choose,
        label: pickerTitle(this.entityType ?? this.collectionName, this.multiple),
        scrolls: true,
        isFound: !this.isLocal,
        isSearching: this.isSearching,
        reachedEnd: this.isLocal ? undefined : this.fetchNextPage,
      })}
      ${this.renderState()}
    `;
  }

  private readonly onOperator = (event: CustomEvent<string>): void => {
    event.stopPropagation();
    this.selectedFilterOperator = event.detail;
    this.emit('filterRadioToggled', event.detail);
  };

  /**
   * The options, with chosen entries that are not among them at the top, so that, for example, a mistyped tag can be removed
   * again.
   */
  private get offered(): readonly unknown[] {
    if (!this.tag && !this.allowsTyped) return this.values;
    const search = plainText(this.list.searchText.trim());
    const known = new Set(this.values.map(this.titleOf));
    const titles = this.chosen.map((entry) => [entry, this.titleOf(entry)] as const);
    const others = titles.filter(([, title]) => !known.has(title) && plainText(title).includes(search));
    return [...others.map(([entry]) => entry), ...this.values];
  }

  private readonly titleOf = (item: unknown): string => titleOfChoice(item, this.useTranslate);

  private renderHeader() {
    const kind = this.entityType ?? this.collectionName;
    const { entries } = this.selection;
    const heading = (!entries.length && this.heading) || pickerTitle(kind, this.multiple, entries);
    return html`
      <header>
        ${dialogHeading(this, heading)}
        ${
          this.multiple && !this.gridIsExpanded
            ? html`
                <zux-button fill="transparent" color="app-color" @click=${this.save}>${translateKey('ZUVEXADONE')}</zux-button>
              `
            : nothing
        }
      </header>
    `;
  }

  private renderFooter() {
    return html`
      <footer><zux-button color="app-color" @click=${this.save}>${translateKey('ZUVEXADONE')}</zux-button></footer>
    `;
  }

  private renderWithIcon(item: unknown) {
    const title = this.titleOf(item);
    const own = this.collectionName === 'icons' ? (item as { icon?: string }).icon : undefined;
    const icon = own ?? lookOf(this.valuesIcon, storedValueOf(item)) ?? lookOf(this.valuesIcon, title);
    return html`
      ${
        icon
          ? html`
              <zux-icon name=${icon} size="small"></zux-icon>
            `
          : nothing
      }
      <span class="title">${title}</span>
      <span class="mark ${this.multiple ? '' : 'round'} ${this.selection.has(item) ? 'on' : ''}"></span>
    `;
  }

  /** The option whose title is in the search box. */
  private get named(): unknown {
    const text = searchedText(this.list.searchText.trim());
    return text ? this.values.find((item) => searchedText(this.titleOf(item)) === text) : undefined;
  }

  /** The text in the search box, if it can be added as a new entry. */
  private get typed(): string {
    return this.allowsTyped && this.named === undefined ? this.list.searchText.trim() : '';
  }

  private get isSearching(): boolean {
    return !this.isLocal && (this.searching.isWaiting || (this.isLoading && !!this.list.searchText));
  }

  /** While a search runs, and when it has found nothing, Enter means what was typed. */
  private readonly onEnter = (): void => {
    const { typed, named } = this;
    if (!this.isSearching && !this.list.isEmpty) return;
    if (typed) void this.addTyped(typed);
    else if (named !== undefined) void this.choose(named);
  };

  private renderTyped() {
    const text = this.typed;
    if (!text) return nothing;
    return html`
      <button type="button" class="typed" @click=${() => this.addTyped(text)}>
        <zux-icon name="plus" size="small"></zux-icon>
        ${translateKey('ADDTYPED', { text })}
      </button>
    `;
  }

  private renderState() {
    if (this.isLoading && !this.isLocal) {
      return html`
        <zux-loader class="state"></zux-loader>
      `;
    }
    if (!this.list.isEmpty) return nothing;
    const none = this.entityType === 'googlemaps' && this.list.searchText ? 'ADDRESSNOTFOUND' : 'NORESULTS';
    const text = this.isMissing ? 'LISTNOTLOADED' : this.allowsTyped && !this.list.searchText ? 'TYPETOADD' : none;
    return html`
      <p class="state" role="status">${translateKey(text)}</p>
    `;
  }

  private readonly onSearch = (text: string): void => {
    this.list.search(text);
    if (this.isLocal) return;
    this.searching.put(async () => this.fetch(0), SEARCH_PAUSE);
  };

  private readonly fetchNextPage = (): void => {
    const isComplete = this.total !== undefined ? this.values.length >= this.total : this.values.length % this.pageSize > 0;
    if (!this.isLoading && !isComplete && this.values.length) this.fetch(Math.ceil(this.values.length / this.pageSize));
  };

  fetch(currentPage: number, search = this.list.searchText, narrowed: Partial<FetchDetail> = {}): void {
    this.isLoading = true;
    const { pageSize, values: tmpValues } = this;
    this.emit<FetchDetail>('fetchData', { search, appendData: currentPage > 0, currentPage, pageSize, tmpValues, ...narrowed });
  }

  /** Shows the list over the whole page. For this the panel closes, and `showPicker` opens the same dialog again. */
  async expand(): Promise<void> {
    const { ModelRegistry } = await import('@models');
    const { collectionName = '' } = this;
    this.model = { id: collectionName, fields: ModelRegistry.getFilterableFields(collectionName) };
    this.gridIsExpanded = true;
    if (collectionName === 'files' && this.pageSize < TILES) {
      this.pageSize = TILES;
      this.fetch(0, this.records.searchText);
    }
    await dismissTopModal(undefined, this);
  }

  private readonly choose = async (item: unknown): Promise<void> => {
    const chosen = this.selection.toggle(item);
    if (chosen === this.selection && !this.multiple) return dismissTopModal(undefined, this);
    this.selection = chosen;
    if (isWebHost(this)) this.emit('updateSelection', chosen.value);
    return this.multiple ? undefined : this.save();
  };

  private readonly onRecordChosen = async (chosen: unknown): Promise<void> => {
    if (this.returnQuery) {
      if (isWebHost(this)) this.emit('updateQuery', await this.records.getQuery());
      return;
    }
    this.selection = new Selection(chosen, this.selection.rules);
    if (isWebHost(this)) this.emit('updateSelection', chosen);
    return this.multiple ? undefined : this.save();
  };

  private async addTyped(text: string): Promise<void> {
    if (isWebHost(this)) {
      this.emit('customTagAdded', text);
      return dismissTopModal(undefined, this);
    }
    if (!this.selection.has(text)) this.selection = this.selection.toggle(text);
    return this.save();
  }

  private readonly save = async (): Promise<void> => {
    if (this.returnQuery) return dismissTopModal(await this.records.getQuery(), this);
    const { value } = this.selection;
    return dismissTopModal(isEmptyValue(value) && !this.multiple ? null : value, this);
  };
}
