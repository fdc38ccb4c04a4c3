import { Injectable, inject } from '@angular/core';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimationName } from '@helpers/modal-animation';
import type { CustomAppPage } from '@models/custom-app.model';

/** Opens pages of a custom app in dialogs over the current page. */
@Injectable({ providedIn: 'root' })
export class PageDialogs {
  private readonly dialog = inject(DialogService);

  /** Resolves when the user closes the page. */
  async open(page: CustomAppPage, isDevice: boolean): Promise<void> {
    // Imported here, because a page has tiles, those have steps, and steps open pages.
    const { AppCustomPageComponent: component } = await import('./custom-page.component');
    await this.dialog.modal({
      component,
      data: { selectedPage: page, isDevice },
      enterAnimation: page.enterAnimation || modalAnimationName('Enter', 'X', true),
      leaveAnimation: page.leaveAnimation || modalAnimationName('Leave', 'X', true),
      isDevice,
    });
  }
}
