/*
 * Shows the list of inventories with a header, pull to refresh and a grid that fills the page. The
 * settings come from `InventoryFlows`, so the page lists the same datasets as the picker there. A
 * chosen dataset is opened through `utils`, which shows the user's entries in it.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/zux-ion-content';
import type { CustomModel } from '@models/custom-model.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { InventoryFlows } from './inventory.flows';

/** The inventories of the tenant, on phone and web. */
@Component({
  selector: 'app-inventory-page',
  imports: [AppGridComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="isModal()" closeIcon="left" (closed)="closeModal()">
      {{ 'INVENTORY' | translate }}
    </app-page-header>
    <zux-ion-content class="page-body" [scrollEvents]="true">
      <zux-ion-refresher slot="fixed" (ionRefresh)="onPullToRefresh(grid()!, $event.target)" />
      <app-grid class="fullscreen" [settings]="settings" (selected)="onSelected($event)" />
    </zux-ion-content>
  `,
})
export class InventoryPageComponent extends BasePage {
  private readonly flows = inject(InventoryFlows);
  /**
   * Undefined until the view exists. The refresher may still use `grid()!`, because the grid
   * stands in the template without a condition.
   */
  protected readonly grid = viewChild(AppGridComponent);
  /**
   * Read once, so the grid keeps the same settings object for the life of the page. `flows` must
   * be declared above.
   */
  protected readonly settings = this.flows.getSettings();

  /**
   * The grid may also report that nothing is selected, which opens nothing.
   */
  protected onSelected(dataset?: CustomModel | null): void {
    if (dataset) void this.utils.showInventoryGrid(dataset);
  }
}
