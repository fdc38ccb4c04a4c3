/*
 * Builds a home widget's list and its create action from the record kind that the subclass names.
 * The store decides both: init filters the list by it, and onCreate puts the new record there.
 */
import { Directive, inject } from '@angular/core';
import { HomeGridWidgetBase } from '@shell/pages/home-grid-widget';
import { type RecordKind, RecordKinds } from '../record-kind';
import { StoreRecordFlows } from '../store-record.flows';

/** Contacts or notes: those of the user's store, or all that he may read. */
@Directive()
export abstract class StoreRecordsWidget extends HomeGridWidgetBase {
  protected abstract readonly kind: RecordKind;
  protected readonly kinds = inject(RecordKinds);
  private readonly records = inject(StoreRecordFlows);

  /**
   * Undefined if the widget is not tied to a store or the user has none; the advanced filters are
   * then requested for several stores.
   */
  private get store(): string | undefined {
    return this.hasStore() ? this.session.user?.locationRef : undefined;
  }

  override async init(): Promise<void> {
    // Read here and not in a field, because the subclass sets kind only after the fields of this
    // class.
    const { kind, store } = this;
    this.createText.set(kind.createText);
    this.list.set({
      ...this.records.getSettings(kind),
      heading: kind.title,
      showReadOnlyForm: true,
      editable: this.editable() && !this.isFramed(),
      filters: kind.getFilters(store),
      sorts: kind.getSorts(),
      advancedFiltersFields: kind.getAdvancedFiltersFields(!store),
      headerClickFn: () => kind.showAll(store, this.isDevice),
    });
  }

  override async onCreate(): Promise<void> {
    // Without a store of its own the widget asks for one, and creates nothing if none is returned.
    const store = this.store ?? (await this.utils.getLocationRef());
    if (store) await this.kind.create(store, this.modalHost());
  }
}
