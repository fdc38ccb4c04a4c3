/** A field for rows of a dataset. They are stored in the answer; when the form is finished, the backend adds them to the dataset. */
import type { Watchers } from '@design-system/foundation/zux-element';
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { titleOfChoice } from '@design-system/foundation/fields/choices';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { chainValidators } from '@design-system/foundation/fields/field-validators';
import { missingContent } from '@design-system/foundation/fields/missing-content';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { isDateLikeField } from '@helpers/conditions/field-kinds';
import { mayShow } from '@helpers/conditions/field-visibility';
import { type DateInput, dayOf, formatDate } from '@helpers/dates';
import { closestElement } from '@helpers/dom';
import { FormFieldType } from '@helpers/field-types';
import { type FileRecord, type FileReference, fileIconFromExtension, isImageFile } from '@helpers/file-types';
import { newObjectId } from '@helpers/ids';
import { getAtPath, isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/widgets/zux-img';
import type { FormField } from '@models/form-field';
import { besideOf } from '../engine/photo-answers';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import '../picking/zux-form-autocomplete';
import type { ZuxFormAutocomplete } from '../picking/zux-form-autocomplete';
import { countUnfinished } from '../rules/unfinished-entries';
import { addButton, askForEntry, confirmRemoval, entryMenu } from './edited-list';

export type TableRow = Record<string, unknown> & { _id?: string };
interface RowModel {
  formFields?: FormField[];
}

/** More columns would be too narrow to read. */
const MOST_COLUMNS = 5;
const { audio, documentuploader, multiphotos, photo, signature, video } = FormFieldType;
/**
 * Values of these types are drawn as pictures or icons instead of text. Typed as unknown so that
 * `includes` accepts a field of whatever type.
 */
const MEDIA: unknown[] = [audio, documentuploader, multiphotos, photo, signature, video];

@customElement('zux-form-table')
export class ZuxFormTable extends ZuxCompositeField<TableRow[]> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .scroller {
        overflow-x: auto;
      }
      table {
        width: 100%;
        border-collapse: collapse;
        font-size: var(--font-size-14);
        font-variant-numeric: tabular-nums;
      }
      :is(th, td) {
        padding: var(--spacing-08);
        border-bottom: var(--border-width-01) solid var(--line);
        text-align: start;
        /* No column gets narrower than its words; the table scrolls instead. Only very long words are broken. */
        max-width: 10rem;
        overflow-wrap: break-word;
      }
      :is(th, td):first-child {
        padding-inline-start: 0;
      }
      th {
        font-size: var(--font-size-12);
        font-weight: var(--font-weight-400);
        color: var(--ink-soft);
        /* Narrow columns would break "Product" within the word. */
        overflow-wrap: normal;
      }
      td zux-img {
        display: inline-block;
        width: 2.5rem;
        height: 2.5rem;
        border-radius: var(--border-radius-04);
      }
      .menu {
        width: 2.5rem;
        padding: 0;
        text-align: end;
      }
      @media print {
        :is(th, td) {
          overflow-wrap: anywhere;
        }
        .menu {
          display: none;
        }
      }
      .count {
        padding: var(--spacing-08) 0;
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
      .records {
        margin-top: var(--spacing-08);
      }
      .actions {
        margin-top: var(--spacing-08);
      }
    `,
  ];

  /**
   * The watchers of the base class are spread in, because a static property of the same name would
   * otherwise hide them.
   */
  static override watchers: Watchers<ZuxFormTable> = {
    ...ZuxCompositeField.watchers,
    collectionName: (table) => table.readModel(),
  };

  /** The dataset to which the rows belong. `model` and `customModel` describe its fields. */
  @property() collectionName?: string;
  @property({ attribute: false }) model?: RowModel | null;
  /**
   * Takes precedence over `model`, and both over what was found in the registry, as long as it has
   * fields.
   */
  @property({ attribute: false }) customModel?: RowModel | null;
  /** If set, records of the dataset can be copied into the answer. The owner of the field loads those that match these filters. */
  @property({ attribute: false }) datasetFilters?: object | null;
  /**
   * The model found by the name of the collection, used when neither property above brings any
   * fields.
   */
  @state() private known?: RowModel;
  /**
   * Set once the application has answered and there are still no fields. The button to add rows
   * then gives way to a message.
   */
  @state() private isGone = false;

  /**
   * The answer is passed to the search field for records. If that is not shown, it is dropped.
   */
  async updateValues(...args: Parameters<ZuxFormAutocomplete['updateValues']>): Promise<void> {
    await this.records?.updateValues(...args);
  }
  async failLoading(): Promise<void> {
    await this.records?.failLoading();
  }

  /**
   * Looked up each time, because the search field comes and goes with the filters, the fields and
   * the disabled state.
   */
  private get records(): ZuxFormAutocomplete | null {
    return this.renderRoot.querySelector('zux-form-autocomplete');
  }

  /**
   * Loading waits for the model, so the columns can be known for the first render.
   */
  protected override async componentWillLoad(): Promise<void> {
    await super.componentWillLoad();
    await this.readModel();
  }

  protected override componentDidLoad(): void {
    // An answer that was stored with unfinished rows is checked at once, so the user learns of
    // them without changing anything first.
    if (!this.isFixed && countUnfinished(this.localValue)) void this.check();
  }

  protected override prepareValidation(): void {
    super.prepareValidation();
    // Even one unfinished row makes the answer invalid. The validator of the base class must exist
    // before it can be chained.
    if (this._validator) this._validator = chainValidators((rows) => !countUnfinished(rows), this._validator);
  }

  protected override invalidText(): string {
    // One unfinished row gives the singular text, three give the plural with the number 3. With
    // none, the reason lies elsewhere and the base class explains it.
    const n = countUnfinished(this.localValue);
    return n ? translateKey(n > 1 ? 'INVALIDFIELDS' : 'INVALIDFIELD', { n }) : super.invalidText();
  }

  /** Runs again when the collection changes, because the author of the form can choose another dataset. */
  protected async readModel(): Promise<void> {
    if (!this.collectionName) return;
    // The models are imported only when a collection is named, so a table without one does not
    // load them.
    const { ModelRegistry } = await import('@models');
    this.known = ModelRegistry.getModelByCollectionName(this.collectionName);
    // If no source has brought any fields, the application is asked to look for the dataset. Its
    // answer arrives in `setData`.
    if (!this.fields.length) this.emit('fetchCustomData');
  }

  /** The form calls this when the application has looked for the dataset. */
  async setData(dataset?: object | null): Promise<void> {
    const { ModelRegistry } = await import('@models');
    // The dataset itself is not kept. That it exists is only the reason to look in the registry a
    // second time.
    if (dataset) this.known = ModelRegistry.getModelByCollectionName(this.collectionName);
    // Judged by the fields and not by the argument: if `model` or `customModel` has fields,
    // nothing is missing even without a dataset.
    this.isGone = !this.fields.length;
    // Sent with false too, so a listener can take back an earlier report.
    this.emit('contentMissing', this.isGone);
  }

  private get rows(): TableRow[] {
    return (this.localValue as TableRow[] | null | undefined) ?? [];
  }

  private get fields(): FormField[] {
    // The first model with at least one field wins. A `customModel` with an empty list is passed
    // over in favour of `model`, not taken as a table without columns.
    return [this.customModel, this.model, this.known].find((model) => model?.formFields?.length)?.formFields ?? [];
  }

  /** The fields that are shown as columns. If the dataset no longer exists, the names in the first row are used. */
  private get columns(): FormField[] {
    const shown = this.fields.filter((field) => mayShow(field) && !field.columnDefinition?.hide);
    // Keys with a leading underscore, such as `_id`, are left out. A first row with `_id`, `title`
    // and `serial` gives two columns.
    const names = Object.keys(this.rows[0] ?? {}).filter((name) => !name.startsWith('_'));
    // The names are used whenever no field is left to show, so also if all are hidden. Of seven
    // columns the first five remain.
    return (shown.length ? shown : names.map((name) => ({ name }))).slice(0, MOST_COLUMNS);
  }

  protected override renderReadonly() {
    return this.rows.length ? this.renderTable(false) : nothing;
  }

  /**
   * The table appears only once there are rows. A disabled field keeps it without menus and hides
   * the search for records.
   */
  protected override renderEditable() {
    return html`
      <div class="outer-container">
        ${this.rows.length ? this.renderTable(!this.disabled) : nothing}
        ${this.datasetFilters && !this.disabled && this.fields.length ? this.renderRecords() : nothing}
        <div class="actions">
          ${
            this.isGone
              ? missingContent()
              : addButton(translateKey('ADDROW'), () => this.edit(), this.disabled || !this.fields.length)
          }
        </div>
      </div>
    `;
  }

  /**
   * The search field serves only to pick a record: it shows no selection, and `takeOver` clears it
   * after each choice.
   */
  private renderRecords() {
    return html`
      <zux-form-autocomplete
        class="records"
        size="medium"
        placeholder=${translateKey('TAKEOVERROW')}
        collectionName=${this.collectionName ?? nothing}
        .customModel=${this.customModel ?? this.model ?? this.known}
        hideSelectionFromInput
        @inputChanged=${({ detail }: CustomEvent<TableRow | null>) => this.takeOver(detail)}
      ></zux-form-autocomplete>
    `;
  }

  /** Copies a record into a new row, with what was drawn on its photos. Changes of the row do not change the record. */
  private async takeOver(record: TableRow | null): Promise<void> {
    // Null means that the choice was cleared, so there is nothing to copy.
    if (!record) return;
    const names = this.fields.flatMap((field) => [field.name, besideOf(field)]);
    // Only the named keys are copied, so the record's own `_id` stays behind. Keys that the record
    // lacks become undefined.
    const row = Object.fromEntries(names.map((name) => [name, record[name]]));
    await this.records?.selectValue(null);
    // The rows are read after the wait, so a change made in the meantime is not overwritten. The
    // new id makes the copy a row of its own.
    await this.setValue([...this.rows, { ...row, _id: newObjectId() }]);
  }

  private renderTable(isEditable: boolean) {
    const { columns, rows, fields } = this;
    // Tells whether the cells leave something out: with six fields one finds no column, and media
    // are shown only small. A table that cannot be edited then gets a button to open the row.
    const hasMore = fields.length > MOST_COLUMNS || fields.some(({ type }) => MEDIA.includes(type));
    // The last heading and the last cell of each row depend on the same two conditions, so the
    // number of cells stays equal. The class `swiper-no-swiping` keeps a surrounding Swiper from
    // taking the sideways scrolling for a change of slide.
    return html`
      <div class="scroller swiper-no-swiping">
        <table>
          <tr>
            ${columns.map(
              (field) => html`
                <th scope="col">${headingOf(field)}</th>
              `,
            )}
            ${
              isEditable || hasMore
                ? html`
                    <th class="menu"></th>
                  `
                : nothing
            }
          </tr>
          ${rows.map(
            (row, index) => html`
              <tr>
                ${columns.map(
                  (field) => html`
                    <td>${cellOf(field, getAtPath(row, field.name))}</td>
                  `,
                )}
                ${
                  isEditable
                    ? html`
                        <td class="menu">
                          ${entryMenu(
                            this.nameOf(row),
                            () => this.edit(index),
                            () => this.deleteRow(row),
                          )}
                        </td>
                      `
                    : hasMore
                      ? html`
                          <td class="menu">
                            <zux-icon-button
                              icon="eye"
                              icon-size="small"
                              size="small"
                              aria-label=${`${translateKey('ZUVEXAVIEW')} ${this.nameOf(row)}`}
                              @click=${() => this.openRow(this.nameOf(row) || translateKey('ZUVEXAVIEW'), row, true)}
                            ></zux-icon-button>
                          </td>
                        `
                      : nothing
                }
              </tr>
            `,
          )}
        </table>
      </div>
      <div class="count">${translateKey('ROWCOUNT', { smart_count: rows.length })}</div>
    `;
  }

  /** Edits a row, or adds a new one if there is no index. */
  private async edit(index?: number): Promise<void> {
    const header = translateKey(index === undefined ? 'ADDROW' : 'ZUVEXAEDIT');
    // Without an index, position -1 is read, which is always undefined in an array, so a new row
    // with a fresh id is opened.
    const row = await this.openRow(header, this.rows[index ?? -1] ?? { _id: newObjectId() });
    // No row comes back when the dialog ends without a result, and the answer then stays as it is.
    if (!row) return;
    const { rows } = this;
    // Both ways create a new array and leave the current one untouched. The rows are read after
    // the dialog has closed, so they include what changed while it was open.
    await this.setValue(index === undefined ? [...rows, row] : rows.with(index, row));
  }

  /** Shows all fields of a row. Here photos, films and sounds can be opened, for which a cell is too small. */
  private openRow(header: string, data: TableRow, forceReadonly = false) {
    // The session comes from the surrounding form. Outside a form it is undefined, and the dialog
    // opens without it.
    const { session } = closestElement<ZuxFormDynamic>(this, 'zux-form-dynamic') ?? {};
    // All fields go on one slide, also those that are hidden or beyond the fifth column in the
    // table.
    const slides = [{ title: header, items: this.fields }];
    return this.askInDialog(() => askForEntry({ header, slides, session, data, forceReadonly }));
  }

  private nameOf(row: TableRow): string {
    // A photo or sound gives no readable name, so the first column with other content names the
    // row for the menu, the button and the heading of its dialog.
    const named = this.columns.find(({ type }) => !MEDIA.includes(type));
    return textOf(named, getAtPath(row, named?.name ?? ''));
  }

  private async deleteRow(row: TableRow): Promise<void> {
    // The row is found by identity and not by index, so the right one goes even if others were
    // added or removed while the question was open.
    if (await confirmRemoval(translateKey('DELETEROWCONFIRM'))) await this.setValue(this.rows.filter((other) => other !== row));
  }
}

/** The heading of a column. If nothing is known about its field, it is made from the field's name. */
function headingOf({ title, name }: FormField): string {
  if (title) return translateStoredText(translateKey(title));
  const key = name.toUpperCase();
  const text = translateKey(key);
  // If the translation equals the key, there is none, and the name gets a capital letter: "serial"
  // is looked up as "SERIAL" and otherwise shown as "Serial".
  return text === key ? name.charAt(0).toUpperCase() + name.slice(1) : text;
}

/** Small pictures, and icons for other media; all else as text. */
function cellOf(field: FormField, value: unknown): unknown {
  if (isEmptyValue(value) || !MEDIA.includes(field.type)) return textOf(field, value);
  // A single file and a list of files are treated alike, so a field with several photos shows them
  // side by side in one cell.
  return [value].flat().map((file: FileReference) => {
    // A file is either an address itself or a record that carries one. Without an address, or if
    // it is not an image, an icon for the kind of file is shown.
    const address = typeof file === 'string' ? file : (file as FileRecord)._downloadURL;
    return address && isImageFile(address)
      ? html`
          <zux-img type="background" instant src=${address}></zux-img>
        `
      : html`
          <zux-icon name=${fileIconFromExtension(file)}></zux-icon>
        `;
  });
}

/**
 * The order of the checks matters: empty values end first, and lists are split before the type of
 * the field is considered, so each date in a list is formatted on its own and then joined with
 * commas.
 */
function textOf(field: FormField | undefined, value: unknown): string {
  if (isEmptyValue(value)) return '';
  if (typeof value === 'boolean') return translateKey(value ? 'ZUVEXAYES' : 'ZUVEXANO');
  if (Array.isArray(value)) return value.map((entry) => textOf(field, entry)).join(', ');
  // A pure date goes through `dayOf` first, unlike the other kinds of date below, which are
  // formatted from the value as it is.
  if (field?.type === FormFieldType.date) return formatDate(dayOf(value), 'L');
  if (field && isDateLikeField(field)) {
    // A time is shown as "LT" and a date with time as "L LT"; other date-like fields fall back to
    // the date alone, "L".
    const pattern = { [FormFieldType.time]: 'LT', [FormFieldType.datetime]: 'L LT' }[String(field.type)] ?? 'L';
    return formatDate(value as DateInput, pattern);
  }
  // What remains is treated as a choice, whose title is shown. The field's `translate` setting is
  // passed along, and without a field it is undefined.
  return titleOfChoice(value, field?.translate);
}
