import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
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
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly network = inject(NetworkService);
  private readonly utils = inject(UtilsService);
  private readonly authentication = inject(AuthenticationService);

  /** Logs out when the user asks for it. */
  async logOut(): Promise<void> {
    if ((await this.dialog.modalCloseAll()) && (await this.mayLeave('LOGOUT'))) await this.authentication.logout();
  }

  /**
   * Sends the work that waits on this device, and asks the user who wants to log out, or to go on as somebody else, when
   * something speaks against it. What can't be sent stays on the device until the same user is there again.
   */
  async mayLeave(action: 'LOGOUT' | 'IMPERSONATE' | 'IMPERSONATETENANTADMIN' | 'ENDIMPERSONATE'): Promise<boolean> {
    const { utils, dialog, translate } = this;
    const isSendable = !this.network.isOffline() && (await utils.getOfflineEntitiesCount());
    if (isSendable) await utils.whileLoading(() => utils.sendBeforeLeaving());
    const [waiting, isInMemory] = await Promise.all([utils.getOfflineEntitiesCount(true), this.broker.isWorkInMemory()]);
    const reasons = [
      ...(action === 'LOGOUT' && this.network.isOffline() ? [translate.get('LOGOUTOFFLINE')] : []),
      ...(isInMemory ? [translate.get('LEAVEFULL')] : waiting ? [translate.get('LEAVEUNSENT', { smart_count: waiting })] : []),
    ];
    if (!reasons.length) return true;
    // What was refused just now is explained first.
    while (dialog.loading || (await dialog.alertGetOpened()).size) await new Promise((resolve) => setTimeout(resolve, 200));
    const question = { header: action, message: reasons.join(' '), acceptText: action, cancelText: 'CANCEL' };
    return (await dialog.confirm(question)) === true;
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
