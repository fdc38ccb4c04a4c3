import { Injectable, inject } from '@angular/core';
import { accountRoutes } from '@contract/routes';
import { BrokerService } from '@core/data/broker.service';
import { NoConnection } from '@core/data/failures';
import { RequestService } from '@core/data/request.service';
import { inTime } from '@core/platform/in-time';
import { nativeBridge } from '@core/platform/native-bridge';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService, type LogoutRedirect, loginAddress } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { safeAddress } from '@helpers/open-link';
import { firstValueFrom, timeout } from 'rxjs';
import { hasUnsavedWork } from '../pages/unsaved-work';
import { UtilsService } from '../utils/utils.service';
import { BadgeFlows } from './badges.flows';

/** Milliseconds in which the backend has to answer when the user wants to log out. */
const PATIENCE = 5000;

@Injectable({ providedIn: 'root' })
export class SessionEndFlows {
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly badges = inject(BadgeFlows);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly log = inject(LogService);
  private readonly network = inject(NetworkService);
  private readonly config = inject(ConfigService);
  private readonly rq = inject(RequestService);
  private readonly utils = inject(UtilsService);
  private readonly authentication = inject(AuthenticationService);
  private isLeaving = false;

  /** Logs out when the user asks for it. */
  async logOut(): Promise<void> {
    if ((await this.dialog.modalCloseAll()) && (await this.mayLeave('LOGOUT'))) await this.authentication.logout();
  }

  /**
   * Sends the work that waits on this device, and asks the user who wants to log out, or to go on as somebody else, when
   * something speaks against it. What can't be sent stays on the device until the same user is there again. A second tap
   * meanwhile changes nothing.
   */
  async mayLeave(action: 'LOGOUT' | 'IMPERSONATE' | 'IMPERSONATETENANTADMIN' | 'ENDIMPERSONATE'): Promise<boolean> {
    if (this.isLeaving) return false;
    this.isLeaving = true;
    try {
      const reasons = await this.utils.whileLoading(() => this.findReasonsToStay(action === 'LOGOUT'));
      if (reasons) return !reasons.length || (await this.ask(action, reasons.join(' ')));
      await this.utils.showGenericError(new NoConnection());
      return false;
    } finally {
      this.isLeaving = false;
    }
  }

  /** Undefined when the backend does not answer, but is needed: without it, nobody can act as somebody else. */
  private async findReasonsToStay(isLogout: boolean): Promise<string[] | undefined> {
    const { utils, translate } = this;
    const isThere = await this.isBackendThere();
    if (!isThere && !isLogout) return undefined;
    const count = (withRefused = false) => this.orElse(0, utils.getOfflineEntitiesCount(withRefused));
    const isRefused = isThere && (await count()) > 0 && (await utils.sendBeforeLeaving());
    const [waiting, all, isInMemory] = await Promise.all([
      isRefused ? 0 : count(),
      count(true),
      // It asks the database only when the page holds something that could not be stored.
      this.orElse(true, this.broker.isWorkInMemory()),
    ]);
    const tell = (key: string, smart_count: number): string[] => (smart_count > 0 ? [translate.get(key, { smart_count })] : []);
    return [
      ...(hasUnsavedWork() ? [translate.get('FORMISDIRTYCONFIRM')] : []),
      ...(!isThere ? [translate.get('LOGOUTOFFLINE')] : []),
      ...(isInMemory ? [translate.get('LEAVEFULL')] : [...tell('LEAVEUNSENT', waiting), ...tell('LEAVEREFUSED', all - waiting)]),
    ];
  }

  /** A database that fails or does not open must not stop the logout. */
  private orElse<T>(other: T, answer: Promise<T>): Promise<T> {
    const failed = (error: unknown): T => {
      this.log.error('What waits on this device is not known.', error);
      return other;
    };
    return inTime(answer, PATIENCE, 'The database does not answer.').catch(failed);
  }

  /** Asks the backend, as the client may not have noticed yet that a Wi-Fi has no internet. */
  private async isBackendThere(): Promise<boolean> {
    if (this.network.isOffline()) return false;
    const question = this.rq.get({ url: this.config.serverUrl + accountRoutes.latestVersion.path });
    return firstValueFrom(question.pipe(timeout(PATIENCE))).then(
      () => true,
      () => false,
    );
  }

  private async ask(action: string, message: string): Promise<boolean> {
    const { dialog } = this;
    // Messages about work that was just refused are read first.
    while (dialog.loading || (await dialog.alertGetOpened()).size) await new Promise((resolve) => setTimeout(resolve, 200));
    return (await dialog.confirm({ header: action, message, acceptText: action, cancelText: 'CANCEL' })) === true;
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
