/** The links on the user's own page, in groups. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigConstants, CoreConfigService } from '@core/services/core-config.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { isDarkTheme } from '@helpers/colors';
import type { LinksMenuItem } from '@design-system/widgets/links/zux-links-menu';
import type { ProfileListConfig } from '@design-system/widgets/links/zux-profile-list';
import type { ProfileUser } from '@design-system/widgets/people/zux-user-profile';
import { AccountMenu } from '../menus/account-menu';
import { UtilsService } from '../utils/utils.service';

/**
 * Builds a snapshot: titles, toggle states and the waiting count are read when `create` runs and
 * don't follow later changes. The profile page therefore calls it in a computed that also reads
 * the language version, the network state and the theme.
 */
@Injectable({ providedIn: 'root' })
export class ProfileLinks {
  private readonly utils = inject(UtilsService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly network = inject(NetworkService);
  private readonly translate = inject(TranslateService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly constants = inject(CoreConfigConstants);
  private readonly accountMenu = inject(AccountMenu);

  /** `waiting` is the number of records that are not yet sent. */
  create(user: ProfileUser | null, waiting: number): ProfileListConfig {
    // The entries of the administration menu get the shape of the other links, with `text` as
    // `title`.
    const administration = this.accountMenu.getAdministration().map(({ text, icon, isVisible, handler }) => ({
      title: text,
      icon,
      isVisible,
      // The page passes the clicked item to a handler; the wrapper drops it, so the menu's handler
      // runs without arguments.
      handler: () => handler(),
    }));
    // Administration entries are filtered here, and an entry without `isVisible` stays. If all of
    // them are hidden, the list is empty and the group vanishes below together with its title. The
    // other two groups keep hidden links in the list and pass `isVisible` on.
    const groups = [
      { title: 'ACCOUNT', items: this.ofAccount(user) },
      { title: 'SUPPORTANDPREFERENCES', items: this.ofClient(waiting) },
      { title: 'ZUVEXAADMIN', items: administration.filter(({ isVisible }) => !isVisible || isVisible()) },
    ];
    return {
      user: user ?? undefined,
      links: groups.filter(({ items }) => items.length).map(({ title, items }) => ({ title: this.translate.get(title), items })),
      terms: { title: this.translate.get('TERMSANDCONDITION'), handler: () => this.utils.showTermsAndConditions() },
      hideLogout: () => false,
      logoutText: this.translate.get('LOGOUT'),
      socialPages: this.constants.socialPages,
    };
  }

  /**
   * The order is a contract with `AREAS` in the profile page, which finds a clicked link by its
   * position in the first group: SECURITY is at 2 and opens the third area. A new or moved link
   * needs the same change there. Hidden links keep their place, so the positions don't shift.
   */
  private ofAccount(user: ProfileUser | null): LinksMenuItem[] {
    // Asks the network at each call, unlike `canSend` below, which is fixed when the list is
    // built.
    const isOnline = (): boolean => !this.network.isOffline();
    // Only an `ssoOnly` of exactly true hides the link; a missing tenant or setting leaves it
    // visible.
    const hasPassword = (): boolean =>
      isOnline() && !this.authentication.isImpersonating() && this.session.tenant?.['ssoOnly'] !== true;
    return [
      this.link('PERSONAL', 'user', () => this.utils.showUserProfile(user, true)),
      { ...this.link('SETTINGS', 'settings', () => this.utils.showUserSettings()), isVisible: isOnline },
      { ...this.link('SECURITY', 'lock', () => this.utils.changePassword()), isVisible: hasPassword },
      this.link('ABOUT', 'info', () => this.utils.showAbout()),
    ];
  }

  private ofClient(waiting: number): LinksMenuItem[] {
    const isNative = this.coreConfig.isNativeMobile();
    // With 3 records waiting and a network, the link shows with the subtitle "3"; with 0 records
    // or offline it is hidden.
    const canSend = waiting > 0 && !this.network.isOffline();
    return [
      this.link('LANGUAGE', 'language', () => this.utils.changeLanguage()),
      { ...this.link('DARKMODE', 'darkmode', () => this.utils.toggleDarkTheme()), type: 'toggle', checked: isDarkTheme() },
      {
        ...this.link('LOWPOWERMODE', 'low-power', () => this.utils.toggleLowPowerMode()),
        type: 'toggle',
        checked: this.coreConfig.isLowPowerMode(),
        isVisible: () => isNative,
      },
      {
        ...this.link('SENDNOW', 'upload', () => this.utils.uploadDatabase()),
        subtitle: String(waiting),
        isVisible: () => canSend,
      },
      {
        ...this.link('LIVEUPDATE', 'refresh', () => this.utils.liveUpdate()),
        isVisible: () => isNative && !this.network.isOffline(),
      },
    ];
  }

  /**
   * The title is translated at once, so a change of language needs a new list.
   */
  private link(title: string, icon: string, handler: () => unknown): LinksMenuItem {
    return { title: this.translate.get(title), icon, handler };
  }
}
