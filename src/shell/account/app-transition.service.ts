/** Invites the users of earlier apps to change to the new one. */
import { Injectable, inject } from '@angular/core';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigConstants, CoreConfigService } from '@core/services/core-config.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { openLink } from '@helpers/open-link';
import { firstValueFrom } from 'rxjs';

const DAY = 24 * 60 * 60 * 1000;

@Injectable({ providedIn: 'root' })
export class AppTransitionService {
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly config = inject(ConfigService);
  private readonly constants = inject(CoreConfigConstants);
  private readonly dialog = inject(DialogService);

  /** Whether the invitation is left out: it is shown at most once a day, unless the tenant insists. */
  isTransitionSkipped(): boolean {
    const { tenant, user } = this.session;
    if (this.config.isE2E || !tenant?.['enableAppTransitionBanner']) return true;
    const shown = new Date((user?.['timeLastShownTransition'] as string | undefined) ?? 0);
    return !tenant['forceAppTransition'] && Date.now() - shown.getTime() < DAY;
  }

  /** Opens the new app, or its store, with a link that also passes on the session. */
  downloadAnOpenAppWithToken(): void {
    const { token, userId } = this.session;
    const address = new URL(`https://${this.constants.newAppHost}/`);
    address.search = new URLSearchParams({ token, userId: userId ?? '' }).toString();
    openLink(address.href, '_system');
  }

  /** Shows the invitation. Answers true when it was shown, once it is closed. */
  async showTransitionDialog(): Promise<boolean> {
    const { user, tenant } = this.session;
    if (!user || !this.constants.formerAppIds.includes(this.coreConfig.getAppId()) || this.isTransitionSkipped()) return false;
    // Noted before the dialog opens, so that an interrupted start counts, too.
    const timeLastShownTransition = new Date();
    this.session.user = { ...user, timeLastShownTransition };
    const record = { _id: user._id, timeLastShownTransition };
    await firstValueFrom(this.authentication.updateProfile(record, false, ['_id', 'timeLastShownTransition']));
    const { AppTransitionPageComponent: component } = await import('./app-transition.page');
    await this.dialog.modal({
      component,
      data: {
        forceTransition: tenant?.['forceAppTransition'] === true,
        transitionFunction: () => this.downloadAnOpenAppWithToken(),
      },
      cssClass: 'transparent fullscreen',
      showBackdrop: true,
      enableBackdropDismiss: false,
      enterAnimation: 'fadeEnterAnimation',
      leaveAnimation: 'fadeLeaveAnimation',
    });
    return true;
  }
}
