/**
 * The selection in a list, and what a tap on a record does: open it, select it, or exclude it from "all". "All" is stored
 * as such, so no records need to be loaded for it.
 */
import { isWebHost } from '@helpers/device';
import { isEmptyValue } from '@helpers/objects';
import { FEW, Selection, type SelectionRules, countDifferences } from '@helpers/selection';
import type { GridProperties } from './grid-properties';
import type { GridItem, GridQueryValue } from './grid-types';

/** Classes for lists in which people choose something: there, a tap always selects, also on the desktop. */
const PICKERS = ['autocomplete-selection-mode', 'force-select', 'form-grid'];

export class Choosing {
  selected = new Selection<GridItem>();
  /** The selection at the time when the list was opened. With `dynamicOrdering` these records stand first, whatever is selected later. */
  opened = this.selected;
  private rows?: { items: readonly GridItem[]; byId: ReadonlyMap<unknown, GridItem> };

  constructor(
    private readonly list: GridProperties & { readonly searchText: string },
    /** Called after each change by the user. */
    private readonly changed: () => void,
  ) {}

  get isAll(): boolean {
    return this.selected.isAllBut;
  }

  /** The records that were excluded from "all". */
  get removed(): GridItem[] {
    return this.isAll ? this.selected.entries : [];
  }

  /** The selected records in their present state, as they may have changed since they were selected. */
  get entries(): GridItem[] {
    if (this.isAll) return [];
    const { entries } = this.selected;
    return this.list.isFormField || !entries.length ? entries : entries.map((entry) => this.rowOf(entry));
  }

  /** How many records are selected; undefined when all are, and their number is not known. */
  get count(): number | undefined {
    const total = this.allOfKnown?.allIds?.length ?? this.list.total;
    return this.isAll && total === undefined ? undefined : this.selected.count(total);
  }

  get isEmpty(): boolean {
    return this.count === 0;
  }

  /** Whether the user has changed the selection so much that he would not like to do it again. */
  get isLaborious(): boolean {
    const { selected, opened } = this;
    const before = opened.isAllBut === selected.isAllBut ? opened : selected.none();
    const [now, then] = [selected, before].map(({ entries }) => entries.map((entry) => this.idOf(entry)));
    return countDifferences(now, then) > FEW;
  }

  /** On the desktop, a tap on a row opens it, and only its tick box selects it. */
  get isSelectionMode(): boolean {
    const { multiple, blockSelectionMode } = this.list;
    return multiple && !blockSelectionMode && isWebHost(this.list);
  }

  /** Whether selected records have a mark. */
  get hasMarks(): boolean {
    const { multiple, keepSelection, maxSelectionNumber } = this.list;
    return (multiple || keepSelection) && maxSelectionNumber !== 0 && !this.list.blockSelectionMode;
  }

  /** The selection in the form in which it is reported and stored. */
  get value(): GridItem {
    const { idOnly, multiple } = this.list;
    const entries = idOnly ? this.entries.map((entry) => this.idOf(entry)) : this.entries;
    return multiple ? entries : (entries[0] ?? null);
  }

  /** Like `value`, but for a list whose ids are known, "all" is replaced by these ids. */
  get gridSelection(): GridItem {
    const { allIds } = this.allOfKnown ?? {};
    if (!allIds) return this.value;
    const removed = new Set(this.removed.map((entry) => this.idOf(entry)));
    return allIds.filter((id) => !removed.has(id));
  }

  has(item: GridItem): boolean {
    return this.selected.has(item);
  }

  idOf(entry: GridItem): GridItem {
    return (typeof entry === 'object' && entry?.[this.list.idAttributeName ?? '_id']) || entry;
  }

  /** Sets the selection from outside. A list whose ids are known can start with all of them selected. */
  open(initial: unknown): void {
    const { selectAll, allIds } = this.list.gridExtraOptions?.forceSelectAllOptions ?? {};
    const isAll = !!selectAll && !!allIds?.length && isEmptyValue(initial);
    this.opened = this.selected = new Selection<GridItem>(initial, this.rules, isAll);
  }

  openQuery({ mode, selectiondIds = [], selectionRemovedIds = [] }: GridQueryValue): void {
    const isAll = mode === 'query';
    const records = (isAll ? selectionRemovedIds : selectiondIds).map((_id) => ({ _id }));
    this.opened = this.selected = new Selection<GridItem>(records, this.rules, isAll);
  }

  /** Replaces selected ids by their records, once these have been loaded. */
  nameThem(records: readonly GridItem[]): void {
    const byId = new Map(records.map((record) => [this.idOf(record), record]));
    const known = ({ entries, rules, isAllBut }: Selection<GridItem>) =>
      new Selection<GridItem>(
        entries.map((entry) => byId.get(this.idOf(entry)) ?? entry),
        rules,
        isAllBut,
      );
    this.opened = known(this.opened);
    this.selected = known(this.selected);
  }

  /** `isTick` says that the tick box was pressed, not the row. */
  select(item: GridItem, isTick = false): void {
    const { list } = this;
    const before = new Selection<GridItem>(this.selected.entries, this.rules, this.isAll);
    if (this.isAll) {
      this.selected = before.toggle(item);
      list.emit('removed', this.removed);
      return this.changed();
    }
    const isPicker = PICKERS.some((name) => list.classList.contains(name));
    const opens = this.isSelectionMode && !isTick && !isPicker;
    if (!opens) this.selected = this.mayChange(before, item) ? before.toggle(item) : before;
    this.report(item, opens, isTick && !isPicker && !list.classList.contains('form-choice'));
    this.changed();
  }

  /** Selects all of these records or, if they all are selected already, none of them. */
  tickAll(items: readonly GridItem[]): void {
    const isOn = !items.every((item) => this.has(item));
    this.selected = isOn ? this.selected.add(items) : this.selected.remove(items);
    if (this.isAll) this.list.emit('removed', this.removed);
    else this.list.emit('checked', this.value);
    this.changed();
  }

  /** Selects everything that the list contains, including records that are not loaded; or nothing. */
  selectAll(isOn = !this.isAll): void {
    this.selected = isOn ? this.selected.all() : this.selected.none();
    this.list.emit('selectallToggled', this.gridSelection);
    this.changed();
  }

  /** For the heading above a picker: if some records were excluded from "all", a press includes them again. */
  forceSelectAll(isAllSelected: boolean): void {
    const bringsBack = !isAllSelected && this.removed.length > 0;
    this.selected = isAllSelected ? this.selected.none() : this.selected.all();
    if (!bringsBack) this.list.emit('selected', isAllSelected ? this.value : (this.gridSelection ?? []));
    this.changed();
  }

  choose(records: readonly GridItem[]): void {
    this.selected = this.selected.none().add(records);
    this.changed();
  }

  clear(isSilent = false): void {
    // The list may take several records now, or only one: the rules of the old selection no longer hold.
    this.selected = new Selection<GridItem>([], this.rules);
    if (!isSilent) {
      this.list.emit('selected', this.value);
      this.list.emit('removed', []);
    }
    this.changed();
  }

  /** Forgets a record that has left the list: as a selected one, or as an exception from "all". */
  remove(record: GridItem): void {
    if (this.has(record) !== this.isAll) this.selected = this.selected.toggle(record);
    this.changed();
  }

  private rowOf(entry: GridItem): GridItem {
    const { items } = this.list;
    if (typeof entry !== 'object' || !items?.length) return entry;
    if (this.rows?.items !== items) this.rows = { items, byId: new Map(items.map((item) => [this.idOf(item), item])) };
    return this.rows.byId.get(this.idOf(entry)) ?? entry;
  }

  private get rules(): SelectionRules {
    const { multiple, maxSelectionNumber: maximum, idOnly, idAttributeName, gridExtraOptions } = this.list;
    return { multiple, maximum, idOnly, idAttributeName, keepsOne: multiple && !!gridExtraOptions?.preventNoneSelection };
  }

  private get allOfKnown(): { allIds?: string[] } | undefined {
    const options = this.list.gridExtraOptions?.forceSelectAllOptions;
    return this.isAll && options?.selectAll ? options : undefined;
  }

  /** A single selected record can be deselected only where the selection is kept, and may be empty. */
  private mayChange(before: Selection, item: GridItem): boolean {
    const { multiple, keepSelection, disableSingleDeselection } = this.list;
    return multiple || !before.has(item) || (keepSelection && !disableSingleDeselection);
  }

  private report(item: GridItem, opens: boolean, isChecked: boolean): void {
    const { list } = this;
    // While records are selected, a tap on a row must not open another one, which would lose the selection.
    if (opens && !isEmptyValue(this.entries[0])) return;
    if (list.idOnly && list.isAutoComplete && list.searchText) list.emit('searchedItemSelected', item);
    if (isChecked && this.isSelectionMode) list.emit('checked', this.value);
    else list.emit('selected', opens ? item : this.value);
  }
}
