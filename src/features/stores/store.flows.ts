/*
 * Opens the detail page of a store, either as a panel inside a host element or as a modal over
 * everything, and returns how it was dismissed. The page is imported on demand, which keeps it out
 * of the initial bundle. Null means that nothing was opened.
 */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { Location } from '@models/location.model';

@Injectable({ providedIn: 'root' })
export class StoreFlows {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);

  /** On the web the store opens beside the page in `host`, otherwise over everything. `activeTabs` limits the tabs that are shown. */
  async showLocationDetail(
    location: Pick<Location, '_id'> | null | undefined,
    host?: Element | null,
    activeTabs: string[] = [],
  ): Promise<DismissDetail | null> {
    if (!location?._id) return null;
    const { LocationDetailPageComponent: component } = await import('./location-detail.page');
    const isQuickview = this.coreConfig.isWeb() && Boolean(host);
    // Whatever occupies the host must agree to be left before the new panel opens; a refusal ends
    // the call. Full modals skip this question.
    if (isQuickview && !(await this.dialog.leave(host))) return null;
    return this.dialog.modal({
      component,
      data: { store: location, activeTabs, closeIcon: 'close', isQuickview, isModal: true },
      ...(isQuickview && { host: host ?? undefined, cssClass: 'quickview half-top large shadow', showBackdrop: false }),
      ...modalAnimations('X', true, isQuickview),
    });
  }
}
