import { Directive, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { HomeGridWidgetBase } from '@shell/pages/home-grid-widget';
import { rowsOf } from '@shell/pages/live-rows';
import { type RecordKind, RecordKinds } from '../record-kind';
import { StoreRecordFlows } from '../store-record.flows';

/** Contacts or notes: of the user's store, or of all that the user may read. */
@Directive()
export abstract class StoreRecordsWidget extends HomeGridWidgetBase {
  protected abstract readonly kind: RecordKind;
  protected readonly kinds = inject(RecordKinds);
  private readonly records = inject(StoreRecordFlows);

  private get store(): string | undefined {
    return this.hasStore() ? this.session.user?.locationRef : undefined;
  }

  override async init(): Promise<void> {
    const { kind, store } = this;
    this.createText.set(kind.createText);
    this.list.set({
      ...{ heading: kind.title, collectionName: kind.collectionName, filters: kind.getFilters(store), sorts: kind.getSorts() },
      advancedFiltersFields: kind.getAdvancedFiltersFields(!store),
      ...{ emptyState: kind.picture, emptyStateDescription: kind.emptyText, formReadonlyTitle: kind.formTitle },
      headerClickFn: () => kind.showAll(store, this.isDevice),
      ...(this.editable() && {
        secondaryActions: this.records.getActions(
          kind,
          () => this.grid(),
          () => this.modalHost(),
        ),
      }),
    });
  }

  override async onCreate(): Promise<void> {
    const store = this.store ?? (await this.utils.getLocationRef());
    if (store) await this.kind.create(store, this.modalHost());
  }

  protected override getLiveRows() {
    return [rowsOf(this.kind.created$, 'insert')];
  }

  protected override onSelected(record: EntityBase): unknown {
    return this.records.show(this.kind, record, this.grid(), this.modalHost());
  }
}
