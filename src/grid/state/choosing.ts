/**
 * What is chosen in a list, and what a tap on a record means: open it, choose it, or take it out of "all". Choosing all
 * only remembers that, so it takes no record to be loaded.
 */
import { isWebHost } from '@design-system/foundation/helpers/device';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { Selection, type SelectionRules } from '@design-system/foundation/helpers/selection';
import type { GridProperties } from './grid-properties';
import type { GridItem, GridQueryValue } from './grid-types';

/** Classes that a list has while it serves to choose: then a tap chooses, also on the desktop. */
const PICKERS = ['autocomplete-selection-mode', 'force-select', 'form-grid'];

export class Choosing {
  selected = new Selection<GridItem>();
  /** What was chosen when the list was opened. It stands first with `dynamicOrdering`, whatever is ticked then. */
  opened = this.selected;
  private rows?: { items: readonly GridItem[]; byId: ReadonlyMap<unknown, GridItem> };

  constructor(
    private readonly list: GridProperties & { readonly searchText: string },
    /** After each change that the user makes. */
    private readonly changed: () => void,
  ) {}

  get isAll(): boolean {
    return this.selected.isAllBut;
  }

  /** Taken out of "all". */
  get removed(): GridItem[] {
    return this.isAll ? this.selected.entries : [];
  }

  /** As the list shows them now: a record may have changed since it was ticked. */
  get entries(): GridItem[] {
    if (this.isAll) return [];
    const { entries } = this.selected;
    return this.list.isFormField || !entries.length ? entries : entries.map((entry) => this.rowOf(entry));
  }

  /** Undefined while everything is chosen of a list that nobody has counted yet. */
  get count(): number | undefined {
    const total = this.allOfKnown?.allIds?.length ?? this.list.total;
    return this.isAll && total === undefined ? undefined : this.selected.count(total);
  }

  get isEmpty(): boolean {
    return this.count === 0;
  }

  /** On the desktop a tap on a row opens it, and its tick chooses it. */
  get isSelectionMode(): boolean {
    const { multiple, blockSelectionMode } = this.list;
    return multiple && !blockSelectionMode && isWebHost(this.list);
  }

  /** Whether chosen records bear a mark. */
  get hasMarks(): boolean {
    const { multiple, keepSelection, maxSelectionNumber } = this.list;
    return (multiple || keepSelection) && maxSelectionNumber !== 0 && !this.list.blockSelectionMode;
  }

  /** In the form in which it is reported and stored. */
  get value(): GridItem {
    const { idOnly, multiple } = this.list;
    const entries = idOnly ? this.entries.map((entry) => this.idOf(entry)) : this.entries;
    return multiple ? entries : (entries[0] ?? null);
  }

  /** As `value`; of a list whose ids are known, "all" is these ids. */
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

  /** What the owner says is chosen; a list whose ids are known may open with all of them. */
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

  /** The records behind chosen ones of which only the ids were known. */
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

  /** `isTick`: the mark itself was pressed, not the row. */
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

  /** All of these, or none of them when all are chosen. */
  tickAll(items: readonly GridItem[]): void {
    const isOn = !items.every((item) => this.has(item));
    this.selected = isOn ? this.selected.add(items) : this.selected.remove(items);
    if (this.isAll) this.list.emit('removed', this.removed);
    else this.list.emit('checked', this.value);
    this.changed();
  }

  /** Everything that the list means, or nothing. */
  selectAll(isOn = !this.isAll): void {
    this.selected = isOn ? this.selected.all() : this.selected.none();
    this.list.emit('selectallToggled', this.gridSelection);
    this.changed();
  }

  /** The heading above a picker: a press after some were taken out of "all" brings them back. */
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
    this.selected = this.selected.none();
    if (!isSilent) {
      this.list.emit('selected', this.value);
      this.list.emit('removed', []);
    }
    this.changed();
  }

  remove(record: GridItem): void {
    if (!this.isAll && this.has(record)) this.selected = this.selected.toggle(record);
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

  /** A single choice is only taken back where it is kept and may be. */
  private mayChange(before: Selection, item: GridItem): boolean {
    const { multiple, keepSelection, disableSingleDeselection } = this.list;
    return multiple || !before.has(item) || (keepSelection && !disableSingleDeselection);
  }

  private report(item: GridItem, opens: boolean, isChecked: boolean): void {
    const { list } = this;
    // While rows are ticked, a tap beside the ticks must not lose them.
    if (opens && !isEmptyValue(this.entries[0])) return;
    if (list.idOnly && list.isAutoComplete && list.searchText) list.emit('searchedItemSelected', item);
    if (isChecked && this.isSelectionMode) list.emit('checked', this.value);
    else list.emit('selected', opens ? item : this.value);
  }
}
