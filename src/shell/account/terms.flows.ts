/*
 * Opens the terms page in a modal dialog and gives the caller the dialog service's answer for it.
 */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';

@Injectable({ providedIn: 'root' })
export class TermsFlows {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);

  /** Shows the terms. Resolves when the user has closed them. */
  async showTermsAndConditions(host?: HTMLElement | null): Promise<DismissDetail | null> {
    // Imported at the call, so the page's code isn't needed before somebody opens the terms. If
    // the import fails, the returned promise rejects and no dialog is opened.
    const { AppTermsAndConditionsPageComponent } = await import('./terms.page');
    return this.dialog.modal({
      component: AppTermsAndConditionsPageComponent,
      data: { closeIcon: this.coreConfig.isWeb() ? 'close' : 'left' },
      ...modalAnimations('X', true),
      ...(host && { host }),
    });
  }
}
