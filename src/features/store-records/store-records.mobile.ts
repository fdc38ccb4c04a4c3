/*
 * Shows the list of one kind with pull to refresh and a button to create a record.
 * StoreRecordsPage supplies the kind, the general settings and the grid; this class narrows the
 * settings to the user's store and creates new records in the same store.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/zux-ion-content';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { StoreRecordsPage } from './store-records.page';

/** The records of the user's store on the phone, with a button to create one. */
@Component({
  selector: 'store-records-page',
  imports: [AppGridComponent, CreateButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="isModal()" [closeIcon]="closeIcon()" (closed)="closeModal()">
      {{ kind.title | translate }}
    </app-page-header>
    <zux-ion-content class="page-body" [scrollEvents]="true">
      <zux-ion-refresher slot="fixed" (ionRefresh)="onPullToRefresh(grid()!, $event.target)" />
      <app-grid [settings]="ofStore" />
    </zux-ion-content>
    <app-create-button [text]="kind.createText" (click)="onCreate()" />
  `,
  styles: `
    :host {
      position: relative;
    }
  `,
})
export class StoreRecordsPageComponent extends StoreRecordsPage {
  /**
   * Read once when the page is created. It has to stand above ofStore, since fields are
   * initialised in order and the filters need it. The inherited kind and settings are ready by
   * then, because the base class comes first.
   */
  private readonly store = this.session.user?.locationRef;

  /** Users without a store see the records of all stores, and can choose one in the filters. */
  protected readonly ofStore: GridSettings = {
    ...this.settings,
    filters: this.kind.getFilters(this.store),
    advancedFiltersFields: this.kind.getAdvancedFiltersFields(!this.store),
  };

  /**
   * For a user without a store this passes undefined on, and does not ask for a store first as the
   * web page does.
   */
  protected onCreate(): void {
    void this.kind.create(this.store);
  }
}
