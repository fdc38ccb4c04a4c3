/** The contacts or the notes of stores: the route says which. */
import { Directive, inject, viewChild } from '@angular/core';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { RecordKinds } from './record-kind';
import { StoreRecordFlows } from './store-record.flows';

/**
 * The fields below build on each other in order: the kind first, then the settings made from it.
 */
@Directive()
export abstract class StoreRecordsPage extends BasePage {
  /**
   * Read once from the snapshot, so a page keeps its kind for as long as it lives.
   */
  protected readonly kind = inject(RecordKinds)[this.route.snapshot.data['kind'] as 'contacts' | 'notes'];
  private readonly records = inject(StoreRecordFlows);
  /**
   * Undefined until the view has been rendered.
   */
  protected readonly grid = viewChild(AppGridComponent);

  protected readonly settings: GridSettings = {
    ...this.records.getSettings(this.kind),
    displayType: 'card-list',
    sorts: this.kind.getSorts(),
    showSearch: true,
    showFilters: true,
    editable: true,
  };
}
