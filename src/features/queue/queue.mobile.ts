/*
 * Fits the shared queue page to the phone: it settles which store is meant, shows the lists as
 * cards and offers the scanner. Loading, news, tabs and saving come from `QueuePage`, which calls
 * `layoutList` whenever it works out the settings of the list.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { OccupancyBarComponent } from './occupancy-bar.component';
import { QueuePage } from './queue.page';
import { UnregisteredBannerComponent } from './unregistered-banner.component';
import type { QueueTabName } from './visit-tabs';

/** The queue of one store on the phone, over the page from which it was opened. */
@Component({
  selector: 'app-waitlist-location-page',
  host: { class: 'page' },
  imports: [AppGridComponent, OccupancyBarComponent, PageHeaderComponent, TranslatePipe, UnregisteredBannerComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './queue.mobile.html',
  styleUrl: './queue.css',
})
export class AppWaitlistLocationPageComponent extends QueuePage {
  /**
   * The store has to be set before `super.ngOnInit`, which loads a queue only if there is a
   * `locationId`. A modal gets no such default.
   */
  override ngOnInit(): void {
    // Opened by its address, the page shows the user's own store.
    if (!this.isModal() && !this.locationId()) this.locationId.set(this.session.user?.locationRef ?? undefined);
    super.ngOnInit();
  }

  /**
   * These settings are spread last over the common ones and therefore win. Only the bookings can
   * be switched to a calendar, so only they get its settings.
   */
  protected layoutList(tab: QueueTabName): GridSettings {
    return {
      displayType: 'card-list',
      topActions: [this.actions.next(this.list, this.selectedLocation)],
      ...(tab === 'BOOKED' && { displayTypes: ['card-list', 'calendar'], ...this.calendar() }),
    };
  }

  protected onScan(): void {
    void this.utils.showBarcodeScanner();
  }
}
