/** What people do with their own account and where they find help: the two menus at the foot of the side menu. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigConstants } from '@core/services/core-config.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { isDarkTheme } from '@design-system/foundation/helpers/colors';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import { FeatureDirectory } from './feature-directory';

export interface FooterMenuOption extends ContextMenuButton {
  text: string;
  icon?: string;
  /** The click, which anchors what opens. */
  handler: (event?: Event) => unknown;
}

/** What the frame does for the menu. */
export interface AccountActions {
  /** The page shown, such as "/menu/profile". */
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

  getProfileFooterOptions({ currentPath, open, logout }: AccountActions): FooterMenuOption[] {
    const { authentication: rights, directory } = this;
    const { user } = this.session;
    const isOnline = (): boolean => !this.network.isOffline();
    const isAdminOnline = (): boolean => rights.isAdmin() && isOnline();
    const page = (path: string): Pick<FooterMenuOption, 'handler' | 'selected'> => ({
      selected: currentPath === path,
      handler: () => open(path),
    });
    const flow = (name: string, ...args: unknown[]): Pick<FooterMenuOption, 'handler'> => ({
      handler: (event) => directory.call(name, ...args, event),
    });
    const canConfigure = rights.isAdmin() || rights.getPermissions().canViewDatabase;
    const canPlan = rights.hasAccessToTolvarin() || rights.hasRole('quelm_calendar') || rights.isAdmin();
    const name = userDisplayName(user) || this.text('ACCOUNT');
    // prettier-ignore
    const options: (FooterMenuOption & { needs?: string; isLeftOut?: boolean })[] = [
      { text: name, ...(user && { userItem: user }), ...page('/menu/profile'), hasDivider: true, isLeftOut: !directory.canOpen('profile') },
      { text: this.text('IMPERSONATE'), icon: 'group', isVisible: isAdminOnline, needs: 'impersonate', ...flow('impersonate', true) },
      { text: this.text('IMPERSONATETENANTADMIN'), icon: 'company', isVisible: isAdminOnline, needs: 'impersonateTenantAdmin', ...flow('impersonateTenantAdmin', true) },
      { text: this.text('ENDIMPERSONATE'), icon: 'rejector', isVisible: () => isOnline() && rights.isImpersonating(), needs: 'impersonateEnd', ...flow('impersonateEnd') },
      { text: this.text('ENVIRONMENT'), icon: 'hr', isVisible: isAdminOnline, hasDivider: true, needs: 'changeEnvironment', ...flow('changeEnvironment') },
      { text: this.text('CONFIGURATION'), icon: 'database-settings', isLeftOut: !canConfigure, needs: 'showConfiguration', selected: currentPath === '/menu/security', ...flow('showConfiguration') },
      { text: this.text('CALENDAR'), icon: 'calendar', isLeftOut: !canPlan || !directory.canOpen('calendar'), ...page('/menu/calendar') },
      { text: this.text('DARKMODE'), icon: 'darkmode', isToggle: true, selectedFn: isDarkTheme, hasDivider: true, needs: 'toggleDarkTheme', ...flow('toggleDarkTheme') },
      { text: this.text('LOGOUT'), icon: 'unbook', handler: logout },
    ];
    return options.filter(({ needs, isLeftOut }) => !isLeftOut && (!needs || directory.canCall(needs)));
  }

  /** Each way to help shows where the deployment has it. */
  getMenuHelpCenterOptions(): FooterMenuOption[] {
    const { helpDeskHost, newsUrl, keys } = this.constants;
    const ways = [
      { title: 'HELPPORTAL', icon: 'help', flow: 'showZendesk', isThere: helpDeskHost },
      { title: 'CHATWITHUS', icon: 'create-chat', flow: 'showHelp', isThere: keys['intercomIdProd'] || keys['intercomIdDev'] },
      { title: 'WHATSNEW', icon: 'flag', flow: 'showWhatsNew', isThere: newsUrl },
    ];
    return ways
      .filter(({ isThere }) => isThere || this.directory.isDevelopment)
      .map(({ title, icon, flow }) => ({
        text: this.text(title),
        icon,
        isVisible: () => !this.network.isOffline(),
        handler: (event) => this.directory.call(flow, event),
      }));
  }

  private text(key: string): string {
    return this.translate.get(key);
  }
}
