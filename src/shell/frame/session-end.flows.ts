import { Injectable, inject } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { CoreConfigService } from '@core/services/core-config.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService, type LogoutRedirect, loginAddress } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { safeAddress } from '@design-system/foundation/helpers/open-link';
import { UtilsService } from '../utils/utils.service';
import { BadgeFlows } from './badges.flows';

@Injectable({ providedIn: 'root' })
export class SessionEndFlows {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly badges = inject(BadgeFlows);
  private readonly dialog = inject(DialogService);
  private readonly network = inject(NetworkService);
  private readonly utils = inject(UtilsService);
  private readonly authentication = inject(AuthenticationService);

  /** Logs out when the user asks for it. Work that is not yet sent stays on the device until the same user signs in again. */
  async logOut(): Promise<void> {
    if (!(await this.dialog.modalCloseAll())) return;
    const waiting = this.network.isOffline() ? await this.utils.getOfflineEntitiesCount() : 0;
    const question = {
      header: 'LOGOUT',
      message: this.translate.get('LOGOUTUNSENT', { smart_count: waiting }),
      acceptText: 'LOGOUT',
      cancelText: 'CANCEL',
    };
    if (!waiting || (await this.dialog.confirm(question))) await this.authentication.logout();
  }

  /**
   * The end of a logout: opens the login, or with `redirectUrl` the page that ends the session elsewhere. The client loads
   * anew, so that nothing of the user stays in memory.
   */
  async _afterLogout(redirect?: LogoutRedirect): Promise<void> {
    void this.badges.setAppBadge(0).catch(() => undefined);
    history.replaceState(null, '', location.pathname + location.search + loginAddress(redirect));
    const address = safeAddress(redirect?.redirectUrl);
    if (!address) return this.coreConfig.reload();
    if (!this.coreConfig.isNativeMobile()) return location.replace(address);
    const options = 'location=no,footer=yes,toolbar=yes,hidenavigationbuttons=yes,closebuttoncaption=';
    nativeBridge()
      .browser.open(address, '_blank', options + this.translate.get('CLOSE'))
      .on('exit', () => void this.coreConfig.reload());
  }
}
