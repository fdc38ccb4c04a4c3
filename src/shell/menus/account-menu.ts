/** The two menus at the end of the side menu: for the user's account and for help. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigConstants, CoreConfigService } from '@core/services/core-config.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { isDarkTheme } from '@helpers/colors';
import { userDisplayName } from '@helpers/text';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import { FeatureDirectory } from './feature-directory';

export interface FooterMenuOption extends ContextMenuButton {
  text: string;
  icon?: string;
  /** `event` is the click; menus and dialogs open beside it. */
  handler: (event?: Event) => unknown;
}

/** What the frame does for these entries. */
export interface AccountActions {
  /** The present page, such as "/menu/profile". */
  currentPath: string;
  open(path: string): unknown;
  logout(): unknown;
}

@Injectable({ providedIn: 'root' })
export class AccountMenu {
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly network = inject(NetworkService);
  private readonly translate = inject(TranslateService);
  private readonly constants = inject(CoreConfigConstants);
  private readonly directory = inject(FeatureDirectory);
  private readonly coreConfig = inject(CoreConfigService);

  getProfileFooterOptions({ currentPath, open, logout }: AccountActions): FooterMenuOption[] {
    const { authentication: rights, directory } = this;
    const { user } = this.session;
    const page = (path: string): Pick<FooterMenuOption, 'handler' | 'selected'> => ({
      selected: currentPath === path,
      handler: () => open(path),
    });
    const canPlan = rights.hasAccessToTolvarin() || rights.hasRole('quelm_calendar') || rights.isAdmin();
    const name = userDisplayName(user) || this.text('ACCOUNT');
    // prettier-ignore
    return [
      ...(directory.canOpen('profile') ? [{ text: name, ...(user && { userItem: user }), ...page('/menu/profile'), hasDivider: true }] : []),
      ...this.getAdministration(currentPath),
      ...(canPlan && directory.canOpen('calendar') ? [{ text: this.text('CALENDAR'), icon: 'calendar', ...page('/menu/calendar') }] : []),
      { text: this.text('DARKMODE'), icon: 'darkmode', isToggle: true, selectedFn: isDarkTheme, hasDivider: true, ...this.flow('toggleDarkTheme') },
      { text: this.text('LOGOUT'), icon: 'unbook', handler: logout },
    ];
  }

  /** Entries to act as somebody else and to change the server. */
  getAdministration(currentPath = ''): FooterMenuOption[] {
    const { authentication: rights, directory } = this;
    const isOnline = (): boolean => !this.network.isOffline();
    const isAdminOnline = (): boolean => rights.isAdmin() && isOnline();
    const canConfigure =
      this.coreConfig.isWeb() && (rights.isAdmin() || rights.getPermissions().canViewDatabase) && directory.canLoad('@admin');
    // prettier-ignore
    return [
      { text: this.text('IMPERSONATE'), icon: 'group', isVisible: isAdminOnline, ...this.flow('impersonate', true) },
      { text: this.text('IMPERSONATETENANTADMIN'), icon: 'company', isVisible: isAdminOnline, ...this.flow('impersonateTenantAdmin', true) },
      { text: this.text('ENDIMPERSONATE'), icon: 'rejector', isVisible: () => isOnline() && rights.isImpersonating(), ...this.flow('impersonateEnd') },
      { text: this.text('ENVIRONMENT'), icon: 'hr', isVisible: isAdminOnline, hasDivider: true, ...this.flow('changeEnvironment') },
      ...(canConfigure ? [{ text: this.text('CONFIGURATION'), icon: 'database-settings', selected: currentPath === '/menu/security', ...this.flow('showConfiguration') }] : []),
    ];
  }

  /** Entries for help, as far as the deployment offers it. */
  getMenuHelpCenterOptions(): FooterMenuOption[] {
    const { helpDeskHost, newsUrl, keys } = this.constants;
    const ways = [
      { title: 'HELPPORTAL', icon: 'help', flow: 'showZendesk', isThere: helpDeskHost },
      { title: 'CHATWITHUS', icon: 'create-chat', flow: 'showHelp', isThere: keys['intercomIdProd'] || keys['intercomIdDev'] },
      { title: 'WHATSNEW', icon: 'flag', flow: 'showWhatsNew', isThere: newsUrl },
    ];
    return ways
      .filter(({ isThere }) => isThere)
      .map(({ title, icon, flow }) => ({
        text: this.text(title),
        icon,
        isVisible: () => !this.network.isOffline(),
        handler: (event) => this.directory.call(flow, event),
      }));
  }

  private flow(name: string, ...args: unknown[]): Pick<FooterMenuOption, 'handler'> {
    return { handler: () => this.directory.call(name, ...args) };
  }

  private text(key: string): string {
    return this.translate.get(key);
  }
}
