/**
 * A field for a list whose entries consist of any other fields: either rows with several columns, or the same field again
 * and again.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { namedElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { titleOfChoice } from '@design-system/foundation/fields/choices';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { chainValidators } from '@design-system/foundation/fields/field-validators';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { isReporting } from '@design-system/foundation/fields/form-input-helpers';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import '@design-system/foundation/fields/zux-form-input';
import { isDeepEqual } from '@helpers/objects';
import { type SortMove, makeSortable } from '@helpers/sortable';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import {
  type Cell,
  type CellPart,
  type CellRow,
  type Layout,
  type MultiInputColumn,
  areComplete,
  holdsValue,
  isLinked,
  offersAdding,
  rowsOf,
  storesObjects,
  valueOf,
  withCellBelow,
  withChange,
  withoutCell,
} from './multi-cells';
import { multiInputStyles } from './zux-form-multi-input.styles';

/**
 * Inputs are created by tag name, so their methods are looked up by name and may be missing.
 * Callers therefore use optional calls.
 */
type CellInput = HTMLElement & { value?: unknown } & Record<string, ((...args: unknown[]) => unknown) | undefined>;
const TEXT = 'zux-form-input';
const DROPS_AFTER = 2000;

/**
 * Accepts one record, a list of records or nothing, and drops entries without an id: `[{ _id: 'a'
 * }, null, 'x']` gives `['a']`, and null gives an empty list.
 */
const idsOf = (value: unknown): string[] =>
  [value ?? []].flat().flatMap((record) => (record as { _id?: string } | null)?._id ?? []);

/**
 * @fires auditClicked
 * @fires fetchData
 * @fires fetchCustomData
 * @fires rowRemoved before a cell or row is removed, not when it is only emptied
 */
@customElement('zux-form-multi-input')
export class ZuxFormMultiInput extends ZuxCompositeField<unknown[]> {
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, multiInputStyles];

  @property({ attribute: false }) columns: MultiInputColumn[] = [];
  @property({ type: Boolean }) isSimpleArray = false;
  @property({ type: Boolean }) reverseValueDimensions = false;
  @property({ type: Boolean }) allowDragAndDrop = false;
  @property({ type: Boolean }) allowAudit = false;
  /** A person who was chosen in one row is not offered in the others. */
  @property({ type: Boolean }) preventAdditionalUsers = false;
  /** The tags of elements in which Enter starts a new line instead of moving to the next cell. */
  @property({ attribute: false }) keepDefaultEnterKeyFor = ['zux-form-text-area'];
  @property({ reflect: true }) size = 'large';
  /**
   * The working state behind the cells. It can hold empty cells that are not reported yet; `take`
   * turns it into the value. Changes replace the array instead of altering it, which also triggers
   * the next render.
   */
  @state() private rows: CellRow[] = [];
  /** What the user has just removed, and not only emptied. */
  removed?: unknown;
  /**
   * Tells `valueOf` in which form to store the entries. `build` reads it from the stored value,
   * and a change to anything but text turns it on until the next build.
   */
  private isWhole = false;
  private sortable?: { destroy(): void };
  /** The input that has asked for options last. */
  private asking?: CellInput;

  /**
   * Gathers the settings that the helper functions need. It is read afresh at each access, so it
   * follows later changes of the properties.
   */
  private get layout(): Layout {
    const { columns, isSimpleArray, reverseValueDimensions } = this;
    return { columns, isSimpleArray, reverseValueDimensions };
  }

  // The application calls these methods with what it has loaded for a cell.

  async updateValues(values: readonly unknown[], ...others: unknown[]): Promise<void> {
    // What the asking cell already holds stays on offer, or its own choice would vanish from its
    // list.
    const own = new Set(idsOf(this.asking?.value));
    const taken = new Set(this.rows.flatMap(({ cells }) => cells.flatMap((cell) => idsOf(cell?.text))));
    // If one row holds "a" and the asking row holds "b", then of "a", "b" and "c" only "b" and "c"
    // are offered. Values without an id are kept, since there is nothing to compare.
    const isFree = (id?: string): boolean => !id || own.has(id) || !taken.has(id);
    const offered = this.preventAdditionalUsers ? values.filter((value) => idsOf(value).every(isFree)) : values;
    // The answer goes to the input that `onFetch` remembered last. If none has asked yet, nothing
    // happens.
    await this.asking?.['updateValues']?.(offered, ...others);
  }
  async failLoading(): Promise<void> {
    await this.asking?.['failLoading']?.();
  }
  /**
   * Unlike the two methods above, this one finds its input by position, not by which input asked
   * last.
   */
  async updateCustomData(data: { fields?: unknown } | undefined, rowIndex: number, colIndex: number): Promise<void> {
    await this.inputAt(rowIndex, colIndex)?.['setFields']?.(data?.fields);
  }

  /**
   * The rows are built from the value first, because rendering and validation read `rows` and not
   * the value itself.
   */
  protected override componentWillLoad(): void | Promise<void> {
    this.build();
    return super.componentWillLoad();
  }

  /** While the author of a form adds columns, its preview is open. */
  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // Only the number of columns is compared, and the first row stands for the others. With three
    // columns and two cells in it, the rows are built again from the value.
    if (this.rows.length && this.rows[0]?.cells.length !== this.columns.length) this.build();
  }

  /** The form gives each reported answer back. The cells are then left as they are, because the user may be typing in them. */
  protected override onValueSet(value: unknown): void {
    super.onValueSet(value);
    if (isReporting(this)) return;
    // A value equal to what the rows already yield leaves them alone, so their keys and inputs
    // survive. Null counts as an empty list here.
    if (!isDeepEqual(value ?? [], valueOf(this.rows, this.layout, this.isWhole))) this.build();
  }

  /**
   * Both fields are derived from the same value, so the storage form and the rows cannot drift
   * apart. Cells that were added but never reported are lost here.
   */
  private build(): void {
    this.isWhole = storesObjects(this.value);
    this.rows = rowsOf(this.value, this.layout);
  }

  /**
   * The base class has to set up its validator first, because this one is chained to it. The check
   * reads `rows` when it runs, not when it is created, so it sees the latest state of the cells.
   */
  protected override prepareValidation(): void {
    super.prepareValidation();
    if (this._validator) this._validator = chainValidators(() => areComplete(this.rows, this.layout), this._validator);
  }

  /**
   * Rows in which no cell holds a value are left out. The loop runs over the columns rather than
   * the cells, so each label stays with its column even where a cell is missing.
   */
  protected override renderReadonly() {
    const rows = this.rows.filter(({ cells }) => cells.some(holdsValue));
    return html`
      ${rows.map(
        ({ cells }) => html`
          <div class="row read">
            ${this.columns.map(
              ({ label }, column) => html`
                <div>
                  ${this.isSimpleArray || !label ? nothing : this.renderLabel(label)} ${this.renderRead(cells[column], column)}
                </div>
              `,
            )}
          </div>
        `,
      )}
    `;
  }

  /** Texts are shown as they are. Other fields, such as dates and choices, show their values themselves. */
  private renderRead(cell: Cell | undefined, column: number) {
    const { inputComponentTag = TEXT, inputComponentProps, hasImage } = this.columns[column] ?? {};
    // The value and the read-only state come after the column's own settings, so those cannot
    // override them.
    const properties = { ...inputComponentProps, value: cell?.text, readonly: true, name: undefined };
    // A cell without text also goes through `textOf`, whatever its component, because that
    // function can fall back to the cell's selection.
    return html`
      ${hasImage && cell?.file ? namedElement('zux-form-capture', { type: 'photo', value: cell.file, readonly: true }) : nothing}
      ${inputComponentTag === TEXT || !holdsValue({ text: cell?.text }) ? textOf(cell) : namedElement(inputComponentTag, properties)}
    `;
  }

  /**
   * Rows are keyed, so after a move or a removal the existing inputs go with their rows instead of
   * being filled with other values. Empty cells still get a `.cell` element: it holds the column's
   * place, and `inputAt` counts these elements.
   */
  protected override renderEditable() {
    // A handle makes sense only with two rows or more. It is drawn in the first column and moves
    // the whole row.
    const isSorted = this.allowDragAndDrop && !isLinked(this.layout) && this.rows.length > 1;
    return html`
      <div
        class="outer-container"
        role="group"
        aria-label=${this.ariaLabel ?? nothing}
        aria-description=${this.ariaDescription || nothing}
      >
        <div class="rows">
          ${repeat(
            this.rows,
            ({ key }) => key,
            (row, index) => html`
              <div class=${isLinked(this.layout) ? 'row linked' : 'row'}>
                ${row.cells.map((cell, column) =>
                  cell
                    ? this.renderCell(cell, index, column, isSorted && column === 0)
                    : html`
                        <div class="cell"></div>
                      `,
                )}
                ${this.renderRemoveRow(index)}
              </div>
            `,
          )}
        </div>
        ${
          this.allowAudit
            ? html`
                <zux-button size="small" fill="transparent" color="app-color" @click=${() => this.emit('auditClicked')}>
                  ${translateKey('CUSTOMISE')}
                </zux-button>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * Labels marked `again` stay hidden by the styles until the container is too narrow for columns.
   */
  private renderLabel(label: string, number?: number, isAgain = false) {
    return html`
      <div class=${isAgain ? 'label again' : 'label'}>${translateKey(label)} ${number ?? ''}</div>
    `;
  }

  /**
   * In rows that are not linked each cell below the first row has its own delete button; linked
   * rows get one button for the whole row from `renderRemoveRow`. With `orderInLabel` the second
   * row's label ends in 2 and is always visible; without it, the label of that row is only a
   * repetition for narrow containers.
   */
  private renderCell(cell: Cell, row: number, column: number, hasHandle: boolean) {
    const definition = this.columns[column] as MultiInputColumn;
    const { label, orderInLabel, hasImage, hasText, hideDeleteButton } = definition;
    const isSimple = !isLinked(this.layout);
    const translation = translationOf(cell.text);
    return html`
      <div class="cell">
        ${label ? this.renderLabel(label, orderInLabel ? row + 1 : undefined, isSimple && row > 0 && !orderInLabel) : nothing}
        <div class="input">
          ${
            hasHandle
              ? iconButton({
                  icon: 'ranking-toggle',
                  label: translateKey('MOVEITEM'),
                  cssClass: 'drag-drop-btn',
                  disabled: this.disabled,
                })
              : nothing
          }
          ${hasImage ? this.renderImage(cell, row, column) : nothing}
          ${hasImage && !hasText ? nothing : this.renderInput(definition, cell, row, column)}
          ${
            isSimple && row > 0 && !hideDeleteButton
              ? iconButton({
                  icon: 'delete',
                  label: translateKey('REMOVE'),
                  cssClass: 'remove-button',
                  disabled: this.disabled,
                  action: () => this.removeCell(row, column),
                })
              : nothing
          }
        </div>
        ${
          translation
            ? html`
                <div class="translation">
                  <zux-icon name="translate" size="small"></zux-icon>
                  ${translation}
                </div>
              `
            : nothing
        }
        ${
          offersAdding(this.rows, this.layout, row, column)
            ? html`
                <zux-button
                  class="add"
                  size="small"
                  fill="transparent"
                  color="app-color"
                  ?disabled=${this.disabled}
                  @click=${() => this.add(row, column)}
                >
                  <zux-icon slot="start" name="plus" size="small"></zux-icon>
                  ${translateKey('ZUVEXAADD')}
                </zux-button>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderInput(
    { inputComponentTag = TEXT, inputComponentProps }: MultiInputColumn,
    cell: Cell,
    row: number,
    column: number,
  ) {
    const own = inputComponentTag === TEXT ? { hasIconPrefix: false } : {};
    // The order decides who wins. The icon prefix and size are defaults that a column may
    // override; what follows the column's settings is fixed. A cell is never required and has no
    // validators of its own, because `prepareValidation` checks the field as a whole.
    const properties = {
      ...own,
      size: this.size,
      ...inputComponentProps,
      value: cell.text,
      disabled: this.disabled,
      required: false,
      validators: [],
      name: undefined,
      ariaLabel: this.nameOf(column),
    };
    // The listeners keep the row and column of this render. Since a move or removal renders again,
    // they are renewed with the new positions.
    const listeners = {
      inputChanged: (event: CustomEvent) => this.changeCell(row, column, 'text', event.detail),
      enterPressed: (event: CustomEvent) => this.onEnter(event, inputComponentTag, row, column),
      fetchData: (event: CustomEvent<object>) => this.onFetch(event, inputComponentProps),
    };
    return namedElement(inputComponentTag, properties, { listeners });
  }

  /** The name of a cell for screen readers: the label of its column, or the name of the question if there is only one column. */
  private nameOf(column: number): string {
    const label = translateKey(this.columns[column]?.label ?? '');
    // With one column labelled "Name" in a question called "Guests" the result is "Guests"; with
    // two columns it is "Name". A column without a label falls back to the name of the question.
    return (this.columns.length > 1 && label) || this.ariaLabel || label;
  }

  /**
   * The photo is the `file` part of the cell, so changing it leaves the text beside it as it is.
   */
  private renderImage(cell: Cell, row: number, column: number) {
    const listeners = { inputChanged: (event: CustomEvent) => this.changeCell(row, column, 'file', event.detail) };
    const properties = { type: 'photo', value: cell.file, allowLibrary: true, disabled: this.disabled };
    return namedElement('zux-form-capture', properties, { listeners });
  }

  /**
   * Shows a button to remove a row. The only row has one as soon as all its cells are filled in, and is then replaced by an
   * empty row.
   */
  private renderRemoveRow(row: number) {
    const { columns, rows, layout } = this;
    const isOnly = rows.length === 1 && !rows[0]?.cells.every(holdsValue);
    // The last column's `hideDeleteButton` decides for the whole row.
    if (!isLinked(layout) || isOnly || columns.at(-1)?.hideDeleteButton) return nothing;
    return html`
      <zux-button
        class="remove"
        size="small"
        fill="transparent"
        color="danger"
        ?disabled=${this.disabled}
        @click=${() => this.removeCell(row, 0)}
      >
        <zux-icon slot="start" name="cross" size="small"></zux-icon>
        ${translateKey('REMOVE')}
      </zux-button>
    `;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    // Compared with what exists, so the sortable is made or destroyed only when this changes and
    // not at each update. It has to happen after rendering, because the `.rows` element must be
    // there.
    const isWanted = this.allowDragAndDrop && !this.isFixed && !this.disabled && !isLinked(this.layout);
    if (isWanted === Boolean(this.sortable)) return;
    this.sortable?.destroy();
    const list = this.renderRoot.querySelector<HTMLElement>('.rows');
    const options = { draggable: '.row', handle: '.drag-drop-btn', dropsAfter: DROPS_AFTER };
    const onDrop = (move: SortMove): void => this.onDrop(move);
    this.sortable = isWanted && list ? makeSortable(list, { ...options, onDrop }) : undefined;
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.sortable?.destroy();
    // Cleared as well as destroyed, or `updated` would take the old one for still working after
    // the element is attached again.
    this.sortable = undefined;
  }

  private onDrop({ indexFrom, indexTo }: SortMove): void {
    const row = this.rows[indexFrom];
    // The target index counts in the list without the moved row: moving the first of a, b, c to
    // index 2 gives b, c and then b, c, a.
    if (row) void this.take(this.rows.toSpliced(indexFrom, 1).toSpliced(indexTo, 0, row));
  }

  /**
   * Finds the input by its position in the rendered page, so it sees only what has already been
   * rendered. Buttons are skipped, because the drag handle comes before the input.
   */
  private inputAt(row: number, column: number): CellInput | undefined {
    const rows = this.renderRoot.querySelectorAll('.rows > .row');
    return rows[row]?.querySelectorAll('.cell')[column]?.querySelector<CellInput>('.input > :not(button)') ?? undefined;
  }

  private changeCell(row: number, column: number, part: CellPart, value: unknown): void {
    const { hasImage, hasText } = this.columns[column] ?? {};
    // A cell that consists of nothing but a photo has no content left once the photo is deleted.
    // Below the first row it is then removed; in the first row it is only emptied.
    const isWholeCell = hasImage && !hasText && !isLinked(this.layout);
    if (part === 'file' && !value && isWholeCell && row > 0) return this.removeCell(row, column);
    // Once a part other than text was changed, the entry can no longer be stored as text alone.
    // This has to be set before `take` computes the value.
    this.isWhole ||= part !== 'text';
    // A cleared text is stored as an empty string, any other cleared part as null.
    void this.take(withChange(this.rows, row, column, part, value ?? (part === 'text' ? '' : null)));
  }

  /**
   * The event is sent while the rows are still unchanged. For a linked row the button passes
   * column 0, so `removed` then holds the text of the first column.
   */
  private removeCell(row: number, column: number): void {
    this.emit('rowRemoved');
    void this.take(withoutCell(this.rows, this.layout, row, column), this.rows[row]?.cells[column]?.text);
  }

  /**
   * The new cell is not reported with `take`, so the answer stays as it was until something is
   * entered. In linked rows the focus goes to the first column, otherwise it stays in the same
   * one.
   */
  private async add(row: number, column: number): Promise<void> {
    this.rows = withCellBelow(this.rows, this.layout, row, column);
    await this.focusCell(row + 1, isLinked(this.layout) ? 0 : column);
  }

  private async focusCell(row: number, column: number): Promise<void> {
    // An input that was just added exists only after the next render.
    await this.updateComplete;
    await this.inputAt(row, column)?.['setFocus']?.();
  }

  /** Enter moves to the next cell, and adds one at the end of the list. */
  private onEnter(event: CustomEvent, tag: string, row: number, column: number): void {
    // Stopped before the check below, so the event stays inside this field even when the input
    // keeps Enter for itself.
    event.stopPropagation();
    if (this.keepDefaultEnterKeyFor.includes(tag)) return;
    // With two linked columns, Enter goes from the first to the second and from there to the first
    // cell of the next row. A new cell is added only if there is none below and the layout offers
    // it.
    if (isLinked(this.layout) && column < this.columns.length - 1) void this.focusCell(row, column + 1);
    else if (this.rows[row + 1]?.cells[column]) void this.focusCell(row + 1, isLinked(this.layout) ? 0 : column);
    else if (offersAdding(this.rows, this.layout, row, column)) void this.add(row, column);
  }

  /** Asks for options with the settings of the column, because each column may offer another kind of record. */
  private onFetch(event: CustomEvent<object>, props: MultiInputColumn['inputComponentProps']): void {
    event.stopPropagation();
    // Remembered before the event is sent, so that even an immediate answer finds its input.
    this.asking = event.target as CellInput;
    // The name in the settings of the column is replaced by that of this field. Simple arrays pass
    // the request on without a `field`.
    const field = this.isSimpleArray ? {} : { field: { ...props, name: this.name } };
    this.emit('fetchData', { ...event.detail, ...field });
  }

  /**
   * Changes that the user makes to the cells are reported here. `rows` and `removed` are set
   * before `setValue`, so whoever reacts to the new value finds them up to date; a change that
   * removes nothing clears `removed`.
   */
  private async take(rows: CellRow[], removed?: unknown): Promise<void> {
    this.rows = rows;
    this.removed = removed;
    await this.setValue(valueOf(rows, this.layout, this.isWhole));
  }
}

/** Translates a text that is a key between percent signs, such as "%KEY%". */
const translationOf = (text: unknown): string | undefined =>
  typeof text === 'string' && /^%.+%$/.test(text) ? titleOfChoice(text) : undefined;

function textOf(cell: Cell | undefined): string {
  // The selection counts only if the text is null or undefined, not if it is an empty string.
  // Several entries are joined with commas.
  const value = cell?.text ?? cell?.selection;
  return [value ?? []]
    .flat()
    .map((entry) => titleOfChoice(entry))
    .join(', ');
}
