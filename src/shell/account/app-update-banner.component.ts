/**
 * A banner that says whether the client is up to date. An old app can be updated in the store, a new one rated there; a web
 * page can be reloaded.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnDestroy, type OnInit, inject, signal } from '@angular/core';
import { nativeBridge } from '@core/platform/native-bridge';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { RealtimeService } from '@core/services/realtime.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { loadAhead } from '@helpers/load-ahead';
import { openLink } from '@helpers/open-link';
import '@design-system/widgets/zux-banner';
import { UtilsService } from '../utils/utils.service';
import type { UpdateState } from './device.flows';
import { followNewBuild } from './new-build';

/**
 * How long a closed update banner stays away in the native app: closed on Monday at 10:00, it can
 * come back from Wednesday at 10:00.
 */
const SNOOZE = 48 * 60 * 60 * 1000;

/**
 * The button text is more than a label: the template and the host class compare it with 'RATEUS'
 * to tell the rating banner from the two that urge a change. Only show() reads showBanner.
 */
interface Display {
  updateBannerHeading: string;
  updateBannerBtnText: string;
  showBanner: boolean;
}

/**
 * Two sources feed the banner: the version check, in the native app only, and the notice of a
 * newer build. Both end in show(), which decides whether the display signal changes.
 */
@Component({
  selector: 'app-update-banner',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (!isOutdated() && display(); as display) {
      <zux-banner
        class="embedded"
        [currentApp]="appName"
        [heading]="display.updateBannerHeading"
        [text]="display === reloading ? 'WEBOUTOFDATESUB' : 'OUTOFDATESUB'"
        [footerBtnText]="display.updateBannerBtnText"
        [footerBtnFill]="display.updateBannerBtnText === 'RATEUS' ? 'outline' : 'solid'"
        [closeable]="true"
        bannerLogo="./assets/illustrations/warning.svg"
        (alertClosed)="onUpdateBannerClosed()"
        (bannerButtonClicked)="onBannerButtonClicked()"
      ></zux-banner>
    }
  `,
  host: { '[class.presses]': "display() && display()?.updateBannerBtnText !== 'RATEUS'" },
  styles: 'zux-banner { width: auto; margin: 0 var(--banner-side, var(--spacing-16)) var(--spacing-16) }',
})
export class AppUpdateBannerComponent implements OnInit, OnDestroy {
  private readonly utils = inject(UtilsService);
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);

  protected readonly appName = this.coreConfig.getAppDisplayName();
  protected readonly isNative = this.coreConfig.isNativeMobile();
  /** A banner on all pages says so. */
  protected readonly isOutdated = inject(RealtimeService).isOutdated;
  /**
   * Recognised by identity, not by content: the template, both handlers and show() compare
   * display() with this very object. A copy with the same texts would be treated as a store
   * banner.
   */
  protected readonly reloading: Display = {
    updateBannerHeading: 'WEBOUTOFDATE',
    updateBannerBtnText: 'WEBRELOAD',
    showBanner: true,
  };
  /** Undefined while the banner has nothing to say. */
  protected readonly display = signal<Display | undefined>(undefined);
  /**
   * The latest result of the version check. It tells the handlers whether a banner other than the
   * reload one asks for an update or a rating.
   */
  private isUpdated: UpdateState = 'uptodate';
  private unfollow?: () => void;

  ngOnInit(): void {
    if (this.isNative) loadAhead(() => this.checkStore());
    // Also for a phone that the browser plays.
    this.unfollow = followNewBuild(() => this.show(this.reloading));
  }

  ngOnDestroy(): void {
    // Silences the listener, so a build that arrives later can't set the display of a destroyed
    // component.
    this.unfollow?.();
  }

  /** What the banner says about a version. */
  handleUpdateBanner(status: UpdateState): [UpdateState, Display] {
    // Once hidesRating is set, an up-to-date client gets a display that show() drops.
    if (status === 'uptodate')
      return [status, { updateBannerHeading: 'UPTODATE', updateBannerBtnText: 'RATEUS', showBanner: !this.session.hidesRating }];
    // The user can hide this banner only for a while, as long as his app is out of date.
    if (status === 'notuptodate') this.session.hideUpdateBanner = false;
    // The state 'dev' gets the same texts, but with showBanner false they never appear.
    const display = { updateBannerHeading: 'OUTOFDATE', updateBannerBtnText: 'UPDATE', showBanner: status !== 'dev' };
    return [status, display];
  }

  protected async onBannerButtonClicked(): Promise<void> {
    // Tested first, because isUpdated knows only about the store and still says 'uptodate' in a
    // browser, where a press would otherwise ask for a rating.
    if (this.display() === this.reloading) return this.authentication.renewClient();
    if (this.isUpdated === 'uptodate') return this.promptForRating();
    this.openAppStore();
  }

  protected onUpdateBannerClosed(): void {
    // Each banner is remembered in its own way. Closing the reload banner blocks all banners until
    // a check finds the app out of date; closing the update banner starts the 48 hours; closing
    // the rating banner hides only the rating.
    if (this.display() === this.reloading) this.session.hideUpdateBanner = true;
    else if (this.isUpdated === 'notuptodate') this.session.lastUpdatePromptTime = new Date();
    else this.session.hidesRating = true;
    this.display.set(undefined);
  }

  private async checkStore(): Promise<void> {
    const { tenant } = this.session;
    // Without a tenant, or with isMDM set, the store is not consulted, and only a newer build can
    // bring up the banner.
    if (!tenant || tenant['isMDM']) return;
    try {
      const [status, display] = this.handleUpdateBanner(await this.utils.isUserUpdated());
      // Set before the banner appears, so that a press or a close acts on the state that it shows.
      this.isUpdated = status;
      this.show(display);
    } catch (error) {
      // A failed check leaves the display as it was, so a reload banner survives it.
      this.log.error('Nobody knows the newest version.', error);
    }
  }

  private show(display: Display): void {
    const { hideUpdateBanner, lastUpdatePromptTime } = this.session;
    // A missing time counts as 1970, so nothing is snoozed. In the native app a prompt closed 47
    // hours ago still holds back every banner, one closed 49 hours ago none; in a browser the time
    // is ignored.
    const isSnoozed = this.isNative && Date.now() - new Date(lastUpdatePromptTime ?? 0).getTime() < SNOOZE;
    // The version check may finish after a new build was noticed. Its result must not replace the
    // reload banner.
    if (display.showBanner && !hideUpdateBanner && !isSnoozed && this.display() !== this.reloading) this.display.set(display);
  }

  private openAppStore(): void {
    const { coreConfig } = this;
    openLink(coreConfig.isIOS() ? coreConfig.getAppleStoreUrl() : coreConfig.getPlayStoreUrl(), '_system');
  }

  private async promptForRating(): Promise<void> {
    const { coreConfig, appName } = this;
    const text = (key: string): string => this.translate.get(key, { appName });
    const unused = { yesButtonLabel: '', noButtonLabel: '', appRatePromptTitle: '', feedbackPromptTitle: '' };
    // The texts are already translated and go in through customLocale. The iOS entry is a store
    // id, the Android one a market link built from the app id.
    await nativeBridge().rating.prompt({
      displayAppName: appName,
      useLanguage: 'en',
      simpleMode: true,
      storeAppURL: { ios: coreConfig.getAppleStoreId(), android: `market://details?id=${coreConfig.getAppId()}` },
      customLocale: {
        title: text('RATETITLE'),
        message: text('RATEMESSAGE'),
        cancelButtonLabel: text('RATECANCEL'),
        laterButtonLabel: coreConfig.isIOS() ? text('RATELATER') : '',
        rateButtonLabel: text('RATEBUTTON'),
        ...unused,
      },
    });
  }
}
