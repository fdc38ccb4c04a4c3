/** The contacts or the notes of stores, as the route says. */
import { Directive, inject, viewChild } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { AppGridComponent } from '@shell/grid/app-grid.component';
import type { GridSettings } from '@shell/grid/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { RecordKinds } from './record-kind';
import { StoreRecordFlows } from './store-record.flows';

@Directive()
export abstract class StoreRecordsPage extends BasePage {
  protected readonly kind = inject(RecordKinds)[this.route.snapshot.data['kind'] as 'contacts' | 'notes'];
  protected readonly records = inject(StoreRecordFlows);
  protected readonly grid = viewChild(AppGridComponent);
  /** Where forms open, on the web. */
  protected host?: Element | null;

  protected readonly settings: GridSettings = {
    ...{ collectionName: this.kind.collectionName, displayType: 'card-list', showSearch: true, showFilters: true },
    ...{ emptyState: this.kind.picture, emptyStateDescription: this.kind.emptyText },
    secondaryActions: this.records.getActions(
      this.kind,
      () => this.grid(),
      () => this.host,
    ),
  };

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.kind.created$, (record) => this.grid()?.insert(record));
  }

  protected onSelected(record: EntityBase): void {
    void this.records.show(this.kind, record, this.grid(), this.host);
  }
}
