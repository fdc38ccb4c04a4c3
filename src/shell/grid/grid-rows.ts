import { Directive, output, signal } from '@angular/core';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { ZuxGridComponent } from '@grid/zux-grid';
import { GridInputs, type Row } from './grid-inputs';
import type { LoadedRows } from './loaded-rows';
import type { PageLoader } from './page-loader';

/** The rows of a list and the choice among them, as pages read and change them. */
@Directive()
export abstract class GridRows extends GridInputs {
  readonly dataUpdated = output<Row[]>();
  readonly totalAvailable = output<number>();

  abstract readonly gridEl: ZuxGridComponent;
  /** The list in full, opened from this one in a frame. What changes here changes there. */
  modal?: (ZuxIonModal & { componentInstance?: { grid?(): GridRows | undefined } }) | null;

  protected abstract readonly loader: PageLoader;
  /** What templates of pages read here is drawn again with it. */
  private readonly version = signal(0);

  protected abstract show(): void;
  protected abstract addTags(row: Row): void;
  abstract updateHiddenState(): void;

  get data(): Row[] {
    this.version();
    return this.loader.list.rows;
  }

  /** Undefined until it is known. */
  get total(): number | undefined {
    this.version();
    return this.loader.list.total;
  }

  /** What people ticked: a record, or a list where several may be. All of a list whose ids are known are these ids. */
  get selection(): Row {
    this.version();
    return this.gridEl.choosing.gridSelection;
  }

  /** Taken out of "all". */
  get selectionRemoved(): Row[] {
    this.version();
    return this.gridEl.selectionRemoved;
  }

  get hasSelection(): boolean {
    this.version();
    return this.gridEl.choosing.count > 0;
  }

  getData(): Row[] {
    return this.data;
  }

  getById(id: string): Row {
    return this.loader.list.find(id);
  }

  getSelection(): Row {
    return this.selection;
  }

  getTotalSelected(): number {
    this.version();
    return this.multiple ? this.gridEl.choosing.count : 0;
  }

  /** Rows are ticked one by one, not all at once. */
  isManualSelection(): boolean {
    return !isEmptyValue(this.selection) && !this.gridEl.isSelectAll;
  }

  /** A row that is there is replaced in its place, unless it is wanted at the top or the end. */
  insert(item: Row, forward?: unknown, atEnd = false, atTop = false, updateOnly = false, byIdentity = false): void {
    if (!item?._id && !this.forceLocal) return;
    this.change((list) => list.insert(item, { atEnd, atTop, updateOnly, byIdentity }));
    this.addTags(item);
    this.copy?.insert(item, forward, atEnd);
  }

  update(item: Row, forward?: unknown): void {
    if (!item?._id) return;
    this.change((list) => list.insert(item, { updateOnly: true }));
    this.addTags(item);
    this.copy?.update(item, forward);
  }

  insertAfter(item: Row, anchor: Row, afterChildren = false): void {
    if (!anchor?._id) return;
    this.change((list) => list.insertAfter(item, anchor._id, afterChildren));
    this.copy?.insertAfter(item, anchor);
  }

  remove(item: Row, withChildren = false): void {
    this.change((list) => list.remove(item, withChildren));
    void this.gridEl.removeFromSelection(item);
    this.copy?.remove(item, withChildren);
  }

  clearData(): void {
    this.loader.list.clear();
    this.show();
  }

  clearSelection(isSilent = false): void {
    void this.gridEl.clearSelection(isSilent);
    this.announce();
  }

  protected get copy(): GridRows | undefined {
    return this.modal?.componentInstance?.grid?.();
  }

  protected announce(): void {
    this.version.update((version) => version + 1);
  }

  private change(by: (list: LoadedRows) => unknown): void {
    const { list } = this.loader;
    const { total } = list;
    by(list);
    if (list.total !== total && list.total !== undefined) this.totalAvailable.emit(list.total);
    this.dataUpdated.emit(list.rows);
    this.updateHiddenState();
    this.show();
  }
}
