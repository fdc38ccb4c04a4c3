/**
 * The picker: a field to choose one or several options. It is given all of them, or its owner loads them page by page. The
 * picker itself loads nothing: it asks with the event `fetchData` and gets the options by `updateValues`.
 */
import type { Watchers } from '@design-system/foundation/zux-element';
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
import { isWebHost } from '@helpers/device';
import { sendHostRequest } from '@helpers/host-bridge';
import { isRecordId } from '@helpers/ids';
import { Selection } from '@helpers/selection';
import { translateKey } from '@helpers/texts';
import { showConfirm } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import type { ChoosingButton } from '@models/form-field';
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
  static override watchers: Watchers<ZuxFormAutocomplete> = {
    ...ZuxCompositeField.watchers,
    values: (autocomplete) => autocomplete.onValuesSet(),
    idOnlyInitialSelection: (autocomplete) => autocomplete.onValuesSet(),
  };

  /** The options: texts, numbers or records. */
  @property({ attribute: false }) values: readonly unknown[] | null = [];
  @property({ type: Boolean }) multiple = false;
  @property({ type: Number }) max?: number | null;
  /** The value contains ids (or the attribute named by `idAttributeName`) instead of records. */
  @property({ type: Boolean }) idOnly = false;
  @property() idAttributeName?: string;
  /** The records whose ids the field has at the start. */
  @property({ attribute: false }) idOnlyInitialSelection?: unknown;
  @property() entityType?: string;
  @property() collectionName?: string;
  @property({ attribute: false }) customModel?: unknown;
  @property() displayType = 'card-list';
  /** The value is a query for the chosen records, which may also mean all of them. */
  @property({ type: Boolean }) returnQuery = false;
  @property({ type: Boolean }) tag = false;
  @property({ type: Number }) pageSize = 20;
  /** Whether `values` contains all options. If it is not set, this is assumed when there are any at the start. */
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
  /** Where nothing is chosen yet, the field takes the first option by itself. */
  @property({ type: Boolean }) autoselect = false;
  /** Adds a button to create a record that is missing in the list. */
  @property({ type: Boolean }) allowCreate = false;
  @property({ attribute: false }) createWith?: object;
  /** Buttons that choose something without the list. */
  @property({ attribute: false }) extraButton?: { title: string; buttons: ChoosingButton[] };
  /** The picker is used as a filter: the user can also exclude what he chooses. */
  @property({ type: Boolean }) isFilter = false;
  @property() filterOperator = 'in';
  /** Shows the chosen place on a map. */
  @property({ type: Boolean }) showMap = false;
  /** Shows a card of this kind for each chosen entry. */
  @property() previewEntityType?: string;
  // For files from the user's own computer:
  @property() accept?: string;
  @property() crop?: string;
  @property({ type: Number }) maxWidth?: number;
  @property({ type: Number }) maxHeight?: number;
  /** The files that the field has at the start still have to be uploaded. */
  @property({ type: Boolean }) uploadInitialValue = false;
  @state() private total?: number;
  @state() private isOpen = false;
  /** Ends when the upload of files has ended. Until then the answer is not complete. */
  @state() uploading?: Promise<void>;
  @state() private isAdding = false;
  /** The owner has answered. Chosen records that still have no name are gone, hidden from this user, or out of reach. */
  @state() private isAnswered = false;

  /** The field chooses by itself just now: the user has changed nothing. */
  answersItself = false;
  private awaitsFirst = false;
  private endUpload?: () => void;
  private dialog?: ZuxFormAutocompleteDialog;
  private search: FetchDetail | null = null;
  /** All records that were options at some time, by id, so that a chosen id has a name even when other options are listed. */
  private readonly known = new Map<unknown, unknown>();

  /** Takes options from the owner. With `opens` the list is opened if it is closed. */
  async updateValues(values: readonly unknown[], opens = false, total?: number): Promise<void> {
    this.values = values;
    this.total = total;
    this.isAnswered = true;
    this.remember(values);
    if (this.awaitsFirst) await this.takeFirst();
    const { dialog } = this;
    if (dialog) Object.assign(dialog, { values, total, isLoading: false, idOnlyInitialSelection: this.knownRecords });
    else if (opens) await this.open();
  }

  /**
   * The owner could not load any options. The list says so, and the field shows only the number of chosen entries if their
   * names are unknown.
   */
  async failLoading(): Promise<void> {
    this.isAnswered = true;
    if (this.dialog) Object.assign(this.dialog, { isLoading: false, isMissing: true });
  }

  /** Replaces the choice by an entry, a list of entries, or null. */
  async selectValue(chosen: unknown): Promise<void> {
    // Without a choice, there is no query.
    if (this.returnQuery) return void (await this.setValue((chosen as { query?: unknown } | null)?.query ? chosen : null));
    const isList = this.multiple && !Array.isArray(chosen);
    await this.setValue(isList ? new Selection(chosen, this.selection.rules).value : (chosen ?? null));
  }

  /** Asks for the options again, with the same search and filters as last time. */
  async refresh(): Promise<void> {
    if (this.search) this.fetch({ ...this.search, ...(this.returnQuery && { selectionQuery: this.localValue }) });
  }

  /** The owner has uploaded files. They are added to the choice. */
  async insertValue(files: unknown, hasFailed?: unknown): Promise<void> {
    if (!hasFailed) {
      await this.addToChoice([files].flat());
      this.endUpload?.();
      return;
    }
    // If the form is being saved, this stops it, because the file would be missing.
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
    this.findNames();
    this.awaitsFirst = this.autoselect && !this.count && !this.isFilter && !this.isFixed && !this.disabled;
    if (this.awaitsFirst && this.isLocal) void this.takeFirst();
    else if (this.awaitsFirst) this.fetch(this.firstPage);
    if (!this.uploadInitialValue || !this.count) return;
    const value = this.localValue;
    this.startUpload();
    this.hand(Array.isArray(value) && this.max ? value.slice(0, this.max) : value);
  }

  /** The form may choose by itself, for example the groups of a store that was chosen. */
  protected override onValueSet(value: unknown, old?: unknown): void {
    const isNews = value !== this.localValue;
    super.onValueSet(value, old);
    if (isNews && !this.isOpen) this.findNames();
  }

  /** To show the names of chosen ids, their records have to be loaded. */
  private findNames(): void {
    if (this.idOnly && !this.isLocal && this.unknownIds.length) this.fetch(this.firstPage);
  }

  protected onValuesSet(): void {
    this.remember([this.idOnlyInitialSelection, this.values ?? []].flat());
  }

  protected override renderReadonly() {
    const { entries } = this.selection;
    // Whoever has left stays in his groups until he comes back, and is not among their people meanwhile.
    const here = this.kind === 'user' && this.idOnly && this.isAnswered ? entries.filter((id) => this.known.has(id)) : [];
    return html`
      <p>${(here.length ? here : entries).map((entry) => this.renderTag(this.titleOf(entry), entry))}</p>
      ${this.renderExtras()}
    `;
  }

  protected override renderEditable() {
    const { disabled, isOpen, iconPrefix } = this;
    const icon = this.tag ? 'tag' : pickerIcon(this.kind, iconPrefix);
    const isEmpty = this.hideSelectionFromInput || !this.count;
    return html`
      <div class="input-container" title=${this.text} @click=${this.open}>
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

  /** The number of chosen records, which a query contains as its total. */
  private get count(): number {
    return this.returnQuery ? ((this.localValue as { total?: number } | null)?.total ?? 0) : this.selection.count();
  }

  /** A single chosen person is shown with a picture, for which filters have no room. */
  private renderChosen() {
    const { kind, text } = this;
    const [item] = this.selection.entries.map((entry) => this.recordOf(entry));
    const isPerson = (kind === 'user' || kind === 'users') && item !== null && typeof item === 'object';
    if (!isPerson || this.isFilter || this.selection.count() !== 1 || this.hideSelectionFromInput) return text;
    const card = { item, entityType: kind, displayType: 'card-tag', readonly: true };
    return lateElement('zux-entity', card, { placeholder: text });
  }

  /** The text in the field: the title of the chosen entry, the number of chosen entries, or what can be chosen. */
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
    // Without a suffix all chosen entries are named, which suits few short ones.
    if (!this.multipleSelectionSuffix) return entries.map((entry) => this.titleOf(entry)).join(', ');
    const records = entries.map((entry) => this.recordOf(entry));
    const count = countPicked(kind, records) || (this.isAnswered ? entries.length : 0);
    if (this.multipleSelectionSuffix === SUFFIX) return pickerTitle(kind, true, count);
    return `${count} ${translateKey(this.multipleSelectionSuffix)}`;
  }

  /** Buttons to create a new record, or to upload files from the computer. */
  private renderWaysToAdd() {
    const isFiles = this.collectionName === 'files' && !this.tag && isWebHost(this);
    if (this.uploading || this.isAdding) {
      return html`
        <zux-loader size="small"></zux-loader>
      `;
    }
    return html`
      ${(this.extraButton?.buttons ?? []).map(
        (button) => html`
          <button type="button" class="choice" @click=${(event: Event) => this.choose(event, button)}>
            ${translateKey(button.text)}
          </button>
        `,
      )}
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

  private async choose(event: Event, { handler }: ChoosingButton): Promise<void> {
    event.stopPropagation();
    const chosen = await handler();
    if (chosen) await this.selectValue(chosen);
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

  private async takeFirst(): Promise<void> {
    this.awaitsFirst = false;
    const [first] = this.values ?? [];
    if (this.count || first === undefined) return;
    this.answersItself = true;
    await this.selectValue(this.selection.add([first]).value);
    this.answersItself = false;
  }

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
    // Otherwise choosing the same file again would cause no event.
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

  /** Gives the files to the owner, which uploads them. */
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
    return this.isAnswered ? pickerTitle(this.kind, true, 1) : '…';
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

  /** Whether the present options are the result of a search or a filter, which a newly opened list does not have. */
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
    // When the user opens the list, he chooses himself.
    this.awaitsFirst = false;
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

  /** Resolves with the choice, or with undefined if the list was closed without one or has reported each choice already. */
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
      // Choosing the chosen option again must not remove it if there must be an answer.
      disableSingleDeselection: disableSingleDeselection || ((this.required || !this.clearable) && !multiple),
      collectionName,
      customModel,
      displayType,
      returnQuery,
      idOnlyInitialSelection: this.knownRecords,
      isFilter: this.isFilter,
      selectedFilterOperator: this.filterOperator,
      entityType: tag ? 'tags' : this.entityType,
      // The field's own text is the title of the list. Without one, the list names the kind of record.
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
      // The form stores the operator beside the answer. The answer is then reported again, so that the filter is applied anew.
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
  /** `data` replaces all options, instead of being added to them. */
  override?: boolean;
}
