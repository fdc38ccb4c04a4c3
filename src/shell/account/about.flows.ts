/** Pages about the user himself and about the client. */
import { Injectable, type Type, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { ProfileUser } from '@design-system/widgets/people/zux-user-profile';

/**
 * Each public method imports its page when it is called, so that the page's code is not needed
 * before, and then leaves the modal to `open`.
 */
@Injectable({ providedIn: 'root' })
export class AboutFlows {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);

  async showAbout(host?: HTMLElement): Promise<void> {
    await this.open((await import('./about.page')).AppAboutPageComponent, {}, host);
  }

  /** Shows somebody's profile; with `personalView` the user's own. */
  async showUserProfile(user: ProfileUser | null, personalView = false, host?: HTMLElement): Promise<void> {
    // The host is passed twice: within the data it reaches the profile component itself, and as
    // the last argument it goes to the dialog.
    await this.open((await import('./user-profile.component')).AppUserProfileComponent, { user, personalView, host }, host);
  }

  /**
   * `closeIcon` comes after the spread and so wins over one in `data`. Without a host, the key is
   * left out entirely instead of being set to undefined.
   */
  private async open(component: Type<object>, data: object, host?: HTMLElement): Promise<void> {
    await this.dialog.modal({
      component,
      data: { ...data, closeIcon: this.coreConfig.isWeb() ? 'close' : 'left' },
      ...modalAnimations('X', true),
      ...(host && { host }),
    });
  }
}
