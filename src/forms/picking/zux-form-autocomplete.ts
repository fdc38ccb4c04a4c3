/**
 * The picker: one or several entries of a list, which is given or which its owner fetches. The field never fetches: it
 * asks with `fetchData` and gets the candidates by `updateValues`.
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { tabStop } from '@design-system/foundation/fields/tab-stop';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { type ValueLook, colorOfValue, lookOf, titleOfChoice } from '@design-system/foundation/fields/choices';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { runInputValidation } from '@design-system/foundation/fields/form-input-helpers';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { isWebHost } from '@design-system/foundation/helpers/device';
import { sendHostRequest } from '@design-system/foundation/helpers/host-bridge';
import { isRecordId } from '@design-system/foundation/helpers/ids';
import { Selection } from '@design-system/foundation/helpers/selection';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { showConfirm } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { operatorLabel } from '../filters/filter-captions';
import { renderPlace, renderPreviews } from './picker-extras';
import { countPicked, pickerIcon, pickerTitle } from './picker-titles';
import { prepareFiles } from './own-files';
import { showPicker } from './show-picker';
import type { FetchDetail, ZuxFormAutocompleteDialog } from './zux-form-autocomplete-dialog';
import { pickerStyles } from './zux-form-autocomplete.styles';

const SUFFIX = 'SELECTED';

@customElement('zux-form-autocomplete')
export class ZuxFormAutocomplete extends ZuxCompositeField {
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, pickerStyles];
  static override watchers = {
    ...ZuxCompositeField.watchers,
    values: ['onValuesSet'],
    idOnlyInitialSelection: ['onValuesSet'],
  };

  /** The candidates: texts, numbers, or records. */
  @property({ attribute: false }) values: readonly unknown[] | null = [];
  @property({ type: Boolean }) multiple = false;
  @property({ type: Number }) max?: number | null;
  /** The value holds ids, or what `idAttributeName` names, instead of records. */
  @property({ type: Boolean }) idOnly = false;
  @property() idAttributeName?: string;
  /** The records of the ids that the field begins with. */
  @property({ attribute: false }) idOnlyInitialSelection?: unknown;
  @property() entityType?: string;
  @property() collectionName?: string;
  @property({ attribute: false }) customModel?: unknown;
  @property() displayType = 'card-list';
  /** The value is a query that stands for the choice, which may also be everything. */
  @property({ type: Boolean }) returnQuery = false;
  @property({ type: Boolean }) tag = false;
  @property({ type: Number }) pageSize = 20;
  /** `values` is the whole list; so it is when there are some at the start, unless this says no. */
  @property({ attribute: false }) isLocal?: boolean;
  @property({ type: Boolean }) allowCustomTag = false;
  @property({ type: Boolean }) forceDisableCustomTags = false;
  @property() multipleSelectionSuffix = SUFFIX;
  @property({ type: Boolean }) hideSelectionFromInput = false;
  @property({ type: Boolean }) disableSingleDeselection = false;
  @property({ type: Boolean }) forceHideSearch = false;
  @property({ type: Boolean }) hideHeader = false;
  @property({ type: Boolean }) useTranslate = false;
  @property() placeholder?: string;
  @property() iconPrefix?: string;
  @property({ attribute: false }) valuesIcon: ValueLook[] = [];
  @property({ attribute: false }) valuesColor: ValueLook[] = [];
  @property({ attribute: false }) clearable = true;
  @property({ reflect: true }) size = 'large';
  @property({ type: Boolean, reflect: true }) inline = false;
  @property() extraClass?: string;
  @property({ type: Number }) inputTabIndex?: number;
  /** What is missing can be created beside the field. */
  @property({ type: Boolean }) allowCreate = false;
  @property({ attribute: false }) createWith?: object;
  /** Narrows a list: what is chosen may also be what is not wanted. */
  @property({ type: Boolean }) isFilter = false;
  @property() filterOperator = 'in';
  /** Shows where the chosen place lies. */
  @property({ type: Boolean }) showMap = false;
  /** Shows each chosen entry as a card of this kind. */
  @property() previewEntityType?: string;
  // Of files from the user's own computer
  @property() accept?: string;
  @property() crop?: string;
  @property({ type: Number }) maxWidth?: number;
  @property({ type: Number }) maxHeight?: number;
  /** The value that the field begins with is still to be uploaded. */
  @property({ type: Boolean }) uploadInitialValue = false;
  @state() private total?: number;
  @state() private isOpen = false;
  /** Files that are on their way: the answer is not complete without them. */
  @state() uploading?: Promise<void>;
  @state() private isAdding = false;
  @state() private isUnreachable = false;

  private endUpload?: () => void;
  private dialog?: ZuxFormAutocompleteDialog;
  private search: FetchDetail | null = null;
  /** Records that were candidates once: an id keeps its name when the list goes on. */
  private readonly known = new Map<unknown, unknown>();

  /** The owner delivers candidates. `opens`: the field opens unless it is open. */
  async updateValues(values: readonly unknown[], opens = false, total?: number): Promise<void> {
    this.values = values;
    this.total = total;
    this.isUnreachable = false;
    this.remember(values);
    const { dialog } = this;
    if (dialog) Object.assign(dialog, { values, total, isLoading: false, idOnlyInitialSelection: this.knownRecords });
    else if (opens) await this.open();
  }

  /** The owner cannot deliver any: the list says so, and what was chosen before is counted when nobody knows its name. */
  async failLoading(): Promise<void> {
    this.isUnreachable = true;
    if (this.dialog) Object.assign(this.dialog, { isLoading: false, isMissing: true });
  }

  /** Takes a new selection: an entry, a list of them, or nothing. */
  async selectValue(chosen: unknown): Promise<void> {
    if (this.returnQuery) return void (await this.setValue(chosen ?? null));
    const isList = this.multiple && !Array.isArray(chosen);
    await this.setValue(isList ? new Selection(chosen, this.selection.rules).value : (chosen ?? null));
  }

  /** Asks for the candidates once more, as they were asked for last. */
  async refresh(): Promise<void> {
    if (this.search) this.fetch({ ...this.search, ...(this.returnQuery && { selectionQuery: this.localValue }) });
  }

  /** The owner has stored files: they are chosen, beside those that were. */
  async insertValue(files: unknown, hasFailed?: unknown): Promise<void> {
    if (!hasFailed) {
      await this.addToChoice([files].flat());
      this.endUpload?.();
      return;
    }
    // Whoever saves meanwhile means to save it with the file.
    this.validity = false;
    this.emit('validityChanged', false);
    this.endUpload?.();
    await showConfirm(translateKey('FILEPONDLABELFILELOADERROR'), [translateKey('ZUVEXAOK')], null, null, null, true);
    await runInputValidation(this, this.localValue, true);
  }
  fileUploaded = this.insertValue;

  async hideContainer(): Promise<void> {
    await this.dialog?.beforeDismiss();
  }

  protected override hostClasses() {
    return {
      'swiper-no-swiping': true,
      selected: this.count > 0,
      focused: this.isOpen,
      [this.extraClass ?? '']: true,
    };
  }

  protected override componentWillLoad(): void | Promise<void> {
    if (this.isLocal === undefined) this.isLocal = Boolean(this.values?.length);
    this.onValuesSet();
    return super.componentWillLoad();
  }

  protected override componentDidLoad(): void {
    // Ids say nothing without their records.
    if (this.idOnly && !this.isLocal && this.unknownIds.length) this.fetch(this.firstPage);
    if (!this.uploadInitialValue || !this.count) return;
    const value = this.localValue;
    this.startUpload();
    this.hand(Array.isArray(value) && this.max ? value.slice(0, this.max) : value);
  }

  protected onValuesSet(): void {
    this.remember([this.idOnlyInitialSelection, this.values ?? []].flat());
  }

  protected override renderReadonly() {
    const titles = this.selection.entries.map((entry) => this.titleOf(entry));
    return html`
      <p>${titles.map((title, index) => this.renderTag(title, this.selection.entries[index]))}</p>
      ${this.renderExtras()}
    `;
  }

  protected override renderEditable() {
    const { disabled, isOpen, iconPrefix } = this;
    const icon = this.tag ? 'tag' : pickerIcon(this.kind, iconPrefix);
    const isEmpty = this.hideSelectionFromInput || !this.count;
    return html`
      <div class="input-container" @click=${this.open}>
        ${
          icon
            ? html`
                <zux-icon class="prefix" name=${icon} size="small"></zux-icon>
              `
            : nothing
        }
        <button
          type="button"
          class="entity-content ${isEmpty ? 'unselected' : 'selected'}"
          role="combobox"
          aria-haspopup="listbox"
          aria-expanded=${isOpen}
          aria-label=${[...new Set([this.ariaLabel, this.text])].filter(Boolean).join(': ')}
          aria-description=${this.ariaDescription || nothing}
          aria-required=${this.required}
          aria-invalid=${this.showsError}
          aria-describedby="error"
          tabindex=${tabStop(this.inputTabIndex)}
          title=${this.selection.count() > 1 ? this.selection.entries.map((entry) => this.titleOf(entry)).join(', ') : nothing}
          ?disabled=${disabled}
          @keydown=${this.onKeyDown}
        >
          ${this.renderChosen()}
        </button>
        ${
          this.clearable && !disabled && !isEmpty && !this.disableSingleDeselection
            ? iconButton({ icon: 'cross', label: translateKey('CLEAR'), cssClass: 'clear', skipped: true, action: this.onClear })
            : nothing
        }
        ${disabled ? nothing : this.renderWaysToAdd()}
        <zux-icon class="arrow" name=${isOpen ? 'arrow-up' : 'arrow-down'} size="small"></zux-icon>
      </div>
      ${this.renderExtras()}
    `;
  }

  private get selection(): Selection {
    const { multiple, max: maximum, idAttributeName, disableSingleDeselection: keepsOne } = this;
    return new Selection(this.returnQuery ? null : this.localValue, {
      multiple,
      maximum,
      idAttributeName,
      keepsOne,
      idOnly: this.idOnly,
    });
  }

  private get kind(): string | undefined {
    return this.tag ? 'tags' : (this.entityType ?? this.collectionName);
  }

  /** Of how many records the value tells, as entries or by a query. */
  private get count(): number {
    return this.returnQuery ? ((this.localValue as { total?: number } | null)?.total ?? 0) : this.selection.count();
  }

  /** Somebody who was picked shows their face. */
  private renderChosen() {
    const { kind, text } = this;
    const [item] = this.selection.entries.map((entry) => this.recordOf(entry));
    const isPerson = (kind === 'user' || kind === 'users') && item !== null && typeof item === 'object';
    if (!isPerson || this.selection.count() !== 1 || this.hideSelectionFromInput) return text;
    const card = { item, entityType: kind, displayType: 'card-tag', readonly: true };
    return lateElement('zux-entity', card, { placeholder: text });
  }

  /** The chosen entry, the number of several, or what to do. */
  private get text(): string {
    const { kind } = this;
    if (this.hideSelectionFromInput || !this.count) {
      return this.placeholder ? translateKey(this.placeholder) : pickerTitle(kind, this.multiple);
    }
    if (this.returnQuery) return pickerTitle(kind, true, this.count);
    const { entries } = this.selection;
    const isExcluded = this.isFilter && this.filterOperator !== 'in';
    return isExcluded ? `${operatorLabel(this.filterOperator)} ${this.textOf(entries)}` : this.textOf(entries);
  }

  private textOf(entries: readonly unknown[]): string {
    const { kind } = this;
    if (entries.length === 1) return this.titleOf(entries[0]);
    // Few and short ones are named.
    if (!this.multipleSelectionSuffix) return entries.map((entry) => this.titleOf(entry)).join(', ');
    const records = entries.map((entry) => this.recordOf(entry));
    const count = countPicked(kind, records) || (this.isUnreachable ? entries.length : 0);
    if (this.multipleSelectionSuffix === SUFFIX) return pickerTitle(kind, true, count);
    return `${count} ${translateKey(this.multipleSelectionSuffix)}`;
  }

  /** A record that does not exist yet, or a file of one's own. */
  private renderWaysToAdd() {
    const isFiles = this.collectionName === 'files' && !this.tag && isWebHost(this);
    if (this.uploading || this.isAdding) {
      return html`
        <zux-loader size="small"></zux-loader>
      `;
    }
    return html`
      ${this.allowCreate && !isFiles ? iconButton({ icon: 'plus', label: translateKey('ADD'), skipped: false, action: this.onAdd }) : nothing}
      ${
        isFiles
          ? html`
              ${iconButton({ icon: 'file-upload', label: translateKey('UPLOADFILE'), skipped: false, action: this.onBrowse })}
              <input
                type="file"
                hidden
                accept=${this.accept ?? '*'}
                ?multiple=${this.multiple}
                @click=${(event: Event) => event.stopPropagation()}
                @change=${this.onFiles}
              />
            `
          : nothing
      }
    `;
  }

  private readonly onAdd = async (event: Event): Promise<void> => {
    event.stopPropagation();
    if (this.isAdding) return;
    this.isAdding = true;
    try {
      const { collectionName, customModel, createWith } = this;
      const params = { collectionName, customModel, createWith };
      const answer = await sendHostRequest<NewEntry>({ type: 'field-autocomplete-add', params });
      if (!answer?.data) return;
      if (answer.override) await this.updateValues([answer.data].flat());
      else await this.addToChoice([answer.data]);
    } finally {
      this.isAdding = false;
    }
  };

  private async addToChoice(records: unknown[]): Promise<void> {
    this.values = [...records, ...(this.values ?? [])];
    this.remember(records);
    if (this.dialog) this.dialog.values = this.values;
    await this.selectValue(this.selection.add(records).value);
    if (this.dialog) this.dialog.value = this.localValue;
  }

  private readonly onBrowse = (event: Event): void => {
    event.stopPropagation();
    this.renderRoot.querySelector<HTMLInputElement>('input[type=file]')?.click();
  };

  private readonly onFiles = async (event: Event): Promise<void> => {
    event.stopPropagation();
    const input = event.target as HTMLInputElement;
    const chosen = [...(input.files ?? [])];
    // The same file can be chosen again.
    input.value = '';
    if (!chosen.length) return;
    this.startUpload();
    const files = await prepareFiles(chosen, this);
    if (files?.length) this.hand(this.multiple ? files : files[0]);
    else this.endUpload?.();
  };

  private startUpload(): void {
    this.uploading = new Promise((resolve) => {
      this.endUpload = () => {
        this.uploading = undefined;
        resolve();
      };
    });
  }

  /** Its owner uploads. */
  private hand(files: unknown): void {
    this.emit('fetchCustomData', { files });
  }

  private renderExtras() {
    const records = this.selection.entries.map((entry) => this.recordOf(entry));
    const remove = (index: number) => this.selectValue(this.selection.toggle(this.selection.entries[index]).value);
    return [
      this.showMap ? renderPlace(records[0], this.isFixed) : nothing,
      this.previewEntityType
        ? renderPreviews(records, this.previewEntityType, this.isFixed || this.disabled ? undefined : remove)
        : nothing,
    ];
  }

  private remember(records: readonly unknown[]): void {
    if (!this.idOnly) return;
    for (const record of records) {
      const id = (record as Record<string, unknown> | null)?.[this.idAttributeName ?? '_id'];
      if (id !== undefined) this.known.set(id, record);
    }
  }

  private get knownRecords(): unknown[] {
    return [...this.known.values()];
  }

  private get unknownIds(): unknown[] {
    return this.selection.entries.filter((id) => !this.known.has(id));
  }

  private recordOf(entry: unknown): unknown {
    return this.idOnly ? (this.known.get(entry) ?? entry) : entry;
  }

  private titleOf(entry: unknown): string {
    const record = this.recordOf(entry);
    if (!this.idOnly || !isRecordId(record)) return titleOfChoice(record, this.useTranslate);
    // Its name is on the way, or out of reach.
    return this.isUnreachable ? pickerTitle(this.kind, true, 1) : '…';
  }

  private renderTag(title: string, entry: unknown) {
    const color = colorOfValue(this.valuesColor, entry);
    const icon = lookOf(this.valuesIcon, entry);
    return html`
      <span class="tag" style=${color ? `--chosen:${color}` : nothing}>
        ${
          icon
            ? html`
                <zux-icon name=${icon} size="small"></zux-icon>
              `
            : nothing
        }
        ${title}
      </span>
    `;
  }

  /** The candidates are those of a search that is over. */
  private get wasNarrowed(): boolean {
    const { search, tags, sortsAndFilters } = this.search ?? {};
    return Boolean(search || tags?.length || sortsAndFilters);
  }

  private get firstPage(): FetchDetail {
    return { search: null, appendData: false, currentPage: 0, pageSize: this.pageSize, tmpValues: this.values ?? [] };
  }

  private fetch(detail: FetchDetail): void {
    this.search = detail;
    this.emit('fetchData', detail);
  }

  private readonly onClear = (event: Event): void => {
    event.stopPropagation();
    void this.setValue(this.multiple ? [] : null);
  };

  private onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault();
      void this.open();
    } else if ((event.key === 'Backspace' || event.key === 'Delete') && this.clearable && this.selection.count())
      this.onClear(event);
  }

  private readonly open = async (): Promise<void> => {
    if (this.disabled || this.isOpen) return;
    this.isOpen = true;
    const isWeb = isWebHost(this);
    if (isWeb) this.emit('webAutocompleteOpened');
    try {
      await import('./zux-form-autocomplete-dialog');
      const chosen = await this.askInDialog(() => this.present());
      if (chosen !== undefined) await this.selectValue(chosen);
    } finally {
      this.isOpen = false;
      this.dialog = undefined;
      if (isWeb) this.emit('webAutocompleteClosed', this.selection.value);
    }
  };

  /** Resolves with the choice, or with nothing when the list was left or has told of each choice already. */
  private async present(): Promise<unknown> {
    const { multiple, useTranslate, valuesColor, valuesIcon, total, pageSize, idOnly, idAttributeName, max, isLocal } = this;
    const { forceHideSearch, hideHeader, tag, allowCustomTag, forceDisableCustomTags, disableSingleDeselection } = this;
    const { collectionName, customModel, displayType, returnQuery } = this;
    const dialog = Object.assign(document.createElement('zux-form-autocomplete-dialog') as ZuxFormAutocompleteDialog, {
      multiple,
      useTranslate,
      valuesColor,
      valuesIcon,
      total,
      pageSize,
      idOnly,
      idAttributeName,
      max,
      isLocal,
      forceHideSearch,
      hideHeader,
      tag,
      allowCustomTag,
      forceDisableCustomTags,
      // Whoever chooses the same again means it.
      disableSingleDeselection: disableSingleDeselection || (this.required && !multiple),
      collectionName,
      customModel,
      displayType,
      returnQuery,
      idOnlyInitialSelection: this.knownRecords,
      isFilter: this.isFilter,
      selectedFilterOperator: this.filterOperator,
      entityType: tag ? 'tags' : this.entityType,
      // What it asks in its own words; else the kind of record says it.
      heading: this.placeholder ? translateKey(this.placeholder) : this.kind ? undefined : (this.ariaLabel ?? undefined),
      values: isLocal || !this.wasNarrowed ? (this.values ?? []) : [],
      value: this.hideSelectionFromInput ? null : this.localValue,
      isLoading: !isLocal,
    });
    this.dialog = dialog;
    const isWeb = isWebHost(this);
    dialog.addEventListener('updateSelection', (event) => void this.selectValue((event as CustomEvent).detail));
    dialog.addEventListener('updateQuery', ({ detail }: CustomEventInit) => void (detail && this.selectValue(detail)));
    dialog.addEventListener('customTagAdded', ({ detail }: CustomEventInit<string>) => {
      void this.selectValue(this.selection.add([detail]).value);
    });
    dialog.addEventListener('fileUpload', (event) => this.onBrowse(event));
    dialog.addEventListener('filterRadioToggled', ({ detail }: CustomEventInit<string>) => {
      this.filterOperator = detail ?? 'in';
      // The form keeps it beside the answer, which then counts anew.
      this.emit('extraDataChanged', [{ key: `${this.name}operator`, value: this.filterOperator }]);
      if (this.count) void this.selectValue(this.selection.value);
    });
    dialog.addEventListener('fetchData', (event) => this.fetch((event as CustomEvent<FetchDetail>).detail));
    if (!isLocal) this.fetch(this.firstPage);
    const chosen = await showPicker(dialog, this.inputContainer ?? this);
    return isWeb ? undefined : chosen;
  }
}

interface NewEntry {
  data?: unknown;
  /** The data are all candidates that there are now. */
  override?: boolean;
}
