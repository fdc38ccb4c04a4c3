/** Opens incentives from any page. */
import { Injectable, inject } from '@angular/core';
import { IncentivesService } from '@core/services/incentives/incentives.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { Incentive } from '@models/incentive.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/**
 * Stateless apart from its injected services, so one root instance serves each caller.
 */
@Injectable({ providedIn: 'root' })
export class IncentiveFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly incentives = inject(IncentivesService);

  /**
   * On the web the detail is a page of its own: this only asks for the navigation and returns null
   * without waiting for it. Elsewhere the result of the modal is passed on.
   */
  async showIncentiveDetail(incentive: Pick<Incentive, '_id'>): Promise<DismissDetail | null> {
    if (this.coreConfig.isWeb()) {
      // Only the id travels in the URL, so the page has to load the incentive itself.
      this.utils.goTo$.emit({ path: 'incentive', queryParams: { id: incentive._id } });
      return null;
    }
    // Imported on demand, so that web users never load the mobile component here.
    const { IncentiveDetailPageComponent: component } = await import('./incentive-detail.mobile');
    return this.dialog.modal({ component, data: { incentive, closeIcon: 'left' }, ...modalAnimations('X', true) });
  }

  /** Opens an incentive from a link. Fails if it does not exist or the user may not see it. */
  async showIncentiveById(id: string): Promise<unknown> {
    const incentive = await firstValueFrom(this.incentives.getById(id));
    // `firstValueFrom` rejects if the stream ends without a value, but an empty value that is
    // emitted needs this check.
    if (!incentive) throw new Error('RECORDISGONE');
    // The null of the web branch becomes true, so an opened incentive gives a result on either
    // platform.
    return (await this.showIncentiveDetail(incentive)) ?? true;
  }

  /** Shows what the user or his team has reported so far. */
  async showIncentiveSubmissions(incentive: Incentive): Promise<DismissDetail | null> {
    const { IncentiveSubmissionsPageComponent: component } = await import('./incentive-submissions.page');
    return this.dialog.modal({ component, data: { incentive, closeIcon: 'left' }, ...modalAnimations('X', true) });
  }
}
