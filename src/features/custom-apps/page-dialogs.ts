import { Injectable, inject } from '@angular/core';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimationName } from '@design-system/foundation/helpers/modal-animation';
import type { CustomAppPage } from '@models/custom-app.model';

/** Pages of an app that lie over the one that is shown. */
@Injectable({ providedIn: 'root' })
export class PageDialogs {
  private readonly dialog = inject(DialogService);

  /** Until it is closed. */
  async open(page: CustomAppPage, isDevice: boolean): Promise<void> {
    // The page has tiles, and those have steps, which open pages.
    const { AppCustomPageComponent: component } = await import('./custom-page.component');
    await this.dialog.whenFree();
    await this.dialog.modal({
      component,
      data: { selectedPage: page, isDevice },
      enterAnimation: page.enterAnimation || modalAnimationName('Enter', 'X', true),
      leaveAnimation: page.leaveAnimation || modalAnimationName('Leave', 'X', true),
      isDevice,
    });
  }
}
