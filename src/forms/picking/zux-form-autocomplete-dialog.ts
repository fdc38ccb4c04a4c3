/**
 * The list from which a picker chooses: a panel beside it on the desktop, a sheet on the phone. It holds the whole list,
 * or asks for its pages by `fetchData` and gets them in `values`.
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { type ValueLook, colorOfValue, lookOf, storedValueOf, titleOfChoice } from '@design-system/foundation/fields/choices';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { isAndroidDevice, isNativeShell, isWebHost } from '@design-system/foundation/helpers/device';
import { followKeyboard } from '@design-system/foundation/helpers/keyboard';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { Selection } from '@design-system/foundation/helpers/selection';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { OptionList } from '../choosing/option-list';
import { optionListStyles } from '../choosing/option-list.styles';
import { renderOperatorChoice } from '../filters/operator-choice';
import { pickerTitle } from './picker-titles';
import { RecordList } from './record-list';
import { pickerDialogStyles } from './zux-form-autocomplete-dialog.styles';

const SEARCH_PAUSE = 500;
/** A record has many tags. */
const OPERATORS = ['in', 'notin', 'all'];
/** Nobody waits longer for a list, as without a network. */
const PATIENCE = 15_000;
/** So many files fill a page. */
const TILES = 36;
/** Shorter lists are read faster than searched. */
const SEARCH_FROM = 8;

/** A page of candidates, as the field's owner is asked for it. */
export interface FetchDetail {
  /** What the records are narrowed by in the expanded list. */
  sortsAndFilters?: SortsAndFilters | null;
  tags?: string[] | null;
  /** Of a field whose value is a query, when it asks once more. */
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
  static override watchers = {
    value: ['readValue'],
    values: ['onValuesSet'],
    isLoading: ['waitForList'],
    isMissing: ['onMissing'],
  };

  @property({ attribute: false }) values: readonly unknown[] = [];
  @property({ attribute: false }) value?: unknown;
  @property({ type: Boolean }) multiple = false;
  /** `values` is the whole list. */
  @property({ type: Boolean }) isLocal = false;
  @property() entityType?: string;
  /** What is asked, where the kind of entry has no name. */
  @property() heading?: string;
  /** Of which records there is a list; without it the candidates are plain values. */
  @property() collectionName?: string;
  @property({ attribute: false }) customModel?: unknown;
  @property() displayType = 'card-list';
  /** The choice is a query, which may also mean everything. */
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
  /** Asks whether the chosen ones are wanted, or all others. */
  @property({ type: Boolean }) isFilter = false;
  @property() selectedFilterOperator?: string;
  /** On the desktop: over the whole page, with the filters of the records. */
  @property({ type: Boolean }) gridIsExpanded = false;
  /** The fields by which records can be narrowed there. */
  @property({ attribute: false }) model?: { id?: string; fields?: unknown[] } | null;
  @property({ type: Boolean }) isLoading = true;
  @property({ reflect: true }) placement: 'below' | 'above' = 'below';
  @state() private selection = new Selection();
  /** Also what was taken away since the list was opened. */
  private chosen: readonly unknown[] = [];

  private readonly list = new OptionList(this);
  private readonly records = new RecordList(this);
  private readonly searching = new DelayedTask();
  private readonly patience = new DelayedTask();
  private leaveKeyboard?: () => void;
  /** The candidates could not be loaded. */
  @property({ type: Boolean }) isMissing = false;

  async getLocalSearchValue(): Promise<string> {
    return this.listsRecords ? this.records.searchText : this.list.searchText;
  }

  /** Room below the list, where the keyboard covers it. */
  async setScrollSpacerHeight(height?: number): Promise<void> {
    this.style.setProperty('--keyboard', `${height ?? 0}px`);
  }

  async setFocus(): Promise<void> {
    await this.updateComplete;
    if (this.listsRecords) return isWebHost(this) ? this.records.focusSearch() : undefined;
    const search = isWebHost(this) ? this.renderRoot.querySelector<HTMLElement>('.search input') : null;
    (search ?? this.renderRoot.querySelector<HTMLElement>('.options'))?.focus();
  }

  /** The modal asks before it closes without a choice: a sheet to choose several from is done then. */
  async beforeDismiss(): Promise<void> {
    await (this.multiple && !isWebHost(this) ? this.save() : dismissTopModal(undefined, this));
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // The panel has faded away; over the whole page it comes back.
    for (const animation of this.getAnimations()) animation.cancel();
    // Android makes room itself.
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
    this.isLoading = false;
    this.records.answered();
  }

  protected onMissing(): void {
    if (this.isMissing) this.records.stopWaiting();
  }

  /** Also typed entries are texts. */
  get keepsIds(): boolean {
    return this.idOnly || this.allowCustomTag || this.tag;
  }

  get allowsTyped(): boolean {
    return (this.allowCustomTag || this.allowCustomValue || this.tag) && !this.isFilter && !this.forceDisableCustomTags;
  }

  /** Tags and icons are plain values. */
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
              onEnter: () => void (this.typed && this.list.isEmpty && !this.isLoading && this.addTyped(this.typed)),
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

  /** What was chosen stands above, also when nobody offers it, such as a tag typed by mistake: it can be taken back. */
  private get offered(): readonly unknown[] {
    if (!this.tag && !this.allowsTyped) return this.values;
    const search = this.list.searchText.trim().toLowerCase();
    const known = new Set(this.values.map(this.titleOf));
    const titles = this.chosen.map((entry) => [entry, this.titleOf(entry)] as const);
    const others = titles.filter(([, title]) => !known.has(title) && title.toLowerCase().includes(search));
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

  /** An entry of its own that can be added. */
  private get typed(): string {
    const text = this.list.searchText.trim();
    const isThere = this.values.some((item) => this.titleOf(item).toLowerCase() === text.toLowerCase());
    return this.allowsTyped && !isThere ? text : '';
  }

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
    const text = this.isMissing ? 'LISTNOTLOADED' : this.allowsTyped && !this.list.searchText ? 'TYPETOADD' : 'NORESULTS';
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

  /** On to the whole page: the panel closes, and whoever opened it opens the same list there. */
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
